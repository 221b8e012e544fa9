// What is saved comes back.

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "core/scope_guard.h"
#include "document/formats/format_list.h"
#include "document/testing/layered_documents.h"
#include "formats/formats.h"
#include "formats/testing/photo_files.h"
#include "foundation/files/disk_file.h"
#include "foundation/streams/byte_reader.h"
#include "foundation/testing/recorded_alerts.h"
#include "pixels/testing/test_pixels.h"
#include "shell/preferences_record.h"
#include "testing/temporary_folder.h"

namespace {

class NativeFormatTest : public testing::Test {
protected:
  NativeFormatTest() { RegisterFileFormats(); }

  void Save(TImageDocument& document, AlphaChannels alpha = AlphaChannels::kIncluded,
            LayersOfCopy layers = LayersOfCopy::kKept) {
    document.GetFileHandler().SaveTo(path, GetFileFormatAt(kNativeFormatId)->CloneFormat(), SaveKind::kCopy,
                                     alpha, layers);
  }

  // Changes the document that is passed in: after the save, its layers take the names that they
  // show, since that is how they are stored. Doing so before the save would hide from the writer
  // that a layer has no name.
  void ExpectToComeBack(TImageDocument& document) {
    Save(document);
    // A layer without a name of its own is stored under the one that it shows.
    for (int index = 0; index < std::ssize(document.ImageData()->Layers()); ++index) {
      document.ImageData()->GetLayerRef(index)->info.name = document.ImageData()->GetLayerName(index);
    }
    const auto opened = OpenPhoto(path);
    EXPECT_TRUE(AreDocumentsEqual(*opened, document));
    // The merged channels are compared as well, so that layers which are equal one by one must
    // also add up to the same picture.
    EXPECT_TRUE(AreChannelsEqual(opened->GetMergedChannels(), document.GetMergedChannels()));
    EXPECT_EQ(opened->Properties().dotRange, document.Properties().dotRange);
    EXPECT_FALSE(opened->NeedsSaving());
    EXPECT_THAT(alerts.shown, testing::IsEmpty());
  }

