/*
 * Holds what new channels start from, keeps it in the preferences, and makes up default names for
 * channels. The defaults exist once for each thread, and the preference section reads and writes
 * those of the thread it runs on. A name is chosen by channel code: composites first, then the
 * colour channels of the mode, then a numbered alpha name.
 */
#include "document/image/channel_info.h"

#include <algorithm>
#include <array>
#include <vector>

#include "codes/document/image.h"
#include "core/failure.h"
#include "foundation/preferences/preference_section.h"
#include "foundation/resources/resources.h"
#include "foundation/streams/byte_reader.h"
#include "foundation/streams/byte_writer.h"
#include "framework/features/features.h"

namespace {

class TChannelDefaultsSection final : public TPreferenceSection {
public:
  TChannelDefaultsSection() : TPreferenceSection("alph"_code, 1) {}

  // Resets everything first, so that the built-in values hold when nothing is stored. Names are
  // not stored; the one of the quick mask comes from the resources.
  void Read(TByteReader* reader) override {
    GetChannelDefaults() = {};
    GetChannelDefaults().quickMask.name = GetIndexedString(kTextQuickMask);
    if (!reader) return;
    for (ChannelInfo* info : Entries()) {
      // One bad colour is no reason to set all preferences aside.
      const std::vector<uint8_t> stored = reader->ReadBytes(ColorSpec::kStoredSize);
      // The colour is parsed from its own bytes, so one that fails halfway still leaves the main
      // reader at the opacity.
      TByteReader colorReader(stored);
      static_cast<void>(Protect([&] { info->color.ReadFrom(colorReader); }));
      info->opacity = reader->ReadPinnedShort(1, 100);
      // Any number but 0 becomes kMaskedAreas, so a stored 7 can't give a value outside the enum.
      info->indicates = static_cast<ChannelIndicates>(reader->ReadShort() != 0);
    }
  }

  void Write(TByteWriter& writer) override {
    for (const ChannelInfo* info : Entries()) {
      info->color.WriteTo(writer);
      writer.WriteShort(info->opacity);
      writer.WriteShort(static_cast<uint16_t>(info->indicates));
    }
  }

private:
  // This order is the layout of the stored section. Changed, it would give the settings of one
  // kind of channel to another.
  static std::array<ChannelInfo*, 3> Entries() {
    ChannelDefaults& defaults = GetChannelDefaults();
    return {&defaults.alpha, &defaults.quickMask, &defaults.layerMask};
  }
};

std::vector<ListItem> ColorChannelNames(ImageMode mode, int inkCount) {
  static constexpr std::array kInks = {kTextChannelOneInk, kTextChannelTwoInks, kTextChannelThreeInks,
                                       kTextChannelFourInks};
  switch (mode) {
    case ImageMode::kGreyscale: return {kTextChannelBlack};
    case ImageMode::kIndexed: return {kTextChannelIndex};
    case ImageMode::kRGB: return {kTextChannelRed, kTextChannelGreen, kTextChannelBlue};
    case ImageMode::kCMYK:
      return {kTextChannelCyan, kTextChannelMagenta, kTextChannelYellow, kTextChannelBlack};
    // One channel, whatever the number of inks; only its name differs. A count of 0 is taken as 1,
    // and 7 as 4.
    case ImageMode::kDuotone: return {kInks[std::clamp<int>(inkCount, 1, kInks.size()) - 1]};
    case ImageMode::kLab: return {kTextChannelLightness, kTextChannelLabA, kTextChannelLabB};
    default: return {};
  }
}

}  // namespace

// The reference is to the copy of the calling thread. A thread that has not read the preferences
// sees the plain values, with an empty quick mask name.
ChannelDefaults& GetChannelDefaults() {
  // Thumbnails are made from documents on other threads, which must not copy what the user is changing.
  thread_local ChannelDefaults defaults;
  return defaults;
}

void InstallChannelDefaults(Features& features) {
  features.Section<TChannelDefaultsSection>();
}

std::string GetDefaultChannelName(ImageMode mode, ChannelCode code, int inkCount) {
  switch (code) {
    case kRGBComposite: return GetIndexedString(kTextChannelRGB);
    case kCMYKComposite: return GetIndexedString(kTextChannelCMYK);
    case kLabComposite: return GetIndexedString(kTextChannelLab);
    case kAnyComposite: return GetIndexedString(kTextChannelComposite);
    case kIndexedComposite: return GetIndexedString(kTextChannelIndexedColor);
  }
  const std::vector<ListItem> names = ColorChannelNames(mode, inkCount);
  // In RGB, code 0 is red, while code 3 is past the three colours and gets the prefix with 4: the
  // numbers of alpha channels count the colour channels, too.
  if (code >= 0 && code < std::ssize(names)) return GetIndexedString(names[code]);
  return GetAlphaChannelNamePrefix() + std::to_string(code + 1);
}

std::string GetAlphaChannelNamePrefix() {
  return GetIndexedString(kTextChannelPrefix);
}
