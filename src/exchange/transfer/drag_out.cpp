#include "exchange/transfer/drag_out.h"

#include <utility>

#include "codes/commands/transform.h"
#include "document/view/image_view.h"
#include "exchange/transfer/image_data_object.h"
#include "foundation/files/paths.h"
#include "framework/application/application_base.h"
#include "platform/frame.h"
#include "platform/transfer/drag_and_drop.h"
#include "tools/move/photo_drop.h"

namespace {

// Most programs take a file rather than pixels, so it is offered only where it holds just what is dragged.
bool IsDraggedAsInFile(const TImageView& view) {
  const TImageDocument& document = view.Document();
  const std::filesystem::path& file = document.GetFileHandler().Origin();
  return FileExistsAsFile(file) && document.Safety().IsWholeIn(file) && view.TargetsComposite() &&
         document.ImageData()->CountLayers() == 1 && !document.Selection().HasSelection();
}

bool DragOut(TImageView& source, LongPoint screenPoint) {
  if (Application().Frame().Bounds().ContainsPoint(screenPoint) || !platform::IsButtonStillDown())
    return false;
  ClipboardImageRef image;
  if (const auto failure = Protect([&] { image = NewClipboardImageWithWords(source); })) {
    if (failure->code == kErrNothingToTransform) return false;
    throw *failure;
  }
  platform::TDataObject object = OfferImage(*image);
  if (IsDraggedAsInFile(source))
    object.push_back(platform::OfferFile(source.Document().GetFileHandler().Origin()));
  return platform::DragToOtherPrograms(std::move(object)) != platform::DragOutcome::kReturned;
}

}  // namespace

void InstallDragOut() {
  DragOutHook() = DragOut;
}
