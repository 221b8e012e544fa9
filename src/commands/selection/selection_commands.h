#pragma once

#include <memory>
#include <vector>

#include "commands/base/command_sequence.h"
#include "commands/base/image_command.h"
#include "commands/selection/deposit_floating.h"
#include "commands/selection/selection_masks.h"

enum class WhenEmpty { kSayNothing, kWarn };

// Deposits what floats, and then gives the document another selection. It can be undone, but is no change.
class TSelectionCommand : public TImageCommand {
public:
  TSelectionCommand(CommandNumber number, TImageDocument& document, WhenEmpty whenEmpty,
                    OffCanvas offCanvas = OffCanvas::kKeep);

protected:
  // When nothing floats any more, inside a progress task. Null selects nothing.
  virtual PixelBufferRef BuildMask() = 0;

private:
  void Do() final;
  void Undo() final { Exchange(); }
  void Redo() final { Exchange(); }
  bool HasOwnEffect() const final;
  void Exchange();

  WhenEmpty whenEmpty_;
  PixelBufferRef otherMask_;
};

// For whatever must find nothing selected and nothing floating.
std::unique_ptr<TImageCommand> NewDropSelectionCommand(TImageDocument& document,
                                                       OffCanvas offCanvas = OffCanvas::kKeep);
// The same under the name that the user knows.
void PostDeselectCommand(TImageView& view);

std::unique_ptr<TImageCommand> NewSelectAllCommand(TImageView& view);
std::unique_ptr<TImageCommand> NewInverseSelectionCommand(TImageView& view);
// The rectangle is cut to the image.
std::unique_ptr<TImageCommand> NewRectSelectionCommand(CommandNumber number, TImageView& view,
                                                       const LongRect& rect);
// What the mask shows, as far as it lies on the image. It is not changed.
std::unique_ptr<TImageCommand> NewMaskSelectionCommand(CommandNumber number, TImageView& view,
                                                       PixelBufferRef mask);
// Steps of a sequence, done to what is not selected: for them the selection is swapped, and after them it is
// as it was.
std::vector<CommandStep> StepsOutsideSelection(CommandNumber number, const TImageDocument& document,
                                               std::vector<CommandStep> steps);
// Without a selection every mode makes a new one. Tools go through selection_change.h.
std::unique_ptr<TImageCommand> NewShapeSelectionCommand(CommandNumber number, TImageView& view,
                                                        SelectionMode mode, MaskSourceRef source);
