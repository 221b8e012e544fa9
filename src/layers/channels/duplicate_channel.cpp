/*
 * Copies one channel into an alpha channel of the same or another photo, or into a new photo. The
 * ways with and without the dialog both take pixels and settings from CopyOfChannel, settle the
 * name themselves and post a command for the target view. Just the new photo is built and shown
 * directly, without a command.
 */
#include "layers/channels/duplicate_channel.h"

#include "codes/commands/layers.h"
#include "codes/layers/channels.h"
#include "commands/layers/duplicate.h"
#include "document/image/image_document.h"
#include "document/new_image/new_image.h"
#include "document/view/image_window.h"
#include "document/view/photo_commands.h"
#include "foundation/resources/resources.h"
#include "foundation/text/names.h"
#include "framework/application/application_base.h"
#include "framework/controls/popup.h"
#include "framework/dialogs/form.h"
#include "layers/channels/channel_commands.h"
#include "layers/channels/split_channels.h"

namespace {

constexpr FourCharCode kDuplicateChannelPosition = "dpcL"_code;

// An extra channel is taken as it is stored, with its own settings; a colour comes from the
// flattened photo, with the default settings of an alpha channel. The name is left empty for the
// caller to fill.
NewChannel CopyOfChannel(const TImageDocument& source, int slot, Invert invert) {
  const bool isExtra = source.IsExtraChannel(slot);
  const PixelBufferRef pixels = isExtra ? source.GetChannelRef(slot) : source.GetFlattenedChannels()[slot];
  NewChannel copy = {isExtra ? source.GetChannelInfo(slot) : GetChannelDefaults().alpha,
                     pixels->CloneRect(source.GetBounds(), invert), kCmdDuplicateChannel};
  copy.info.name.clear();
  return copy;
}

// `target` is null for a new photo.
std::string ProposeNameOfChannelCopy(const TImageDocument& source, int slot, const TImageDocument* target) {
  const std::string name = GetChannelName(source, slot);
  if (target == &source) {
    std::vector<std::string> names;
    for (int other = 0; other < source.MaskSlot(); ++other) names.push_back(GetChannelName(source, other));
    return MakeUniqueNumberedName(name, names);
  }
  // An unnamed extra channel is called only by its place, so the copy gets the default name for
  // its new place: the target's quick-mask index, or slot 0 of a new photo. Otherwise the name
  // goes along.
  if (!source.IsExtraChannel(slot) || !source.GetChannelInfo(slot).name.empty()) return name;
  return target ? GetDefaultChannelName(target->Mode(), target->QuickMaskIndex())
                : GetDefaultChannelName(ImageMode::kMultichannel, 0);
}

PixelBufferRef CentredOnBlack(const TPixelBuffer& channel, const LongRect& canvas) {
  // A side that is larger than the canvas gives a negative offset and is cropped at both ends: 100
  // rows on a canvas of 60 leave -40, so the copy starts at row -20 and its rows 20 to 79 show.
  const LongPoint room = canvas.Size() - channel.Bounds().Size();
  const LongPoint offset = {room.v / 2, room.h / 2};
  PixelBufferRef centred = NewConstantPixelBuffer(canvas, 8, 0);
  channel.CopyOffsetTo(offset, *centred, canvas.Intersect(channel.Bounds() + offset));
  return centred;
}

bool CanTakeChannelOf(const TImageDocument& target, const TImageDocument& source) {
  return target.CanAddChannel() && target.GetBounds() == source.GetBounds();
}

// One view of each photo, the view's own first. Null, for a new photo, comes last.
std::vector<TImageView*> ChannelDestinations(TImageView& view) {
  std::vector<TImageView*> views = AllImageViews();
  views.insert(views.begin(), &view);
  views = OneViewOfEachPhoto(views);
  // The view's own photo drops out too when it has no room for a channel, so the front may be
  // another photo or null.
  std::erase_if(views,
                [&](TImageView* each) { return !CanTakeChannelOf(each->Document(), view.Document()); });
  views.push_back(nullptr);
  return views;
}

}  // namespace

