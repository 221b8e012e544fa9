/*
 * Shows the dialogs for channel, quick mask, layer mask and matte options, and turns their results
 * into undoable commands. A dialog edits a copy of the channel's info, and a command is posted if
 * the copy differs from the original. Accepted values also become the defaults for later channels
 * of that kind. The commands work by exchange: they hold the other state and swap it with the
 * document's. InstallChannelOptions connects all this to the menu.
 */
#include "layers/channels/channel_options.h"

#include <utility>

#include "codes/layers/channels.h"
#include "commands/selection/deposit_floating.h"
#include "commands/selection/selection_channels.h"
#include "document/image/image_document.h"
#include "document/view/image_view.h"
#include "document/view/photo_commands.h"
#include "foundation/resources/resources.h"
#include "framework/application/application_base.h"
#include "framework/controls/popup.h"
#include "framework/dialogs/form.h"
#include "layers/channels/channel_commands.h"

namespace {

// Each key names a settings record that is handed to a form's Run. A further key must also be
// added to the loop in InstallChannelOptions.
constexpr FourCharCode kChannelPosition = "alpL"_code;
constexpr FourCharCode kQuickMaskPosition = "mskL"_code;
constexpr FourCharCode kLayerMaskPosition = "umkL"_code;
constexpr FourCharCode kMattePosition = "vidL"_code;

TSettingsRecord& PositionOf(FourCharCode code) {
  return GetFeatures().SectionWithCode<TSettingsRecord>(code);
}

PixelBufferRef InvertedCopy(const PixelBufferRef& channel) {
  // Null stays null, as for a layer that has no alternate mask.
  return channel ? channel->CloneRect(channel->Bounds(), Invert::kYes) : nullptr;
}

// It began without a selection and has no veil, whichever part that is to cover.
bool IsUntouchedQuickMask(const TImageDocument& document, int slot) {
  const auto& quickMask = document.Properties().quickMask;
  return quickMask && quickMask->wholeImage && slot == document.QuickMaskIndex() &&
         document.GetChannelRef(slot)->IsFilledWith(255);
}

// Do exchanges the values held here with the document's, so a second run restores what was there
// before.
class TChannelOptionsCommand : public TImageCommand {
public:
  TChannelOptionsCommand(CommandNumber number, TImageView& view, int slot, ChannelInfo info)
      : TImageCommand(number, view), slot_(slot), otherInfo_(std::move(info)) {
    // When the meaning flips, the pixels are inverted along with it, so 200 becomes 55 and the
    // same areas stay selected. An untouched quick mask keeps its 255s, since inverting them would
    // veil the whole picture.
    inverts_ = otherInfo_.indicates != Document().GetChannelIndicates(slot) &&
               !IsUntouchedQuickMask(Document(), slot);
    // A new name, colour or opacity leaves the pixels alone and needs no chained command.
    if (inverts_) ChainCommand(NewLayerCommand(Document(), OffCanvas::kKeep));
  }

private:
  void Do() override {
    TImageData& image = *Document().ImageData();
    if (inverts_) {
      // Inverted on the first run only. Afterwards this holds the buffer that was replaced, so
      // going back returns the original pixels.
      if (!otherPixels_) otherPixels_ = InvertedCopy(image.GetChannelRef(slot_));
      image.SetChannelRef(slot_, std::exchange(otherPixels_, image.GetChannelRef(slot_)));
    }
    Document().SetChannelInfo(slot_, std::exchange(otherInfo_, Document().GetChannelInfo(slot_)));
  }

  int slot_;
  ChannelInfo otherInfo_;
  bool inverts_;
  PixelBufferRef otherPixels_;
};

struct LayerMaskOptions {
  ChannelInfo info;
  bool isDisabled;
  bool isLinked;

  friend bool operator==(const LayerMaskOptions&, const LayerMaskOptions&) = default;
};

// Do prepares the other state once, and Undo swaps it with the layer's; Redo is the same swap
// again. The layer is held by reference, so the command stays with it even if another layer
// becomes the target.
class TLayerMaskOptionsCommand : public TImageCommand {
public:
  TLayerMaskOptionsCommand(TImageView& view, LayerMaskOptions options)
      : TImageCommand(kCmdSetLayerMaskOptions, view),
        layer_(Document().ImageData()->GetTargetLayerRef()),
        other_(std::move(options)),
        otherInverted_(other_.info.indicates == ChannelIndicates::kSelectedAreas) {
    ChainCommand(NewLayerCommand(Document(), OffCanvas::kKeep));
  }

private:
  void Do() override {
    const bool inverts = otherInverted_ != layer_->maskInverted;
    // If the meaning stays the same, both sides hold the same mask and the swap changes nothing.
    otherMask_ = inverts ? InvertedCopy(layer_->mask) : layer_->mask;
    otherAlternate_ = inverts ? InvertedCopy(layer_->alternate.mask) : layer_->alternate.mask;
    // Linking a mask that was unlinked drops the alternate one. This must be tested before the
    // swap, which overwrites maskLinked; the dropped mask is then kept here for Undo.
    if (other_.isLinked && !layer_->maskLinked) otherAlternate_ = nullptr;
    Undo();
  }
  void Redo() override { Undo(); }
  void Undo() override {
    std::swap(layer_->mask, otherMask_);
    std::swap(layer_->alternate.mask, otherAlternate_);
    std::swap(layer_->maskInverted, otherInverted_);
    std::swap(layer_->maskDisabled, other_.isDisabled);
    std::swap(layer_->maskLinked, other_.isLinked);
    const int slot = Document().MaskSlot();
    Document().SetChannelInfo(slot, std::exchange(other_.info, Document().Properties().channelInfos[slot]));
    // Comes last, when all the layer's fields and the info agree again.
    Document().RefreshLayerDisplays();
  }

