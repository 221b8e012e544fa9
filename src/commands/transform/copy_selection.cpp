#include "commands/transform/copy_selection.h"

#include <utility>

#include "codes/commands/transform.h"
#include "commands/base/alternate_swap.h"
#include "commands/selection/selection_commands.h"
#include "commands/transform/piece.h"
#include "core/failure.h"
#include "document/image/image_document.h"
#include "document/view/image_view.h"
#include "document/view/view_menu_state.h"

namespace {

class TCopySelectionCommand : public TImageCommand {
public:
  TCopySelectionCommand(TImageView& target, FloatingImageRef floating)
      : TImageCommand(kCmdCopySelection, target), other_{std::move(floating)} {
    ChainCommand(NewDropSelectionCommand(Document()));
    ChainCommand(NewDropAlternateCommand(target));
  }

private:
  void Do() override { other_.ExchangeWith(Document()); }

  SelectionState other_;
};

}  // namespace

bool CanCopyPixelsTo(const TImageView& source, const TImageView& target) {
  const TImageDocument& from = source.Document();
  return &from != &target.Document() && from.Depth() == 8 && target.Document().Depth() == 8 &&
         from.Mode() == target.Document().Mode() && from.Mode() != ImageMode::kIndexed &&
         source.TargetsComposite() && target.TargetsComposite();
}

std::unique_ptr<TImageCommand> NewCopySelectionCommand(TImageView& source, TImageView& target,
                                                       LongPoint offset) {
  RequireEditableTarget(target);
  const FloatingImageRef floating = PieceToMove(source, MoveKind::kPixels).floating;
  if (!floating) RaiseFailure(kErrNothingToTransform);
  floating->secondMask = nullptr;
  floating->pastedBehind = false;
  floating->OffsetBy(offset);
  return std::make_unique<TCopySelectionCommand>(target, floating);
}
