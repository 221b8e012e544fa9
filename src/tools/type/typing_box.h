#pragma once

#include <functional>
#include <string>

#include "platform/typeface.h"

class Form;

// For the dialogs in which words are typed: binds the box 'text', which opens with all of it selected, and the
// line 'miss', which tells what can't be drawn in this typeface or any other.
void BindTypedWords(Form& form, std::string& text, std::function<platform::Typeface()> typeface);
