/*
 * Makes the documents that a photo is printed from. A print document starts empty at the wanted
 * size and is then filled from a rectangle of the source in one of two ways. Without visible
 * artwork the photo is flattened, converted and resampled as one picture; with it, each layer is
 * scaled by itself, so that drawings can be made at the print's own size. Both ways share one
 * Resampler, which holds the mapping from the rectangle to the print and polls before each
 * channel, so that a cancel gets through.
 */
#include "print/job/print_document.h"

#include <algorithm>
#include <cmath>

#include "commands/convert/convert_channels.h"
#include "commands/transform/layer_source.h"
#include "document/image/image_document.h"
#include "foundation/progress/progress.h"
#include "pixels/transform/resample.h"
#include "print/job/print_hooks.h"
#include "shell/preferences_record.h"

namespace {

constexpr int32_t kRowsMergedAtOnce = 512;

// The pixels of an indexed photo are numbers of colours, which cannot be averaged, so it goes to
// RGB. A bitmap has nothing between black and white and needs greys.
ImageMode ModeToResample(ImageMode mode) {
  if (mode == ImageMode::kIndexed) return ImageMode::kRGB;
  return mode == ImageMode::kBitmap || ColorChannelCountForMode(mode) == 0 ? ImageMode::kGreyscale : mode;
}

class Resampler {
public:
  Resampler(const LongRect& from, const LongRect& to, const PrintPoll& poll)
      : from_(from), to_(to), poll_(poll) {}

  // Null stays null, so callers need not check for a missing channel. Other depths are brought to
  // 8 bits first, which is what MakePrintDocumentLike sets up.
  PixelBufferRef operator()(const PixelBufferRef& channel) const {
    if (!channel) return nullptr;
    poll_();
    PixelBufferRef resampled = NewPixelBuffer(to_);
    ResampleChannel(channel->Depth() == 8 ? *channel : *ChannelAtDepth(*channel, 8), *resampled, from_, to_,
                    GetPreferences().interpolation);
    return resampled;
  }

  ChannelSet operator()(ChannelSet channels) const {
    for (const int slot : SlotsInMask(channels.PresenceMask())) channels[slot] = (*this)(channels[slot]);
    return channels;
  }

  bool Enlarges() const { return to_.Height() > from_.Height() || to_.Width() > from_.Width(); }

  // Divides by the sides of the source rectangle, which must not be empty. With columns 36 to 72
  // going to a print 150 wide, column 0 lands at (0 - 36) * 150 / 36 = -150, so a result may lie
  // outside the print.
  RealPoint Scaled(RealPoint at) const {
    return {(at.v - from_.top) * to_.Height() / from_.Height(),
            (at.h - from_.left) * to_.Width() / from_.Width()};
  }
  LongRect Scaled(const LongRect& rect) const {
    return LongRect::FromPoints(Round(Scaled(ToRealPoint(rect.TopLeft()))),
                                Round(Scaled(ToRealPoint(rect.BottomRight()))));
  }

private:
  LongRect from_;
  LongRect to_;
  const PrintPoll& poll_;
};

ChannelSet FlatColors(const TImageDocument& source, const LongRect& rect, const ColorModel& model,
                      const PrintPoll& poll) {
  // What is merged is kept, so this only spreads the wait.
  for (int32_t top = rect.top; top < rect.bottom; top += kRowsMergedAtOnce) {
    poll();
    // The last strip ends at the rectangle's bottom: 1300 rows go as 512, 512 and 276.
    source.GetMergedChannels({top, rect.left, std::min(top + kRowsMergedAtOnce, rect.bottom), rect.right});
  }
  return ConvertChannelSetMode(source.GetFlattenedChannels(rect), ColorModel::Of(source), model,
                               Progress::kSilent);
}

// The layer is asked first, because drawArtwork is empty by default and calling it then would
// throw. Protect hands back a failure instead of passing it on, so false means either no drawing
// or one that failed.
bool DrawArtwork(const TLayer& source, TLayer& print, const LongRect& scaledBounds, ImageMode mode) {
  const PrintHooks& hooks = GetPrintHooks();
  return hooks.hasArtwork(source) && !Protect([&] { hooks.drawArtwork(source, print, scaledBounds, mode); });
}

// From the pixels that it had before it was made smaller. Answers whether it has such, and shows here. A
// preview has no use for them.
bool DrawSource(const TLayer& source, TLayer& print, const Resampler& resample, ImageMode mode) {
  if (!source.alternate.source || !resample.Enlarges()) return false;
  LayerSource scaled = *source.alternate.source;
  for (RealPoint& corner : scaled.corners) corner = resample.Scaled(corner);
  if (!CanQuadHoldPixels(scaled.corners)) return false;
  const LongRect place = QuadBounds(RoundQuad(scaled.corners));
  // A picture wholly outside the print, such as one beside the printed selection, is left to the
  // resampler.
  if (IntersectLongRects(print.channels.Bounds(), place).IsEmpty()) return false;
  ShowSource(print, scaled, mode);
  print.alternate = {};
  return true;
}

void AddLayersAtResolution(const TImageDocument& source, TImageData& print, const Resampler& resample) {
  for (int index = 0; const auto& [layer, grouping] : source.ImageData()->Layers()) {
    // A hidden one stays, since it hides those that are grouped with it.
    const LayerRef copy = layer->CloneEmpty(print.Bounds());
    if (layer->visible) {
      if (!DrawArtwork(*layer, *copy, resample.Scaled(source.GetBounds()), source.Mode()) &&
          !DrawSource(*layer, *copy, resample, source.Mode()))
        copy->channels = resample(layer->channels);
      // Needed whichever way the colours came, since the hook for drawings fills only colours and
      // transparency.
      copy->mask = resample(layer->mask);
    }
    print.AddLayer(index++, copy, grouping);
  }
}

}  // namespace

