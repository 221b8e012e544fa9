/*
 * Turns colours into the bytes that channels hold, and the pixels of channels back into one mean
 * colour. The fill functions choose between a layer's own empty value and the background colour,
 * which passes through ColorChannelValue. In the other direction SampleAverageColor clips the
 * rectangle and picks the merged channels, WeighValues reduces each one to 256 weights, and
 * MeanValue makes a component of these. The transparency weighs the colour channels but not the
 * extra ones.
 */
#include "document/image/channel_values.h"

#include <array>
#include <numeric>

#include "document/image/image_document.h"
#include "pixels/flat_buffer.h"
#include "pixels/tile_iterator.h"

namespace {

// How much weight the pixels of each value have.
using ValueWeights = std::array<int64_t, 256>;

// Of 16-bit samples the high bytes count. Without a transparency each pixel weighs 1.
ValueWeights WeighValues(const TPixelBuffer& channel, const TPixelBuffer* transparency,
                         const LongRect& rect) {
  ValueWeights weights = {};
  for (const LongRect& piece : TTileIterator({&channel, transparency}, rect)) {
    // At least 8 bits, so that a bitmap's pixels can also serve as an index into the weights.
    TFlatPixelBuffer values(piece, std::max(channel.Depth(), 8));
    TFlatPixelBuffer coverage(piece);
    LoadPlaneFromPixelBuffer(channel, piece, values.Pixels());
    transparency ? coverage.LoadFrom(*transparency) : coverage.Fill(1);
    for (LongPoint at; at.v < piece.Height(); ++at.v) {
      for (at.h = 0; at.h < piece.Width(); ++at.h) weights[values.Pixels()[at]] += coverage.Pixels()[at];
    }
  }
  return weights;
}

// Of what the values stand for in the table, or of themselves. Some value must have weight.
uint8_t MeanValue(const ValueWeights& weights, const MapTable* table = nullptr) {
  const int64_t total = std::accumulate(weights.begin(), weights.end(), int64_t{0});
  // Starting from half the total rounds to the nearest value: one pixel of 10 and one of 11 give
  // (1 + 21) / 2 = 11.
  int64_t sum = total / 2;
  for (int value = 0; value < 256; ++value) sum += weights[value] * (table ? (*table)[value] : value);
  return static_cast<uint8_t>(sum / total);
}

// `channels` are those that are sampled.
ColorSpec MeanColor(const TImageDocument& document, const ChannelSet& channels,
                    const TPixelBuffer* transparency, const LongRect& rect) {
  const auto weigh = [&](int slot) {
    return WeighValues(*channels[slot], document.IsExtraChannel(slot) ? nullptr : transparency, rect);
  };
  // `absent` stands in for a colour channel that is not sampled.
  const auto mean = [&](int slot, uint8_t absent) {
    return channels[slot] ? MeanValue(weigh(slot)) : absent;
  };
  const int first = channels.FirstPresentIndex();
  const int colorCount =
      CountMaskBits(channels.PresenceMask() & ChannelMaskOfFirst(document.CountColorChannels()));

  ColorSpec color;
  if (document.Mode() == ImageMode::kIndexed && first == 0) {
    const IndexedColorTable& table = document.Properties().colorTable;
    // Weighed once and used for three columns, so that colours are averaged and not indices. Equal
    // shares of two entries with red 0 and 200 give a red of 100, whatever entries lie between
    // them.
    const ValueWeights weights = weigh(0);
    color.SetRGB8(MeanValue(weights, &table.red), MeanValue(weights, &table.green),
                  MeanValue(weights, &table.blue));
  } else if (document.Mode() == ImageMode::kRGB && colorCount > 1) {
    color.SetRGB8(mean(0, 0), mean(1, 0), mean(2, 0));
  } else if (document.Mode() == ImageMode::kLab && colorCount > 1) {
    color.SetLab8({mean(0, 128), mean(1, 128), mean(2, 128)});
  } else if (document.Mode() == ImageMode::kCMYK && colorCount > 1) {
    color.SetCMYK8({mean(0, 255), mean(1, 255), mean(2, 255), mean(3, 255)});
  } else {
    // For a lone channel of several, or extra channels alone, the first one present decides. The
    // caller makes sure that there is one.
    color.SetGrayByte(mean(first, 0));
  }
  return color;
}

}  // namespace

