/*
 * Takes a snapshot of what a filter works on, and derives smaller copies and scenes from it. Of
 * chooses the pixels, clones them and sorts their slots into groups, those on the layer first;
 * Load reads one group as three planes. The functions inside a scene hold the addresses of the
 * target and of the sample, so both must outlive the scene and stay in place.
 */
#include "commands/preview/filter_target.h"

#include <algorithm>
#include <cmath>

#include "document/image/image_document.h"
#include "document/image/reduced_copy.h"
#include "document/selection/floating_image.h"
#include "foundation/coordinates.h"
#include "pixels/rows/byte_rows.h"
#include "pixels/rows/coverage_rows.h"

namespace {

constexpr int32_t kLongestSample = 512;

// Here `rect` counts reduced pixels, and is zoomed back because Reduced wants full size. Only the
// first group is read. The fourth plane says how much each pixel counts: 0 outside the area, and
// inside it the mask times the transparency, where a missing one counts as 255.
Block ReadWithWeights(const FilterTarget& target, const LongRect& rect, int by) {
  const LongRect area = rect.Intersect(ReducedRect(target.channels.Bounds(), by));
  const FilterTarget reduced = target.Reduced(by, ZoomLongRect(area, by));
  Block block(area, Block::kColors + 1);
  reduced.Load(reduced.groups.front(), block);

  const Plane weights = block[Block::kColors];
  rows::FillRows(weights, area.Size(), 0);
  const LongRect selected = IntersectLongRects(area, reduced.area);
  if (selected.IsEmpty()) return block;
  const Plane inside = block.At(Block::kColors, selected.TopLeft());
  rows::FillRows(inside, selected.Size(), 255);
  for (const PixelBufferRef& factor : {reduced.mask, reduced.transparency}) {
    if (!factor) continue;
    TFlatPixelBuffer values(selected);
    values.LoadFrom(*factor, OutsideMode::Fill(0));
    rows::MultiplyMasks(inside, values.Pixels(), inside, selected.Size(), {});
  }
  return block;
}

}  // namespace

FilterTarget FilterTarget::Of(const TImageDocument& document, ChannelMask edited, Moves moves) {
  const TImageData& image = *document.ImageData();
  const ChannelMask colors = CompositeMaskForMode(document.Mode());
  FilterTarget target = {.movesPixels = moves == Moves::kColorsAndTransparency, .canvas = image.Bounds()};

  if (const FloatingImageRef& floating = document.Selection().GetFloatingImage()) {
    target.channels = floating->channels;
    target.transparency = floating->Coverage();
    target.area = floating->Bounds();
  } else {
    const SelectedArea selected = document.Selection().GetClippedSelection();
    target.channels = image.GetChannels();
    // Fetched before KeepMasked below, which drops the slot if it isn't edited.
    if (edited & colors) target.transparency = target.channels[kTransparencySlot];
    target.changesTransparency = target.movesPixels && image.TargetTransparencyForMask(edited);
    target.area = document.Selection().HasSelection() ? selected.rect : image.Bounds();
    if (!selected.isSolid) target.mask = selected.mask;
  }
  // The other two of Lab are no amounts of light.
  if (document.Mode() == ImageMode::kLab && (edited & colors) == colors && !target.movesPixels)
    edited &= ~0b110u;
  // Masked first, so that only channels that are kept get cloned.
  target.channels.KeepMasked(edited);
  target.channels = target.channels.Clone();
  if (target.transparency) target.transparency = target.transparency->Clone();

  // Only a complete RGB goes through the effect as colour. Any other slot is a group of its own
  // and is treated as a grey.
  const bool isColor = document.Mode() == ImageMode::kRGB && (edited & colors) == colors;
  if (isColor) target.groups.push_back({0, 1, 2});
  for (const int slot : SlotsInMask(isColor ? 0 : edited & colors)) target.groups.push_back({slot});
  // Counted before the other channels are added, since a group's index tells whether it is on the
  // layer. RGB with one more channel gives two groups, of which one is on the layer.
  target.groupsOnLayer = target.groups.size();
  for (const int slot : SlotsInMask(edited & ~colors)) target.groups.push_back({slot});
  return target;
}

FilterTarget FilterTarget::Reduced(int by, const LongRect& rect) const {
  FilterTarget reduced = *this;
  // At full size nothing is cut: the whole target comes back, whatever `rect` is.
  if (by == 1) return reduced;
  reduced.channels = ReduceChannels(channels, rect, {by});
  reduced.transparency = ReduceChannel(transparency, rect, {by});
  reduced.mask = ReduceChannel(mask, rect, {by});
  reduced.area = ReducedRect(IntersectLongRects(area, rect), by);
  // The canvas isn't cut to `rect`, so sizes that follow from it hold for the whole picture.
  reduced.canvas = ReducedRect(canvas, by);
  return reduced;
}

Scene FilterTarget::SceneAt(int reduction, std::optional<SceneSample>& sample) const {
  return {.reduction = reduction,
          .u = std::sqrt(double(canvas.Width()) * canvas.Height()) / 1000 / reduction,
          .canvas = ReducedRect(channels.Bounds(), reduction),
          .area = ReducedRect(area, reduction),
          .sample = [this, &sample]() -> const SceneSample& {
            // Depends on the full area and not on the scene's reduction, so scenes can share the
            // sample. An area 3000 long is reduced by 6, to 500.
            const int by =
                DivideRounding(std::max(area.Width(), area.Height()), kLongestSample, Rounding::kUp);
            if (!sample) sample.emplace(SceneSample{ReadWithWeights(*this, ReducedRect(area, by), by), by});
            return *sample;
          },
          .read = [this](const LongRect& rect, int by) { return ReadWithWeights(*this, rect, by); }};
}

void FilterTarget::Load(const Group& group, Block& to) const {
  for (int plane = 0; plane < Block::kColors; ++plane) {
    if (plane < std::ssize(group)) {
      LoadPlaneFromPixelBuffer(*channels[group[size_t(plane)]], to.Area(), to[plane],
                               {OutsideMode::kRepeatEdge});
    } else {
      // Plane 0 is loaded by then, so a group needs at least one slot. A coverage plane is left
      // for the caller to fill.
      rows::CopyRows(to[0], to[plane], to.Size());
    }
  }
}
