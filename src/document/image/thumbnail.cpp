/*
 * Makes a small picture of a layer, a channel or the merged photo from a sparse grid of samples.
 * Build gathers the samples, merging them where the subject needs it, lays them on white, brings
 * them into a mode that can be shown, and averages them into screen pixels. IsUpToDate compares
 * the subject, the size and a stamp of counters and settings with those of the last build, and
 * Build leaves early when they agree.
 */
#include "document/image/thumbnail.h"

#include <algorithm>
#include <functional>
#include <string_view>

#include "document/image/dot_range.h"
#include "document/image/image_document.h"
#include "foundation/progress/background_work.h"
#include "graphics/colors/color.h"
#include "pixels/flat_buffer.h"
#include "pixels/neighbourhood/kernels.h"
#include "pixels/rows/coverage_rows.h"
#include "pixels/rows/resample_rows.h"
#include "pixels/tile_iterator.h"
#include "pixels/tile_lock.h"
#include "shell/preferences_record.h"

namespace {

// Each pixel is the mean of so many samples down and across, so the cost does not grow with the photo.
constexpr int kSamplesPerPixel = 6;

// Evenly spread over a length.
std::vector<int32_t> SamplePlaces(int32_t start, int32_t length, int32_t count) {
  // Takes the middle of each of `count` equal stretches: a length of 100 with 6 samples gives 8,
  // 25, 41, 58, 75 and 91. A length shorter than the count repeats places, as 0, 0, 1, 1, 2, 2 for
  // a length of 3. The places never decrease, which the binary search in SampleChannel needs. The
  // product is made in 64 bits, as long sides could overflow 32.
  std::vector<int32_t> places(count);
  for (int32_t i = 0; i < count; ++i)
    places[i] = start + int32_t((2 * int64_t{i} + 1) * length / (2 * count));
  return places;
}

PixelBufferRef SampleChannel(const PixelBufferRef& channel, LongPoint size) {
  if (!channel) return nullptr;
  // The channel's own bounds are spread over the whole of `size`, so samples of several channels
  // match only where those channels have equal bounds.
  const LongRect& bounds = channel->Bounds();
  const std::vector<int32_t> down = SamplePlaces(bounds.top, bounds.Height(), size.v);
  const std::vector<int32_t> across = SamplePlaces(bounds.left, bounds.Width(), size.h);
  // Turns a corner of a tile into the index of the first sample at or after it. With places 8, 25,
  // 41, 58, 75 and 91, a tile from 32 to 64 gets samples 2 and 3. Neighbouring tiles share an edge
  // and so get adjoining ranges: no sample is taken twice, and parallel pieces write to separate
  // pixels.
  const auto firstSampleAt = [&](LongPoint at) {
    return LongPoint{int32_t(std::ranges::lower_bound(down, at.v) - down.begin()),
                     int32_t(std::ranges::lower_bound(across, at.h) - across.begin())};
  };

  const TFlatPixelBuffer samples(LongRect::OfSize(size));
  const Plane to = samples.Pixels();
  ForEachPieceInParallel(TTileIterator(*channel, bounds), Progress::kSilent, [&](const LongRect& tile) {
    const LongRect part =
        LongRect::FromPoints(firstSampleAt(tile.TopLeft()), firstSampleAt(tile.BottomRight()));
    // Many tiles of a large photo hold no sample; leaving here spares locking them.
    if (part.IsEmpty()) return;
    const TTileReadLock from(*channel, tile.TopLeft());
    const bool isBitmap = channel->Depth() == 1;
    for (int32_t v = part.top; v < part.bottom; ++v) {
      for (int32_t h = part.left; h < part.right; ++h) {
        const LongPoint at = {down[v] - tile.top, across[h] - tile.left};
        // A set bit is black, so bitmaps turn into 0 and 255 here, and later steps can treat them
        // as greys.
        to[{v, h}] = isBitmap ? (from.Bits().IsSet(at) ? 0 : 255) : from.Pixels()[at];
      }
    }
  });
  PixelBufferRef sampled = NewPixelBuffer(samples.Bounds());
  samples.StoreInto(*sampled);
  return sampled;
}

ChannelSet SampleChannels(ChannelSet channels, LongPoint size) {
  for (const int slot : SlotsInMask(channels.PresenceMask()))
    channels[slot] = SampleChannel(channels[slot], size);
  return channels;
}

// Merges samples of the layers, which spares merging the whole image.
ChannelSet SampleMergedImage(const TImageData& image, LongPoint size) {
  // The plan has the bounds of the samples but still refers to the layers' full-size channels.
  // Every step, base or clipped, must have its colours, transparency and mask sampled before
  // Build, or the sizes would not agree.
  MergePlan plan = MergePlan::For(image.Layers(), LongRect::OfSize(size), image.Layout().mode);
  const auto sample = [=](MergePlan::Step& step) {
    step.colors = SampleChannels(step.colors, size);
    step.transparency = SampleChannel(step.transparency, size);
    step.mask = SampleChannel(step.mask, size);
  };
  for (MergePlan::Group& group : plan.groups) {
    sample(group.base);
    std::ranges::for_each(group.clipped, sample);
  }
  return TMergedImage().Build(plan, plan.bounds, Progress::kSilent);
}

// Its own channels and, for a layer's colours, the transparency.
ChannelMask SlotsOfSubject(const TImageData& image, ThumbnailSubject subject) {
  // Masks and extra channels go without transparency. That also keeps them from being merged and
  // from being laid on white.
  const ChannelMask slots = ChannelMaskBit(subject.channel);
  return slots & image.LayerChannelMask() ? slots | ChannelMaskBit(kTransparencySlot) : slots;
}

bool MustBeMerged(const TImageData& image, ThumbnailSubject subject) {
  return subject.layer == kMergedLayer && image.NeedsMerge() &&
         IsChannelInMask(kTransparencySlot, SlotsOfSubject(image, subject));
}

// For one that need not be merged.
ChannelSet ChannelsOfSubject(const TImageData& image, ThumbnailSubject subject) {
  // When a merge is pending, callers get here only for channels outside the layers' colours, and
  // those are taken from the image itself.
  ChannelSet channels = subject.layer == kMergedLayer && image.NeedsMerge()
                            ? image.GetChannels()
                            : image.GetLayerChannels(subject.layer);
  channels.KeepMasked(SlotsOfSubject(image, subject));
  return channels;
}

// The preferences belong to the main thread.
bool AreChannelsTinted() {
  // Background work counts as untinted, and the order of the test keeps it from reading the
  // preferences at all.
  return !IsBackgroundWork() && GetPreferences().channelsInColor;
}

std::vector<uint64_t> StampOf(const TImageDocument& document, ThumbnailSubject subject) {
  const TImageData& image = *document.ImageData();
  const IndexedColorTable& table = document.Properties().colorTable;
  // The table is hashed as raw bytes, so a change to any entry changes the stamp. Subject and size
  // are not part of it; IsUpToDate compares them separately.
  std::vector<uint64_t> stamp = {
      static_cast<uint64_t>(document.Mode()), AreChannelsTinted(),
      std::hash<std::string_view>()({reinterpret_cast<const char*>(&table), sizeof table})};
  if (MustBeMerged(image, subject)) {
    stamp.push_back(image.MergedVersion());
  } else {
    // Each present channel adds one count, so a channel that appears or vanishes changes the
    // stamp's length as well.
    for (const TPixelBuffer* channel : ChannelsOfSubject(image, subject).PresentBuffers()) {
      stamp.push_back(channel->ChangeCount());
    }
  }
  return stamp;
}

// One value for each pixel of a thumbnail.
using ThumbnailPlane = std::vector<uint8_t>;

// Sharpened, as so small a picture looks blurred otherwise.
ThumbnailPlane AverageSamples(const TPixelBuffer& samples, LongPoint size) {
  // The samples measure exactly kSamplesPerPixel times the thumbnail each way, so all blocks are
  // full and one length serves for all of them.
  TFlatPixelBuffer flat(samples.Bounds());
  flat.LoadFrom(samples);
  const TFlatPixelBuffer lower(LongRect::OfSize({size.v, samples.Bounds().Width()}));
  rows::BoxReduceVertical(flat.Pixels(), lower.Pixels(), lower.Bounds().Width(),
                          std::vector<int32_t>(size.v, kSamplesPerPixel));
  const TFlatPixelBuffer means(LongRect::OfSize(size));
  rows::BoxReduceHorizontal(lower.Pixels(), means.Pixels(), size.v,
                            std::vector<int32_t>(size.h, kSamplesPerPixel));
  ThumbnailPlane plane(size_t(size.v) * size.h);
  // Reads from `means` and writes to a separate plane, so that no pixel is sharpened from
  // neighbours that are sharpened already.
  RunNeighbourhoodFilter(FilterSourceBlock{means.Pixels(), means.Bounds(), std::nullopt},
                         Plane{plane.data(), size.h}, means.Bounds(), Kernel3x3(rows::SharpenCross));
  return plane;
}

void LayOnWhite(const ChannelSet& samples, ImageMode mode) {
  const PixelBufferRef& transparency = samples[kTransparencySlot];
  // Without transparency the mask is 0 and nothing happens. Only the mode's composite slots are
  // touched, and white is asked for by slot because it differs between modes and channels.
  for (const int slot : SlotsInMask(transparency ? samples.PresenceMask() & CompositeMaskForMode(mode) : 0)) {
    const auto matte = static_cast<rows::Matte>(WhiteInChannel(mode, slot));
    // Walking both buffers together keeps each piece within one tile of either, as the locks need.
    for (const LongRect& piece : TTileIterator({samples[slot].Get(), transparency.Get()}, samples.Bounds())) {
      const TTileReadLock coverage(*transparency, piece.TopLeft());
      const TTileWriteLock colors(*samples[slot], piece.TopLeft());
      rows::ApplyMatte(matte, colors.Pixels(), coverage.Pixels(), colors.Pixels(), piece.Size());
    }
  }
}

// Answers red, green and blue in slots 0 to 2, the order in which ThumbnailPixels reads an RGB
// image.
ChannelSet LookUpColors(const TPixelBuffer& indexes, const IndexedColorTable& table) {
  ChannelSet colors;
  for (int slot = 0; const MapTable& component : {table.red, table.green, table.blue}) {
    colors[slot] = indexes.Clone();
    colors[slot++]->MapThroughTable(component);
  }
  return colors;
}

// Absent channels hold no light, no tint and no ink. In a mode without a composite the first one is a grey.
std::vector<uint32_t> ThumbnailPixels(const ChannelSet& samples, ImageMode mode, LongPoint size) {
  const size_t count = size_t(size.v) * size.h;
  // This is what tints a single channel: red alone gets 0 for green and blue and shows in shades
  // of red. In Lab, 128 is the neutral middle.
  const uint8_t empty = mode == ImageMode::kRGB ? 0 : mode == ImageMode::kLab ? 128 : 255;
  std::vector<ThumbnailPlane> planes;
  // Absent slots get a plane too, since the switch below finds the planes by position.
  for (const int slot : SlotsInMask(CompositeMaskForMode(mode))) {
    planes.push_back(samples[slot] ? AverageSamples(*samples[slot], size) : ThumbnailPlane(count, empty));
  }

  std::vector<uint32_t> pixels(count);
  for (size_t i = 0; i < count; ++i) {
    ColorSpec color;
    switch (mode) {
      case ImageMode::kRGB: color.SetRGB8(planes[0][i], planes[1][i], planes[2][i]); break;
      case ImageMode::kLab: color.SetLab8({planes[0][i], planes[1][i], planes[2][i]}); break;
      case ImageMode::kCMYK: color.SetCMYK8({planes[0][i], planes[1][i], planes[2][i], planes[3][i]}); break;
      default: color.SetRGB8(planes[0][i], planes[0][i], planes[0][i]);
    }
    pixels[i] = ToPixel(color.GetScreenRGB());
  }
  return pixels;
}

}  // namespace