uint8_t ColorChannelValue(const TImageDocument& document, const ColorSpec& color, ChannelMask edited,
                          int slot) {
  if (document.IsExtraChannel(slot)) return color.GetGrayByte();
  // With a single colour channel edited, a colour counts as its grey, except where it is already
  // given in the document's own space of RGB or Lab: then the slot's component is used.
  const bool inColor = CountMaskBits(edited & CompositeMaskForMode(document.Mode())) > 1;
  const RGB8 rgb = color.GetRGB8();
  switch (document.Mode()) {
    // Dark greys, below 128, become 255 and light ones 0, the reverse of what a greyscale channel
    // gets.
    case ImageMode::kBitmap: return color.GetGrayByte() < 128 ? 255 : 0;
    case ImageMode::kIndexed: return NearestColorIndex(document.Properties().colorTable, rgb);
    case ImageMode::kRGB:
      return inColor || color.Space() == ColorSpace::kRGB ? rgb[slot] : RGBLuminance(rgb[0], rgb[1], rgb[2]);
    case ImageMode::kCMYK: return inColor ? color.GetCMYK8()[slot] : color.GetGrayByte();
    case ImageMode::kLab:
      return inColor || color.Space() == ColorSpace::kLab ? color.GetLab8()[slot] : color.GetGrayByte();
    default: return color.GetGrayByte();
  }
}

uint8_t DefaultFillValue(const TImageDocument& document, int slot) {
  const LayerRef target = document.ImageData()->GetTargetLayerRef();
  return document.ChannelFillValue(slot, target ? target->info.blendMode : BlendMode::kNormal);
}

uint8_t MaskFillValue(const TImageDocument& document, int slot) {
  // Asked first because GetChannelIndicates follows the inversion of the layer's mask, while this
  // value stays 0 either way.
  if (slot == document.MaskSlot()) return 0;
  return document.GetChannelIndicates(slot) == ChannelIndicates::kMaskedAreas ? 255 : 0;
}

uint8_t FillValueForSelection(const TImageDocument& document, ChannelMask edited, int slot) {
  // Emptiness is possible only if the target has a transparency for these channels and the
  // floating selection does not hold all of them. Extra channels other than the transparency
  // always take the background colour.
  const bool leavesNothing = document.ImageData()->TargetTransparencyForMask(edited) &&
                             !document.Selection().FloatingHasAllChannels(edited) &&
                             (slot == kTransparencySlot || !document.IsExtraChannel(slot));
  return leavesNothing ? DefaultFillValue(document, slot)
                       : ColorChannelValue(document, GetPaintColor(PaintColor::kBackground), edited, slot);
}

std::optional<ColorSample> SampleAverageColor(const TImageDocument& document, const LongRect& rect,
                                              ChannelMask channels) {
  return SampleAverageColor(document, *document.ImageData(), rect, channels);
}

std::optional<ColorSample> SampleAverageColor(const TImageDocument& document, const TImageData& image,
                                              const LongRect& rect, ChannelMask channels) {
  const LongRect area = IntersectLongRects(rect, document.GetBounds());
  if (area.IsEmpty()) return std::nullopt;
  ChannelSet sampled = image.GetMergedChannels(area);
  const bool hasColors = (channels & CompositeMaskForMode(document.Mode())) != 0;
  // Must be fetched before KeepMasked, whose mask covers only the slots below the transparency.
  // Without colour channels it stays null, so no alpha is reported.
  const PixelBufferRef transparency = hasColors ? sampled[kTransparencySlot] : nullptr;
  sampled.KeepMasked(channels & ChannelMaskOfFirst(kTransparencySlot));
  if (!sampled.FirstPresent()) return std::nullopt;
  // Without any coverage the weights would add up to zero, and MeanValue divides by their sum.
  if (transparency && transparency->GetContentBoundsInRect(area, 0).IsEmpty()) return std::nullopt;

  ColorSample sample = {MeanColor(document, sampled, transparency.Get(), area)};
  // Here each pixel weighs 1: half at 255 and half at 0 give an alpha of 128.
  if (transparency) sample.alpha = MeanValue(WeighValues(*transparency, nullptr, area));
  return sample;
}