  LayerRef layer_;
  LayerMaskOptions other_;
  bool otherInverted_;
  PixelBufferRef otherMask_;
  PixelBufferRef otherAlternate_;
};

// What the user accepts is what the next channel of that kind starts from.
void RunWithVeilFields(Form& form, ChannelInfo& info, ChannelInfo& defaults, FourCharCode position) {
  form.Color("ptch"_code, {info.color, [&] { return info.color.GetScreenRGB(); },
                           [&](RGB16Color color) { info.color.SetRGB16(color); }});
  form.Number("opac"_code, info.opacity, {.range = {1, 100}});
  form.Choice("kind"_code, info.indicates,
              {ChannelIndicates::kMaskedAreas, ChannelIndicates::kSelectedAreas});
  // The fields write into the caller's info, and the lines below copy the result. A caller must
  // add its own fields before calling this function, because the form runs here.
  form.Run(PositionOf(position));
  defaults = info;
  // A name belongs to one channel and must not pass to the next.
  defaults.name.clear();
}

void ShowChannelOptionsDialog(const TImageDocument& document, int slot, ChannelInfo& info) {
  const std::string defaultName = GetDefaultChannelName(document.Mode(), slot);
  // An empty name stands for the default one, which is filled in just for the dialog.
  if (info.name.empty()) info.name = defaultName;
  Form form(kViewChannelOptions);
  form.Text("name"_code, info.name);
  RunWithVeilFields(form, info, GetChannelDefaults().alpha, kChannelPosition);
  // Stored as empty again, so that the name keeps following the channel's slot and the mode.
  if (info.name == defaultName) info.name.clear();
}

void ShowQuickMaskOptionsDialog(ChannelInfo& info) {
  Form form(kViewQuickMaskOptions);
  RunWithVeilFields(form, info, GetChannelDefaults().quickMask, kQuickMaskPosition);
}

// This and the next are about the photo's quick mask, if it has one, and about those to come.
void EditQuickMaskOptions(TImageView& view) {
  const TImageDocument& document = view.Document();
  if (document.HasQuickMask()) return PostChannelOptionsCommand(view, document.QuickMaskIndex());
  // This copy is dropped afterwards. The lasting effect is the new defaults that RunWithVeilFields
  // stores.
  ChannelInfo info = GetChannelDefaults().quickMask;
  ShowQuickMaskOptionsDialog(info);
}

void ToggleQuickMaskIndicates(TImageView& view) {
  using enum ChannelIndicates;
  const TImageDocument& document = view.Document();
  const int slot = document.QuickMaskIndex();
  ChannelInfo& defaults = GetChannelDefaults().quickMask;
  ChannelInfo info = document.HasQuickMask() ? document.GetChannelInfo(slot) : defaults;
  // The default follows the mask rather than flipping by itself: if the mask indicates masked
  // areas and the default selected ones, both end as selected areas.
  defaults.indicates = info.indicates = info.indicates == kMaskedAreas ? kSelectedAreas : kMaskedAreas;
  if (!document.HasQuickMask()) return;
  PostEvent(std::make_unique<TChannelOptionsCommand>(kCmdSetQuickMaskOptions, view, slot, info));
}

void PostLayerMaskOptions(TImageView& view) {
  const TImageDocument& document = view.Document();
  const LayerRef layer = document.ImageData()->GetTargetLayerRef();
  const LayerMaskOptions before = {document.GetChannelInfo(document.MaskSlot()), layer->maskDisabled,
                                   layer->maskLinked};
  LayerMaskOptions options = before;
  Form form(kViewLayerMaskOptions);
  form.Check("mask"_code, options.isDisabled);
  form.Choice("link"_code, options.isLinked, {true, false});
  RunWithVeilFields(form, options.info, GetChannelDefaults().layerMask, kLayerMaskPosition);
  if (options != before) PostEvent(std::make_unique<TLayerMaskOptionsCommand>(view, options));
}

void ChooseMatteChannel(const ViewMenuState& state) {
  Form form(kViewMatteChannel);
  auto& popup = form.Get<TPopup>("chan"_code);
  popup.AppendItem(GetIndexedString(kTextNoMatteChannel));
  // Runs parallel to the popup's items, the first of which means no channel. With three colours
  // and two alpha channels it holds nothing, 3 and 4.
  std::vector<std::optional<int>> slots = {std::nullopt};
  for (int slot = state.document.CountColorChannels(); slot < state.document.QuickMaskIndex(); ++slot) {
    popup.AppendItem(GetChannelName(state.document, slot));
    slots.emplace_back(slot);
  }
  ChannelState channels = state.view.GetChannelState();
  // Without an earlier choice, a single targeted alpha channel is suggested. The list is searched
  // because the target may be a colour or a mask, which the popup doesn't offer.
  if (!channels.excluded && state.hasSingleTarget &&
      std::ranges::count(slots, FirstChannelInMask(channels.target))) {
    channels.excluded = FirstChannelInMask(channels.target);
  }
  form.Choice("chan"_code, channels.excluded, slots);
  form.Run(PositionOf(kMattePosition));
  // The chosen channel is also hidden in the view.
  if (channels.excluded) channels.shown &= ~ChannelMaskBit(*channels.excluded);
  state.view.SetChannelState(channels);
}

CommandState ChannelOptionsState(const ViewMenuState& state) {
  const int slot = FirstChannelInMask(state.targetChannels);
  // The text is chosen even when the item is disabled: a colour channel as target keeps the
  // general wording.
  ListItem text = kTextChannelOptionsItem;
  if (slot == state.document.QuickMaskIndex()) text = kTextQuickMaskOptionsItem;
  if (slot == state.document.MaskSlot()) text = kTextLayerMaskOptionsItem;
  return CommandState(state.hasSingleTarget && state.document.IsExtraChannel(slot)).Text(text);
}

}  // namespace

