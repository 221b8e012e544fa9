#pragma once

// For dialogs that remember a colour of their own. Until they have one, it is the foreground colour.

#include <optional>

#include "core/four_char_code.h"
#include "document/image/paint_colors.h"

class FieldExchange;
class Form;
class FormField;

ColorSpec OrForeground(const std::optional<ColorSpec>& color);
// A damaged one is read as none: it is not worth all the preferences.
void ExchangeColor(FieldExchange& fields, std::optional<ColorSpec>& color);

std::optional<ColorSpec> AskForColor(PaintColor which, const ColorSpec& initial);
// A TColorPatch that opens the program's colour picker.
FormField& BindColor(Form& form, FourCharCode item, ColorSpec& color);