LongPoint ThumbnailSizeFor(LongPoint imageSize, LongPoint room) {
  // The tighter side sets the scale: 3000 by 4000 in a room of 100 by 100 gives 75 by 100. A strip
  // of 10 by 5000 would round to a height of 0, which is raised to 1.
  const double scale = std::min(double(room.v) / imageSize.v, double(room.h) / imageSize.h);
  const auto scaled = [=](int32_t side) { return std::max(1, static_cast<int32_t>(side * scale + 0.5)); };
  return {scaled(imageSize.v), scaled(imageSize.h)};
}

bool TThumbnail::IsUpToDate(const TImageDocument& document, ThumbnailSubject subject, LongPoint size) const {
  // The stamp comes last, as it must be put together first and the other comparisons often settle
  // the matter.
  return subject == subject_ && size == size_ && StampOf(document, subject) == stamp_;
}

void TThumbnail::Build(const TImageDocument& document, ThumbnailSubject subject, LongPoint size) {
  if (IsUpToDate(document, subject, size)) return;
  const TImageData& image = *document.ImageData();
  const LongPoint sampleSize = {size.v * kSamplesPerPixel, size.h * kSamplesPerPixel};
  ChannelSet samples = MustBeMerged(image, subject)
                           ? SampleMergedImage(image, sampleSize)
                           : SampleChannels(ChannelsOfSubject(image, subject), sampleSize);
  ImageMode mode = document.Mode();
  // Has to come before the next line, which drops the transparency unless it is the subject
  // itself.
  LayOnWhite(samples, mode);
  samples.KeepMasked(ChannelMaskBit(subject.channel));

  const bool isTinted = AreChannelsTinted() && !document.IsExtraChannel(subject.channel);
  // Slot 0 is missing when an extra channel or a mask is shown; its values are no indexes and must
  // not go through the table.
  if (samples[0] && (mode == ImageMode::kIndexed || mode == ImageMode::kDuotone)) {
    samples = LookUpColors(*samples[0], document.Properties().colorTable);
    mode = ImageMode::kRGB;
  } else if (subject.channel >= 0 && !isTinted) {
    // Greyscale reads its one plane from slot 0, so the chosen channel moves there.
    samples[0] = samples[subject.channel];
    mode = ImageMode::kGreyscale;
  } else if (const DotRange dots = DotRangeOf(document); dots != DotRange{}) {
    // The samples are buffers of their own, so mapping them in place leaves the document's pixels
    // alone.
    for (const int slot : SlotsInMask(samples.PresenceMask())) {
      samples[slot]->MapThroughTable(TableBetweenDotRanges(dots, {}));
    }
  }

  pixels_ = ThumbnailPixels(samples, mode, size);
  stamp_ = StampOf(document, subject);
  subject_ = subject;
  size_ = size;
}

// The map points into `pixels_`, so it holds only until the next rebuild or the end of this
// object. Rows follow each other without padding: a width of 100 takes 400 bytes.
PixelMapRecord TThumbnail::PixelMap() const {
  PixelMapRecord map;
  map.base = reinterpret_cast<const uint8_t*>(pixels_.data());
  map.rowBytes = size_t(size_.h) * sizeof(uint32_t);
  map.bounds = LongRect::OfSize(size_);
  return map;
}
