/*
 * Replaces the selection by a new one. TSelectionCommand does the common work: it chains the
 * deposit of what floats, asks a subclass for a mask through BuildMask, and swaps that with the
 * one in the document. The subclasses differ in the mask they build and leave the selection itself
 * alone. They keep the mask within the image and return null for nothing selected, which leads to
 * an alert only under WhenEmpty::kWarn.
 */
#include "commands/selection/selection_commands.h"

#include <utility>

#include "codes/commands/selection.h"
#include "document/image/image_document.h"
#include "document/view/image_view.h"
#include "foundation/progress/abort.h"
#include "foundation/progress/progress.h"
#include "framework/windows/alert.h"

namespace {

class TDropSelectionCommand : public TSelectionCommand {
public:
  TDropSelectionCommand(CommandNumber number, TImageDocument& document, OffCanvas offCanvas)
      : TSelectionCommand(number, document, WhenEmpty::kSayNothing, offCanvas) {}

private:
  PixelBufferRef BuildMask() override { return nullptr; }
};

class TRectSelectionCommand : public TSelectionCommand {
public:
  TRectSelectionCommand(CommandNumber number, TImageDocument& document, const LongRect& rect)
      : TSelectionCommand(number, document, WhenEmpty::kWarn), rect_(rect) {}

private:
  PixelBufferRef BuildMask() override {
    const LongRect rect = IntersectLongRects(rect_, Document().GetBounds());
    // A rectangle wholly outside the image gives null, and so the alert, rather than an empty
    // mask.
    return rect.IsEmpty() ? nullptr : NewConstantPixelBuffer(rect, 8, 255);
  }

  LongRect rect_;
};

class TMaskSelectionCommand : public TSelectionCommand {
public:
  TMaskSelectionCommand(CommandNumber number, TImageDocument& document, PixelBufferRef mask)
      : TSelectionCommand(number, document, WhenEmpty::kSayNothing), mask_(std::move(mask)) {}

private:
  PixelBufferRef BuildMask() override {
    // The mask may be larger than the image or lie beside it; only the common part is used, and
    // none at all means no selection.
    const LongRect area = IntersectLongRects(mask_->Bounds(), Document().GetBounds());
    return area.IsEmpty() ? nullptr : NormalizeMaskChannel(mask_->CloneRect(area));
  }

  PixelBufferRef mask_;
};

class TInverseSelectionCommand : public TSelectionCommand {
public:
  explicit TInverseSelectionCommand(TImageDocument& document)
      : TSelectionCommand(kCmdInverseSelection, document, WhenEmpty::kWarn) {}

private:
  PixelBufferRef BuildMask() override {
    // Taken over the whole image, because what lies around the old selection is what becomes
    // selected. Inverting a selection of everything leaves null.
    const PixelBufferRef mask = SelectionOverImage(Document());
    mask->InvertAll();
    return NormalizeMaskChannel(mask);
  }
};

class TShapeSelectionCommand : public TSelectionCommand {
public:
  TShapeSelectionCommand(CommandNumber number, TImageDocument& document, SelectionMode mode,
                         MaskSourceRef source)
      : TSelectionCommand(number, document, WhenEmpty::kWarn), mode_(mode), source_(std::move(source)) {}

private:
  PixelBufferRef BuildMask() override {
    // A new selection ignores the old one, so null stands for it here and in the combining below.
    const PixelBufferRef existing = mode_ == SelectionMode::kNew ? nullptr : ClippedSelectionMask(Document());
    const LongRect shape = IntersectLongRects(source_->GetSourceBounds(), Document().GetBounds());
    const LongRect area = existing ? AreaWith(existing->Bounds(), shape) : shape;
    if (area.IsEmpty()) return nullptr;

    const PixelBufferRef mask = Render(area);
    // The old mask is only read; the rendered one takes the result.
    CombineSelectionMasks(existing.Get(), *mask, mode_);
    return NormalizeMaskChannel(mask);
  }

  LongRect AreaWith(const LongRect& existing, const LongRect& shape) const {
    // With the old selection from 0 to 10 and the shape from 5 to 20, intersecting needs 5 to 10,
    // adding 0 to 20, and taking away 0 to 10, as nothing can be selected outside the old one. An
    // empty shape is kept out of the union.
    if (mode_ == SelectionMode::kIntersect) return IntersectLongRects(existing, shape);
    return mode_ == SelectionMode::kAdd && !shape.IsEmpty() ? existing.Union(shape) : existing;
  }

