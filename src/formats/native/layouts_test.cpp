// Files that are put together by hand: what we write to the byte, and what only other programs write.

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "codes/formats/native.h"
#include "document/formats/format_list.h"
#include "document/testing/layered_documents.h"
#include "formats/formats.h"
#include "formats/testing/photo_files.h"
#include "foundation/files/disk_file.h"
#include "foundation/files/file_replacement.h"
#include "foundation/testing/recorded_alerts.h"
#include "testing/expect_failure.h"
#include "testing/temporary_folder.h"

namespace {

using namespace std::string_literals;
using testing::ElementsAre;
using Raw = std::string;

// Keeps the low eight bits of each value, so -1 and 255 both give 0xFF and the counts of packed
// rows can be written as negative numbers.
Raw Bytes(std::initializer_list<int> values) {
  return {values.begin(), values.end()};
}

// High byte first: 1024 becomes 4, 0, and a channel id of -3 becomes 0xFF, 0xFD.
Raw Words(std::initializer_list<int> values) {
  Raw raw;
  for (const int value : values) raw += Bytes({value >> 8, value});
  return raw;
}

Raw Longs(std::initializer_list<int> values) {
  Raw raw;
  for (const int value : values) raw += Words({value >> 16, value});
  return raw;
}

// The length leaves out its own four bytes, so an empty section is four zero bytes.
Raw Section(const Raw& contents) {
  return Longs({static_cast<int>(contents.size())}) + contents;
}

// The length is that of the data without the padding: three bytes are counted as 3 but take up 4.
Raw Block(int id, const Raw& data) {
  return "7QIM" + Words({id, 0}) + Section(data) + Raw(data.size() % 2, 0);
}

// Of a grey image.
Raw Header(const Raw& start, int channels, LongPoint size = {1, 2}, const Raw& blocks = "") {
  // The long and the word behind the start are the set and number of a segment. The later segments
  // in SegmentsGoOnWhereTheLastOneStopped are 5 and 6 of set 77, so they depend on the 77 and 4
  // here.
  return start + Longs({77}) + Words({4, channels}) + Longs({size.v, size.h}) + Words({8, 1}) + Section("") +
         Section(blocks);
}

const Raw kVersion1 = "7QPS" + Words({1});
const Raw kVersion2 = "7QPS" + Words({2});
const Raw kFirstSegment = "7QM1" + Words({1});
const Raw kRaw = Words({0});
// The lengths of the rows follow, a word for each, before the first row. After kRaw the pixels
// come at once.
const Raw kPacked = Words({1});

// With one raw channel of two pixels.
Raw LayerRecord(int id, const Raw& blend = "7QIMnorm", const Raw& extra = "",
                const Raw& rect = Longs({0, 0, 1, 2})) {
  // The length 4 is the compression word plus two pixels. The caller appends these behind the last
  // record, in the order of the records.
  return rect + Words({1, id}) + Longs({4}) + blend + Bytes({255, 0, 0, 0}) + Section(extra);
}

Raw LayeredFile(int count, const Raw& layers, const Raw& blocks = "", const Raw& behindLayers = "") {
  // What lies behind the layers shares their outer section. The "--" is the merged image, which
  // can't be mistaken for a layer's pixels.
  return Header(kVersion1, 1, {1, 2}, blocks) + Section(Section(Words({count}) + layers) + behindLayers) +
         kRaw + "--";
}

Raw PixelsOf(const PixelBufferRef& channel) {
  Raw pixels;
  const LongRect& bounds = channel->Bounds();
  for (int v = bounds.top; v < bounds.bottom; ++v) {
    for (int h = bounds.left; h < bounds.right; ++h) pixels += static_cast<char>(channel->GetPixel({v, h}));
  }
  return pixels;
}

class NativeLayoutsTest : public testing::Test {
protected:
  NativeLayoutsTest() { RegisterFileFormats(); }

  void Put(const char* name, const Raw& contents) {
    ReplaceFileContents(folder / name, std::vector<uint8_t>(contents.begin(), contents.end()));
  }

  // Replaces the photo of an earlier call but leaves other files in the folder, where further
  // segments are looked for.
  std::unique_ptr<TImageDocument> Open(const Raw& contents) {
    Put("photo.kqd", contents);
    auto document = std::make_unique<TImageDocument>(GetFileFormatAt(kNativeOpenFormatId)->CloneFormat());
    document->ReadDocument(folder / "photo.kqd");
    return document;
  }