void PostNewChannelCommand(TImageView& view, Asking asking) {
  ChannelInfo info = GetChannelDefaults().alpha;
  if (asking == Asking::kWithDialog)
    ShowChannelOptionsDialog(view.Document(), view.Document().QuickMaskIndex(), info);
  PostEvent(NewNewChannelCommand(view, {.info = info, .number = kCmdNewChannel}));
}

void PostSaveSelectionWithOptions(TImageView& view) {
  ChannelInfo info = GetChannelDefaults().alpha;
  ShowChannelOptionsDialog(view.Document(), view.Document().QuickMaskIndex(), info);
  PostEvent(NewSaveSelectionInNewChannelCommand(view, info));
}

void PostChannelOptionsCommand(TImageView& view, int slot) {
  const TImageDocument& document = view.Document();
  // A layer mask has further options, for linking and disabling, and so its own dialog and
  // command.
  if (slot == document.MaskSlot()) return PostLayerMaskOptions(view);
  ChannelInfo info = document.GetChannelInfo(slot);
  const bool isQuickMask = slot == document.QuickMaskIndex();
  if (isQuickMask) {
    ShowQuickMaskOptionsDialog(info);
  } else {
    ShowChannelOptionsDialog(document, slot, info);
  }
  // Nothing changed, so no step is added for Undo.
  if (info == document.GetChannelInfo(slot)) return;
  PostEvent(std::make_unique<TChannelOptionsCommand>(
      isQuickMask ? kCmdSetQuickMaskOptions : kCmdSetChannelOptions, view, slot, info));
}

void InstallChannelOptions(Features& features) {
  // The sections are set up here, ahead of the dialogs that look them up through PositionOf.
  for (const FourCharCode code : {kChannelPosition, kQuickMaskPosition, kLayerMaskPosition, kMattePosition}) {
    features.Section<TSettingsRecord>(code);
  }
  using State = const ViewMenuState&;
  PhotoCommands& commands = PhotoCommandsOf(features);
  commands.Add(
      kCmdNewChannel, [](State state) { return state.canAddChannel; },
      [](State state) {
        // Holding Alt skips the dialog and takes the defaults.
        PostNewChannelCommand(
            state.view, Application().AltDownAtCommand() ? Asking::kWithoutDialog : Asking::kWithDialog);
      });
  commands.Add(
      kCmdDeleteChannel,
      [](State state) {
        // FirstChannelInMask yields one slot, so the command requires a single target; otherwise
        // the remaining targets would be ignored.
        return state.hasSingleTarget &&
               CanDeleteChannel(state.document, FirstChannelInMask(state.targetChannels));
      },
      [](State state) { PostDeleteChannel(state.view, FirstChannelInMask(state.targetChannels)); });
  commands.Add(kCmdChannelOptions, ChannelOptionsState, [](State state) {
    PostChannelOptionsCommand(state.view, FirstChannelInMask(state.targetChannels));
  });
  // Enabled even without a quick mask, as the defaults can still be edited. Alt flips what the
  // mask indicates instead of opening the dialog.
  commands.Add(
      kCmdSetQuickMaskOptions, [](State) { return true; },
      [](State state) {
        Application().AltDownAtCommand() ? ToggleQuickMaskIndicates(state.view)
                                         : EditQuickMaskOptions(state.view);
      });
  // Needs at least one alpha channel: with three colours and none, the quick mask's index is 3 and
  // the item stays disabled.
  commands.Add(
      kCmdChooseMatteChannel,
      [](State state) { return state.document.QuickMaskIndex() > state.document.CountColorChannels(); },
      ChooseMatteChannel);
}
