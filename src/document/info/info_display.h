#pragma once

#include <optional>
#include <string>
#include <vector>

#include "core/fixed_point.h"
#include "core/geometry.h"
#include "document/info/info_settings.h"
#include "graphics/colors/color_spec.h"

// What there is to tell. Places count from the ruler origin; they and all lengths are in subpixels.
struct InfoReadout {
  std::optional<LongPoint> position = {};
  std::optional<LongPoint> anchor = {};
  std::optional<LongPoint> offset = {};
  std::optional<LongPoint> size = {};
  std::optional<int> angle = {};  // tenths of a degree
  Fixed resolution = kFixedOne;
  Fixed sizeResolution = kFixedOne;

  std::optional<ColorSpec> color = {};
  std::optional<ColorSpec> previewedColor = {};  // what a filter would make of it
  bool isGray = false;                           // the channels that are sampled have no colour
  bool hasOpacity = false;
  std::optional<uint8_t> opacity = {};
};

struct InfoLine {
  std::string label;
  std::string value;  // empty while there is nothing to measure

  friend bool operator==(const InfoLine&, const InfoLine&) = default;
};

struct InfoBlock {
  enum class Kind { kFirstColor, kSecondColor, kPosition, kAnchor, kOffset, kAngle, kSize };

  Kind kind;
  std::vector<InfoLine> lines;

  friend bool operator==(const InfoBlock&, const InfoBlock&) = default;
};

using InfoDisplay = std::vector<InfoBlock>;

InfoDisplay BuildInfoDisplay(const InfoReadout& readout, const InfoSettings& settings, RulerUnit unit);

// Without the unit's name. Pixels are whole ones, cut toward zero.
std::string FormatPosition(int32_t subpixels, RulerUnit unit, Fixed resolution);
std::string FormatAngle(int tenths);