  // The list grows through a whole test, so the alerts of earlier calls of Open count too.
  std::vector<AlertNumber> Alerts() const {
    std::vector<AlertNumber> numbers;
    for (const AlertRequest& alert : alerts.shown) numbers.push_back(alert.number);
    return numbers;
  }

  TemporaryFolder folder;
  RecordedAlerts alerts;
};

TEST_F(NativeLayoutsTest, TheLayerSectionIsWrittenToTheByte) {
  const auto document = NewNoiseDocument({1, 8}, 1, {ImageMode::kGreyscale, 8, 1});
  document->GetChannelRef(0)->Fill('b');
  TLayer& layer = AddSolidLayer(*document, 'c', {0, 2, 1, 3}, Grouping::kWithLayerBelow);
  document->ImageData()->GetLayerRef(0)->info.name = "Sea";
  layer.info = {"Boat", BlendMode::kMultiply, 100};
  layer.info.ranges.brightness.destination = {1, 2, 3, 4};
  layer.visible = layer.maskLinked = false;
  layer.preserveTransparency = true;
  // A mask that is 255 throughout is expected below with empty bounds, the default 255 and no
  // pixels, just its compression word.
  layer.mask = NewConstantPixelBuffer(document->GetBounds(), 8, 255);

  const Raw identity = Bytes({0, 0, 255, 255});
  Raw eight;
  while (eight.size() < 32) eight += identity;
  // A channel's length includes its compression word. The eight equal pixels of "Sea" take 2 for
  // that, 2 for the row's length and 2 packed bytes: 6. The single pixel of "Boat" stays raw at 2
  // + 1 = 3, as packing it would take 6. A name with its count byte is filled up to a multiple of
  // four, so the 5 bytes of "Boat" get three zeros.
  const Raw records = Longs({0, 0, 1, 8}) + Words({1, 0}) + Longs({6}) + "7QIMnorm" + Bytes({255, 0, 0, 0}) +
                      Section(Section("") + Section(identity + identity + eight) + "\3Sea") +  //
                      Longs({0, 2, 1, 3}) + Words({3, -1, 0, 3, 0, 0, 3, -2, 0, 2}) + "7QIMmul " +
                      Bytes({100, 1, 3, 0}) +
                      Section(Section(Longs({0, 0, 0, 0}) + Bytes({255, 1, 0, 0})) +
                              Section(identity + Bytes({1, 2, 3, 4}) + eight) + "\4Boat\0\0\0"s);
  // The count -7 stands for 1 + 7 = 8 copies of the byte that follows.
  const Raw channels = kPacked + Words({2}) + Bytes({-7, 'b'}) + kRaw + "\xFF" + kRaw + "c" + kRaw;
  const Raw maskDisplay = Words({0, 65535, 0, 0, 0, 50}) + Bytes({128, 0});
  // Blank, not the 'b' of the channel: without the flatOption preference, Write asks for no real
  // merged image.
  const Raw merged = kPacked + Words({2}) + Bytes({-7, 255});

  document->GetFileHandler().SaveTo(folder / "a.kqd", GetFileFormatAt(kNativeFormatId)->CloneFormat(),
                                    SaveKind::kCopy);
  const std::vector<uint8_t> bytes = ReadFileContents(folder / "a.kqd");
  const Raw file(bytes.begin(), bytes.end());
  EXPECT_THAT(file, testing::StartsWith(kVersion1 + Words({0, 0, 0, 1}) + Longs({1, 8}) + Words({8, 1}) +
                                        Section("")));
  // The contents of block 1033 are left open here; what counts is that it follows the other two
  // directly.
  EXPECT_THAT(file, testing::HasSubstr(Block(1024, Words({1})) + Block(1026, Words({0, 0})) + "7QIM" +
                                       Words({1033})));
  EXPECT_THAT(file, testing::EndsWith(
                        Section(Section(Words({2}) + records + channels) + Section(maskDisplay)) + merged));
}

TEST_F(NativeLayoutsTest, WhatIsNotKnownIsLeftOutWithOneNoticeOfEachKind) {
  const Raw adjustment = Section("") + Section("") + Raw(4, 0) + "7QIMlevl" + Section("ab");
  // The pixels of layers and channels that are dropped must still be stepped over, or "ok" would
  // not be found behind the first "no".
  const auto document =
      Open(LayeredFile(4, LayerRecord(0, "7QIMnorm", adjustment) + LayerRecord(0, "7QIMwhat") +
                              LayerRecord(-3, "XXXXmul ") + LayerRecord(-4) +  //
                              kRaw + "no" + kRaw + "ok" + kRaw + "no" + kRaw + "no"));
  // The order is not that of the records, where the adjustment layer comes first. Channels -3 and
  // -4 share one notice.
  EXPECT_THAT(Alerts(), ElementsAre(kAlertUnknownBlendMode, kAlertAdjustmentLayer, kAlertUnknownChannel));
  EXPECT_TRUE(document->FileFormat()->HasLeftBehind());
  ASSERT_EQ(document->ImageData()->CountLayers(), 3);
  EXPECT_EQ(PixelsOf(document->ImageData()->GetLayerChannelRef(0, 0)), "ok");
  // This is the third record, now second since the adjustment layer is gone. "mul " would be
  // multiply, but the signature before it is wrong, so the layer becomes normal.
  EXPECT_EQ(document->ImageData()->GetLayerRef(1)->info.blendMode, BlendMode::kNormal);
}

TEST_F(NativeLayoutsTest, ChannelsBeyondTheTwentyFourthAreLeftOut) {
  Raw sizes, rows;
  for (int channel = 0; channel < 26; ++channel) {
    sizes += Words({2});
    rows += Bytes({-1, 'a' + channel});
  }
  // The lengths of all 26 rows precede the first row, those of the two surplus channels included.
  const auto document = Open(Header(kVersion1, 26) + Section("") + kPacked + sizes + rows);
  EXPECT_THAT(Alerts(), ElementsAre(kAlertTooManyChannels));
  EXPECT_EQ(document->CountChannels(), 24);
  EXPECT_EQ(PixelsOf(document->GetChannelRef(23)), "xx");
}

TEST_F(NativeLayoutsTest, OlderBlocksNameHideAndGroupLayers) {
  const Raw layers = LayerRecord(0) + LayerRecord(-1) + kRaw + "ab" + kRaw + "cd";
  // Block 1024 has a byte for each layer behind its first word, and 0 hides layer 0. Block 1027
  // has a word for each layer, and 1 groups layer 1 with the one below.
  const auto document = Open(LayeredFile(
      2, layers,
      Block(1023, "\1a\3Top") + Block(1024, Words({5}) + Bytes({0, 1})) + Block(1027, Words({0, 1}))));
  const TImageData& image = *document->ImageData();
  EXPECT_EQ(image.GetLayerName(0), DefaultLayerName(0));
  EXPECT_EQ(image.GetLayerName(1), "Top");
  EXPECT_TRUE(!image.IsLayerVisible(0) && image.IsLayerGrouped(1));
  // A grouping word of 2 is refused, unlike the unknown blend mode above, which costs a notice.
  EXPECT_EQ(FailureCodeOf([&] {
              Open(LayeredFile(2, layers, Block(1027, Words({0, 2}))));
            }),
            kErrDamagedData);
}

TEST_F(NativeLayoutsTest, DamagedRowsCostOneQuestion) {
  // The count -2 makes three pixels in a row that has room for two. That row comes back as zeros,
  // and the next is still found through its stored length.
  const Raw file =
      Header(kVersion1, 1, {2, 2}) + Section("") + kPacked + Words({2, 2}) + Bytes({-2, 'x', -1, 'y'});
  EXPECT_EQ(PixelsOf(Open(file)->GetChannelRef(0)), "\0\0yy"s);
  EXPECT_THAT(Alerts(), ElementsAre(kAlertDamagedRows));
  // Any button but the first gives up the file, silently, since the user has just answered.
  alerts.answer = 2;
  EXPECT_EQ(FailureCodeOf([&] { Open(file); }), kErrSilent);
}

TEST_F(NativeLayoutsTest, WhatLiesBehindTheLayersNeverCostsThePhoto) {
  // Four points, each v before h, in fixed point with sixteen bits behind the point: 2 << 16 is
  // 2.0. They span the image of 1 by 2 pixels.
  const Raw corners = Longs({0, 0, 0, 2 << 16, 1 << 16, 2 << 16, 1 << 16, 0});
  const Raw noCorners(corners.size(), 0);
  const Raw source = Section("no JPEG") + Bytes({0});
  // The empty section takes the place of the mask display, so that what is passed in begins right
  // behind it.
  const auto openWith = [&](const Raw& behindMasks) {
    const auto document = Open(LayeredFile(1, LayerRecord(0) + kRaw + "ab", "", Section("") + behindMasks));
    EXPECT_EQ(PixelsOf(document->ImageData()->GetLayerChannelRef(0, 0)), "ab");
  };
  openWith("7QIMsome" + Section("of another program"));
  openWith(Section("of another program"));
  EXPECT_THAT(Alerts(), testing::IsEmpty());

  // Three sources of a layer that can't be used: pixels that are no JPEG, corners that all lie on
  // one point, and a length of 1 << 30 in a tiny file. Each costs a notice while the layer keeps
  // its pixels.
  openWith(Section("7QLS" + Words({1, 1}) + corners + source));
  openWith(Section("7QLS" + Words({1, 0}) + noCorners + source));
  openWith(Section("7QLS" + Words({9, 0}) + corners + Longs({1 << 30})));
  EXPECT_THAT(Alerts(), testing::AllOf(testing::SizeIs(3), testing::Each(kAlertDamagedRows)));
}

TEST_F(NativeLayoutsTest, BadFilesAndEmptyClaimsAreRefused) {
  constexpr LongPoint kHuge = {30000, 30000};
  // The huge cases claim far more than the file holds. 24 channels of 30000 by 30000 would need
  // 21.6 billion bytes, and two are there. The 60000 zeros are a full table of 30000 row lengths,
  // each of them 0, so no row has any data.
  const std::pair<Raw, FailureCode> cases[] = {
      {"", kErrNothingInFile},
      {Header("7QM2" + Words({1}), 1), kErrLaterSegment},
      {Header("GIF8" + Words({1}), 1), kErrNotThisFormat},
      {Header("7QM1" + Words({2}), 1), kErrDamagedData},
      {Header(kVersion1, 0), kErrDamagedData},
      {Header(kVersion1, 1, {1, 30001}), kErrDamagedData},
      {Header(kVersion1, 1) + Section("") + Words({2}) + "ab", kErrDamagedData},
      {Header(kVersion1, 24, kHuge) + Section("") + kRaw + "ab", kErrDamagedData},
      {Header(kVersion1, 1, kHuge) + Section("") + kPacked + Raw(60000, 0), kErrDamagedData},
      {LayeredFile(1, LayerRecord(0, "7QIMnorm", "", Longs({0, 0, 30000, 30000})) + kRaw + "ab"),
       kErrDamagedData},
      {LayeredFile(1, LayerRecord(0, "7QIMnorm", "", Longs({1, 2, 0, 0})) + kRaw + "ab"), kErrDamagedData},
      {Header(kVersion2, 1) + Section(Section(Words({1, 16, 255}) + Longs({1, 0, 0, 1, 2, 0}))),
       kErrDamagedData}};
  for (int index = 0; const auto& entry : cases) {
    EXPECT_EQ(FailureCodeOf([&] { Open(entry.first); }), entry.second) << index++;
  }
  // A refused file raises its failure before Read comes to showing notices.
  EXPECT_THAT(Alerts(), testing::IsEmpty());
}

TEST_F(NativeLayoutsTest, SheetsBecomeLayers) {
  EXPECT_EQ(PixelsOf(Open(Header(kVersion2, 2) + Section("") + kRaw + "abcd")->GetChannelRef(1)), "cd");

  // A sheet has its mode, its opacity and six longs, of which the middle four are its bounds. The
  // third sheet begins at column -1, outside the image.
  const Raw sheets = Words({3}) + Words({1, 255}) + Longs({1, 0, 0, 1, 2, 0}) +  //
                     Words({2, 80}) + Longs({1, 0, 1, 1, 2, 0}) +                //
                     Words({15, 255}) + Longs({1, 0, -1, 1, 1, 0});
  // The first sheet takes its pixels from the main image, whose third channel "tt" becomes its
  // transparency. Each later sheet brings its own compression word, then colour and transparency.
  const auto document = Open(Header(kVersion2, 3) + Section(Section(sheets)) + kRaw + "ccaatt" + kRaw + "m" +
                             "\0"s + kPacked + Words({3, 2}) + Bytes({1, 'x', 'y', -1, 'z'}));
  const TImageData& image = *document->ImageData();
  ASSERT_EQ(image.CountLayers(), 3);
  EXPECT_EQ(document->CountChannels(), 2);
  EXPECT_EQ(PixelsOf(document->GetChannelRef(1)), "aa");
  EXPECT_EQ(PixelsOf(image.GetLayerChannelRef(0, kTransparencySlot)), "tt");
  EXPECT_EQ(image.GetLayerRef(1)->info, (LayerInfo{"", BlendMode::kMultiply, 80}));
  // The stored 0 of this multiply sheet comes back as 255 inside its bounds, column 1, and column
  // 0 lies outside.
  EXPECT_EQ(PixelsOf(image.GetLayerChannelRef(1, kTransparencySlot)), Bytes({0, 255}));
  EXPECT_EQ(image.GetLayerRef(2)->info.blendMode, BlendMode::kDissolve);
  // The alternate keeps both columns of the sheet, while the layer's own channel below shows just
  // the one inside the image, then 0.
  EXPECT_EQ(PixelsOf(image.GetLayerRef(2)->alternate.channels[0]), "xy");
  EXPECT_EQ(PixelsOf(image.GetLayerChannelRef(2, kTransparencySlot)), "z\0"s);

  document->GetFileHandler().SaveTo(folder / "a.kqd", GetFileFormatAt(kNativeFormatId)->CloneFormat(),
                                    SaveKind::kCopy);
  EXPECT_EQ(OpenPhoto(folder / "a.kqd")->ImageData()->GetLayerRef(2)->info.blendMode, BlendMode::kDissolve);
  EXPECT_THAT(Alerts(), testing::IsEmpty());
}

TEST_F(NativeLayoutsTest, SegmentsGoOnWhereTheLastOneStopped) {
  const auto later = [](int set, int number) { return "7QM2" + Words({1}) + Longs({set}) + Words({number}); };
  // The table covers all four rows of the set, though the first segment holds just the first of
  // them.
  const Raw first = Header(kFirstSegment, 2, {2, 2}) + Section("skipped") + kPacked + Words({2, 3, 2, 2}) +
                    Bytes({-1, 'a'});
  // It has the right number but belongs to set 78. If it were taken, the result would contain 'x'.
  Put("a stranger", later(78, 5) + Bytes({1, 'x', 'x', -1, 'x', -1, 'x'}));
  Put("second", later(77, 5) + Bytes({1, 'b', 'c', -1, 'd'}));
  EXPECT_EQ(FailureCodeOf([&] { Open(first); }), kErrEndOfFile);

  Put("third", later(77, 6) + Bytes({-1, 'e'}));
  const auto document = Open(first);
  EXPECT_EQ(PixelsOf(document->GetChannelRef(0)) + PixelsOf(document->GetChannelRef(1)), "aabcddee");
  // One byte more is less than the three of the next row, and a segment has to stop between rows.
  EXPECT_EQ(FailureCodeOf([&] { Open(first + "?"); }), kErrNotThisFormat);
}

TEST_F(NativeLayoutsTest, TheOlderThumbnailCountsAndNoSizeIsTakenOnTrust) {
  // The file ends behind its blocks, so a preview can't depend on layers or pixels. An empty
  // thumbnail is turned into 0.
  const auto preview = [&](const Raw& blocks) {
    Put("a.kqd", Header(kVersion1, 1, {1, 2}, blocks));
    TDiskFile file(folder / "a.kqd");
    const platform::Image image = DetectFileFormat(file)->ReadDocumentPreview(file, {9, 9}).value().thumbnail;
    return image.IsEmpty() ? 0 : image.At({0, 0});
  };
  // One pixel, stored with blue first: 1, 2, 3 is read as 0xFF030201.
  const Raw newer = Block(1033, Longs({0, 1, 1, 4, 4, 4}) + Words({24, 1}) + Bytes({1, 2, 3, 0}));
  EXPECT_EQ(preview(newer), 0xFF030201);
  EXPECT_EQ(preview(newer + Block(1031, Longs({2, 1, 8, 8}) + Words({24, 1}) + Raw(8, 9))), 0xFF090909);
  // Claims 900 rows of 8 bytes, 7200 in all, but brings 8. The preview has no thumbnail, yet it
  // still has a value.
  EXPECT_EQ(preview(Block(1031, Longs({2, 900, 8, 7200}) + Words({24, 1}) + Raw(8, 9))), 0u);
}

}  // namespace
