/*
 * Converts colour channels from one image mode to another, by way of 8-bit RGB where values must
 * be computed. ConvertChannelSetMode first checks whether clones will do; if not, ComputeColors
 * brings the samples to 8 bits and the full dot range, then takes pieces through RGB in parallel.
 * ConvertChannelsForDocument builds on this: it picks the slots that form a picture on either
 * side, converts them, and then pairs up the remaining channels.
 */
#include "commands/convert/convert_channels.h"

#include <algorithm>
#include <optional>
#include <vector>

#include "commands/convert/color_block.h"
#include "document/image/dot_range.h"
#include "document/image/image_document.h"
#include "pixels/flat_buffer.h"
#include "pixels/rows/ink_rows.h"
#include "pixels/rows/palette_rows.h"
#include "pixels/tile_iterator.h"

namespace {

bool IsHueMode(ImageMode mode) {
  return mode == ImageMode::kHSL || mode == ImageMode::kHSB;
}

bool HoldsGreys(ImageMode mode) {
  return mode == ImageMode::kBitmap || mode == ImageMode::kGreyscale || mode == ImageMode::kDuotone;
}

void HuesToRGB(ColorBlock& block, ImageMode mode) {
  const auto convert = mode == ImageMode::kHSL ? rows::HSLToXRGB : rows::HSBToXRGB;
  block.MapColors([&](RGB8 color) {
    // The row function works on packed pixels, so each colour passes through a single one that is
    // both input and output.
    uint32_t pixel = OpaquePixel(color[0], color[1], color[2]);
    convert({&pixel, 1}, {1, 1});
    return RGB8{LaneOf(pixel, Lane::kRed), LaneOf(pixel, Lane::kGreen), LaneOf(pixel, Lane::kBlue)};
  });
}

RGB8 RGBOfLab(Lab8 lab) {
  ColorSpec color;
  color.SetLab8(lab);
  return color.GetRGB8();
}

void BlockToRGB(ColorBlock& block, const ColorModel& from) {
  switch (from.mode) {
    case ImageMode::kRGB: return;
    case ImageMode::kCMYK: return rows::CombineInks(block.Colors(), block.Spare(), block.Size());
    case ImageMode::kLab: return block.MapColors(RGBOfLab);
    case ImageMode::kHSL:
    case ImageMode::kHSB: return HuesToRGB(block, from.mode);
    case ImageMode::kIndexed:
    case ImageMode::kDuotone:
      // Only the first sample counts, as an index into all three columns of the table: 7 becomes
      // red[7], green[7], blue[7].
      return block.MapColors([&table = from.table](RGB8 samples) {
        return RGB8{table.red[samples[0]], table.green[samples[0]], table.blue[samples[0]]};
      });
    default: return block.MapColors([](RGB8 samples) { return RGB8{samples[0], samples[0], samples[0]}; });
  }
}

// Answers the planes that hold the result.
std::vector<Plane> BlockFromRGB(ColorBlock& block, ImageMode mode,
                                const std::optional<rows::InverseColorTable>& inverse) {
  switch (mode) {
    case ImageMode::kRGB: return {block[0], block[1], block[2]};
    case ImageMode::kCMYK:
      // The inks overwrite the three colour planes, and black goes into the spare one.
      rows::SeparateInks(block.Colors(), block.Spare(), block.Size());
      return {block[0], block[1], block[2], block.Spare()};
    case ImageMode::kLab:
      block.MapColors([](RGB8 color) { return ColorSpec::FromRGB8(color[0], color[1], color[2]).GetLab8(); });
      return {block[0], block[1], block[2]};
    case ImageMode::kIndexed:
      // The table is dereferenced unchecked, so the caller must have built it for an indexed
      // target, as ComputeColors does.
      rows::MapThroughInverseTable(block.ConstColors(), block.Spare(), block.Size(), *inverse);
      return {block.Spare()};
    default: rows::PlanesToGray(block.ConstColors(), block.Spare(), block.Size()); return {block.Spare()};
  }
}

void ChangeDotRange(const ChannelSet& inks, DotRange from, DotRange to) {
  // Models other than CMYK carry the default range, so they leave here, before the loop reaches
  // for four channels they may not have. The loop changes the buffers in place; callers must pass
  // copies of their own.
  if (from == to) return;
  const MapTable table = TableBetweenDotRanges(from, to);
  for (int slot = 0; slot < ColorChannelCountForMode(ImageMode::kCMYK); ++slot)
    inks[slot]->MapThroughTable(table);
}

ChannelSet ComputeColors(ChannelSet colors, const ColorModel& from, const ColorModel& to, Progress progress) {
  // Replaces each channel by a copy, which also keeps the dot range mapping below away from the
  // caller's buffers.
  for (int slot = 0; slot < from.CountChannels(); ++slot) colors[slot] = ChannelAtDepth(*colors[slot], 8);
  ChangeDotRange(colors, from.dots, {});
  std::optional<rows::InverseColorTable> inverse;
  if (to.mode == ImageMode::kIndexed) {
    inverse = rows::BuildInverseColorTable({to.table.red, to.table.green, to.table.blue});
  }

  const LongRect bounds = colors[0]->Bounds();
  const ChannelSet result = ChannelSet::Allocate(ChannelMaskOfFirst(to.CountChannels()), bounds);
  // Each piece has its own block and writes only its own rectangle; the inverse table is shared
  // but only read.
  ForEachPieceInParallel(TTileIterator(*result[0], bounds), progress, [&](const LongRect& piece) {
    ColorBlock block(colors, from.CountChannels(), piece);
    BlockToRGB(block, from);
    for (int slot = 0; const Plane& plane : BlockFromRGB(block, to.mode, inverse)) {
      StorePlaneInPixelBuffer(*result[slot++], piece, plane);
    }
  });
  ChangeDotRange(result, {}, to.dots);
  return result;
}

// The slots of a set that make up a picture, and the others.
struct PictureSlots {
  ColorModel model;
  int first = 0;
  std::vector<int> others = {};
};

// Two or more colour channels, or all that the mode has, form a picture in the document's mode.
// Otherwise the first channel present is a grey picture and the rest are others. In an RGB
// document, slots 0 and 1 are thus RGB with slot 2 missing, whereas slots 1 and 3 are a grey
// picture in slot 1 and an alpha channel in slot 3. Transparency alone is no picture and fails.
PictureSlots FindPicture(const DocumentChannels& side) {
  const ChannelMask present = side.channels.PresenceMask() & ChannelMaskOfFirst(kTransparencySlot);
  const ColorModel model = ColorModel::Of(side.document);
  const ChannelMask all = ChannelMaskOfFirst(model.CountChannels());
  if ((present & all) == all || CountMaskBits(present & all) > 1)
    return {model, 0, SlotsInMask(present & ~all)};

  if (present == 0) FailProgramError();
  const int first = FirstChannelInMask(present);
  return {{ImageMode::kGreyscale}, first, SlotsInMask(present & ~ChannelMaskBit(first))};
}

ChannelSet ColorsOfPicture(const DocumentChannels& side, const PictureSlots& picture) {
  const ImageMode mode = picture.model.mode;
  // For inks 255 means none, so a missing ink adds no colour; 128 is neutral for the two colour
  // axes of Lab.
  const uint8_t blank = mode == ImageMode::kCMYK ? 255 : mode == ImageMode::kLab ? 128 : 0;
  ChannelSet colors;
  for (int slot = 0; slot < picture.model.CountChannels(); ++slot) {
    const PixelBufferRef& channel = side.channels[picture.first + slot];
    colors[slot] = channel ? channel->CloneRect(side.rect) : NewConstantPixelBuffer(side.rect, 8, blank);
  }
  return colors;
}

}  // namespace

