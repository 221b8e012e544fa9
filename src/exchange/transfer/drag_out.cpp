#include "exchange/transfer/drag_out.h"

#include <utility>

#include "codes/commands/transform.h"
#include "codes/exchange.h"
#include "document/view/image_view.h"
#include "exchange/transfer/image_data_object.h"
#include "foundation/failure_report.h"
#include "foundation/files/paths.h"
#include "foundation/progress/progress.h"
#include "framework/application/application_base.h"
#include "framework/features/features.h"
#include "framework/views/modal_view_handler.h"
#include "framework/windows/alert.h"
#include "platform/event_loop.h"
#include "platform/frame.h"
#include "platform/transfer/drag_and_drop.h"
#include "tools/move/photo_drop.h"

namespace {

// Of a selection or a layer the file would be too much.
bool IsWholePhotoDragged(const TImageView& view) {
  const TImageDocument& document = view.Document();
  return view.TargetsComposite() && document.ImageData()->CountLayers() == 1 &&
         !document.Selection().HasSelection();
}

// What the type of file leaves out, such as a description, would be missing after another save, too.
bool IsAsInFile(const TImageDocument& photo) {
  const DocumentSafety& safety = photo.Safety();
  const std::filesystem::path& file = safety.Home();
  return FileExistsAsFile(file) && !safety.IsNewerThan(file) && !safety.IsReplaced(file);
}

// Answers where the photo then is; nothing if the user would rather not.
std::filesystem::path OfferToSave(TImageDocument& photo) {
  if (Application().Modal().InModalState()) return {};
  Application().Frame().BringForward();
  if (TModalViewHandler* operation = RunningOperation()) operation->EndFirst();
  const std::string changes = photo.Safety().DescribeLoss(photo.GetTitle()).what;
  if (ShowAlert(kAlertSaveBeforeHandingOver, {changes}) != kAnswerYes) return {};
  const TShowProgressSection progress;
  photo.SaveDocument(SaveKind::kSave);
  return IsAsInFile(photo) ? photo.Safety().Home() : std::filesystem::path();
}

// Other programs look at the address during the drag, when no question can be put.
platform::OfferedFormat OfferFileOf(TImageDocument& document) {
  platform::OfferedFormat format = platform::OfferFile(document.Safety().Home());
  if (IsAsInFile(document)) return format;
  format.preview = std::exchange(format.render, [photo = TWeakRef<TImageDocument>(&document)] {
    const std::filesystem::path saved = platform::AskLoop([photo] {
      std::filesystem::path file;
      ReportFailures([&] {
        if (photo) file = IsAsInFile(*photo) ? photo->Safety().Home() : OfferToSave(*photo);
      });
      return file;
    });
    return saved.empty() ? platform::TransferBytes() : platform::OfferFile(saved).render();
  });
  return format;
}

// Most programs take a file rather than pixels.
bool CanOfferFile(const TImageView& view) {
  const TImageDocument& document = view.Document();
  return IsWholePhotoDragged(view) && FileExistsAsFile(document.Safety().Home()) &&
         (IsAsInFile(document) || platform::CanWaitForDraggedData());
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
  if (CanOfferFile(source)) object.push_back(OfferFileOf(source.Document()));
  return platform::DragToOtherPrograms(std::move(object)) != platform::DragOutcome::kReturned;
}

}  // namespace

void InstallDragOut(Features& features) {
  features.Shared<DragHooks>().dragOut = DragOut;
}
