#pragma once

#include "text/items/real_text_item.h"

class Features;

// Asks for the words, their face, size, colour and alignment: new ones without an `item`. An item's stretch
// in width comes back as a part of its size. Cancel, or nothing but blanks, fails silently.
TextFields RunRealTextDialog(const TImageDocument& document, const TextFields* item);

void InstallWordsDialog(Features& features);