  TemporaryFolder folder;
  const std::filesystem::path path = folder / "photo.kqd";
  RecordedAlerts alerts;
};

TEST_F(NativeFormatTest, AFlatImageOfEveryModeComesBackRawAndPacked) {
  using enum ImageMode;
  // A bitmap row of 75 pixels ends three bits into its tenth byte, and 24 is the largest number of
  // channels that a file may bring without a notice.
  const ChannelLayout layouts[] = {
      {kBitmap, 1, 1}, {kGreyscale, 8, 3}, {kGreyscale, 16, 1}, {kIndexed, 8, 1}, {kRGB, 8, 24},
      {kRGB, 16, 3},   {kCMYK, 8, 5},      {kDuotone, 8, 1},    {kLab, 8, 3},     {kMultichannel, 8, 2}};
  for (const ChannelLayout& layout : layouts) {
    SCOPED_TRACE(static_cast<int>(layout.mode));
    // Noise has hardly any runs, so packing doesn't pay and the rows go out raw. The size of this
    // file is the measure for the second round.
    const auto document = NewNoiseDocument({37, 75}, 1, layout);
    if (layout.mode == kIndexed) document->Properties().colorTable.green[7] = 99;
    if (layout.mode == kCMYK) document->Properties().dotRange = DotRange{10, 240};
    if (layout.mode == kCMYK) document->Properties().quickMask = QuickMask{true};
    ExpectToComeBack(*document);
    const auto rawSize = std::filesystem::file_size(path);

    // Leaves noise in the first two rows and the last five columns, so packed rows have to mix
    // runs with bytes that differ.
    for (int slot = 0; slot < layout.channelCount; ++slot)
      document->GetChannelRef(slot)->FillRect({2, 0, 37, 70}, 0);
    ExpectToComeBack(*document);
    // Files of 16 bits are not expected to shrink.
    EXPECT_TRUE(layout.depth == 16 || std::filesystem::file_size(path) < rawSize);
  }
}

TEST_F(NativeFormatTest, LayersComeBackWithAllThatIsSetOnThem) {
  using enum ImageMode;
  for (const ChannelLayout layout :
       {ChannelLayout{kRGB, 8, 5}, {kGreyscale, 8, 1}, {kCMYK, 8, 4}, {kLab, 8, 4}}) {
    const auto document = NewLayeredDocument({20, 30}, 1, layout);
    TLayer& masked = *document->ImageData()->GetLayerRef(kMaskedLayer);
    masked.maskLinked = false;
    masked.maskDisabled = masked.maskInverted = true;
    masked.linkGroup = 3;
    masked.info.ranges.brightness = {{1, 2, 3, 4}, {5, 6, 7, 8}};
    // The last of the four channels that have ranges, although a grey layer uses just one of them.
    masked.info.ranges.channels[3].destination = {9, 10, 11, 12};
    document->Properties().channelInfos[document->MaskSlot()].opacity = 77;

    TLayer& beyond = *document->ImageData()->GetLayerRef(kOverhangingLayer);
    beyond.mask = NewPixelBuffer(document->GetBounds());
    // The bounds begin above and left of the image and end at column 50 of 30, so the mask must be
    // stored beyond the edges.
    beyond.alternate.mask = NewBufferOf({-9, -9, 5, 50}, Noise(7));
    // Needed after the alternate is changed: it brings the layer's part inside the image into line
    // with the alternate, from which the opened document gets its own.
    beyond.ResetFromAlternate(layout.mode);

    for (const BlendMode mode : GetBlendModeList(BlendModeMenu::kLayer)) {
      if (mode != BlendMode::kSeparator)
        AddNoiseLayer(*document, 9).info = {"Łódź " + std::string(int(mode), 'x'), mode, 99};
    }
    if (layout.mode != kLab) {  // where 255 is white, as all comes back that lies outside a layer's bounds
      // A layer with empty bounds and a mask of one value leaves no pixels to store for either.
      AddSolidLayer(*document, 255, {}).mask = NewConstantPixelBuffer(document->GetBounds(), 8, 255);
      AddSolidLayer(*document, 255, {3, 4, 9, 20});
    }
    ExpectToComeBack(*document);
  }
}

TEST_F(NativeFormatTest, AReducedLayerComesBackWithItsSource) {
  for (const bool isOpaque : {true, false}) {
    const auto document = NewNoiseDocument({60, 80});
    // 300 by 400 pixels for a place of 30 by 40, a reduction to a tenth. Neither the source's
    // origin nor the corners, at half pixels, lie on the grid of the layer.
    const LongRect bounds = {-5, 7, 295, 407};
    LayerSource source = {.channels = {}, .corners = {{{10.5, 20}, {10.5, 60}, {40.5, 60}, {40.5, 20}}}};
    // A gentle slope survives lossy packing nearly unchanged. The highest value is 406 / 2 + 18 =
    // 221, so nothing wraps around.
    for (int slot = 0; slot < 3; ++slot)
      source.channels[slot] = NewBufferOf(bounds, [=](LongPoint at) { return uint8_t(at.h / 2 + 9 * slot); });
    source.channels[kTransparencySlot] = NewConstantPixelBuffer(bounds, 8, 255);
    if (!isOpaque) source.channels[kTransparencySlot]->FillRect({20, 30, 100, 200}, 77);
    AddSolidLayer(*document, 255, {10, 20, 40, 60}).alternate.source =
        std::make_shared<const LayerSource>(source);
    ExpectToComeBack(*document);

    const auto opened = OpenPhoto(path);
    const auto& read = opened->ImageData()->GetLayerRef(1)->alternate.source;
    ASSERT_TRUE(read);
    EXPECT_EQ(read->corners, source.corners);
    // The size is compared rather than the bounds, as the source comes back with its origin at 0,
    // 0.
    EXPECT_EQ(read->channels.Bounds().Size(), bounds.Size());
    // Column 100 was column 107 before the save: 107 / 2 gives 53, and slot 2 adds 18. The
    // tolerance of 2 is for the lossy packing.
    EXPECT_NEAR(read->channels[2]->GetPixel({150, 100}), 53 + 18, 2);
    // The transparency has to be exact. Pixel 50, 50 was 45, 57, inside the part that was filled
    // with 77.
    EXPECT_EQ(read->channels[kTransparencySlot]->GetPixel({50, 50}), isOpaque ? 255 : 77);
  }
}

// As of a line that is drawn into a small place.
TEST_F(NativeFormatTest, ALayerComesBackWhoseSourceIsTooThinToShow) {
  const auto document = NewNoiseDocument({60, 80});
  // The corners are 40 pixels wide but just 0.2 high, so the source covers no full row of the
  // image.
  LayerSource source = {.channels = {}, .corners = {{{10, 20}, {10, 60}, {10.2, 60}, {10.2, 20}}}};
  for (const int slot : {0, 1, 2, kTransparencySlot})
    source.channels[slot] = NewConstantPixelBuffer({0, 0, 2, 400}, 8, 255);
  AddSolidLayer(*document, 255, {10, 20, 11, 60}).alternate.source =
      std::make_shared<const LayerSource>(source);
  ExpectToComeBack(*document);
}

TEST_F(NativeFormatTest, RowsCrossTheSeamsOfTiles) {
  const auto document = NewNoiseDocument({300, 500}, 1, {ImageMode::kGreyscale, 8, 2});
  // The last 100 columns stay noise, so a row starts with a long run and ends in bytes that
  // differ.
  document->GetChannelRef(0)->FillRect({10, 0, 290, 400}, 3);
  TLayer& layer = AddSolidLayer(*document, 255, {40, 70, 280, 460});
  // Replaces the colour alone; the transparency stays solid within the same bounds.
  NewBufferOf({40, 70, 280, 460}, Noise(5))->CopyAllTo(*layer.channels[0]);
  ExpectToComeBack(*document);
}

TEST_F(NativeFormatTest, AStoredMergedImageHasItsTransparencyBeforeTheAlphaChannels) {
  PreferencesRecord preferences = GetPreferences();
  preferences.flatOption = true;
  ApplyPreferences(preferences);

  const auto document = NewLayeredDocument({20, 30}, 1, {ImageMode::kRGB, 8, 24});
  // The visible layers that remain are all transparent, which FirstAlphaIsTransparency asks for
  // besides the preference and a document with layers.
  document->ImageData()->GetLayerRef(kBackgroundLayer)->visible = false;
  // The layer was hidden directly, so the display has to catch up before the merged channels are
  // compared.
  document->RefreshLayerDisplays();
  ExpectToComeBack(*document);
  const std::vector<uint8_t> bytes = ReadFileContents(path);
  // The channel count comes after the signature of 4 bytes, the version of 2 and six more. It is
  // 24 + 1 for the transparency, and the file still opens without the notice about too many
  // channels.
  EXPECT_EQ(TByteReader(std::span(bytes).subspan(12)).ReadShort(), 25);
}

TEST_F(NativeFormatTest, ACopyCanBeFlatAndWithoutAlphaChannels) {
  const auto document = NewLayeredDocument();
  Save(*document, AlphaChannels::kExcluded, LayersOfCopy::kFlattened);
  // A fresh document of the same kind serves as the yardstick: flattening the copy must leave the
  // one on the screen as it was.
  EXPECT_TRUE(AreDocumentsEqual(*document, *NewLayeredDocument()));
  ChannelSet colors = document->GetFlattenedChannels();
  // Three colours remain, since the copy was saved without its alpha channels.
  colors.KeepMasked(ChannelMaskOfFirst(3));
  EXPECT_TRUE(AreChannelsEqual(OpenPhoto(path)->GetChannels(), colors));

  // The alpha channels go while the layers stay, so the two choices don't depend on each other.
  Save(*document, AlphaChannels::kExcluded);
  EXPECT_EQ(OpenPhoto(path)->CountChannels(), 3);
  EXPECT_EQ(OpenPhoto(path)->ImageData()->CountLayers(), 5);
}

TEST_F(NativeFormatTest, ThePreviewShowsTheMergedImageInItsColours) {
  const auto document = NewNoiseDocument({100, 300});
  // Covers the noise with nearly full red, so a thumbnail in this colour must come from the merged
  // image and not from the background.
  AddSolidLayer(*document, 0, document->GetBounds()).channels[0]->Fill(250);
  Save(*document);
  TDiskFile file(path);
  // The thumbnail stops at 128 on its long side even where there is room for 240: 100 * 128 / 300
  // gives 42. A room of 64 gives 100 * 64 / 300 = 21.
  for (const auto& [room, size] :
       {std::pair<LongPoint, LongPoint>{{240, 240}, {42, 128}}, {{64, 64}, {21, 64}}}) {
    const auto preview = DetectFileFormat(file)->ReadDocumentPreview(file, room);
    ASSERT_TRUE(preview);
    EXPECT_EQ(preview->imageSize, (LongPoint{100, 300}));
    ASSERT_EQ(preview->thumbnail.Size(), size);
    // Compares the upper four bits of each colour, as the stored thumbnail may be slightly off:
    // 250 is 0xFA and leaves 0xF0.
    EXPECT_EQ(preview->thumbnail.At({10, 10}) & 0xF0F0F0, 0xF00000u);
  }
}

TEST_F(NativeFormatTest, AFileThatIsCutOrHasAByteChangedOpensOrIsRefused) {
  // Kept tiny because the file is read twice for each of its bytes.
  const auto document = NewLayeredDocument({3, 12}, 1, {ImageMode::kGreyscale, 8, 2});
  LayerSource source = {.channels = {}, .corners = {{{0, 0}, {0, 8}, {2, 8}, {2, 0}}}};
  for (const int slot : {0, kTransparencySlot})
    source.channels[slot] = NewBufferOf({0, 0, 4, 16}, Noise(slot));
  document->ImageData()->GetLayerRef(kMaskedLayer)->alternate.source =
      std::make_shared<const LayerSource>(source);
  TDiskFile whole = TDiskFile::NewScratchFile(folder.Path());
  GetFileFormatAt(kNativeFormatId)->WriteDocument(*document, whole);
  std::vector<uint8_t> bytes(whole.GetDataSize());
  whole.ReadData(0, bytes);

  // Returns the failure, or nothing if the file opened. Questions about damaged rows are answered
  // by the recorded alerts, so none can hold up the loop.
  const auto read = [&](std::span<const uint8_t> contents) {
    TDiskFile file = TDiskFile::NewScratchFile(folder.Path());
    file.WriteData(0, contents);
    TImageDocument opened;
    return Protect([&] { GetFileFormatAt(kNativeOpenFormatId)->ReadDocument(opened, file); });
  };
  for (size_t at = 0; at < bytes.size(); ++at) {
    // A cut file must fail at every length, even when just the last byte is gone.
    EXPECT_TRUE(read(std::span(bytes).first(at))) << "cut at " << at;
    // Flips all eight bits and puts the byte back at the end of the round, so one byte at a time
    // is wrong.
    const ScopedValue<uint8_t> changed(bytes[at], ~bytes[at]);
    const auto failure = read(bytes);
    // A changed byte may go unnoticed, as in a pixel. But a failure must blame the file: a program
    // error or a lack of memory would mean that a false value was believed.
    EXPECT_TRUE(!failure || (failure->code != kErrProgramError && failure->code != kErrOutOfMemory)) << at;
  }
}

TEST_F(NativeFormatTest, ConvertPhotoGoesByTheExtension) {
  Save(*NewLayeredDocument());
  // Upper and lower case both have to be recognised. Only the first of these formats can't hold
  // layers, so its result must be flat.
  for (const char* name : {"out.jpg", "out.KVD", "out.zyd"}) {
    const ToolResult result = RunTool(CONVERT_PHOTO " " + Quoted(path) + " " + Quoted(folder / name));
    ASSERT_EQ(result.exitCode, 0) << result.output;
    const auto opened = OpenPhoto(folder / name);
    EXPECT_EQ(opened->FileFormat()->GetFormatId(), FileFormatForName(name)->GetFormatId());
    EXPECT_EQ(opened->IsFlat(), !opened->FileFormat()->HoldsLayers());
  }
}

TEST_F(NativeFormatTest, ConvertPhotoTurnsHueModesIntoRGB) {
  for (const ImageMode mode : {ImageMode::kHSL, ImageMode::kHSB}) {
    // The photo is saved in its hue mode first, so the change to RGB has to come from the tool,
    // even though the target is the same format.
    Save(*NewNoiseDocument({4, 4}, 1, {mode, 8, 3}));
    const ToolResult result = RunTool(CONVERT_PHOTO " " + Quoted(path) + " " + Quoted(folder / "out.kqd"));
    ASSERT_EQ(result.exitCode, 0) << result.output;
    EXPECT_EQ(OpenPhoto(folder / "out.kqd")->Mode(), ImageMode::kRGB);
  }
}

}  // namespace
