/*
 * Checks documents and their image data on small noise images and plain greys whose results can be
 * worked out by hand. LayeredImageTest looks at which slot belongs to which layer, and at
 * exchanging and cloning. MergingTest reads single pixels of the flattened image after changes to
 * layers, duplicates and channels. The other tests cover limits, fill values, signals, failed
 * reads and the preferences.
 */
#include "document/image/image_document.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "document/image/document_preferences.h"
#include "document/testing/plain_format.h"
#include "document/testing/test_documents.h"
#include "foundation/preferences/preference_section.h"
#include "foundation/streams/byte_reader.h"
#include "foundation/streams/byte_writer.h"
#include "framework/features/features.h"
#include "pixels/testing/test_pixels.h"
#include "testing/printers.h"
#include "testing/temporary_folder.h"

namespace {

using enum ImageMode;

// The vertical side comes first: 20 rows of 30 columns.
constexpr LongPoint kSize = {20, 30};

TEST(ImageDocumentTest, KnowsWhichImagesItCanHold) {
  // Among these are the limits themselves and the first values past them: 30000 and 30001 per
  // side, 24 and 25 channels, and for RGB 2 channels where the composite needs 3.
  const struct {
    LongPoint size;
    ChannelLayout layout;
    bool valid;
  } cases[] = {
      {{30000, 30000}, {kRGB, 8, 24}, true}, {{30001, 1}, {kRGB, 8, 3}, false},
      {{1, 60000}, {kRGB, 8, 3}, false},     {{0, 1}, {kRGB, 8, 3}, false},
      {kSize, {kRGB, 8, 25}, false},         {kSize, {kRGB, 16, 3}, true},
      {kSize, {kRGB, 8, 2}, false},          {kSize, {kGreyscale, 16, 1}, true},
      {kSize, {kGreyscale, 1, 1}, false},    {kSize, {kBitmap, 1, 1}, true},
      {kSize, {kBitmap, 1, 2}, false},       {kSize, {kCMYK, 8, 3}, false},
      {kSize, {kCMYK, 16, 4}, false},        {kSize, {kLab, 8, 3}, true},
      {kSize, {kMultichannel, 8, 0}, false}, {kSize, {kIndexed, 8, 1}, true},
  };
  for (const auto& c : cases) EXPECT_EQ(IsFormatValid(c.size, c.layout), c.valid) << "case " << &c - cases;
}

TEST(ImageDocumentTest, CountsTheBytesOfItsComposite) {
  TImageDocument document;
  document.SetFormat({10, 9}, {kBitmap, 1, 1}, kErrGeneral);
  EXPECT_EQ(document.ComputeImageBytes(), 20);
  document.SetFormat({10, 9}, {kRGB, 16, 5}, kErrGeneral);
  // 9 pixels of 2 bytes make 18 per row, times 10 rows and 3 composite channels; the two alpha
  // channels do not count.
  EXPECT_EQ(document.ComputeImageBytes(), 540);
  document.SetFormat({30000, 30000}, {kRGB, 16, 3}, kErrGeneral);
  EXPECT_EQ(document.ComputeImageBytes(), std::nullopt);
}

TEST(ImageDocumentTest, AnEmptyImageIsWhiteInEveryMode) {
  const auto filled = [](const ChannelLayout& layout) {
    TImageDocument document;
    IndexedColorTable& table = document.Properties().colorTable;
    table.red[5] = table.green[9] = 200;
    // Slot 3 thus fills with 255, while slot 4 keeps the default record, which gives 0.
    document.Properties().channelInfos[3].indicates = ChannelIndicates::kSelectedAreas;
    document.SetFormat(kSize, layout, kErrGeneral);
    document.AllocateChannels();
    document.FillChannels();
    std::vector<int> values;
    for (const TPixelBuffer* channel : document.GetChannels().PresentBuffers())
      values.push_back(channel->GetPixel({}));
    return values;
  };
  EXPECT_THAT(filled({kRGB, 8, 5}), testing::ElementsAre(255, 255, 255, 255, 0));
  EXPECT_THAT(filled({kLab, 8, 3}), testing::ElementsAre(255, 128, 128));
  EXPECT_THAT(filled({kBitmap, 1, 1}), testing::ElementsAre(0));
  EXPECT_THAT(filled({kIndexed, 8, 1}), testing::ElementsAre(5));
}

TEST(ImageDocumentTest, ListenersHearOfWhatChangedInsideTheImage) {
  using Heard = std::pair<ChannelMask, LongRect>;
  const auto document = NewNoiseDocument(kSize);
  std::vector<Heard> heard;
  const Connection connection = document->Signals().areaChanged.Connect([&](const AreaChange& change) {
    heard.push_back({change.channels, change.area});
  });

  // Clipped to the 20 by 30 image, this becomes {0, 25, 5, 30}.
  document->InvalidateRect(0b010, {-5, 25, 5, 35});
  // Begins at row 20, just below the last one, so nothing may be heard of it.
  document->InvalidateRect(0b010, {20, 0, 25, 30});
  document->ImageData()->AddLayer(0, NewNoiseLayer(*document->ImageData(), 1));
  const ChannelMask transparency = ChannelMaskBit(kTransparencySlot);
  document->InvalidateAll(transparency);
  EXPECT_THAT(heard, testing::ElementsAre(Heard{0b010, {0, 25, 5, 30}},
                                          Heard{transparency | 0b111, document->GetBounds()}));
}

TEST(ImageDocumentTest, AFailedReadNamesTheFileAndLeavesNothingHalfOpen) {
  const TemporaryFolder folder;
  PutPlainPhoto(folder / "short.pln", kSize, 1);
  std::filesystem::resize_file(folder / "short.pln", 1000);
  std::filesystem::create_directory(folder / "folder.pln");

  for (const char* name : {"short.pln", "folder.pln", "gone.pln"}) {
    TImageDocument document(std::make_unique<TPlainFormat>());
    const auto failure = Protect([&] { document.ReadDocument(folder / name); });
    ASSERT_TRUE(failure);
    EXPECT_EQ(failure->detail, name);
    EXPECT_FALSE(document.GetFileHandler().HasFile());
    EXPECT_EQ(document.GetChannels().CountPresent(), 0);
  }
}

// RGB with one alpha channel, which shows Noise(4), and two layers.
class LayeredImageTest : public testing::Test {
protected:
  LayeredImageTest() {
    // Both go in at index 0, so bottom pushes top up to index 1; the target stays with top.
    image->AddLayer(0, top);
    image->AddLayer(0, bottom);
    top->mask = NewBufferOf(image->Bounds(), Noise(99));
  }

