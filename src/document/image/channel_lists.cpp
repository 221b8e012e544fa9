/*
 * Works out which source each channel slot takes its pixels from when an image of the same or
 * another mode is written into a document, and fills menus by the channels that are chosen.
 * SelectedChannelsMode packs chosen channels into a list with a mode; MapChannelsForMode takes
 * such a list as its source and calls the same function on the receiving document to learn which
 * mode it has to deliver. A source that cannot be converted ends in RaiseFailure with a code that
 * the caller put into ChannelMapping.
 */
#include "document/image/channel_lists.h"

#include <algorithm>
#include <vector>

#include "codes/document/image.h"
#include "document/image/image_document.h"
#include "foundation/resources/resources.h"
#include "framework/menus/menu.h"
#include "framework/menus/menu_commands.h"

namespace {

ChannelList EmptyChannelList() {
  ChannelList list;
  list.fill(kNoChannel);
  return list;
}

// One value serves all colour channels of a mode, so in Lab a missing lightness becomes 128 just
// like a missing a or b.
ChannelCode BlankColorChannel(ImageMode mode) {
  return mode == ImageMode::kRGB ? kChannelOf0 : mode == ImageMode::kLab ? kChannelOf128 : kChannelOf255;
}

bool UsesColorTable(ImageMode mode) {
  return mode == ImageMode::kIndexed || mode == ImageMode::kDuotone;
}

ChannelCode SourceOfOneChannel(const ListedChannels& source, const ChannelMapping& mapping) {
  if (source.mode == ImageMode::kIndexed) {
    if (!mapping.allowIndexed) RaiseFailure(mapping.wrongMode);
    return kIndexedComposite;
  }
  // A Lab source thus gives its first listed channel as the grey, without a composite being
  // formed.
  if (source.mode != ImageMode::kRGB && source.mode != ImageMode::kCMYK) return source.list[0];
  const auto colors = std::span(source.list).first(ColorChannelCountForMode(source.mode));
  // Blanks are negative codes, so the minimum finds a colour channel that was not taken: {0, 1,
  // kChannelOf0} fails, since the composite would bring the third channel back in.
  if (std::ranges::min(colors) < 0) RaiseFailure(mapping.wrongMode);
  return CompositeCodeForMode(source.mode);
}

// What the colour channels of an image of that mode take.
std::vector<ChannelCode> SourcesOfColors(const ListedChannels& source, ImageMode mode,
                                         const IndexedColorTable& colorTable, const ChannelMapping& mapping) {
  using enum ImageMode;
  const ChannelCode first = source.list[0];
  if (mode == kIndexed) {
    // Index values mean nothing without their colours, so they pass only between equal tables. The
    // tables are compared by content, and a null table fails as well.
    if (!UsesColorTable(source.mode)) RaiseFailure(mapping.wrongMode);
    if (!mapping.colorTable || *mapping.colorTable != colorTable) RaiseFailure(mapping.wrongColorTable);
    return {first};
  }
  if (CompositeCodeForMode(mode) == 0) return {SourceOfOneChannel(source, mapping)};
  if (source.mode == mode) return {source.list.begin(), source.list.begin() + ColorChannelCountForMode(mode)};
  if (mode == kRGB && UsesColorTable(source.mode) && mapping.allowIndexed) {
    return {kRedOfColorTable, kGreenOfColorTable, kBlueOfColorTable};
  }

  // From here on only a single grey is left to spread. In CMYK it goes to the fourth channel
  // alone, in Lab to the first.
  const bool isGrey = source.mode == kBitmap || source.mode == kGreyscale || source.mode == kMultichannel;
  if (!isGrey) RaiseFailure(mapping.wrongMode);
  if (mode == kCMYK) return {kChannelOf255, kChannelOf255, kChannelOf255, first};
  if (mode == kLab) return {first, kChannelOf128, kChannelOf128};
  return {first, first, first};
}

}  // namespace

ListedChannels SelectedChannelsMode(const TImageDocument& document, ChannelMask channels) {
  const ChannelMask composite = CompositeMaskForMode(document.Mode());
  const ChannelMask colors = channels & composite;
  const bool isInMode = colors == composite || CountMaskBits(colors) > 1;
  ListedChannels listed = {isInMode ? document.Mode() : ImageMode::kMultichannel, EmptyChannelList()};
  // In the document's mode every colour channel keeps its place, chosen or not: 0b1011 in RGB
  // gives {0, 1, kChannelOf0, 3}. Otherwise the chosen ones close up: 0b1010 gives {1, 3}. The
  // transparency slot and those above it are left out.
  const ChannelMask slots =
      (isInMode ? channels | composite : channels) & ChannelMaskOfFirst(kTransparencySlot);
  for (int index = 0; const int slot : SlotsInMask(slots)) {
    listed.list[index++] = IsChannelInMask(slot, channels) ? slot : BlankColorChannel(document.Mode());
  }
  return listed;
}

