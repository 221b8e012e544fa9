/*
 * Checks mode changes of whole documents and the conversion of loose channels. The main yardstick
 * is the conversion of single colours: ColorSeenAt reads a pixel of the source as RGB, and
 * SampleInMode says which sample that colour should give in the target mode. Further tests cover
 * undo, refusal without damage, unusual depths, exact palettes and the average tone after
 * dithering.
 */
#include "codes/commands/convert.h"

#include <gtest/gtest.h>

#include "commands/convert/convert_channels.h"
#include "commands/convert/mode_change.h"
#include "document/testing/layered_documents.h"
#include "pixels/testing/test_pixels.h"
#include "testing/printers.h"

namespace {

using enum ImageMode;

constexpr LongPoint kConvertedSize = {70, 21};

ChannelLayout LayoutOfMode(ImageMode mode) {
  return {mode, 8, ColorChannelCountForMode(mode)};
}

RGB8 ColorSeenAt(const TImageDocument& document, LongPoint point) {
  const auto at = [&](int slot) { return document.GetChannelRef(slot)->GetPixel(point); };
  const IndexedColorTable& table = document.Properties().colorTable;
  // A set bit is black, hence the inversion. Modes without a line of their own below show their
  // first channel as grey, and only channels that the mode has are read.
  const uint8_t first = document.Mode() == kBitmap ? 255 - at(0) : at(0);
  ColorSpec color = ColorSpec::FromRGB8(first, first, first);
  if (document.Mode() == kRGB) color.SetRGB8(first, at(1), at(2));
  if (document.Mode() == kCMYK) color.SetCMYK8({first, at(1), at(2), at(3)});
  if (document.Mode() == kLab) color.SetLab8({first, at(1), at(2)});
  if (document.Mode() == kIndexed) color.SetRGB8(table.red[first], table.green[first], table.blue[first]);
  return color.GetRGB8();
}

uint8_t SampleInMode(RGB8 rgb, ImageMode mode, int slot) {
  const ColorSpec color = ColorSpec::FromRGB8(rgb[0], rgb[1], rgb[2]);
  // Greys are expected from the row function itself, run on a single pixel, and not from
  // ColorSpec. Of the other modes, whatever is neither RGB nor Lab is answered as CMYK.
  if (uint8_t grey = 0; mode == kGreyscale) {
    rows::PlanesToGray({ConstPlane{&rgb[0]}, ConstPlane{&rgb[1]}, ConstPlane{&rgb[2]}}, {&grey}, {1, 1});
    return grey;
  }
  return mode == kRGB ? rgb[slot] : mode == kLab ? color.GetLab8()[slot] : color.GetCMYK8()[slot];
}

std::unique_ptr<TImageDocument> NewPlainColorDocument(RGB8 color) {
  auto document = NewNoiseDocument({130, 130});
  for (int slot = 0; slot < 3; ++slot) document->GetChannelRef(slot)->Fill(color[slot]);
  return document;
}

TEST(ModeChange, InksCountWithinTheDotRangeOfTheirFile) {
  const auto document = NewNoiseDocument(kConvertedSize, 1, LayoutOfMode(kCMYK));
  // In the range from 20 to 220, 10 is cut off to 0, 70 becomes 50 * 255 / 200 = 64, and 250 and
  // 220 both become 255. As 255 means no ink, black adds nothing and the colour is 0, 64, 255.
  for (int slot = 0; const uint8_t value : std::array<uint8_t, 4>{10, 70, 250, 220})
    document->GetChannelRef(slot++)->Fill(value);
  document->Properties().dotRange = DotRange{20, 220};
  const PixelBufferRef magenta = document->GetChannelRef(1);
  ConvertDocumentMode(*document, {kRGB});
  EXPECT_EQ(ColorSeenAt(*document, {3, 5}), (RGB8{0, 64, 255}));
  // The buffer held from before still has its old value, so the range must be mapped on copies.
  EXPECT_EQ(magenta->GetPixel({3, 5}), 70);
}

TEST(ModeChange, PixelsComeOutAsSingleColorsDo) {
  for (const ImageMode from : {kGreyscale, kRGB, kCMYK, kLab}) {
    for (const ImageMode to : {kGreyscale, kRGB, kCMYK, kLab}) {
      if (from == to) continue;
      SCOPED_TRACE(testing::Message() << int(from) << " to " << int(to));
      const auto before = NewNoiseDocument(kConvertedSize, 1, LayoutOfMode(from));
      const auto after = CopyOfDocument(*before);
      ConvertDocumentMode(*after, {to});
      ASSERT_EQ(after->ImageData()->Layout(), LayoutOfMode(to));
      for (int slot = 0; slot < after->CountChannels(); ++slot) {
        // The expectation is computed from the untouched copy, pixel by pixel, so an error in one
        // piece or at its edge shows up.
        EXPECT_TRUE(Shows(*after->GetChannelRef(slot),
                          [&](LongPoint at) { return SampleInMode(ColorSeenAt(*before, at), to, slot); }));
      }
    }
  }
}

TEST(ModeChange, LayersAndAlphaChannelsStayWhereTheModeHasThemAndUndoIsExact) {
  for (const ImageMode mode : {kBitmap, kGreyscale, kIndexed, kCMYK, kLab}) {
    SCOPED_TRACE(int(mode));
    const auto document = NewLayeredDocument();
    const auto before = CopyOfDocument(*document);
    TModeChangeCommand command(*document, {mode});
    command.DoIt();
    EXPECT_TRUE(IsFormatValid(document->GetBounds().Size(), document->ImageData()->Layout()));
    EXPECT_EQ(document->IsFlat(), mode == kBitmap || mode == kIndexed);
    // The alpha channel begins in slot 3 of an RGB document and moves to the slot behind the new
    // colours: 1 for greyscale, 4 for CMYK. A bitmap is left out of this check.
    if (mode != kBitmap) {
      const int alpha = document->CountColorChannels();
      EXPECT_TRUE(AreChannelsEqual(document->GetChannelRef(alpha), before->GetChannelRef(3)));
      EXPECT_EQ(document->GetChannelInfo(alpha), before->GetChannelInfo(3));
    }
    if (const LayerRef layer = document->ImageData()->GetLayerRef(kOverhangingLayer)) {
      EXPECT_EQ(layer->GetBounds(), before->ImageData()->GetLayerRef(kOverhangingLayer)->GetBounds());
      EXPECT_EQ(layer->alternate.channels.CountPresent(), document->CountColorChannels() + 1);
      EXPECT_TRUE(IsMergedImageFresh(*document));
    }

    // Taken before the undo, so that redo is compared with the first result and not with a second
    // conversion.
    const auto after = CopyOfDocument(*document);
    command.UndoIt();
    EXPECT_TRUE(AreDocumentsEqual(*document, *before));
    command.RedoIt();
    EXPECT_TRUE(AreDocumentsEqual(*document, *after));
  }
}

TEST(ModeChange, APhotoWithoutRoomForMoreChannelsIsLeftAlone) {
  // All channels are in use, so the fourth ink would be one too many. The noise must still be
  // there afterwards: the failure has to come before pixels change.
  const auto document = NewNoiseDocument({2, 2}, 1, {kRGB, 8, kMaxChannelCount});
  const auto failure = Protect([&] { ConvertDocumentMode(*document, {kCMYK}); });
  ASSERT_TRUE(failure);
  EXPECT_EQ(failure->code, kErrTooManyChannelsForMode);
  EXPECT_TRUE(ShowsNoise(*document, 1));
}

TEST(ModeChange, DeepAndOneBitPhotosBecomeOrdinaryOnes) {
  for (const ChannelLayout& layout : {ChannelLayout{kRGB, 16, 3}, {kGreyscale, 16, 1}, {kBitmap, 1, 1}}) {
    TImageDocument document;
    document.SetFormat(kConvertedSize, layout, kErrGeneral);
    document.AllocateChannels();
    document.FillChannels();
    // Blackens one corner of the first channel, which takes 255 in a bitmap and 0 elsewhere. In
    // the RGB case green and blue stay white, which is why only the first component of that corner
    // is checked below.
    document.GetChannelRef(0)->FillRect({0, 0, 1, 1}, layout.mode == kBitmap ? 255 : 0);
    ConvertDocumentMode(document, {kRGB});
    EXPECT_EQ(document.GetChannelRef(2)->Depth(), 8);
    EXPECT_EQ(ColorSeenAt(document, {0, 0})[0], 0);
    EXPECT_EQ(ColorSeenAt(document, {0, 1}), (RGB8{255, 255, 255}));
  }
}

TEST(ModeChange, HueSaturationAndBrightnessAreThreeColorChannels) {
  const auto document = NewNoiseDocument({2, 2}, 1, {kHSB, 8, 4});
  for (int slot = 0; slot < 3; ++slot) document->GetChannelRef(slot)->Fill(slot == 0 ? 0 : 255);
  ConvertDocumentMode(*document, {kRGB});
  // The fourth channel is no colour and is carried along, so the count stays 4.
  EXPECT_EQ(document->CountChannels(), 4);
  EXPECT_EQ(ColorSeenAt(*document, {1, 1}), (RGB8{255, 7, 0}));
}

TEST(ModeChange, FewColorsSurviveAnIndexedImageExactly) {
  // 12 by 20 pixels have at most 240 colours, which fit into a table of 256 without loss.
  const auto document = NewNoiseDocument({12, 20});
  ConvertDocumentMode(*document, {kIndexed});
  ConvertDocumentMode(*document, {kRGB});
  EXPECT_TRUE(ShowsNoise(*document, 1));
}

TEST(ModeChange, DitheringKeepsTheTone) {
  const struct {
    ModeChange change;
    RGB8 color;
  } cases[] = {
      {{kIndexed, {PaletteKind::kStandard, DitherKind::kPattern}}, {70, 130, 230}},
      {{kIndexed, {PaletteKind::kStandard, DitherKind::kDiffusion}}, {70, 130, 230}},
      {{kBitmap, {}, {BitmapMethod::kPattern}}, {64, 64, 64}},
      {{kBitmap, {}, {BitmapMethod::kDiffusion}}, {64, 64, 64}},
  };
  for (const auto& [change, color] : cases) {
    const auto document = NewPlainColorDocument(color);
    ConvertDocumentMode(*document, change);
    // The square is higher than a band of 64 rows, so the joint between two bands counts in the
    // average too. A single pixel may be far off; only the mean over 9216 pixels has to come
    // within 4 of the colour.
    constexpr int kSide = 96;
    std::array<int, 3> sums = {};
    for (int i = 0; i < kSide * kSide; ++i) {
      const RGB8 seen = ColorSeenAt(*document, {i / kSide, i % kSide});
      for (int slot = 0; slot < 3; ++slot) sums[slot] += seen[slot];
    }
    for (int slot = 0; slot < 3; ++slot) EXPECT_NEAR(sums[slot] / (kSide * kSide), color[slot], 4);
  }
}

TEST(ConvertChannels, APartLandsInTheChannelsThatAreEdited) {
  const auto source = NewNoiseDocument(kConvertedSize, 1, {kRGB, 8, 4});
  const auto target = NewNoiseDocument({4, 4}, 1, {kCMYK, 8, 6});
  const LongRect from = {10, 5, 30, 15};
  // Same size as the source rectangle, 20 by 10, but far outside the target document of 4 by 4:
  // only that document's mode and slots matter here, not its bounds. The pixel {-3, 100} comes
  // from {10, 5}.
  const LongRect to = {-3, 100, 17, 110};
  const auto moved = [&](LongPoint at) { return at - to.TopLeft() + from.TopLeft(); };
  const auto convert = [&](ChannelMask edited) {
    const ChannelSet channels = ChannelSet::Allocate(edited, to);
    ConvertChannelsForDocument({*source, source->GetChannels(), from}, {*target, channels, to});
    return channels;
  };
  const auto seenAs = [&](ImageMode mode, int slot) -> PixelRule {
    // Mode and slot are captured by value because the rule outlives this call.
    return
        [&, mode, slot](LongPoint at) { return SampleInMode(ColorSeenAt(*source, moved(at)), mode, slot); };
  };

  // Asks for four inks, two alpha channels and transparency. The source has a single alpha
  // channel, so slot 4 gets it, slot 5 gets its fill value and transparency becomes opaque.
  const ChannelSet all = convert(ChannelMaskOfFirst(6) | ChannelMaskBit(kTransparencySlot));
  for (int slot = 0; slot < 4; ++slot) EXPECT_TRUE(Shows(*all[slot], seenAs(kCMYK, slot)));
  EXPECT_TRUE(Shows(*all[4], [&](LongPoint at) { return source->GetChannelRef(3)->GetPixel(moved(at)); }));
  EXPECT_TRUE(Shows(*all[5], [&](LongPoint) { return target->ChannelFillValue(5); }));
  EXPECT_TRUE(Shows(*all[kTransparencySlot], [](LongPoint) { return 255; }));
  // An ink alone and an alpha channel alone both receive the picture as greys.
  for (const int alone : {1, 5})
    EXPECT_TRUE(Shows(*convert(ChannelMaskBit(alone))[alone], seenAs(kGreyscale, 0)));
}

}  // namespace
