/*
 * Puts content on the clipboard by way of a command, so that Undo can give the clipboard back.
 * Prepare collects the pixels while the photo is unchanged, chained commands then alter the photo,
 * and Do claims the clipboard. A Cut is the same command as a Copy, with a clear and a dropped
 * selection chained to it.
 */
#include "commands/clipboard/cut_copy.h"

#include <optional>
#include <utility>

#include "commands/clipboard/clipboard_image.h"
#include "commands/selection/clear.h"
#include "commands/selection/selection_commands.h"
#include "document/view/image_view.h"
#include "foundation/progress/progress.h"

namespace {

// The clipboard is claimed last of all, so a failure never has to give it back.
class TCutCopyCommand : public TImageCommand {
public:
  TCutCopyCommand(CommandNumber number, TImageView& view, ClipboardViewRef content = nullptr)
      : TImageCommand(number, view, {.causesChange = false}) {
    if (content) handOver_.emplace(std::move(content));
  }

private:
  void Prepare() override {
    // Content handed to the constructor is used as it is. Otherwise the pixels are collected here,
    // where a failure comes before any change.
    if (handOver_) return;
    if (!View()) RaiseFailure(kErrSilent);
    const TProgressTask task(Number());
    // Cut leaves the words in the photo.
    const TImageView& view = *View();
    handOver_.emplace(Number() == kCmdCopy ? NewClipboardImageWithWords(view) : NewClipboardImageView(view));
  }
  void Do() override { handOver_->Claim(); }
  void Undo() override { handOver_->GiveBack(); }
  // Whoever undoes after a copy means the change before it.
  bool HasOwnEffect() const override { return Number() != kCmdCopy; }

  std::optional<ClipboardHandOver> handOver_;
};

}  // namespace

std::unique_ptr<TImageCommand> NewCopyCommand(TImageView& view) {
  return std::make_unique<TCutCopyCommand>(kCmdCopy, view);
}

std::unique_ptr<TImageCommand> NewCutCommand(TImageView& view) {
  auto command = std::make_unique<TCutCopyCommand>(kCmdCut, view);
  // The clear needs the selection, so the drop has to follow it. Prepare has taken the pixels
  // before either of them runs.
  command->ChainCommand(NewClearCommand(view.Document(), view.TargetChannels()));
  command->ChainCommand(NewDropSelectionCommand(view.Document(), OffCanvas::kDiscard));
  return command;
}

std::unique_ptr<TImageCommand> NewClaimClipboardCommand(CommandNumber number, TImageView& view,
                                                        ClipboardViewRef content) {
  return std::make_unique<TCutCopyCommand>(number, view, std::move(content));
}
