/*
 * Checks that a photo which closes without a question can be found again in a file. Begin
 * registers with all open documents and forgets earlier questions; NoteQuestion excuses what
 * closes after it. When a document announces its closing, Changed sorts out the exceptions, and
 * CheckFileOf compares the photo with a file in the home folder. A complaint goes to the callback.
 */
#include "scenarios/testing/monkey/closing_watch.h"

#include "codes/commands/fill.h"
#include "codes/layers/channels.h"
#include "commands/convert/mode_change.h"
#include "document/shapes/draw_words.h"
#include "formats/testing/photo_files.h"
#include "framework/application/application_base.h"
#include "framework/menus/menu_commands.h"
#include "product/activities/cutting_out.h"
#include "product/controller/product_app.h"
#include "scenarios/testing/monkey/save_check.h"
#include "scenarios/testing/monkey/undo_watch.h"

namespace {

constexpr int64_t kMostSamplesToOpen = 4 << 20;

// Its pixels live on: in other photos, or in a pattern that it was cut to.
bool IsUsedUp(const TImageDocument& photo) {
  const CommandNumber command = Application().CurrentCommandNumber();
  const TCommand* last = photo.GetLastCommand();
  return command == kCmdSplitChannels || command == kCmdMergeChannels ||
         (last && last->Number() == kCmdDefinePattern && last->CausesChange());
}

// Who cuts something out may try it in one scene after the other.
bool IsTriedOut() {
  // Null without an activity or in one of another kind; the photo is then checked as usual.
  const auto* montage = dynamic_cast<const TQLMontageActivity*>(ProductApp().CurrentActivity());
  return montage && montage->AllowsAnotherDocument();
}

// As all photos look once they are open.
std::unique_ptr<TImageDocument> InPlainColors(const TImageDocument& photo) {
  // Both ways yield a separate document, so the conversion below never touches the photo itself.
  auto plain = CopyWithWordsAsPixels(photo);
  if (!plain) plain = photo.Duplicate(TImageDocument::Duplication::kKeepLayers);
  if (plain->Mode() != ImageMode::kRGB || plain->Depth() != 8) ConvertDocumentMode(*plain, {ImageMode::kRGB});
  return plain;
}

}  // namespace

// Needed again after photos were opened, since only those open now are registered here. One
// question silences the watch until the next call.
void ClosingWatch::Begin() {
  wasAsked_ = false;
  for (TDocument* document : Application().Documents().All()) document->AddDependent(*this);
}

void ClosingWatch::Changed(ChangeNumber change, TRootObject& sender, TCommand*) {
  const auto* photo = dynamic_cast<const TImageDocument*>(&sender);
  if (change != kChangeClosing || !photo || wasAsked_ || IsUsedUp(*photo) || IsTriedOut()) return;
  if (photo->Safety().IsWholeIn({}) || CountSamples(*photo) > kMostSamplesToOpen) return;
  if (const std::string complaint = CheckFileOf(*photo); !complaint.empty()) complain_(complaint);
}

// Empty when all is well. The first file that passes for the whole photo decides; later ones
// aren't looked at.
std::string ClosingWatch::CheckFileOf(const TImageDocument& photo) const {
  for (const auto& entry : std::filesystem::recursive_directory_iterator(home_)) {
    if (!entry.is_regular_file() || !photo.Safety().IsWholeIn(entry.path())) continue;
    const auto saved = InPlainColors(*OpenPhoto(entry.path()));
    const auto shown = InPlainColors(photo);
    constexpr int kShadeOfJpegs = 48;  // noise loses half of its colours
    // The bounds come first because LooksEqual reads both photos at the same points. The shade is
    // a mean for each channel: 100 by 100 pixels may differ by 480,000 in sum.
    if (saved->GetBounds() == shown->GetBounds() && LooksEqual(*saved, *shown, kShadeOfJpegs)) return {};
    return photo.GetTitle() + " went without a question, but " + entry.path().filename().string() +
           " shows something else.";
  }
  return photo.GetTitle() + " went without a question, and no file has it.";
}