bool CanDuplicateChannel(const TImageDocument& source, int slot) {
  // The colour slot of an indexed photo holds indexes rather than shades, so just its extra
  // channels qualify.
  return slot >= 0 && source.Depth() == 8 &&
         (source.Mode() != ImageMode::kIndexed || source.IsExtraChannel(slot));
}

void PostCopyChannelTo(const TImageDocument& source, int slot, TImageView& target) {
  NewChannel copy = CopyOfChannel(source, slot, Invert::kNo);
  if (const LongRect& canvas = target.Document().GetBounds(); canvas != source.GetBounds()) {
    copy.pixels = CentredOnBlack(*copy.pixels, canvas);
  }
  if (&target.Document() == &source) {
    copy.info.name = ProposeNameOfChannelCopy(source, slot, &source);
  } else {
    copy.number = kCmdCopyChannel;
    // Colours, and slots from the quick mask on, arrive with an empty name.
    if (source.IsExtraChannel(slot) && slot < source.QuickMaskIndex())
      copy.info.name = source.GetChannelInfo(slot).name;
  }
  PostEvent(NewNewChannelCommand(target, copy));
}

void DuplicateChannelWithDialog(TImageView& view, int slot) {
  const TImageDocument& source = view.Document();
  const std::vector<TImageView*> destinations = ChannelDestinations(view);
  TImageView* destination = destinations.front() == &view ? &view : nullptr;
  const auto proposeName = [&] {
    return ProposeNameOfChannelCopy(source, slot, destination ? &destination->Document() : nullptr);
  };
  std::string name = proposeName();
  bool isNameTyped = false;
  std::string title = ProposeTitleOfNewPhoto();
  Invert invert = Invert::kNo;

  Form form(kViewDuplicateChannel);
  for (const TImageView* each : destinations) {
    form.Get<TPopup>("dest"_code)
        .AppendItem(each ? each->Document().GetTitle() : GetIndexedString(kTextNewPhotoDestination));
  }
  form.Label("srcn"_code, [&] { return GetChannelName(source, slot); });
  // Emptying the field counts as not typed, so the next change of destination proposes a name
  // again.
  form.Text("name"_code, name).OnChange([&] { isNameTyped = !name.empty(); });
  form.Choice("dest"_code, destination, destinations).OnChange([&] {
    if (!isNameTyped) name = proposeName();
  });
  form.Text("dnam"_code, title).EnabledIf([&] { return !destination; });
  form.Check("invr"_code, invert);
  form.Run(GetFeatures().SectionWithCode<TSettingsRecord>(kDuplicateChannelPosition));

  NewChannel copy = CopyOfChannel(source, slot, invert);
  copy.info.name = name;
  if (destination) {
    PostEvent(NewNewChannelCommand(*destination, copy));
    return destination->ImageWindow().Select();
  }
  auto photo = PhotoOfChannels(source, ImageMode::kMultichannel, {copy.pixels});
  // Only pixels went into the new photo, so the name and settings are added here.
  photo->SetChannelInfo(0, copy.info);
  ShowAsNewPhoto(std::move(photo), title);
}

void InstallDuplicateChannel(Features& features) {
  features.Section<TSettingsRecord>(kDuplicateChannelPosition);
  PhotoCommandsOf(features).Add(
      kCmdDuplicateChannel,
      [](const ViewMenuState& state) {
        return state.hasSingleTarget &&
               CanDuplicateChannel(state.document, FirstChannelInMask(state.targetChannels));
      },
      [](const ViewMenuState& state) {
        const int slot = FirstChannelInMask(state.targetChannels);
        // Alt skips the dialog, but not when the photo can take no more channels, as the dialog
        // can still offer other photos or a new one.
        if (!Application().AltDownAtCommand() || !state.canAddChannel)
          return DuplicateChannelWithDialog(state.view, slot);
        PostCopyChannelTo(state.document, slot, state.view);
      });
}
