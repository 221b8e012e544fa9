#include "product/activities/mending.h"

#include <algorithm>

#include "codes/product/buttons.h"
#include "codes/tools/navigation.h"
#include "commands/base/whole_image_command.h"
#include "core/failure.h"
#include "document/image/image_document.h"
#include "document/saving/file_events.h"
#include "document/view/image_view.h"
#include "foundation/files/paths.h"
#include "framework/application/application_base.h"
#include "product/activities/layer_work.h"
#include "product/controller/button_commands.h"

bool TQLTransformActivity::DoCommand(ButtonNumber button) {
  if (button != kButtonTrim) return TQLActivity::DoCommand(button);
  PerformButton(button, WithTip::kNo);
  return true;
}

bool TQLSelectionFilterActivity::DoCommand(ButtonNumber button) {
  const TImageView* view = ActiveImageView();
  if (button != kButtonRedEyes || !view || view->Document().Selection().HasSelection())
    return TQLActivity::DoCommand(button);
  AskToSelectFirst();
}

void TQLSelectionFilterActivity::End() {
  if (Step() > 1 && ActiveImageView()) Application().DispatchMenuCommand(kCmdFitInWindow);
  TQLActivity::End();
}

TQLMailActivity::TQLMailActivity(const ActivityRow& row)
    : TQLTransformActivity(row),
      closing_(Application().Hooks().documentCloses.Connect([this](auto& document) {
        if (photo_.Get() == &document) GiveSizeBack();
      })),
      writing_(GetFileEvents().willWrite.Connect([this](TImageDocument& photo, auto&, auto& file) {
        if (photo_ == &photo && SameFileLocation(photo.GetFileHandler().Origin(), file)) GiveSizeBack();
      })) {}

bool TQLMailActivity::DoCommand(ButtonNumber button) {
  TImageView* view = ActiveImageView();
  if (button != kButtonChangeSize || !view) return TQLTransformActivity::DoCommand(button);
  TImageDocument& photo = view->Document();
  const Version before = Version::Of(photo);
  const ImageProperties properties = photo.Properties();
  TQLTransformActivity::DoCommand(button);
  if (Version::Of(photo) == before) return true;

  if (photo_ != &photo || std::ranges::count(small_, before) == 0) {
    photo_ = &photo;
    large_ = before;
    largeProperties_ = properties;
    small_.clear();
  }
  small_.push_back(Version::Of(photo));
  return true;
}

void TQLMailActivity::End() {
  TQLTransformActivity::End();
  GiveSizeBack();
}

// Undo does not reach so far: whoever sends or saves a photo gives it up. One that was changed since stays as
// it is.
void TQLMailActivity::GiveSizeBack() {
  TImageDocument* photo = photo_.Get();
  if (!photo || std::ranges::count(small_, Version::Of(*photo)) == 0) return;
  TWholeImageCommand::ImageWillChange().Emit(*photo);
  photo->CommitLastCommand();  // it knows only the small photo
  photo->Selection().DropSelection();
  photo->Properties() = largeProperties_;
  photo->ExchangeImageData(large_.image);
  photo->Signals().pathsChanged.Emit();
  photo->SetChangeCount(large_.changes);
}

TQLMailActivity::Version TQLMailActivity::Version::Of(const TImageDocument& photo) {
  return {photo.ImageData(), photo.GetChangeCount()};
}
