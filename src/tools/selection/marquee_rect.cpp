/*
 * Turns a drag of the mouse into a rectangle, following a style, a ratio and limits, and stores
 * the settings for this. ComputeMarqueeRect first pins the drag to the image if the rules ask for
 * it, then goes by the style. Both points of a drag are pixels inside the result, while a LongRect
 * leaves out its bottom and right; that is why 1 is added or taken off in several places.
 */
#include "tools/selection/marquee_rect.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

#include "foundation/streams/byte_reader.h"
#include "foundation/streams/byte_writer.h"
#include "pixels/image_limits.h"

namespace {

void ClampDrag(MarqueeDrag& drag, const LongRect& image, bool isMirrored) {
  const LongRect pixels = image.MinusSides({0, 0, 1, 1});
  drag.anchor = pixels.Pin(drag.anchor);
  const auto [v, h] = drag.anchor;
  // A mirrored drag may reach only as far as the nearer edge. In a 200 by 300 image the anchor
  // {100, 10} has room {99, 10}, so a current point of {120, 90} becomes {120, 20}.
  const LongPoint room = {std::min(v - pixels.top, pixels.bottom - v),
                          std::min(h - pixels.left, pixels.right - h)};
  drag.current =
      (isMirrored ? LongRect::FromPoints(drag.anchor - room, drag.anchor + room) : pixels).Pin(drag.current);
}

// Follows the current point, and the anchor plays no part. When clamped, a size larger than the
// image is cut first and the corner is pinned after: 64 rows in 200 start at 136 at the latest.
LongRect FixedSizeRect(const MarqueeRules& rules, const MarqueeDrag& drag, const LongRect& image) {
  const LongPoint size = rules.settings.fixedSize;
  const LongPoint corner = drag.current - (drag.isCentred ? LongPoint{size.v / 2, size.h / 2} : LongPoint{});
  if (!rules.clampsToImage) return LongRect::At(corner, size);
  const LongPoint fitting = {std::min(size.v, image.Height()), std::min(size.h, image.Width())};
  return LongRect::At(image.MinusSides({0, 0, fitting.v, fitting.h}).Pin(corner), fitting);
}

// Gives width over height. The ratio of the rules comes first, then that of the settings, and the
// square last.
std::optional<double> RatioOf(const MarqueeRules& rules, const MarqueeDrag& drag) {
  const MarqueeSettings& settings = rules.settings;
  if (rules.fixedRatio) return rules.fixedRatio;
  if (settings.style == MarqueeStyle::kFixedRatio)
    return static_cast<double>(settings.ratio.h) / settings.ratio.v;
  return drag.isSquare ? std::optional(1.0) : std::nullopt;
}

// From the anchor to the far corner, both included.
LongPoint DraggedSize(const MarqueeRules& rules, const MarqueeDrag& drag) {
  LongPoint size = LongRect::FromPoints(drag.anchor, drag.current).Size() + LongPoint{1, 1};
  // A centred size counts from the middle to one side, so it gets half: a limit of 21 allows 10,
  // the anchor included, which makes 19 in all.
  if (const auto& most = rules.maximumSize) {
    const int32_t parts = drag.isCentred ? 2 : 1;
    size = {std::min(size.v, most->v / parts), std::min(size.h, most->h / parts)};
  }
  const std::optional<double> ratio = RatioOf(rules, drag);
  if (!ratio) return size;
  const auto nearest = [](double length) { return std::max(static_cast<int32_t>(std::lround(length)), 1); };
  // Cuts the side that is too long and keeps the other, so the result stays within the drag and
  // the limit. At ratio 2, {100, 100} becomes {50, 100}.
  return size.h > size.v * *ratio ? LongPoint{size.v, nearest(size.v * *ratio)}
                                  : LongPoint{nearest(size.h / *ratio), size.h};
}

LongRect DraggedRect(const MarqueeRules& rules, const MarqueeDrag& drag) {
  const auto& [anchor, current, isSquare, isCentred] = drag;
  const LongPoint reach = DraggedSize(rules, drag) - LongPoint{1, 1};
  // The size has no direction, so the signs come from the drag. A current point level with the
  // anchor counts as below it or to its right.
  const LongPoint toCorner = {current.v < anchor.v ? -reach.v : reach.v,
                              current.h < anchor.h ? -reach.h : reach.h};
  return LongRect::FromPoints(isCentred ? anchor - toCorner : anchor, anchor + toCorner)
      .PlusSides({0, 0, 1, 1});
}

}  // namespace

void MarqueeSettings::Read(TByteReader& reader) {
  // Stored values outside the first three styles go to the nearest of them: 0 becomes kNormal and
  // 5 becomes kFixedSize.
  style = std::clamp(static_cast<MarqueeStyle>(reader.ReadByte()), MarqueeStyle::kNormal,
                     MarqueeStyle::kFixedSize);
  // The lower limit of 1 keeps RatioOf from dividing by zero. The ratio is stored h first and the
  // size v first, and Write must keep the same order.
  ratio.h = reader.ReadPinnedLong(1, kMaxRatioPart);
  ratio.v = reader.ReadPinnedLong(1, kMaxRatioPart);
  fixedSize.v = reader.ReadPinnedShort(1, kMaxImageSide);
  fixedSize.h = reader.ReadPinnedShort(1, kMaxImageSide);
}

void MarqueeSettings::Write(TByteWriter& writer) const {
  writer.WriteByte(static_cast<uint8_t>(style));
  writer.WriteLong(static_cast<uint32_t>(ratio.h));
  writer.WriteLong(static_cast<uint32_t>(ratio.v));
  writer.WriteShort(static_cast<uint16_t>(fixedSize.v));
  writer.WriteShort(static_cast<uint16_t>(fixedSize.h));
}

LongRect ComputeMarqueeRect(const MarqueeRules& rules, MarqueeDrag drag, const LongRect& image) {
  // Styles with their own size don't mirror around the anchor, so their point may go anywhere in
  // the image.
  if (rules.clampsToImage) ClampDrag(drag, image, drag.isCentred && !rules.settings.HasOwnSize());
  const auto [v, h] = drag.current;
  switch (rules.settings.style) {
    case MarqueeStyle::kFixedSize: return FixedSizeRect(rules, drag, image);
    case MarqueeStyle::kSingleRow: return {v, image.left, v + 1, image.right};
    case MarqueeStyle::kSingleColumn: return {image.top, h, image.bottom, h + 1};
    default: return DraggedRect(rules, drag);
  }
}