  // The document is gone after this line, but the counted reference keeps its image data. It is
  // declared first because the two layers are made from it.
  ImageDataRef image = NewNoiseDocument(kSize, 1, {kRGB, 8, 4})->ImageData();
  LayerRef bottom = NewNoiseLayer(*image, 10);
  LayerRef top = NewNoiseLayer(*image, 50);
};

TEST_F(LayeredImageTest, EachSlotComesFromItsOwner) {
  ASSERT_EQ(image->GetTargetLayerRef(), top);
  EXPECT_EQ(image->GetChannelRef(2), top->channels[2]);
  EXPECT_TRUE(Shows(*image->GetChannelRef(3), Noise(4)));
  EXPECT_EQ(image->GetChannelRef(4), top->mask);
  EXPECT_EQ(image->GetChannelRef(kTransparencySlot), top->channels[kTransparencySlot]);
  // The colours left the image's own slots when the first layer came in, so only bit 3 remains.
  EXPECT_EQ(image->GetAlphaChannels().PresenceMask(), 0b1000u);

  image->SetTargetLayer(0);
  EXPECT_EQ(image->GetChannelRef(2), bottom->channels[2]);
  // Null for three reasons: bottom has no mask, 26 lies past the last slot, and there is no layer
  // 2.
  EXPECT_FALSE(image->GetChannelRef(4) || image->GetChannelRef(26) || image->GetLayerChannelRef(2, 0));
}

TEST_F(LayeredImageTest, ExchangingChannelsReachesOnlyTheTargetLayerAndTheAlphaChannels) {
  const ChannelSet before = image->GetChannels();
  const ChannelSet ofBottom = bottom->channels;
  const ChannelSet fresh = before.Clone();
  ChannelSet exchanged = fresh;
  image->ExchangeChannels(exchanged);
  EXPECT_EQ(exchanged, before);
  EXPECT_EQ(image->GetChannels(), fresh);
  EXPECT_EQ(top->mask, fresh[4]);
  EXPECT_EQ(bottom->channels, ofBottom);
}

TEST_F(LayeredImageTest, TheOnlyLayerThatShowsIsTheMergedImage) {
  EXPECT_TRUE(image->NeedsMerge());
  top->visible = false;
  ASSERT_FALSE(image->NeedsMerge());
  EXPECT_EQ(image->GetLayerChannelRef(kMergedLayer, 0), bottom->channels[0]);

  // One visible layer is not enough: at half opacity its pixels are no longer the merged image.
  bottom->info.opacity = 128;
  EXPECT_TRUE(image->NeedsMerge());
}

TEST_F(LayeredImageTest, AnEmptyCloneHasTheSameStructureInNewBuffers) {
  bottom->info.name = "Sky";
  // 30 rows of 20 columns, so bounds copied from the source would be noticed.
  const LongRect turned = {0, 0, 30, 20};
  const ImageDataRef clone = image->CloneEmpty(turned);

  EXPECT_EQ(clone->GetChannels().PresenceMask(), image->GetChannels().PresenceMask());
  for (const TPixelBuffer* channel : clone->GetChannels().PresentBuffers())
    EXPECT_EQ(channel->Bounds(), turned);
  EXPECT_EQ(clone->GetTargetLayer(), 1);
  EXPECT_EQ(clone->GetLayerRef(0)->info.name, "Sky");
}

// An RGB image with one alpha channel, and layers of one grey each.
class MergingTest : public testing::Test {
protected:
  // The layer covers the columns before `width`.
  TLayer& Add(uint8_t grey, int width, Grouping grouping = Grouping::kAlone) {
    const LayerRef layer = NewNoiseLayer(image, 0);
    for (int slot = 0; slot < 3; ++slot) layer->channels[slot]->Fill(grey);
    Paint(*layer->channels[kTransparencySlot], [=](LongPoint at) { return at.h < width ? 255 : 0; });
    // A flat image counts as one layer, so the index of the first layer has to be given as 0.
    image.AddLayer(image.HasNoLayers() ? 0 : image.CountLayers(), layer, grouping);
    return *layer;
  }

