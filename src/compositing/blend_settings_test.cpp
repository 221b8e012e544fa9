/*
 * Checks the stored form of the blend settings, the fallbacks for bad records, and the lists and
 * refusals of the blend modes. Stored builds a record byte by byte, so the tests can feed in
 * values that Write would not produce. The expected states then come from ToToolState, with a list
 * and the mode's own rules applied.
 */
#include "compositing/blend_settings.h"

#include <gmock/gmock.h>

#include "foundation/streams/byte_reader.h"
#include "foundation/streams/byte_writer.h"

namespace {

using enum BlendMode;

// `head` must be eight characters, the signature and then the key. The opacity goes in high byte
// first, and `flags` serves for both booleans, so a value of 2 tests how each of them is read.
BlendSettings Stored(std::string_view head, int16_t opacity, uint8_t flags) {
  std::vector<uint8_t> bytes(head.begin(), head.end());
  bytes.insert(bytes.end(), {uint8_t(opacity >> 8), uint8_t(opacity), flags, flags, 0, 0});
  TByteReader reader(bytes);
  return BlendSettings::Read(reader);
}

TEST(BlendSettings, AreWrittenBigEndian) {
  std::vector<uint8_t> bytes;
  TByteWriter writer(bytes);
  BlendSettings::FromToolState({kSoftLight, true, false, 128}).Write(writer);
  EXPECT_THAT(bytes, testing::ElementsAre('7', 'Q', 'I', 'M', 's', 'L', 'i', 't', 0, 50, 1, 0, 0, 0));
}

TEST(BlendSettings, WhateverIsReadGivesAModeOfTheList) {
  const struct {
    BlendSettings settings;
    // An opacity of 250 is pinned to 100 and gives 255; -5 is pinned to 0. Clear drops the stored
    // wish to preserve the transparency. The three records that expect {} end at kNormal by
    // different ways: an unknown key, a mode that is not in the list, and a foreign signature.
    ToolBlendState state;
  } cases[] = {{Stored("7QIMdiff", 50, 1), {kDifference, true, true, 128}},
               {Stored("7QIMdiff", 250, 2), {kDifference, true, false, 255}},
               {Stored("7QIMclr ", -5, 1), {kClear, false, true, 0}},
               {Stored("7QIMbrit", 100, 0), {}},
               {Stored("7QIMbhnd", 100, 0), {}},
               {Stored("ABCDdiff", 100, 0), {}},
               {BlendSettings::FromToolState({kBehind}), {kBehind}}};
  for (const auto& [settings, state] : cases) {
    EXPECT_EQ(settings.ToToolState(GetBlendModeList(BlendModeMenu::kPaintingWithClear), ModeRules::kApply),
              state);
  }
  // The key is known, so the record is valid; it is the list that turned this mode into kNormal
  // above.
  EXPECT_EQ(BlendModeFromSettings(Stored("7QIMbhnd", 100, 0)), kInert);
  // A valid "norm" is missing from this list, so its first mode steps in, and that mode's rule
  // switches the preserving on.
  EXPECT_EQ(BlendSettings().ToToolState(GetBlendModeList(BlendModeMenu::kSponge), ModeRules::kApply),
            (ToolBlendState{kDesaturate, true}));
}

TEST(BlendMode, MenuItemsCountSeparators) {
  const BlendModeList list = GetBlendModeList(BlendModeMenu::kLayer);
  ToolBlendState state{kDifference};
  // Items count from 1, as the fallback to kNormal below shows.
  EXPECT_EQ(ValidateBlendMode(state, list), 7);
  EXPECT_EQ(BlendModeAtIndex(7, list), kDifference);
  state.mode = kBehind;
  EXPECT_EQ(ValidateBlendMode(state, list), 1);
  EXPECT_EQ(state.mode, kNormal);
}

TEST(BlendMode, EachKindOfImageRefusesSome) {
  const auto refused = [](ImageMode imageMode, ColorReach reach) {
    std::vector<BlendMode> modes;
    for (const BlendMode mode : GetBlendModeList(BlendModeMenu::kPaintingWithClear)) {
      if (mode != kSeparator && !BlendModeAllowedForMode(mode, imageMode, reach)) modes.push_back(mode);
    }
    return modes;
  };
  using enum ColorReach;
  using testing::ElementsAre;
  EXPECT_THAT(refused(ImageMode::kCMYK, kFullColor), ElementsAre());
  EXPECT_THAT(refused(ImageMode::kRGB, kSomeChannels),
              ElementsAre(kBehind, kClear, kHue, kSaturation, kColor, kLuminosity));
  EXPECT_THAT(refused(ImageMode::kLab, kFullColor), ElementsAre(kDarken, kLighten, kDifference));
  EXPECT_THAT(refused(ImageMode::kGreyscale, kFullColor),
              ElementsAre(kHue, kSaturation, kColor, kLuminosity));
  EXPECT_EQ(refused(ImageMode::kBitmap, kFullColor).size(), 12u);
  EXPECT_EQ(refused(ImageMode::kIndexed, kFullColor).size(), 14u);
}

}  // namespace
