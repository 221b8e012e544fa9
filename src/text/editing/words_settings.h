#pragma once

#include <cstdint>

#include "text/items/real_text_item.h"

class Features;
class FieldExchange;

// What the dialog last ended with; one of the features' shared objects. The text lasts only for the run.
struct TRealTextSettings {
  TextFields last;
  int16_t fontPosition = 0;  // from 1

  void Exchange(FieldExchange& fields);
};

void InstallWordsSettings(Features& features);
