// The part of TImageDocument that keeps the channels' records in step with their slots, and the channels' names.

#include <algorithm>
#include <utility>

#include "codes/document/image.h"
#include "document/image/image_document.h"
#include "foundation/resources/resources.h"
#include "foundation/text/names.h"

namespace {

// Empty without layers, as there would be no name to put into the text.
std::string NameWithTargetLayer(ListItem text, const TImageData& image) {
  if (image.HasNoLayers()) return {};
  return ExtractMarkedRange(GetIndexedString(text)).value().With(image.GetLayerName(image.GetTargetLayer()));
}

}  // namespace

ChannelInfo TImageDocument::GetChannelInfo(int slot) const {
  ChannelInfo info = properties_.channelInfos.at(slot);
  // The stored value does not know about the layer mask, so the computed one takes its place.
  info.indicates = GetChannelIndicates(slot);
  return info;
}

ChannelIndicates TImageDocument::GetChannelIndicates(int slot) const {
  using enum ChannelIndicates;
  // The mask slot has no fixed meaning of its own: it follows the target layer's mask. Colour
  // channels, the transparency and a mask slot without a mask fall through to kMaskedAreas.
  if (slot == MaskSlot() && imageData_->TargetHasMask()) {
    return imageData_->GetTargetLayerRef()->maskInverted ? kSelectedAreas : kMaskedAreas;
  }
  return IsExtraChannel(slot) && slot < MaskSlot() ? properties_.channelInfos.at(slot).indicates
                                                   : kMaskedAreas;
}

void TImageDocument::SetChannelInfo(int slot, ChannelInfo info) {
  properties_.channelInfos.at(slot) = std::move(info);
  signals_.channelInfoChanged.Emit();
  // Reported for the whole image although no pixel has changed.
  signals_.areaChanged.Emit({ChannelMaskBit(slot), GetBounds()});
}

bool TImageDocument::CanAddChannel() const {
  return imageData_->Layout().channelCount < kMaxChannelCount && Depth() == 8;
}

void TImageDocument::InsertChannel(int slot, PixelBufferRef channel, ChannelInfo info) {
  if (!CanAddChannel()) FailProgramError();
  imageData_->InsertChannelSlot(slot, std::move(channel));
  auto& infos = properties_.channelInfos;
  // Opens a gap at `slot` by dropping the last record. Names are not frozen here, so an unnamed
  // channel above the gap takes the default name of its new slot.
  std::shift_right(infos.begin() + slot, infos.end(), 1);
  infos[slot] = std::move(info);
  CleanChannelNames();
  signals_.channelMoved.Emit({.to = slot});
}

void TImageDocument::RemoveChannel(int slot) {
  // Taken before anything moves, because a default name depends on the slot.
  auto infos = InfosWithFrozenNames();
  imageData_->RemoveChannelSlot(slot);
  std::shift_left(infos.begin() + slot, infos.end(), 1);
  // The shift leaves the last place free, and it gets the defaults of a new alpha channel.
  infos.back() = GetChannelDefaults().alpha;
  properties_.channelInfos = std::move(infos);
  CleanChannelNames();
  signals_.channelMoved.Emit({.from = slot});
}

void TImageDocument::MoveChannel(int from, int to) {
  auto infos = InfosWithFrozenNames();
  imageData_->MoveChannelSlot(from, to);
  const auto first = infos.begin();
  // Moves one record and closes the gap by shifting those between. From 3 to 5, slots A B C become
  // B C A; from 5 to 3 they become C A B.
  std::rotate(first + std::min(from, to), first + (from < to ? from + 1 : from),
              first + std::max(from, to) + 1);
  properties_.channelInfos = std::move(infos);
  CleanChannelNames();
  signals_.channelMoved.Emit({from, to});
}

// So that a channel is still called the same in another slot.
std::array<ChannelInfo, kChannelSlots> TImageDocument::InfosWithFrozenNames() const {
  auto infos = properties_.channelInfos;
  // Only alpha channels are named; colours and the mask slot get their names elsewhere.
  for (int slot = CountColorChannels(); slot < MaskSlot(); ++slot)
    infos[slot].name = GetChannelName(*this, slot);
  return infos;
}

// Undoes the freezing where a name again equals the default of its slot. An empty name lets the
// channel follow its slot's default.
void TImageDocument::CleanChannelNames() {
  for (int slot = CountColorChannels(); slot < MaskSlot(); ++slot) {
    std::string& name = properties_.channelInfos[slot].name;
    if (name == GetDefaultChannelName(Mode(), slot)) name.clear();
  }
}

void TImageDocument::AddQuickMask(PixelBufferRef channel, ChannelInfo info, QuickMask quickMask) {
  if (HasQuickMask()) FailProgramError();
  // Goes in behind the last alpha channel, which is why RemoveQuickMask finds it at MaskSlot() -
  // 1. Receivers of channelMoved run before quickMask is set, so channelInfoChanged is sent once
  // more at the end.
  InsertChannel(MaskSlot(), std::move(channel), std::move(info));
  properties_.quickMask = quickMask;
  signals_.channelInfoChanged.Emit();
}

void TImageDocument::RemoveQuickMask() {
  if (!HasQuickMask()) FailProgramError();
  // Cleared first, so that receivers of the signal from RemoveChannel no longer see a quick mask.
  properties_.quickMask.reset();
  RemoveChannel(MaskSlot() - 1);
  signals_.channelInfoChanged.Emit();
}

std::string GetChannelName(const TImageDocument& document, ChannelCode code) {
  // The mask slot and the transparency are named after the target layer, so they are settled
  // before channelInfos is consulted. Other codes above the mask slot have no name.
  if (code == document.MaskSlot()) return NameWithTargetLayer(kTextMaskOfLayer, *document.ImageData());
  if (code == kTransparencySlot) return NameWithTargetLayer(kTextTransparencyOfLayer, *document.ImageData());
  if (code > document.MaskSlot()) return {};
  const ImageProperties& properties = document.Properties();
  if (document.IsExtraChannel(code) && !properties.channelInfos[code].name.empty()) {
    return properties.channelInfos[code].name;
  }
  return GetDefaultChannelName(document.Mode(), code, properties.duotoneInkCount);
}
