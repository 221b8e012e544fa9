/*
 * Supplies the photo as it was earlier, from its file or from a snapshot. The file is read into a
 * temporary document, brought to the working form, turned as the photo has been since, and kept
 * with the document for later calls. Mode and depth are compared on each call, as they may change
 * after the reading. Channels are then matched to the target layer's slots of today.
 */
#include "commands/fill/earlier_images.h"

#include <cmath>

#include "codes/commands/canvas.h"
#include "codes/commands/fill.h"
#include "commands/convert/mode_change.h"
#include "commands/selection/selection_masks.h"
#include "document/formats/file_format.h"
#include "document/image/image_document.h"
#include "document/saving/file_events.h"
#include "document/view/image_view.h"
#include "foundation/files/disk_file.h"
#include "foundation/progress/progress.h"
#include "pixels/transform/flip.h"

namespace {

// Of the matrices of several turns.
constexpr double kRoundingError = 1e-6;

// Whatever a file holds, its photo is worked on in RGB with 8 bits.
void ConvertAsOnOpening(TImageDocument& saved, const TImageDocument& document) {
  // Only a document in RGB with 8 bits asks for this. In any other mode the file is left as read,
  // so a greyscale photo can still match its greyscale file.
  const bool isInWorkingForm = document.Mode() == ImageMode::kRGB && document.Depth() == 8;
  if (isInWorkingForm && (saved.Mode() != ImageMode::kRGB || saved.Depth() != 8))
    ConvertDocumentMode(saved, {ImageMode::kRGB});
}

// How the photo was turned since it was saved. Nothing if it has also changed its shape or its place.
std::optional<Flips> TurnsSinceSaved(const TImageDocument& document, const LongRect& saved) {
  // A quarter turn with a = 0, b = 1, c = -1, d = 0 transposes, since 0 < 1, and flips vertically,
  // since c is negative. A half turn has a = d = -1 and gives both flips without transposing.
  const AffineMatrix& map = document.Properties().sinceSaved;
  const bool transposes = std::abs(map.a) < std::abs(map.b);
  // Sums the two entries that are zero in a pure turn or flip. Any other angle leaves something
  // here: at 45 degrees all four are about 0.7 in size.
  const double slant = transposes ? std::abs(map.a) + std::abs(map.d) : std::abs(map.b) + std::abs(map.c);
  const LongRect now = LongRect::FromPoints(Round(map.Apply(ToRealPoint(saved.TopLeft()))),
                                            Round(map.Apply(ToRealPoint(saved.BottomRight()))));
  // The saved corners, mapped, must also land on the present bounds, or pixels of the two images
  // would not lie over each other.
  if (slant > kRoundingError || now != document.GetBounds()) return std::nullopt;
  return Flips{.horizontal = (transposes ? map.b : map.a) < 0,
               .vertical = (transposes ? map.c : map.d) < 0,
               .transpose = transposes};
}

ImageDataRef Turned(const TImageData& image, Flips flips) {
  const TProgressTask task(kCmdRotate);
  // The size has width and height exchanged if the flips transpose. The copying below relies on
  // the empty clone having a buffer for each channel that is present here, in the same layers.
  const ImageDataRef turned = image.CloneEmpty(LongRect::OfSize(flips.SizeAfter(image.Bounds().Size())));
  const auto turn = [&](const ChannelSet& from, const ChannelSet& to) {
    for (const int slot : SlotsInMask(from.PresenceMask()))
      CopyFlippedTransposed(*from[slot], *to[slot], flips);
  };
  turn(image.GetAlphaChannels(), turned->GetAlphaChannels());
  for (int index = 0; index < std::ssize(image.Layers()); ++index)
    turn(image.GetLayerChannels(index), turned->GetLayerChannels(index));
  return turned;
}

ImageDataRef ReadSavedImage(const TImageDocument& document) {
  if (document.GetFileHandler().Origin().empty() || !document.FileFormat()) RaiseFailure(kErrNoSavedVersion);
  // Reads with a clone of the format, so the document keeps its own format object while the
  // temporary one is filled.
  TImageDocument saved(document.FileFormat()->CloneFormat());
  const auto failure = Protect([&] {
    TDiskFile file(document.GetFileHandler().Origin());
    saved.FileFormat()->ReadDocument(saved, file);
    // Sends the file through what is done to every photo on opening, such as the change from HSL
    // to RGB. This comes before the working form is checked.
    GetFileEvents().read.Emit(saved);
    ConvertAsOnOpening(saved, document);
  });
  // A silent failure keeps its code and so stays silent; all others become one message about the
  // saved version.
  if (failure) RaiseFailure(failure->IsSilent() ? failure->code : kErrSavedVersionUnreadable);
  const std::optional<Flips> turns = TurnsSinceSaved(document, saved.GetBounds());
  if (!turns) RaiseFailure(kErrSavedVersionSize);
  return *turns == Flips() ? saved.ImageData() : Turned(*saved.ImageData(), *turns);
}

const TImageData& LoadSavedVersion(TImageDocument& document) {
  // Stored only after a successful reading, so a failed one is tried again at the next call.
  if (!document.SavedImage()) document.SavedImage() = ReadSavedImage(document);
  const TImageData& saved = *document.SavedImage();
  if (saved.Layout().mode != document.Mode() || saved.Layout().depth != document.Depth()) {
    RaiseFailure(kErrSavedVersionMode);
  }
  return saved;
}

class TTakeSnapshotCommand : public TImageCommand {
public:
  // The target channels are noted when the command is made, not when it runs.
  explicit TTakeSnapshotCommand(TImageView& view)
      : TImageCommand(kCmdTakeSnapshot, view, kChangesNothing), channels_(view.TargetChannels()) {}

private:
  void Do() override {
    const TProgressTask task(Number());
    const PixelBufferRef mask = ClippedSelectionMask(Document());
    const LongRect rect = mask ? mask->Bounds() : Document().GetBounds();
    // The copy is complete before it is assigned, so a failure leaves the last snapshot in place.
    Document().ImageData()->snapshot = {rect, CopyOfMergedChannels(Document(), channels_, rect), mask};
  }

