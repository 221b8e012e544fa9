#pragma once

// What the Edit menu and the arrange buttons do with words.

#include <string>

#include "codes/types.h"
#include "text/items/real_text_item.h"

class Features;
class TImageView;

std::string TextForOtherPrograms(const TextFields& fields);

bool ActsOnPickedWords(CommandNumber number);
void PerformOnPickedWords(CommandNumber number, TImageView& view, TextItemRef item);
void SetUpMenusForPickedWords(const TImageDocument& document, const TRealTextItem& item);

// Paste, while words are on the clipboard.
void InstallWordsPaste(Features& features);
