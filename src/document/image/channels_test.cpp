/*
 * Checks how channels keep their names and masks when slots shift, what value a colour has in
 * them, how modes map onto each other, what the menus offer, and how paint colours and channel
 * defaults are stored. The documents are tiny and filled with noise, since most checks concern
 * slots and codes, not pixels. Paint colours are reached through PaintColors() and not through a
 * document, so each test sets the ones it relies on.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <vector>

#include "document/image/channel_lists.h"
#include "document/image/channel_values.h"
#include "document/testing/layered_documents.h"
#include "foundation/preferences/preference_section.h"
#include "foundation/streams/byte_reader.h"
#include "foundation/streams/byte_writer.h"
#include "framework/features/features.h"
#include "framework/menus/menu.h"

namespace {

using enum ImageMode;
using testing::ElementsAre;

// The alpha channels come after the mode's colours: the first one is slot 3 in RGB and slot 4 in
// CMYK.
std::unique_ptr<TImageDocument> NewTinyDocument(ImageMode mode, int alphaChannels = 0) {
  return NewNoiseDocument({2, 2}, 1, {mode, 8, CountMaskBits(CompositeMaskForMode(mode)) + alphaChannels});
}

TEST(ChannelsTest, KeepTheirNamesAndTheirPlacesInMasksWhenOthersComeAndGo) {
  const auto document = NewTinyDocument(kRGB, 3);
  const auto before = CopyOfDocument(*document);
  ChannelMask targeted = ChannelMaskBit(4);
  // The mask follows its channel through this signal alone. Starting at slot 4, it goes to 3, 4, 3
  // and back to 4 in the steps below.
  const Connection connection = document->Signals().channelMoved.Connect(
      [&](const ChannelMove& move) { targeted = move.Apply(targeted); });
  const auto targetName = [&] { return GetChannelName(*document, FirstChannelInMask(targeted)); };

  const PixelBufferRef removed = document->GetChannelRef(3);
  document->RemoveChannel(3);
  // Now in slot 3, whose default name would differ; the old name was frozen when the slot below
  // went away.
  EXPECT_EQ(targetName(), "Channel 5");
  document->MoveChannel(3, 4);
  EXPECT_EQ(targetName(), "Channel 5");
  document->MoveChannel(4, 3);
  document->InsertChannel(3, removed, {});
  EXPECT_EQ(targeted, ChannelMaskBit(4));
  // Equality also needs the frozen names to be cleared again once each channel is back in the slot
  // that its name belongs to.
  EXPECT_TRUE(AreDocumentsEqual(*document, *before));
  EXPECT_EQ(GetChannelName(*NewTinyDocument(kCMYK), 3), "Black");
  EXPECT_EQ(GetChannelName(*document, kTransparencySlot), "");
}

TEST(ChannelsTest, AColourHasAValueInEach) {
  const ColorSpec orange = ColorSpec::FromRGB8(255, 128, 0);
  const auto indexed = NewTinyDocument(kIndexed);
  // A red of 200 is meant to bring entry 7 nearest to the orange.
  indexed->Properties().colorTable.red[7] = 200;
  EXPECT_EQ(ColorChannelValue(*indexed, orange, 1, 0), 7);
  EXPECT_EQ(ColorChannelValue(*NewTinyDocument(kCMYK), orange, 0b1111, 2), orange.GetCMYK8()[2]);

  const auto document = NewTinyDocument(kRGB, 1);
  // Green alone is edited, yet an RGB colour gives its own component there and not its luminance.
  EXPECT_EQ(ColorChannelValue(*document, orange, 0b010, 1), 128);
  // Slot 3 is an extra channel, so it takes the grey although colours are edited along with it.
  EXPECT_EQ(ColorChannelValue(*document, orange, 0b1111, 3), orange.GetGrayByte());

  PaintColors().SetPaintColor(PaintColor::kBackground, orange);
  TLayer& layer = AddNoiseLayer(*document, 1);
  // The layer can be empty here, so green gets the empty value. Once its transparency is
  // preserved, the background's green of 128 is used.
  EXPECT_EQ(FillValueForSelection(*document, 0b111, 1), 255);
  layer.preserveTransparency = true;
  EXPECT_EQ(FillValueForSelection(*document, 0b111, 1), 128);
}

TEST(ChannelsTest, PixelsOfAnotherModeFindTheirChannels) {
  constexpr FailureCode kWrongMode = -7001, kWrongTable = -7002;
  // `taken` picks channels of the source and `channels` those of the target. The last field holds
  // the expected list without its unused tail, or a single failure code. In the first case blue
  // was not taken and becomes kChannelOf0, and slot 3 finds no further source channel and becomes
  // kChannelOf255.
  const struct {
    ImageMode from;
    ChannelMask taken;
    ImageMode to;
    ChannelMask channels;
    std::vector<int> listOrFailure;
  } cases[] = {
      {kRGB, 0b0011, kRGB, 0b1111, {0, 1, kChannelOf0, kChannelOf255}},
      {kRGB, 0b1010, kCMYK, 0b11111, {kChannelOf255, kChannelOf255, kChannelOf255, 1, 3}},
      {kGreyscale, 0b1, kLab, 0b111, {0, kChannelOf128, kChannelOf128}},
      {kRGB, 0b1111, kRGB, 0b1010, {kNoChannel, kRGBComposite, kNoChannel, 3}},
      {kIndexed, 0b1, kRGB, 0b111, {kRedOfColorTable, kGreenOfColorTable, kBlueOfColorTable}},
      {kIndexed, 0b1, kGreyscale, 0b1, {kIndexedComposite}},
      {kRGB, 0b011, kGreyscale, 0b1, {kWrongMode}},
      {kRGB, 0b111, kCMYK, 0b1111, {kWrongMode}},
      {kIndexed, 0b1, kIndexed, 0b1, {kWrongTable}},
  };
  IndexedColorTable table;
  // Makes this table differ from the document's, for the last case. The other indexed cases pass,
  // as the tables are compared only when the target is indexed too.
  table.blue[3] = 1;
  for (const auto& c : cases) {
    std::vector<int> result;
    // A failure raised inside is caught and handed back, so both outcomes can be compared as one
    // vector.
    const auto failure = Protect([&] {
      const ChannelList list =
          MapChannelsForMode(SelectedChannelsMode(*NewTinyDocument(c.from, 1), c.taken),
                             *NewTinyDocument(c.to, 1), c.channels, {&table, true, kWrongMode, kWrongTable});
      // Each successful case fills at least one slot, so the trimming stops before the vector is
      // empty.
      result.assign(list.begin(), list.end());
      while (result.back() == kNoChannel) result.pop_back();
    });
    EXPECT_EQ(failure ? std::vector<int>{failure->code} : result, c.listOrFailure) << "case " << &c - cases;
  }
}

TEST(ChannelsTest, MenusOfferWhatTheChannelsAllow) {
  TMenu channels(1, "");
  AppendChannelItems(channels, *NewTinyDocument(kIndexed, 1), 0b11, IndexedChannel::kAsRedGreenBlue);
  // The indexed slot counts for three items, and the alpha channel is the fourth.
  ASSERT_EQ(channels.CountMenuItems(), 4);
  EXPECT_EQ(channels.ItemAt(3).text + ", " + channels.ItemAt(4).text, "Blue, Channel 2");

  constexpr BlendMode kModes[] = {BlendMode::kNormal, BlendMode::kBehind, BlendMode::kHue};
  const auto enabled = [&](ChannelMask edited, TargetTransparency transparency) {
    EnableBlendModeItems(channels, kModes, EffectiveModeOfChannels(*NewTinyDocument(kRGB), edited),
                         transparency);
    return std::vector{channels.ItemAt(1).enabled, channels.ItemAt(2).enabled, channels.ItemAt(3).enabled};
  };
  EXPECT_THAT(enabled(0b111, TargetTransparency::kEditable), ElementsAre(true, true, true));
  // Two things change at once: without blue the reach is only kSomeChannels, and the transparency
  // is fixed. Only the normal mode withstands both.
  EXPECT_THAT(enabled(0b011, TargetTransparency::kFixed), ElementsAre(true, false, false));
}

TEST(PaintColorsTest, SurviveTheEditingOfAMaskAndLastToTheNextRun) {
  Features features;
  InstallPaintColors(features);
  InstallChannelDefaults(features);
  const ColorSpec red = ColorSpec::FromRGB8(255, 0, 0);
  int notices = 0;
  const Connection connection = PaintColors().changed.Connect([&] { ++notices; });
  PaintColors().SetPaintColor(PaintColor::kForeground, red);
  PaintColors().SetEditsExtraChannel(true);
  // Set while an extra channel is edited, this colour is kept as a grey and must not replace the
  // red.
  PaintColors().SetPaintColor(PaintColor::kForeground, ColorSpec::FromRGB8(0, 255, 0));
  EXPECT_EQ(GetPaintColor(PaintColor::kForeground).Space(), ColorSpace::kGray);
  PaintColors().SetEditsExtraChannel(false);
  // Two colours set and two switches of the edited channel make four notices.
  EXPECT_EQ(notices, 4);
  GetChannelDefaults().layerMask.opacity = 70;

  for (const FourCharCode code : {"pcol"_code, "alph"_code}) {
    std::vector<uint8_t> bytes;
    TByteWriter writer(bytes);
    features.SectionWithCode(code).Write(writer);
    // A null reader resets the section, so the values checked below can only come from the bytes.
    features.SectionWithCode(code).ReadFrom(nullptr);
    TByteReader reader(bytes);
    features.SectionWithCode(code).ReadFrom(&reader);
  }
  // The red is what was stored, untouched by the grey that was set in between.
  EXPECT_EQ(GetPaintColor(PaintColor::kForeground), red);
  EXPECT_EQ(GetChannelDefaults().layerMask.opacity, 70);
  features.LoadPreferences({});
  EXPECT_EQ(PaintColors().Current(), ColorPair{});
}

}  // namespace
