/*
 * Provides the undoable commands that add, move and delete channels, and picks the right one for a
 * deletion. The shared base class saves the view's channel state, lets a subclass change the
 * document, and on Undo reverses the change before it restores that state. Deleting a colour
 * differs from the rest: it exchanges the whole image for a multichannel one.
 */
#include "layers/channels/channel_commands.h"

#include <algorithm>
#include <utility>

#include "codes/layers/channels.h"
#include "commands/layers/layer_commands.h"
#include "commands/layers/layer_masks.h"
#include "commands/layers/layer_rules.h"
#include "commands/selection/deposit_floating.h"
#include "commands/selection/selection_channels.h"
#include "document/image/image_document.h"
#include "document/view/image_view.h"

namespace {

// Nothing floats while the channels change their slots, and Undo gives the view its choice of them back.
class TChannelListCommand : public TImageCommand {
protected:
  TChannelListCommand(CommandNumber number, TImageView& view) : TImageCommand(number, view) {
    ChainCommand(NewLayerCommand(Document(), OffCanvas::kKeep));
  }

  virtual void Change() = 0;
  // A subclass that keeps this default needs a Change that reverses itself when run twice, as an
  // exchange does.
  virtual void ChangeBack() { Change(); }

private:
  void Do() final {
    // Taken before Change, which may set a new state itself.
    if (View()) viewBefore_ = View()->GetChannelState();
    Change();
  }
  void Undo() final {
    ChangeBack();
    // Comes after ChangeBack, since the state names channels by slot and the slots must be back in
    // place first.
    if (View()) View()->SetChannelState(viewBefore_);
  }

  ChannelState viewBefore_;
};

class TNewChannelCommand : public TChannelListCommand {
public:
  TNewChannelCommand(TImageView& view, NewChannel channel)
      : TChannelListCommand(channel.number, view), channel_(std::move(channel)) {}

private:
  void Prepare() override {
    if (!Document().CanAddChannel()) RaiseFailure(kErrSilent);
    // The new channel takes the quick mask's index, which puts it behind the existing alpha
    // channels.
    slot_ = Document().QuickMaskIndex();
    if (channel_.pixels) return;
    // What counts as unselected depends on the channel's meaning: an empty one is filled with 0 if
    // it indicates masked areas, and with 255 otherwise.
    const bool blackIsUnselected = channel_.info.indicates == ChannelIndicates::kMaskedAreas;
    channel_.pixels = NewConstantPixelBuffer(Document().GetBounds(), 8, blackIsUnselected ? 0 : 255);
  }
  void Change() override {
    Document().InsertChannel(slot_, channel_.pixels, channel_.info);
    if (View()) View()->SetChannelState({ChannelMaskBit(slot_), ChannelMaskBit(slot_)});
  }
  void ChangeBack() override { Document().RemoveChannel(slot_); }

  NewChannel channel_;
  int slot_ = 0;
};

class TMoveChannelCommand : public TChannelListCommand {
public:
  TMoveChannelCommand(TImageView& view, int from, int to)
      : TChannelListCommand(kCmdMoveChannel, view), from_(from), to_(to) {}

private:
  void Change() override { Document().MoveChannel(from_, to_); }
  void ChangeBack() override { Document().MoveChannel(to_, from_); }

  int from_;
  int to_;
};

class TDeleteChannelCommand : public TChannelListCommand {
public:
  TDeleteChannelCommand(TImageView& view, int slot)
      : TChannelListCommand(kCmdDeleteChannel, view), slot_(slot) {}

private:
  void Change() override {
    // Pixels and infos must be saved before RemoveChannel gives up the slot.
    pixels_ = Document().GetChannelRef(slot_);
    infos_ = Document().Properties().channelInfos;
    Document().RemoveChannel(slot_);
  }
  void ChangeBack() override {
    Document().InsertChannel(slot_, pixels_, infos_[slot_]);
    // The whole array goes back, not just this slot's entry. Writing it directly bypasses the
    // document's methods, so the signal is emitted here.
    Document().Properties().channelInfos = infos_;
    Document().Signals().channelInfoChanged.Emit();
  }

  int slot_;
  PixelBufferRef pixels_;
  std::array<ChannelInfo, kChannelSlots> infos_;
};

// What is left of the colours are channels like any other, which keep their names.
class TDeleteColorChannelCommand : public TChannelListCommand {
public:
  TDeleteColorChannelCommand(TImageView& view, int slot)
      : TChannelListCommand(kCmdDeleteChannel, view), slot_(slot) {
    ChainCommand(NewFlattenCommand(kCmdDeleteChannel, view));
  }

private:
  void Change() override {
    // Built on the first run. After that, each call exchanges the infos and the image with the
    // ones held here, which also serves as Undo.
    if (!otherImage_) MakeOtherImage();
    std::swap(Document().Properties().channelInfos, otherInfos_);
    Document().ExchangeImageData(otherImage_);
  }

  void MakeOtherImage() {
    const TImageDocument& document = Document();
    otherInfos_ = document.Properties().channelInfos;
    // Default names depend on mode and slot, and both are about to change, so the current names
    // are written out.
    for (int slot = 0; slot < document.MaskSlot(); ++slot)
      otherInfos_[slot].name = GetChannelName(document, slot);
    // Closes the gap: with slot 1 deleted, entry 2 moves to 1 and entry 3 to 2, while entry 0
    // stays.
    std::shift_left(otherInfos_.begin() + slot_, otherInfos_.end(), 1);

    // The channel is removed from a clone, because the document's own set is needed again for
    // Undo.
    ChannelSet channels = document.GetChannels().Clone();
    channels.RemoveAt(slot_);
    otherImage_ = MakeCounted<TImageData>(
        document.GetBounds(), ChannelLayout{ImageMode::kMultichannel, 8, document.MaskSlot() - 1});
    otherImage_->SetChannels(channels);
  }

  int slot_;
  ImageDataRef otherImage_;
  std::array<ChannelInfo, kChannelSlots> otherInfos_;
};

}  // namespace

std::unique_ptr<TImageCommand> NewNewChannelCommand(TImageView& view, NewChannel channel) {
  return std::make_unique<TNewChannelCommand>(view, std::move(channel));
}

std::unique_ptr<TImageCommand> NewMoveChannelCommand(TImageView& view, int from, int to) {
  return std::make_unique<TMoveChannelCommand>(view, from, to);
}

bool CanDeleteChannel(const TImageDocument& document, int slot) {
  if (slot < 0 || document.Depth() != 8) return false;
  if (slot == document.MaskSlot()) return document.ImageData()->TargetHasMask();
  // A colour or alpha channel may go if another remains. A grey photo without alpha channels has a
  // quick mask index of 1, so its one channel stays.
  return slot == document.QuickMaskIndex() || document.QuickMaskIndex() > 1;
}

void PostDeleteChannel(TImageView& view, int slot) {
  TImageDocument& document = view.Document();
  // Both masks are sorted out first, so that TDeleteChannelCommand gets alpha channels alone.
  if (slot == document.MaskSlot()) {
    PostRemoveLayerMaskCommand(document, document.ImageData()->GetTargetLayer());
  } else if (slot == document.QuickMaskIndex()) {
    PostExitQuickMask(view);
  } else if (document.IsExtraChannel(slot)) {
    PostEvent(std::make_unique<TDeleteChannelCommand>(view, slot));
  } else {
    // The question comes before the command is made, because that command flattens the layers.
    ConfirmDiscardLayers(document, DiscardReason::kConvert);
    PostEvent(std::make_unique<TDeleteColorChannelCommand>(view, slot));
  }
}
