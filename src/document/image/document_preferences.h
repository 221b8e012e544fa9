#pragma once

#include <array>
#include <cstdint>
#include <optional>

#include "core/fixed_point.h"
#include "document/saving/save_dialog.h"
#include "pixels/image_mode.h"

class Features;

// What the last new image was like. Units are the items of the unit menus: 1 is pixels, or pixels per inch.
struct NewImageSettings {
  Fixed width = IntToFixed(480);  // pixels, as is the height
  int16_t widthUnit = 1;
  Fixed height = IntToFixed(308);
  int16_t heightUnit = 1;
  Fixed resolution = IntToFixed(72);  // pixels per inch
  int16_t resolutionUnit = 1;
  ImageMode mode = ImageMode::kRGB;
  int16_t contents = 1;

  friend bool operator==(const NewImageSettings&, const NewImageSettings&) = default;
};

// What one document hands on to the next.
struct DocumentPreferences {
  NewImageSettings newImage;
  std::array<bool, 3> saveOptions = {true, true, false};  // the second one: a thumbnail
  // Of the last copy that was saved. Its format is remembered for this run only.
  std::optional<int> copyFormatId;
  bool flattenCopy = false;
  AlphaChannels alphaChannelsOfCopy = AlphaChannels::kIncluded;

  friend bool operator==(const DocumentPreferences&, const DocumentPreferences&) = default;
};

DocumentPreferences& GetDocumentPreferences();

// The section "imgd".
void InstallDocumentPreferences(Features& features);
