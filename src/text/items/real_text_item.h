#pragma once

#include <cstdint>
#include <memory>
#include <optional>

#include "commands/transform/quad.h"
#include "core/fixed_point.h"
#include "document/shapes/path_list.h"
#include "text/items/text_layout.h"

inline constexpr int16_t kUsualTextSize = 24;

// All that a text item is.
struct TextFields {
  Wording wording = {};
  RGB8 color = {};
  int16_t size = kUsualTextSize;  // the em, in points
  int16_t rotation = 0;           // degrees anticlockwise, 0 to 359
  Fixed widthScale = kFixedOne;
  Fixed heightScale = kFixedOne;  // negative: mirrored
  LongPoint origin = {};          // what the text is aligned to, in 16.16 points

  friend bool operator==(const TextFields&, const TextFields&) = default;
};

int16_t PercentOfScale(Fixed scale);
Fixed ScaleOfPercent(int32_t percent);

class TRealTextItem;
using TextItemRef = std::shared_ptr<const TRealTextItem>;

// Words over a photo. It never changes, but makes later versions of itself. It needs fonts only once it is
// asked for a shape or a place.
class TRealTextItem final : public TPath {
public:
  explicit TRealTextItem(TextFields fields);

  const TextFields& Fields() const { return fields_; }
  const TextLayout& Layout() const;
  // Of the layout's bounds, in the pixels of a photo with this resolution.
  RealQuad Corners(Fixed resolution) const;
  bool IsVersionOf(const TRealTextItem& other) const { return identity_ == other.identity_; }

  // Later versions. Turns come to whole degrees and nothing is slanted; the middle is where it was asked for.
  TextItemRef With(TextFields fields) const;
  TextItemRef MovedBy(RealPoint pixels, Fixed resolution) const;
  TextItemRef CentredOn(RealPoint pixel, Fixed resolution) const;
  // Corners without an area leave it as it is.
  TextItemRef WithCorners(const RealQuad& corners, Fixed resolution) const;

  const platform::Outline& GetOutline() const override;
  RGB8 GetColor() const override { return fields_.color; }
  TPathRef Mapped(const AffineMatrix& matrix) const override;

private:
  TextItemRef Fitted(const AffineMatrix& emsToPoints) const;

  TextFields fields_;
  uint64_t identity_;
  mutable std::shared_ptr<const TextLayout> layout_;
  mutable std::optional<platform::Outline> outline_;
};

// The topmost one whose corners hold the place in the photo. Null too while words are hidden.
TextItemRef FindRealTextAt(const TImageDocument& document, RealPoint pixel);