EffectiveMode EffectiveModeOfChannels(const TImageDocument& document, ChannelMask channels) {
  const ImageMode mode = document.Mode();
  const int all = document.CountColorChannels();
  const int chosen = CountMaskBits(channels & ChannelMaskOfFirst(all));
  // One of several colour channels is worked on as a lone grey, which the default result,
  // kMultichannel, stands for.
  if (chosen == 0 || (chosen == 1 && all > 1)) return {};
  return {mode == ImageMode::kDuotone ? ImageMode::kGreyscale : mode,
          chosen == all ? ColorReach::kFullColor : ColorReach::kSomeChannels};
}

ChannelList MapChannelsForMode(const ListedChannels& source, const TImageDocument& document,
                               ChannelMask channels, const ChannelMapping& mapping) {
  ChannelList list = EmptyChannelList();
  const ListedChannels target = SelectedChannelsMode(document, channels);
  // Nothing is to be written, so this returns before an unsuitable source could raise a failure.
  if (target.list[0] == kNoChannel) return list;

  // A lone channel is filled in its own slot; colours begin at slot 0 and also get codes where
  // `channels` leaves one of them out.
  int next = target.mode == ImageMode::kMultichannel ? target.list[0] : 0;
  for (const ChannelCode code :
       SourcesOfColors(source, target.mode, document.Properties().colorTable, mapping)) {
    list[next++] = code;
  }
  // The source's extra channels follow its colours in the list. With an RGB source and target
  // channels 0b1010, slot 1 takes the composite, `next` becomes 2, `used` starts at 3, and slot 3
  // takes source.list[3].
  int used = CountMaskBits(CompositeMaskForMode(source.mode));
  for (const int slot : SlotsInMask(channels & ~ChannelMaskOfFirst(next))) {
    if (used < kChannelSlots && source.list[used] != kNoChannel) {
      list[slot] = source.list[used++];
    } else {
      list[slot] =
          document.GetChannelIndicates(slot) == ChannelIndicates::kMaskedAreas ? kChannelOf255 : kChannelOf0;
    }
  }
  return list;
}

void AppendChannelItems(TMenu& menu, const TImageDocument& document, ChannelMask channels,
                        IndexedChannel indexed) {
  std::vector<std::string> names;
  // The three components push later items down by two, so an item's position is not its slot in
  // this case.
  for (const int slot : SlotsInMask(channels)) {
    if (slot == 0 && document.Mode() == ImageMode::kIndexed && indexed == IndexedChannel::kAsRedGreenBlue) {
      for (const int component : {0, 1, 2})
        names.push_back(GetDefaultChannelName(ImageMode::kRGB, component));
    } else {
      names.push_back(GetChannelName(document, slot));
    }
  }
  for (char32_t digit = '1'; const std::string& name : names) {
    platform::MenuItem& item = menu.AppendMenuItemText(EscapeMenuItemText(name));
    if (digit <= '9') item.shortcut = {platform::KeyFor(digit++), {.control = true}};
  }
}

void EnableBlendModeItems(TMenu& menu, BlendModeList list, EffectiveMode target,
                          TargetTransparency transparency) {
  const bool hasShades = target.mode != ImageMode::kBitmap && target.mode != ImageMode::kIndexed;
  // Menu positions count from 1 and must follow the order of the list. Items beyond its end are
  // left as they are.
  for (int position = 1; position <= std::min<int>(menu.CountMenuItems(), std::ssize(list)); ++position) {
    const BlendMode mode = BlendModeAtIndex(position, list);
    platform::MenuItem& item = menu.ItemAt(position);
    item.enabled = mode != BlendMode::kSeparator &&
                   BlendModeAllowedForMode(mode, target.mode, target.reach) &&
                   (transparency == TargetTransparency::kEditable || !BlendModeNeedsTransparency(mode));
    if (mode == BlendMode::kNormal)
      item.text = GetIndexedString(hasShades ? kTextNormalBlend : kTextThresholdBlend);
  }
}