std::unique_ptr<TImageDocument> CopyForPrinting(const TImageDocument& document) {
  auto copy = CopyWithoutPrompts(document);
  // The move is needed because the two branches make one value, and a unique_ptr cannot be copied
  // into it.
  return copy ? std::move(copy) : document.Duplicate(TImageDocument::Duplication::kKeepLayers);
}

std::unique_ptr<TImageDocument> MakePrintDocumentLike(const TImageDocument& source, LongPoint size) {
  auto print = std::make_unique<TImageDocument>();
  const ImageMode mode = ModeToResample(source.Mode());
  print->SetFormat(size, {mode, 8, ColorChannelCountForMode(mode)}, kErrOutOfMemory);
  print->Properties() = source.Properties();
  return print;
}

void FlattenAtResolution(const TImageDocument& source, const LongRect& sourceRect, TImageDocument& print,
                         const PrintPoll& poll) {
  const TNoProgressSection noProgress;
  const Resampler resample(sourceRect, print.GetBounds(), poll);
  if (HasVisibleArtwork(source)) return AddLayersAtResolution(source, *print.ImageData(), resample);
  // Resampled last, once the colours are in the print's mode, where they can be averaged.
  print.ImageData()->SetChannels(resample(FlatColors(source, sourceRect, ColorModel::Of(print), poll)));
}

bool HasVisibleArtwork(const TImageDocument& document) {
  return std::ranges::any_of(document.ImageData()->Layers(), [](const LayerEntry& entry) {
    return entry.layer->visible && GetPrintHooks().hasArtwork(*entry.layer);
  });
}

std::optional<HalftoneScreen> ChosenScreen(const TImageDocument& document) {
  const PrintSettings& settings = document.Properties().printSettings;
  const auto unlessDefault = [](ScreenFlags flags, const HalftoneScreen& screen) {
    return flags.printerDefault ? std::nullopt : std::optional(screen);
  };
  switch (document.Mode()) {
    case ImageMode::kBitmap: return std::nullopt;
    case ImageMode::kIndexed:
    case ImageMode::kRGB:
    case ImageMode::kCMYK:
    case ImageMode::kLab:
      return unlessDefault(settings.colorScreens.flags, settings.colorScreens.screens.back());
    case ImageMode::kDuotone:
      return unlessDefault(settings.duotoneScreens.flags, settings.duotoneScreens.screens.front());
    default: return unlessDefault(settings.grayScreen.flags, settings.grayScreen.screen);
  }
}
