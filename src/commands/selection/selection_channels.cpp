/*
 * Carries the selection into channels and back. Saving writes it to an existing or a new channel,
 * and loading makes a mask source of a channel for PostSelectionChange. The quick mask does both
 * in turn: entering puts the selection in a channel and drops it, leaving makes a selection of
 * that channel and removes it. A mask has 255 where it selects, but a channel that indicates
 * selected areas has 0 there, so the way between them may need an inversion.
 */
#include "commands/selection/selection_channels.h"

#include <utility>

#include "codes/commands/selection.h"
#include "commands/base/alternate_swap.h"
#include "commands/base/preconditions.h"
#include "commands/selection/selection_change.h"
#include "document/image/image_document.h"
#include "document/view/image_view.h"
#include "foundation/progress/progress.h"

namespace {

PixelBufferRef SelectionAsChannel(const TImageDocument& document, ChannelIndicates indicates) {
  PixelBufferRef channel = SelectionOverImage(document);
  // In such a channel black selects, so a fully selected sample goes from 255 to 0.
  if (indicates == ChannelIndicates::kSelectedAreas) channel->InvertAll();
  return channel;
}

class TSaveSelectionCommand : public TImageCommand {
public:
  TSaveSelectionCommand(TImageView& view, int slot, SelectionMode mode)
      : TImageCommand(kCmdSaveSelection, view), slot_(slot), mode_(mode) {
    // The deposit comes first, so that the shape of a floating image is an ordinary selection when
    // Do reads it.
    ChainCommand(NewLayerCommand(Document(), OffCanvas::kKeep));
    ChainCommand(NewDropAlternateCommandFor(Document(), ChannelMaskBit(slot)));
  }

private:
  void Do() override {
    const TProgressTask task(Number());
    const PixelBufferRef channel = Document().GetChannelRef(slot_);
    if (!channel) FailProgramError();
    // The result is built in other_, with the present channel as the existing side, so the
    // document keeps its old channel until Exchange.
    other_[slot_] = SelectionOverImage(Document());
    CombineSelectionMasks(channel.Get(), *other_[slot_], mode_, Document().GetChannelIndicates(slot_));
    Exchange();
  }
  void Undo() override { Exchange(); }
  void Redo() override { Exchange(); }

  void Exchange() {
    // Only slot_ is filled in other_, so the other channels are left alone. Afterwards it holds
    // the former channel, ready for the next swap.
    Document().ImageData()->ExchangeNonEmptyChannels(other_);
    Document().InvalidateAll(ChannelMaskBit(slot_));
  }

  int slot_;
  SelectionMode mode_;
  ChannelSet other_;
};

class TSaveSelectionInNewChannelCommand : public TImageCommand {
public:
  TSaveSelectionInNewChannelCommand(TImageView& view, const ChannelInfo& info)
      : TImageCommand(kCmdSaveSelection, view), slot_(Document().QuickMaskIndex()), info_(info) {}

private:
  // The channel is made before the document changes, and kept for Do to insert.
  void Prepare() override { channel_ = SelectionAsChannel(Document(), info_.indicates); }
  void Do() override { Document().InsertChannel(slot_, channel_, info_); }
  void Undo() override { Document().RemoveChannel(slot_); }

  int slot_;
  ChannelInfo info_;
  PixelBufferRef channel_;
};

// Moves the channel between the document and itself.
class TQuickMaskCommand : public TImageCommand {
protected:
  using TImageCommand::TImageCommand;

  void TakeFromDocument() {
    channel_ = Document().GetChannelRef(Document().QuickMaskIndex());
    info_ = Document().GetChannelInfo(Document().QuickMaskIndex());
    state_ = *Document().Properties().quickMask;
  }