ColorModel ColorModel::Of(const TImageDocument& document) {
  const ImageMode mode = document.Mode();
  if (mode == ImageMode::kIndexed || mode == ImageMode::kDuotone) {
    return {mode, document.Properties().colorTable};
  }
  if (mode == ImageMode::kCMYK) return {.mode = mode, .dots = DotRangeOf(document)};
  // A hue mode counts only for a flat image with at least three channels; else the first channel
  // is read as grey.
  const bool hasHues = IsHueMode(mode) && document.IsFlat() && document.CountChannels() >= 3;
  return {hasHues || ColorChannelCountForMode(mode) > 0 ? mode : ImageMode::kGreyscale};
}

int ColorModel::CountChannels() const {
  return IsHueMode(mode) ? 3 : std::max(ColorChannelCountForMode(mode), 1);
}

PixelBufferRef ChannelAtDepth(const TPixelBuffer& channel, int depth) {
  if (channel.Depth() == depth) return channel.Clone();
  const PixelBufferRef copy = NewPixelBuffer(channel.Bounds(), depth);
  channel.CopyAllTo(*copy);
  return copy;
}

ChannelSet ConvertChannelSetMode(const ChannelSet& colors, const ColorModel& from, const ColorModel& to,
                                 Progress progress) {
  const bool spreadsGrey = from.mode == ImageMode::kGreyscale && to.mode == ImageMode::kRGB;
  const bool keepsInks = from.mode == ImageMode::kCMYK && to.mode == ImageMode::kCMYK;
  // Equality includes the colour table, so two indexed images with different tables are computed
  // through RGB. Inks are kept because combining and separating them again could change how much
  // black they use.
  const bool keepsValues = from == to || keepsInks || (HoldsGreys(from.mode) && HoldsGreys(to.mode));
  if (!spreadsGrey && !keepsValues) return ComputeColors(colors, from, to, progress);

  ChannelSet result;
  // Grey to RGB clones slot 0 three times; the other cases clone slot for slot.
  for (int slot = 0; slot < to.CountChannels(); ++slot)
    result[slot] = colors[spreadsGrey ? 0 : slot]->Clone();
  ChangeDotRange(result, from.dots, to.dots);
  return result;
}

