#include "commands/fill/earlier_images.h"

#include "codes/commands/fill.h"
#include "commands/convert/mode_change.h"
#include "commands/selection/selection_masks.h"
#include "document/formats/file_format.h"
#include "document/image/image_document.h"
#include "document/saving/file_events.h"
#include "document/view/image_view.h"
#include "foundation/files/disk_file.h"
#include "foundation/progress/progress.h"

namespace {

// Whatever a file holds, its photo is worked on in RGB with 8 bits.
void ConvertAsOnOpening(TImageDocument& saved, const TImageDocument& document) {
  const bool isInWorkingForm = document.Mode() == ImageMode::kRGB && document.Depth() == 8;
  if (isInWorkingForm && (saved.Mode() != ImageMode::kRGB || saved.Depth() != 8))
    ConvertDocumentMode(saved, {ImageMode::kRGB});
}

ImageDataRef ReadSavedImage(const TImageDocument& document) {
  if (document.GetFileHandler().Origin().empty() || !document.FileFormat()) RaiseFailure(kErrNoSavedVersion);
  TImageDocument saved(document.FileFormat()->CloneFormat());
  const auto failure = Protect([&] {
    TDiskFile file(document.GetFileHandler().Origin());
    saved.FileFormat()->ReadDocument(saved, file);
    GetFileEvents().read.Emit(saved);
    ConvertAsOnOpening(saved, document);
  });
  if (failure) RaiseFailure(failure->IsSilent() ? failure->code : kErrSavedVersionUnreadable);
  return saved.ImageData();
}

class TTakeSnapshotCommand : public TImageCommand {
public:
  explicit TTakeSnapshotCommand(TImageView& view)
      : TImageCommand(kCmdTakeSnapshot, view, kChangesNothing), channels_(view.TargetChannels()) {}

private:
  void Do() override {
    const TProgressTask task(Number());
    const PixelBufferRef mask = ClippedSelectionMask(Document());
    const LongRect rect = mask ? mask->Bounds() : Document().GetBounds();
    Document().ImageData()->snapshot = {rect, CopyOfMergedChannels(Document(), channels_, rect), mask};
  }

  ChannelMask channels_;
};

}  // namespace

const TImageData& LoadSavedVersion(TImageDocument& document) {
  if (!document.SavedImage()) document.SavedImage() = ReadSavedImage(document);
  const TImageData& saved = *document.SavedImage();
  if (saved.Layout().mode != document.Mode() || saved.Layout().depth != document.Depth()) {
    RaiseFailure(kErrSavedVersionMode);
  }
  if (saved.Bounds() != document.GetBounds()) RaiseFailure(kErrSavedVersionSize);
  return saved;
}

std::unique_ptr<TImageCommand> NewTakeSnapshotCommand(TImageView& view) {
  return std::make_unique<TTakeSnapshotCommand>(view);
}

ChannelSet CopyOfMergedChannels(const TImageDocument& document, ChannelMask channels, const LongRect& rect) {
  const bool hasAllColors = (document.ImageData()->LayerChannelMask() & ~channels) == 0;
  ChannelSet copy = document.GetMergedChannels(rect, Progress::kShown);
  copy.KeepMasked(channels | (hasAllColors ? ChannelMaskBit(kTransparencySlot) : 0));
  for (const int slot : SlotsInMask(copy.PresenceMask())) copy[slot] = copy[slot]->CloneRect(rect);
  return copy;
}
