#pragma once

#include <cstdint>
#include <optional>

#include "core/geometry.h"

class TByteReader;
class TByteWriter;

// The first three are stored.
enum class MarqueeStyle { kNormal = 1, kFixedRatio, kFixedSize, kSingleRow, kSingleColumn };

struct MarqueeSettings {
  static constexpr int32_t kMaxRatioPart = 999999;

  void Read(TByteReader& reader);
  void Write(TByteWriter& writer) const;
  // A click is enough for these.
  bool HasOwnSize() const { return style >= MarqueeStyle::kFixedSize; }

  MarqueeStyle style = MarqueeStyle::kNormal;
  LongPoint ratio = {1000, 1000};  // in thousandths
  LongPoint fixedSize = {64, 64};
};

struct MarqueeRules {
  MarqueeSettings settings = {};
  bool clampsToImage = false;
  std::optional<double> fixedRatio = {};  // width to height; it wins over the settings
  std::optional<LongPoint> maximumSize = {};
};

// In pixels of the image; both belong to the rectangle.
struct MarqueeDrag {
  LongPoint anchor;
  LongPoint current;
  bool isSquare = false;
  bool isCentred = false;  // on the anchor
};

LongRect ComputeMarqueeRect(const MarqueeRules& rules, MarqueeDrag drag, const LongRect& image);