  PixelBufferRef channel_;
  ChannelInfo info_;
  QuickMask state_;

private:
  void Do() override {
    // The direction depends only on whether the document has a quick mask now, so running this
    // twice brings the first state back. Channel, info and state are taken before the removal,
    // since they are what a later call puts in again.
    if (!Document().HasQuickMask()) return Document().AddQuickMask(channel_, info_, state_);
    TakeFromDocument();
    Document().RemoveQuickMask();
  }
};

class TEnterQuickMaskCommand : public TQuickMaskCommand {
public:
  explicit TEnterQuickMaskCommand(TImageView& view) : TQuickMaskCommand(kCmdEnterQuickMask, view) {}

private:
  void Prepare() override {
    info_ = GetChannelDefaults().quickMask;
    // Remembered with the mask, because leaving must tell a white mask that stood for no selection
    // from one that selects everything.
    state_.wholeImage = !Document().Selection().HasSelection();
    // Without a selection the mask starts white all over, whichever way the channel indicates.
    channel_ = state_.wholeImage ? NewConstantPixelBuffer(Document().GetBounds(), 8, 255)
                                 : SelectionAsChannel(Document(), info_.indicates);
    ChainCommand(NewDropSelectionCommand(Document()));
  }
};

class TChannelSelectionCommand : public TSelectionCommand {
public:
  TChannelSelectionCommand(TImageDocument& document, int slot, bool keepsWhole, WhenEmpty whenEmpty)
      : TSelectionCommand(kCmdLoadSelection, document, whenEmpty), slot_(slot), keepsWhole_(keepsWhole) {}

private:
  PixelBufferRef BuildMask() override {
    // Cloned because the inversion works in place and must not reach the document's channel.
    const PixelBufferRef channel = Document().GetChannelRef(slot_)->Clone();
    if (Document().GetChannelIndicates(slot_) == ChannelIndicates::kSelectedAreas) channel->InvertAll();
    const PixelBufferRef mask = NormalizeMaskChannel(channel);
    // Tested after normalising, with the bounds as well as the values, so a part of the image that
    // is fully selected does not count as whole.
    const bool isWhole = mask && mask->Bounds() == Document().GetBounds() && mask->IsFilledWith(255);
    return isWhole && !keepsWhole_ ? nullptr : mask;
  }

  int slot_;
  bool keepsWhole_;
};

class TExitQuickMaskCommand : public TQuickMaskCommand {
public:
  explicit TExitQuickMaskCommand(TImageView& view) : TQuickMaskCommand(kCmdExitQuickMask, view) {}

private:
  // A mask that began empty and was not painted on leaves nothing selected.
  void Prepare() override {
    TakeFromDocument();
    const bool whiteSelects = info_.indicates == ChannelIndicates::kMaskedAreas;
    // The chained command reads the channel from the document, so it has to run before Do removes
    // the quick mask. Where white selects, an untouched mask would select the whole image and is
    // turned into no selection. The warning is kept for a mask made from a selection with white
    // selecting; in the other cases an empty result passes silently.
    ChainCommand(std::make_unique<TChannelSelectionCommand>(
        Document(), Document().QuickMaskIndex(), !(whiteSelects && state_.wholeImage),
        whiteSelects && !state_.wholeImage ? WhenEmpty::kWarn : WhenEmpty::kSayNothing));
  }
};

}  // namespace

void PostLoadSelectionFromChannel(TImageView& view, int slot, SelectionMode mode, Invert invert) {
  RejectSixteenBitImage(view);
  const TImageDocument& document = view.Document();
  const PixelBufferRef channel =
      document.IsExtraChannel(slot) ? document.GetChannelRef(slot) : document.GetFlattenedChannels()[slot];
  if (!channel) RaiseFailure(kErrSilent);

  const bool blackSelects = document.GetChannelIndicates(slot) == ChannelIndicates::kSelectedAreas;
  // Two inversions cancel out: a channel where black selects, loaded with Invert::kYes, is used as
  // it is, while either one alone inverts.
  const Invert inversion = blackSelects != (invert == Invert::kYes) ? Invert::kYes : Invert::kNo;
  // The source gets a clone, so it does not depend on the channel afterwards. What is cut off a
  // floating image is deposited and not lost.
  PostSelectionChange(kCmdLoadSelection, view,
                      {mode, NewBufferMaskSource(channel->Clone(), inversion), CutOffPart::kDeposit});
}

std::unique_ptr<TImageCommand> NewSaveSelectionCommand(TImageView& view, int slot, SelectionMode mode) {
  return std::make_unique<TSaveSelectionCommand>(view, slot, mode);
}

std::unique_ptr<TImageCommand> NewSaveSelectionInNewChannelCommand(TImageView& view,
                                                                   const ChannelInfo& info) {
  CheckCanMakeMaskChannel(view);
  return std::make_unique<TSaveSelectionInNewChannelCommand>(view, info);
}

void PostEnterQuickMask(TImageView& view) {
  // Being in the mode already is no failure, so this comes before the check that may refuse with a
  // message.
  if (view.Document().HasQuickMask()) return;
  WithFailureMessage(kTextEnteringQuickMask, [&] { CheckCanMakeMaskChannel(view); });
  PostEvent(std::make_unique<TEnterQuickMaskCommand>(view));
}

void PostExitQuickMask(TImageView& view) {
  if (view.Document().HasQuickMask()) PostEvent(std::make_unique<TExitQuickMaskCommand>(view));
}