  ChannelMask channels_;
};

}  // namespace

ChannelSet SavedChannels(const TImageView& view) {
  const TImageData& saved = LoadSavedVersion(view.Document());
  const TImageData& image = *view.Document().ImageData();
  const ChannelSet layer = saved.GetLayerChannels(image.TargetPlaceInFile());
  ChannelSet channels = saved.GetAlphaChannels();
  for (const int slot : SlotsInMask(CompositeMaskForMode(view.Document().Mode())))
    channels[slot] = layer[slot];
  channels[kTransparencySlot] = layer[kTransparencySlot];
  // The mask slot follows the last alpha channel and so differs if alphas were added since. In RGB
  // saved without alphas it is slot 3; with one added it is now slot 4.
  channels[image.MaskSlot()] = layer[saved.MaskSlot()];
  // One target channel in the saved version is enough; it fails only if there is none.
  if ((channels.PresenceMask() & view.TargetChannels()) == 0) RaiseFailure(kErrNotInSavedVersion);
  return channels;
}

std::unique_ptr<TImageCommand> NewTakeSnapshotCommand(TImageView& view) {
  return std::make_unique<TTakeSnapshotCommand>(view);
}

ChannelSet CopyOfMergedChannels(const TImageDocument& document, ChannelMask channels, const LongRect& rect) {
  const bool hasAllColors = (document.ImageData()->LayerChannelMask() & ~channels) == 0;
  ChannelSet copy = document.GetMergedChannels(rect, Progress::kShown);
  // Dropping channels before the clone saves copying those that nobody asked for. With red alone
  // as the target of an RGB layer, transparency is dropped too.
  copy.KeepMasked(channels | (hasAllColors ? ChannelMaskBit(kTransparencySlot) : 0));
  return copy.CloneRect(rect);
}
