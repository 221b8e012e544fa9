/*
 * Tests Undo and Redo around a single command. Begin() copies the active photo, a signal counts
 * the commands that start after it, and Check() decides from those counts whether it can judge at
 * all. It then compares the photo after Undo with the copy, and after Redo with the command's
 * result. Each Check() uses up the copy, so it needs a Begin() of its own.
 */
#include "scenarios/testing/monkey/undo_watch.h"

#include <utility>

#include "codes/framework.h"
#include "document/testing/layered_documents.h"
#include "document/view/image_view.h"
#include "framework/application/application_base.h"
#include "framework/events/command_watch.h"
#include "framework/menus/menu_commands.h"
#include "text/editing/picked_words.h"
#include "tools/move/transform_mode.h"

namespace {

// One layer of three channels passes at 1000 by 1000 pixels (3,000,000 samples), but not at 1200
// by 1200 (4,320,000).
constexpr int64_t kMostSamples = 4 << 20;

TImageDocument* PhotoAtRest() {
  if (Application().Modal().InModalState() || !ActiveImageView()) return nullptr;
  TImageDocument& photo = ActiveImageView()->Document();
  return CountSamples(photo) <= kMostSamples ? &photo : nullptr;
}

bool IsLastCommandDone(const TImageDocument& photo) {
  const TCommand* command = photo.GetLastCommand();
  return command && command->IsDone();
}

bool HasSamePixels(const TImageDocument& a, const TImageDocument& b) {
  const TImageData& imageA = *a.ImageData();
  const TImageData& imageB = *b.ImageData();
  // The layer counts are compared first, because the loop below uses the indices of one photo for
  // both.
  if (imageA.Layers().size() != imageB.Layers().size() ||
      !AreChannelsEqual(imageA.GetAlphaChannels(), imageB.GetAlphaChannels()))
    return false;
  for (int index = 0; index < std::ssize(imageA.Layers()); ++index) {
    if (!AreChannelsEqual(imageA.GetLayerChannels(index), imageB.GetLayerChannels(index))) return false;
  }
  return true;
}

}  // namespace

int64_t CountSamples(const TImageDocument& photo) {
  int64_t samples = 0;
  const auto count = [&](const ChannelSet& channels) {
    for (const TPixelBuffer* channel : channels.PresentBuffers())
      samples += int64_t{channel->Bounds().Height()} * channel->Bounds().Width();
  };
  count(photo.ImageData()->GetAlphaChannels());
  for (int index = 0; index < std::ssize(photo.ImageData()->Layers()); ++index)
    count(photo.ImageData()->GetLayerChannels(index));
  return samples;
}

// connection_ is the last member, so it is made after the counters and goes before them: no
// command can count into members that are gone.
UndoWatch::UndoWatch()
    : connection_(CommandStarts().Connect([this](const TCommand& command) {
        ++commands_;
        undoable_ += command.CanUndo();
      })) {}

void UndoWatch::Begin() {
  photo_ = PhotoAtRest();
  before_ = photo_ ? CopyOfDocument(*photo_) : nullptr;
  lastCommand_ = photo_ ? photo_->GetLastCommand() : nullptr;
  if (photo_) wasDone_ = IsLastCommandDone(*photo_);
  hadHandles_ = TTransformMode::Running();
  hadPickedWords_ = TPickedWords::Running();
  commands_ = undoable_ = 0;
}

std::string UndoWatch::Check() {
  checked_.clear();
  const auto before = std::exchange(before_, nullptr);
  TImageDocument* photo = PhotoAtRest();
  if (!before || !photo || photo_.Get() != photo) return {};
  // If the last command went from done to undone or back, the pixels may well differ. That case
  // falls through and ends at the next test, as commands_ is 0.
  if (commands_ == 0 && wasDone_ == IsLastCommandDone(*photo))
    return HasSamePixels(*photo, *before) ? "" : "The photo changed without a command.";
  // Letting go of words makes one step of all their moves, also of earlier ones.
  if (commands_ != 1 || undoable_ != 1 || hadPickedWords_) return {};
  const TCommand* command = photo->GetLastCommand();
  if (!command) return {};
  // An undoable command has started, yet the last one is still that of Begin(). Undo would take
  // back the older one, so the pixels must not have changed.
  if (command == lastCommand_.Get())
    return HasSamePixels(*photo, *before) ? ""
                                          : "The photo changed, but Undo takes back what was before that.";
  if (!command->IsDone() || command->JoinsStep()) return {};

  const auto after = CopyOfDocument(*photo);
  // One menu command both undoes and redoes, so IsDone() tells which has happened. photo_ is asked
  // after the dispatch and before the plain pointer is used again.
  const auto toggle = [&](bool isDone) {
    Application().UpdateMenusIfStale();
    return IsCommandEnabled(kCmdUndo) && Application().DispatchMenuCommand(kCmdUndo) && photo_ &&
           photo->GetLastCommand() == command && command->IsDone() == isDone;
  };
  // Read before the first toggle, while the item still names the step to undo.
  const std::string name = StripMenuItemText(GetCommandItemText(kCmdUndo));
  if (!toggle(false)) return {};
  // What works on a layer with handles first selects what that shows, which is no step of Undo.
  const auto isEqual = AreDocumentsEqual(*photo, *before);
  if (!isEqual && !(hadHandles_ && HasSamePixels(*photo, *before)))
    return "\"" + name + "\" leaves another photo than before: " + isEqual.message();
  if (!toggle(true)) return "\"" + name + "\" can't be redone.";
  if (const auto isSame = AreDocumentsEqual(*photo, *after); !isSame)
    return "Redo after \"" + name + "\" gives another photo: " + isSame.message();
  // Set only here, so it stays empty after a failure or an early return.
  checked_ = name;
  return {};
}
