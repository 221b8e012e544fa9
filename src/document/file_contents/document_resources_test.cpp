/*
 * These tests run image resource blocks through ApplyImageResources and CollectImageResources and
 * compare what comes out. Documents are built by DocumentWith, which applies the given blocks to a
 * 4 by 4 image with one alpha channel, and IdsWrittenFor reduces the collected blocks to their
 * ids, so order and presence can be checked in one list. The byte layout of a section and the size
 * arithmetic of ComputePreviewSize are tested without blocks being applied.
 */
#include "document/file_contents/document_resources.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "codes/foundation.h"
#include "core/scope_guard.h"
#include "document/file_contents/photo_format.h"
#include "document/image/image_document.h"
#include "testing/expect_failure.h"

namespace {

using namespace std::string_literals;
using Bytes = std::vector<uint8_t>;
using testing::ElementsAre;

Bytes BytesOf(const std::string& text) {
  return {text.begin(), text.end()};
}

ImageResourceBlock Block(uint16_t id, const std::string& data) {
  return {.id = id, .data = BytesOf(data)};
}

// It has one alpha channel.
std::unique_ptr<TImageDocument> DocumentWith(ImageResourceBlocks blocks, ImageMode mode = ImageMode::kRGB) {
  auto document = std::make_unique<TImageDocument>();
  // The format has to be set before the blocks are applied, as ApplyImageResources expects a
  // document that has its image.
  document->SetFormat({4, 4}, {.mode = mode, .channelCount = ColorChannelCountForMode(mode) + 1},
                      kErrGeneral);
  ApplyImageResources(std::move(blocks), *document);
  return document;
}

std::vector<int> IdsWrittenFor(const TImageDocument& document, int channelCount) {
  std::vector<int> ids;
  // The braces set only channelCount, so the other members of the scope keep their default of
  // false.
  for (const ImageResourceBlock& block : CollectImageResources(document, {channelCount}))
    ids.push_back(block.id);
  return ids;
}

TEST(ImageResources, NamesAndDataArePaddedAndNothingMayBeLeftOver) {
  const ImageResourceBlocks blocks = {{"QLUT"_code, 3000, "n", {1, 2}}, Block(1, "x")};
  // The literal is split before the 7 because "\27" would be read as a single octal escape. Each
  // block takes 14 bytes here: the name with its count fills an even 2 bytes, and the one data
  // byte of the second block gets a zero behind it.
  const Bytes section = BytesOf(
      "QLUT\x0B\xB8\1n\0\0\0\2\1\2"
      "7QIM\0\1\0\0\0\0\0\1x\0"s);
  EXPECT_EQ(JoinImageResources(blocks), section);
  EXPECT_EQ(ReadImageResources(section), blocks);

  for (size_t size = 0; size < section.size(); ++size) {
    // Only the cuts at 0 and 14 fall between blocks. Even the cut at 27, which loses nothing but
    // the last padding byte, must fail.
    const auto code = FailureCodeOf([&] { ReadImageResources(std::span(section).first(size)); });
    EXPECT_EQ(code.value_or(0), size == 0 || size == 14 ? 0 : kErrDamagedData) << size;
  }
}

TEST(ImageResources, ADocumentComesBackAsItWas) {
  const auto document = DocumentWith({Block(4000, "unknown")});
  ImageProperties& before = document->Properties();
  before.caption.emplace().headline = "Beach";
  before.printRecord.emplace().copies = 3;
  // Index 3 is the alpha channel, behind the three colors of RGB.
  before.channelInfos[3] = {"Небо", ColorSpec::FromRGB8(1, 2, 3), 77, ChannelIndicates::kSelectedAreas};
  PrintSettings& print = before.printSettings;
  print.printCaption = false;
  print.negative = print.centerCropMarks = print.colorScreens.flags.accurate = true;
  print.backgroundColor.SetCMYK8({1, 2, 3, 4});
  print.borderWidth = 5;
  print.bleedWidth = 6;
  print.borderUnit = print.bleedUnit = WidthUnit::kInches;
  // The added 1 is the smallest step of the fixed-point number, so a resolution rounded to whole
  // units on the way would show up in the comparison.
  print.resolution = IntToFixed(300) + 1;
  print.resolutionUnit = DensityUnit::kPerCentimeter;
  EXPECT_THAT(IdsWrittenFor(*document, 4),
              ElementsAre(1028, 1001, 1005, 1006, 1007, 11000, 1009, 1010, 1011, 10000, 1013, 4000));

  const auto read = DocumentWith(CollectImageResources(*document, {4}));
  const ImageProperties& after = read->Properties();
  EXPECT_EQ(after.caption, before.caption);
  EXPECT_EQ(after.printRecord, before.printRecord);
  EXPECT_EQ(after.channelInfos, before.channelInfos);
  EXPECT_EQ(after.printSettings, before.printSettings);
  EXPECT_EQ(after.foreign, before.foreign);
}

TEST(ImageResources, OnlyWhatStillHoldsIsWritten) {
  const auto document = DocumentWith({Block(1025, "path"),
                                      Block(2001, "path"),
                                      Block(1033, "thumbnail"),
                                      {"QLUT"_code, 2002},
                                      {"else"_code, 1036}},
                                     ImageMode::kGreyscale);
  // The blocks 1033 and 1036 are not written again. In greyscale 1012 stands where RGB documents
  // have 1013.
  EXPECT_THAT(IdsWrittenFor(*document, 2), ElementsAre(1005, 1007, 1011, 10000, 1012, 1025, 2001, 2002));
  document->Properties().geometryChanged = true;
  // Two things change at once: with one channel the alpha is not in the file, so 1007 goes, and
  // the changed geometry drops the paths 1025 and 2001. Block 2002 stays, since its type is
  // another one.
  EXPECT_THAT(IdsWrittenFor(*document, 1), ElementsAre(1005, 1011, 10000, 1012, 2002));
}

TEST(ImageResources, AHookTakesItsBlocksAndWritesThemBeforeTheForeignOnes) {
  struct Hook final : TDocResourceHook {
    void ReadBlocks(ImageResourceBlocks& blocks, TImageDocument&) override {
      // Without this the block would also stay among the foreign ones, and 2000 would be written
      // twice.
      TakeImageResource(blocks, 2000);
    }
    void WriteBlocks(const TImageDocument&, ImageResourceBlocks& blocks) override {
      blocks.push_back({.id = 2000});
    }
  } hook;
  // The hook lives on the stack of this test, so the shared list must not point to it afterwards.
  // Being declared after the hook, this object is destroyed before it.
  const ScopedValue hooks(DocResourceHooks(), std::vector<TDocResourceHook*>{&hook});
  const auto document = DocumentWith({Block(4000, "unknown"), Block(2000, "path")});
  EXPECT_THAT(IdsWrittenFor(*document, 3), ElementsAre(1005, 1011, 10000, 1013, 2000, 4000));
  document->Properties().geometryChanged = true;  // its owner turns a path with the image
  EXPECT_THAT(IdsWrittenFor(*document, 3), testing::Contains(2000));
}

TEST(ImageResources, TheNewestKindOfCaptionCounts) {
  const auto counted = Block(1008, "\3old"), plain = Block(1020, std::string(3000, 'p'));
  const auto textOf = [](ImageResourceBlocks blocks) {
    // Every list passed in must yield a caption, as the optional is read without a check.
    return DocumentWith(blocks)->Properties().caption->text;
  };
  // An empty 1020 doesn't displace the older 1008, while a filled one does and is cut from 3000 to
  // 2000 characters.
  EXPECT_EQ(textOf({counted, Block(1020, "")}), "old");
  EXPECT_EQ(textOf({counted, plain}), std::string(2000, 'p'));
  EXPECT_EQ(textOf({counted, plain, Block(1028, "\x1C\2\x78\0\3new"s)}), "new");
}

TEST(ImageResources, OddValuesAreMendedAndDamageIsIgnoredWhereItCanBe) {
  // In block 1007 the opacity follows ten zero bytes as 0x00FA, which is 250 and has to come out
  // as 100. The blocks that can't be used must not turn up as foreign either.
  const auto document =
      DocumentWith({Block(1005, "\0\0\0\0\0\3"s), Block(1007, std::string(10, 0) + "\0\xFA\5\0"s),
                    Block(1010, "\x7F bad space"), Block(1013, "short"), Block(1011, "\1\1")});
  EXPECT_EQ(document->Properties().printSettings, PrintSettings());
  EXPECT_EQ(document->Properties().channelInfos[3].opacity, 100);
  EXPECT_TRUE(document->Properties().foreign.blocks.empty());
  // The count promises 7 characters but 3 follow. Here the reading fails instead of ignoring the
  // block.
  EXPECT_EQ(FailureCodeOf([] { DocumentWith({Block(1006, "\7cut")}); }), kErrDamagedData);
}

TEST(PreviewSizeOfFile, TheCoarsePictureIsNeverFinerThanAPointOrLongerThan512) {
  TImageDocument document;
  document.SetFormat({1000, 2000}, {}, kErrGeneral);
  EXPECT_EQ(ComputePreviewSize(document).points, (LongPoint{1000, 2000}));
  // The longer side asks for 2000 / 512 * 72 = 281.25 pixels per inch, more than the resolution,
  // so 2000 becomes 512 and 1000 becomes 256.
  EXPECT_EQ(ComputePreviewSize(document).pixels, (LongPoint{256, 512}));
  document.SetResolution(IntToFixed(720));
  // Now 720 exceeds 281.25, so the picture gets one pixel per point: 2000 / 720 * 72 = 200.
  EXPECT_EQ(ComputePreviewSize(document).pixels, (LongPoint{100, 200}));
}

}  // namespace