  PixelBufferRef Render(const LongRect& area) const {
    // Rendering gets most of the progress and leaves the last tenth for combining and normalising.
    const auto part = BeginProgressPart(0.9);
    return RenderMaskSource(*source_, area);
  }

  SelectionMode mode_;
  MaskSourceRef source_;
};

}  // namespace

TSelectionCommand::TSelectionCommand(CommandNumber number, TImageDocument& document, WhenEmpty whenEmpty,
                                     OffCanvas offCanvas)
    : TImageCommand(number, document, {.causesChange = false}), whenEmpty_(whenEmpty) {
  // Deposited first, a floating image leaves its shape as the selection, and that is what
  // BuildMask then reads. Without this a mask could be replaced while pixels still float on it.
  ChainCommand(NewLayerCommand(document, offCanvas));
}

void TSelectionCommand::Do() {
  {
    // The block ends the progress task before an alert can appear.
    const TProgressTask task(Number());
    otherMask_ = BuildMask();
  }
  if (!otherMask_ && whenEmpty_ == WhenEmpty::kWarn) {
    EndTimedOperation();
    ShowAlert(kAlertNothingSelected);
  }
  // Also done after the alert: a null mask still replaces the old selection, so the user ends up
  // with nothing selected.
  Exchange();
}

bool TSelectionCommand::HasOwnEffect() const {
  const PixelBufferRef& mask = Document().Selection().Mask();
  // After Do, otherMask_ holds the former mask. If either is null, there is an effect just when
  // the other is not.
  if (!mask || !otherMask_) return mask || otherMask_;
  // Bounds are compared first, as the pixels can only be matched over one common rectangle.
  return mask->Bounds() != otherMask_->Bounds() || !mask->HasSamePixels(*otherMask_, mask->Bounds());
}

void TSelectionCommand::Exchange() {
  TSelection& selection = Document().Selection();
  selection.SetSelection(std::exchange(otherMask_, selection.Mask()));
}

std::unique_ptr<TImageCommand> NewDropSelectionCommand(TImageDocument& document, OffCanvas offCanvas) {
  return std::make_unique<TDropSelectionCommand>(kCmdDropSelection, document, offCanvas);
}

void PostDeselectCommand(TImageView& view) {
  // With kKeep the deposit extends the target layer, if there is one, by what floats beyond the
  // canvas, so deselecting does not cut it off.
  PostEvent(std::make_unique<TDropSelectionCommand>(kCmdDeselect, view.Document(), OffCanvas::kKeep));
}

std::unique_ptr<TImageCommand> NewSelectAllCommand(TImageView& view) {
  return NewRectSelectionCommand(kCmdSelectAll, view, view.Document().GetBounds());
}

std::unique_ptr<TImageCommand> NewInverseSelectionCommand(TImageView& view) {
  return std::make_unique<TInverseSelectionCommand>(view.Document());
}

std::unique_ptr<TImageCommand> NewRectSelectionCommand(CommandNumber number, TImageView& view,
                                                       const LongRect& rect) {
  return std::make_unique<TRectSelectionCommand>(number, view.Document(), rect);
}

std::unique_ptr<TImageCommand> NewMaskSelectionCommand(CommandNumber number, TImageView& view,
                                                       PixelBufferRef mask) {
  return std::make_unique<TMaskSelectionCommand>(number, view.Document(), std::move(mask));
}

std::vector<CommandStep> StepsOutsideSelection(CommandNumber number, const TImageDocument& document,
                                               std::vector<CommandStep> steps) {
  // Both added commands are marked the same way before they are handed out.
  const auto joining = [](std::unique_ptr<TImageCommand> command) {
    command->JoinStep();
    return command;
  };
  // Put in front, so steps A and B become inverse, A, B, restore.
  steps.insert(steps.begin(), [=](TImageView& photo) { return joining(NewInverseSelectionCommand(photo)); });
  // The selection is captured while the list is built, before the inverse step runs. Inverting
  // again at the end would depend on what the steps in between left selected. The mask command
  // says nothing when the restored selection is empty.
  steps.push_back([=, selection = SelectionOverImage(document)](TImageView& photo) {
    return joining(NewMaskSelectionCommand(number, photo, selection));
  });
  return steps;
}

std::unique_ptr<TImageCommand> NewShapeSelectionCommand(CommandNumber number, TImageView& view,
                                                        SelectionMode mode, MaskSourceRef source) {
  return std::make_unique<TShapeSelectionCommand>(number, view.Document(), mode, std::move(source));
}