ColorConversion ConversionBetween(const TImageDocument& source, const TImageDocument& target) {
  // The models are captured by value, so the function doesn't refer to the documents themselves.
  return [from = ColorModel::Of(source), to = ColorModel::Of(target)](const ChannelSet& colors) {
    ChannelSet converted = ConvertChannelSetMode(colors, from, to, Progress::kSilent);
    // Cloned channels may still have another depth, which the computed ones never do.
    for (const int slot : SlotsInMask(converted.PresenceMask()))
      converted[slot] = ChannelAtDepth(*converted[slot], 8);
    return converted;
  };
}

void ConvertChannelsForDocument(const DocumentChannels& from, const DocumentChannels& to, Progress progress) {
  if (from.rect.Size() != to.rect.Size()) FailProgramError();
  if (to.rect.IsEmpty()) return;
  const auto put = [&](const PixelBufferRef& channel, int slot, uint8_t otherwise = 0) {
    // A slot that the target doesn't have is skipped, so callers may offer every channel.
    if (!to.channels[slot]) return;
    if (!channel) return to.channels[slot]->FillRect(to.rect, otherwise);
    channel->CopyOffsetTo(to.rect.TopLeft() - from.rect.TopLeft(), *to.channels[slot], to.rect);
  };

  const PictureSlots source = FindPicture(from);
  const PictureSlots target = FindPicture(to);
  const ChannelSet colors =
      ConvertChannelSetMode(ColorsOfPicture(from, source), source.model, target.model, progress);
  for (const int slot : SlotsInMask(colors.PresenceMask())) put(colors[slot], target.first + slot);

  // Pairs by position, not by slot number: with source slot 3 and target slots 4 and 5, slot 4
  // gets the copy and slot 5 its fill value.
  for (size_t index = 0; const int slot : target.others) {
    const PixelBufferRef partner =
        index < source.others.size() ? from.channels[source.others[index++]] : nullptr;
    put(partner, slot, to.document.ChannelFillValue(slot));
  }
  // A source without transparency counts as opaque throughout.
  put(from.channels[kTransparencySlot], kTransparencySlot, 255);
}