  static std::vector<int> GreysOf(const TImageDocument& document) {
    const ChannelSet flat = document.GetFlattenedChannels();
    EXPECT_EQ(flat.PresenceMask(), 0b1111u);
    EXPECT_TRUE(Shows(*flat[3], Noise(4)));
    // One sample from each band that the widths 10 and 20 divide the 30 columns into.
    return {flat[1]->GetPixel({0, 5}), flat[1]->GetPixel({0, 15}), flat[1]->GetPixel({0, 25})};
  }

  const std::unique_ptr<TImageDocument> document = NewNoiseDocument(kSize, 1, {kRGB, 8, 4});
  // Refers to the data that the document holds now, so tests must not exchange it for another.
  TImageData& image = *document->ImageData();
};

TEST_F(MergingTest, LayersShowAsTheirSettingsSayOnWhite) {
  using testing::ElementsAre;
  TLayer& bottom = Add(100, 20);
  EXPECT_THAT(GreysOf(*document), ElementsAre(100, 100, 255));
  TLayer& top = Add(200, 10);
  EXPECT_THAT(GreysOf(*document), ElementsAre(200, 100, 255));
  top.info.blendMode = BlendMode::kMultiply;
  // Multiply gives 200 * 100 / 255 = 78 where both layers are.
  EXPECT_THAT(GreysOf(*document), ElementsAre(78, 100, 255));
  top.mask = NewConstantPixelBuffer(image.Bounds(), 8, 0);
  EXPECT_THAT(GreysOf(*document), ElementsAre(100, 100, 255));

  // Covers all 30 columns but is grouped with top, so its black shows only in top's first 10.
  Add(0, 30, Grouping::kWithLayerBelow);
  top.info.blendMode = BlendMode::kNormal;
  top.maskDisabled = true;
  EXPECT_THAT(GreysOf(*document), ElementsAre(0, 100, 255));
  EXPECT_EQ(top.channels[1]->GetPixel({}), 200);

  top.visible = false;
  // 51 of 255 is a fifth: 100 / 5 + 255 * 4 / 5 = 20 + 204 = 224. The grouped layer vanishes along
  // with top.
  bottom.info.opacity = 51;
  EXPECT_THAT(GreysOf(*document), ElementsAre(224, 224, 255));
}

TEST_F(MergingTest, ADuplicateLooksTheSameAndSharesNothing) {
  using enum TImageDocument::Duplication;
  Add(100, 20);
  Add(200, 10);
  // kMerge leaves one layer because the last 10 columns are transparent; an opaque result would
  // come out flat.
  for (const auto& [how, layers] : {std::pair{kKeepLayers, 2}, {kMerge, 1}, {kFlatten, 0}}) {
    const auto duplicate = document->Duplicate(how);
    EXPECT_EQ(duplicate->IsFlat() ? 0 : duplicate->ImageData()->CountLayers(), layers);
    EXPECT_TRUE(duplicate->NeedsSaving());
    EXPECT_THAT(GreysOf(*duplicate), testing::ElementsAre(200, 100, 255));
    // Whites out the duplicate; the source would show it if a buffer were shared.
    duplicate->FillChannels();
    EXPECT_THAT(GreysOf(*document), testing::ElementsAre(200, 100, 255));
  }
}

TEST_F(MergingTest, ChannelsTakeTheirRecordsAlongAndTheMaskStaysBehindThem) {
  const PixelBufferRef mask = Add(100, 20).mask = NewPixelBuffer(image.Bounds());
  document->RemoveChannel(3);
  for (const char name : {'c', 'b', 'a'}) {
    // The letter is both the name and the pixel value, so a record that parts from its channel is
    // noticed. Inserting c, b, a at slot 3 gives abc.
    document->InsertChannel(3, NewConstantPixelBuffer(image.Bounds(), 8, name), {.name = {name}});
  }
  const auto order = [&] {
    std::string names;
    for (int slot = 3; slot < document->CountChannels(); ++slot) {
      names += document->Properties().channelInfos[slot].name;
      EXPECT_EQ(document->GetChannelRef(slot)->GetPixel({}), names.back());
    }
    EXPECT_EQ(document->GetChannelRef(document->CountChannels()), mask);
    return names;
  };
  // Slots 3 to 5 go from abc to bca, and then a moves one back to give bac.
  document->MoveChannel(3, 5);
  EXPECT_EQ(order(), "bca");
  document->MoveChannel(5, 4);
  EXPECT_EQ(order(), "bac");
  document->RemoveChannel(3);
  EXPECT_EQ(order(), "ac");
  // Slot 0 is a colour of the layers, which a layered image does not give up.
  EXPECT_TRUE(Protect([&] { document->RemoveChannel(0); }));
}

TEST(DocumentPreferencesTest, AllButTheFormatOfCopiesLastsToTheNextRun) {
  DocumentPreferences changed = {.newImage = {1, 2, 3, 4, 5, 6, kLab, 3},
                                 .saveOptions = {false, true, true},
                                 .copyFormatId = 5,
                                 .alphaChannelsOfCopy = AlphaChannels::kExcluded};
  GetDocumentPreferences() = changed;
  std::vector<uint8_t> bytes;
  TByteWriter writer(bytes);
  Features& features = GetFeatures();
  InstallDocumentPreferences(features);
  TPreferenceSection& section = features.SectionWithCode("imgd"_code);
  section.Write(writer);
  // A null reader brings back the defaults, so the comparison below can only pass through what was
  // written.
  section.ReadFrom(nullptr);
  EXPECT_EQ(GetDocumentPreferences().newImage.width, IntToFixed(480));

  TByteReader reader(bytes);
  section.ReadFrom(&reader);
  changed.copyFormatId.reset();
  EXPECT_EQ(GetDocumentPreferences(), changed);
  EXPECT_EQ(reader.Remaining(), 0);
}

}  // namespace
