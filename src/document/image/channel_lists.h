#pragma once

#include <array>

#include "compositing/blend_mode.h"
#include "core/failure.h"
#include "document/image/channel_info.h"

class TImageDocument;
class TMenu;
struct IndexedColorTable;

// What some of a document's channels amount to, and how pixels of another mode get into them.

// For each slot, the slot that its pixels come from, a composite's code for that composite as a grey, or one
// of these.
using ChannelList = std::array<ChannelCode, kChannelSlots>;
inline constexpr ChannelCode kNoChannel = -4;
inline constexpr ChannelCode kChannelOf0 = -8;
inline constexpr ChannelCode kChannelOf255 = -9;
inline constexpr ChannelCode kChannelOf128 = -10;
inline constexpr ChannelCode kRedOfColorTable = -11;
inline constexpr ChannelCode kGreenOfColorTable = -12;
inline constexpr ChannelCode kBlueOfColorTable = -13;

// Channels as an image of their own.
struct ListedChannels {
  ImageMode mode = ImageMode::kMultichannel;
  ChannelList list = {};
};

// The document's mode if all its colour channels are among them, or several; those that are not become blank.
ListedChannels SelectedChannelsMode(const TImageDocument& document, ChannelMask channels);

struct EffectiveMode {
  ImageMode mode = ImageMode::kMultichannel;
  ColorReach reach = ColorReach::kSomeChannels;
};

// As BlendModeAllowedForMode wants it.
EffectiveMode EffectiveModeOfChannels(const TImageDocument& document, ChannelMask channels);

struct ChannelMapping {
  const IndexedColorTable* colorTable = nullptr;  // of an indexed or duotone source
  bool allowIndexed = true;                       // such a source may go into another mode
  FailureCode wrongMode = kErrGeneral;
  FailureCode wrongColorTable = kErrGeneral;
};

// What each of the document's slots takes when `source` is written into these channels.
ChannelList MapChannelsForMode(const ListedChannels& source, const TImageDocument& document,
                               ChannelMask channels, const ChannelMapping& mapping);

enum class IndexedChannel { kAsOne, kAsRedGreenBlue };
// An item with the name of each channel; Ctrl+1 to Ctrl+9 stand beside the first nine.
void AppendChannelItems(TMenu& menu, const TImageDocument& document, ChannelMask channels,
                        IndexedChannel indexed);

enum class TargetTransparency { kFixed, kEditable };
// For a menu that shows the list.
void EnableBlendModeItems(TMenu& menu, BlendModeList list, EffectiveMode target,
                          TargetTransparency transparency);
