/*
 * Checks text items from their layout to their stored bytes, mostly against the same words painted
 * as pixels. Helpers put items on a white document of 120 rows by 180 columns, read the fields
 * back and sample a flattened channel. The fixture holds the document that Read loads into, which
 * a test may inspect afterwards.
 */
#include <gmock/gmock.h>

#include <cmath>

#include "codes/text.h"
#include "commands/canvas/crop_command.h"
#include "commands/canvas/rotate_canvas.h"
#include "document/image/channel_values.h"
#include "document/shapes/draw_words.h"
#include "document/testing/layered_documents.h"
#include "foundation/streams/byte_writer.h"
#include "foundation/testing/recorded_alerts.h"
#include "pixels/flat_buffer.h"
#include "testing/printers.h"
#include "text/items/real_text_item.h"
#include "text/items/text_records.h"

namespace {

using testing::ElementsAre;
using enum TextAlignment;

// From the tables of the interface's face, which has 2048 units to the em.
constexpr double kAdvanceOfH = 1511 / 2048.0;
constexpr double kBearingOfH = 201 / 2048.0;
constexpr double kHeightOfH = 1462 / 2048.0;

MATCHER_P3(IsNear, v, h, tolerance, "") {
  return std::abs(arg.v - v) <= tolerance && std::abs(arg.h - h) <= tolerance;
}

TextFields FieldsOf(std::string text, LongPoint origin = {50, 30}, RGB8 color = {}) {
  return {.wording = {std::move(text), "OpenSans-Bold"},
          .color = color,
          .size = 40,
          .origin = {IntToFixed(origin.v), IntToFixed(origin.h)}};
}

std::unique_ptr<TImageDocument> WhitePhotoWith(const std::vector<TextFields>& words,
                                               const ChannelLayout& layout = kRGBLayout) {
  auto photo = std::make_unique<TImageDocument>();
  photo->SetFormat({120, 180}, layout, kErrGeneral);
  photo->Properties().colorTable.red[0] = photo->Properties().colorTable.green[0] = 255;
  photo->AllocateChannels();
  photo->FillChannels();
  TPathList paths;
  for (const TextFields& fields : words) paths.push_back(std::make_shared<TRealTextItem>(fields));
  photo->Properties().paths = SharePathList(paths);
  return photo;
}

std::vector<TextFields> WordsOf(const TImageDocument& photo) {
  std::vector<TextFields> words;
  for (const TPathRef& path : PathsOf(photo))
    words.push_back(dynamic_cast<const TRealTextItem&>(*path).Fields());
  return words;
}

std::vector<uint8_t> SamplesOf(const TImageDocument& photo, int slot = 0) {
  const LongRect& bounds = photo.GetBounds();
  std::vector<uint8_t> samples(size_t(bounds.Height() * bounds.Width()));
  LoadPlaneFromPixelBuffer(*photo.GetFlattenedChannels()[slot], bounds,
                           Plane{samples.data(), bounds.Width()});
  return samples;
}

// Of the ink on white, the share that only one of the two has.
double InkMismatch(const std::vector<uint8_t>& a, const std::vector<uint8_t>& b) {
  double different = 0;
  double ink = 0;
  for (size_t index = 0; index < a.size(); ++index) {
    different += std::abs(a[index] - b.at(index));
    // A black pixel in one alone adds 255 to both sums; black in both adds 510 here and nothing
    // above.
    ink += 2 * 255 - a[index] - b[index];
  }
  // 0 for equal samples, 1 for ink that nowhere overlaps. Two blank pictures give 0 / 0, a NaN,
  // which no EXPECT_LT accepts.
  return different / ink;
}

class TextItems : public testing::Test {
protected:
  // Every call loads into the same document, and the tests count on a load replacing the items of
  // the one before.
  std::vector<TextFields> Read(ImageResourceBlocks blocks) {
    ApplyImageResources(std::move(blocks), *opened);
    return WordsOf(*opened);
  }

  static ImageResourceBlocks TextBlocksOf(const TImageDocument& photo) {
    ImageResourceBlocks blocks = CollectImageResources(photo, {});
    std::erase_if(blocks, [](const ImageResourceBlock& block) { return block.id < 2000 || block.id > 2999; });
    return blocks;
  }

  platform::FontsWithoutDisplay fonts;
  PathResourceHook hook;
  RecordedAlerts alerts;
  std::unique_ptr<TImageDocument> opened = WhitePhotoWith({});
};

// The tables hold v before h, in ems. In columns a CR gets an entry of its own, such as {2, 0}
// below HH. The accent shares the place of its q, and Japanese columns step 1.5 to the left.
TEST_F(TextItems, LinesAndColumnsStandWhereTheirAlignmentSays) {
  const struct {
    std::string text;
    TextAlignment alignment;
    std::vector<RealPoint> table;
  } cases[] = {
      {"HH\rH\r", kLeft, {{0, kBearingOfH}, {1, kBearingOfH}}},
      {"HH\r\rH", kCenter, {{0, -kAdvanceOfH}, {1, 0}, {2, -kAdvanceOfH / 2}}},
      {"HH", kRight, {{0, -2 * kAdvanceOfH}}},
      {"HH\rH", kTop, {{0, 0}, {1, 0}, {2, 0}, {0, 1.5}}},
      {"HHH", kMiddle, {{-1, 0}, {0, 0}, {1, 0}}},
      {"HH", kBottom, {{-1, 0}, {0, 0}}},
      {"q\u0301H", kTop, {{0, 0}, {0, 0}, {1, 0}}},
      {"あ\rあ", kTop, {{0, 0}, {1, 0}, {0, -1.5}}},
  };
  for (const auto& [text, alignment, table] : cases) {
    const TextLayout layout = LayOutText({.text = text, .alignment = alignment});
    ASSERT_EQ(layout.lineTable.size(), table.size()) << text;
    for (size_t line = 0; line < table.size(); ++line)
      EXPECT_THAT(layout.lineTable[line], IsNear(table[line].v, table[line].h, 1e-3)) << text << line;
  }
  // The top is the height of H, 0.714; the bottom is the second baseline, as H has no depth. The
  // wider line, 2 * 0.738 centred, reaches 0.738 to either side.
  const RealRect bounds = LayOutText({.text = "HH\rH", .alignment = kCenter}).bounds;
  EXPECT_THAT(bounds.TopLeft(), IsNear(-kHeightOfH, -kAdvanceOfH, 1e-3));
  EXPECT_THAT(bounds.BottomRight(), IsNear(1, kAdvanceOfH, 1e-3));
}

TEST_F(TextItems, CornersGiveTheTurnTheScalesAndTheMirror) {
  const Fixed resolution = IntToFixed(144);
  const TRealTextItem item(FieldsOf("Fog"));
  const RealQuad corners = item.Corners(resolution);
  // 0.5236 radians are 30 degrees clockwise; rotation counts anticlockwise, so 330 comes out.
  const RealQuad turned = TurnedQuad(corners, 0.5236);
  EXPECT_EQ(item.WithCorners(turned, resolution)->Fields().rotation, 330);
  EXPECT_THAT(item.WithCorners(turned, resolution)->Corners(resolution)[2],
              IsNear(turned[2].v, turned[2].h, 0.01));

  // Only the height can carry a minus sign, so a flip across comes out as a flip down plus half a
  // turn.
  const TextFields mirrored =
      item.WithCorners(FlippedQuad(corners, {.horizontal = true}), resolution)->Fields();
  EXPECT_EQ(std::tuple(mirrored.rotation, mirrored.widthScale, mirrored.heightScale),
            std::tuple(180, kFixedOne, -kFixedOne));
  // The top edge has no length here, so the width scale would be 0 and the item must stay as it
  // is.
  EXPECT_EQ(item.WithCorners({corners[0], corners[0], corners[3], corners[3]}, resolution)->Fields(),
            item.Fields());
}

// Each change runs on live words and on a copy painted beforehand, and the two must look alike. Up
// to a tenth of the ink may differ, as resampling can soften edges that live words draw anew. Undo
// must then restore the document in full.
TEST_F(TextItems, FollowThePhotoAsPaintedOnesWould) {
  using Change = std::function<std::unique_ptr<TImageCommand>(TImageDocument&)>;
  const auto resize = [](LongPoint pixels, int resolution) -> Change {
    return [=](TImageDocument& photo) { return NewResizeCommand(photo, {pixels, IntToFixed(resolution)}); };
  };
  const auto turn = [](Angle angle) -> Change {
    return [=](auto& photo) { return NewRotateCommand(photo, angle); };
  };
  const std::pair<const char*, Change> changes[] = {
      {"right", turn(9000)},
      {"left", turn(-9000)},
      {"upside down", turn(18000)},
      {"a little", turn(1300)},
      {"flip across", [](auto& photo) { return NewFlipCommand(photo, FlipAxes::kHorizontal); }},
      {"flip down", [](auto& photo) { return NewFlipCommand(photo, FlipAxes::kVertical); }},
      {"margin",
       [](auto& photo) {
         return NewCanvasSizeCommand(photo, {161, 231}, Anchor::kBottom);
       }},
      {"trim",
       [](auto& photo) {
         return NewCropCommand(photo, LongRect{11, 23, 100, 150});
       }},
      {"turned trim",
       [](auto& photo) {
         // Corners go clockwise from the top left. The edges (24, 136) and (85, -15) are at right
         // angles, 138 and 86 pixels long, and lean by 10 degrees. Taking them to 208 and 130
         // enlarges both by about 1.5.
         return NewCropCommand(photo, {{{2, 24}, {26, 160}, {111, 145}, {87, 9}}},
                               {{130, 208}, IntToFixed(200)});
       }},
      {"stretch", resize({180, 200}, 72)},
      {"resolution alone", resize({120, 180}, 300)},
      {"same size in print", resize({240, 360}, 144)},
  };
  for (const auto& [name, change] : changes) {
    SCOPED_TRACE(name);
    const auto photo = WhitePhotoWith({FieldsOf("Fog")});
    const auto before = CopyOfDocument(*photo);
    const auto painted = CopyWithWordsAsPixels(*photo);
    change(*painted)->DoIt();
    const auto command = change(*photo);
    command->DoIt();
    EXPECT_LT(InkMismatch(SamplesOf(*CopyWithWordsAsPixels(*photo)), SamplesOf(*painted)), 0.1);
    command->UndoIt();
    EXPECT_TRUE(AreDocumentsEqual(*photo, *before));
  }
}

TEST_F(TextItems, BecomePixelsInEveryModeAndLeaveThePhotoAlone) {
  // Takes one pixel to a point: a capital of size 40 is about 29 high, so it stands in rows 21 to
  // 50, and row 35 crosses the stem.
  constexpr LongPoint kOnTheStem = {35, 41};
  // Greyscale needs one channel; its second is there to be an extra one, which the words must
  // leave at its fill value.
  const ChannelLayout layouts[] = {kRGBLayout,
                                   {ImageMode::kRGB, 16, 3},
                                   {ImageMode::kGreyscale, 8, 2},
                                   {ImageMode::kBitmap, 1, 1},
                                   {ImageMode::kIndexed, 8, 1},
                                   {ImageMode::kCMYK, 8, 4},
                                   {ImageMode::kLab, 8, 3}};
  for (const ChannelLayout& layout : layouts) {
    SCOPED_TRACE(static_cast<int>(layout.mode));
    const auto photo = WhitePhotoWith({FieldsOf("I", {50, 31}, {20, 0, 90})}, layout);
    const auto before = CopyOfDocument(*photo);
    const auto painted = CopyWithWordsAsPixels(*photo);
    EXPECT_TRUE(AreDocumentsEqual(*photo, *before));
    EXPECT_FALSE(HasTextItems(*painted));
    for (int slot = 0; slot < layout.channelCount; ++slot) {
      const uint8_t white = photo->ChannelFillValue(slot);
      const uint8_t ink = ColorChannelValue(*photo, ColorSpec::FromRGB8(20, 0, 90), kAllChannels, slot);
      EXPECT_EQ(painted->GetChannelRef(slot)->GetPixel(kOnTheStem),
                photo->IsExtraChannel(slot) ? white : ink);
      EXPECT_EQ(painted->GetChannelRef(slot)->GetPixel(kOnTheStem + LongPoint{0, 8}), white);
    }
  }
}

TEST_F(TextItems, LookTheSameFlatOnALayerAndInBands) {
  // The two are close enough to overlap and differ in red, 0 against 140, so the red samples show
  // which lies on top.
  const auto photo =
      WhitePhotoWith({FieldsOf("Fog", {50, 30}, {0, 9, 9}), FieldsOf("Owl", {58, 41}, {140, 9, 9})});
  const std::vector<uint8_t> flat = SamplesOf(*CopyWithWordsAsPixels(*photo));

  std::vector<uint8_t> banded(flat.size(), 255);
  std::vector<uint8_t> others(flat.size());
  // Each pointer is to the first sample of its band, while place is in rows of the whole photo.
  // Green and blue share a buffer that is not looked at.
  for (int32_t top = 0; top < 120; top += 8) {
    DrawRealTextItems(*photo, {.rgb = {&banded[size_t(top) * 180], others.data(), others.data()},
                               .rowBytes = 180,
                               .place = {top, 0, top + 8, 180}});
  }
  EXPECT_LT(InkMismatch(flat, banded), 0.002);

  AddSolidLayer(*photo, 255, {0, 0, 60, 90});
  const auto layered = CopyWithWordsAsPixels(*photo);
  EXPECT_EQ(layered->ImageData()->CountLayers(), 3);
  EXPECT_LT(InkMismatch(flat, SamplesOf(*layered)), 0.002);
}

TEST_F(TextItems, AreStoredFieldByField) {
  TextFields fields = {.wording = {.text = "H", .alignment = kRight},
                       .color = {1, 2, 3},
                       .size = 30,
                       .rotation = 270,
                       .widthScale = kFixedOne * 3 / 2,
                       .heightScale = -kFixedOne,
                       .origin = {7, 9}};
  const auto record = [](uint8_t version) {
    std::vector<uint8_t> bytes;
    TByteWriter writer(bytes);
    writer.WriteText("text");
    writer.WriteBytes({{version, 0}});
    writer.WriteCountedString("OpenSans-Regular");
    // -1 is the right alignment, 150 and -100 are the scales in percent, 270 the rotation and 30
    // the size.
    writer.WriteShortArray({{1, -1, 150, 0, 270, 0, 30, -100}});
    writer.WriteLongArray({{1, 1}});
    writer.WriteBytes({{1, 2, 3, 'H'}});
    // Origin, start of the one line, then top, left, bottom and right of the bounds. Those after
    // the origin are ems in 16.16: 1511 / 2048 * 65536 is 1511 * 32. Aligned to the right, H ends
    // at 0.
    writer.WriteLongArray({{7, 9, 0, -1511 * 32, -1462 * 32, -1511 * 32, 0, 0}});
    // 1.5 and -1 in 16.16. Version 1 has only the percentages, which give the same scales here.
    if (version > 1) writer.WriteLongArray({{0x18000, -0x10000}});
    return bytes;
  };
  const auto photo = WhitePhotoWith({fields});
  const ImageResourceBlock path = {.id = 2000, .data = {0, 6, 0, 0}};
  photo->Properties().foreign.blocks = {path};
  const ImageResourceBlock stored = {.id = 2001, .data = record(2)};
  EXPECT_THAT(TextBlocksOf(*photo), ElementsAre(stored, path));

  EXPECT_THAT(Read({path, stored, {.id = 2002, .data = record(1)}}), ElementsAre(fields, fields));
  // A text record that became an item must not also stay among the foreign blocks, or it would be
  // stored twice.
  EXPECT_THAT(opened->Properties().foreign.blocks, ElementsAre(path));
}

TEST_F(TextItems, KeepEveryCharacterUnlessTheRecordWasRetyped) {
  const std::vector<TextFields> words = {FieldsOf("Café €"), FieldsOf("Łódź Ω\r😀")};
  ImageResourceBlocks blocks = TextBlocksOf(*WhitePhotoWith(words));
  EXPECT_EQ(Read(blocks), words);
  EXPECT_EQ(TextBlocksOf(*WhitePhotoWith({words[0]})).size(), 1u);

  *std::ranges::find(blocks[1].data, 0xF3) = 'o';
  // 0xF3 is ó as a single byte. Once it is an o, the record disagrees with the text kept in full,
  // so its own text counts, with ? for what it could not hold.
  EXPECT_EQ(Read(blocks).at(1).wording.text, "?od? ?\r?");
}

TEST_F(TextItems, ShowInAnotherFaceWhenTheirsIsMissing) {
  TextFields fields = FieldsOf("Fog");
  fields.wording.face = "NoSuchFont-Heavy";
  EXPECT_THAT(Read(TextBlocksOf(*WhitePhotoWith({fields}))), ElementsAre(fields));
  // Without a style this finds the same cut as the default name, so equal samples show that the
  // default stood in.
  fields.wording.face = "Open Sans";
  EXPECT_EQ(SamplesOf(*CopyWithWordsAsPixels(*opened)),
            SamplesOf(*CopyWithWordsAsPixels(*WhitePhotoWith({fields}))));
  EXPECT_EQ(FindFace("open sans bold italic")->name, "OpenSans-BoldItalic");
}

TEST_F(TextItems, DamageCostsTheItemAndNoMore) {
  const TextFields second = FieldsOf("Ω");
  const ImageResourceBlocks sound = TextBlocksOf(*WhitePhotoWith({FieldsOf("Ho"), second}));
  for (size_t at = 4; at < sound[0].data.size(); ++at) {
    SCOPED_TRACE(at);
    ImageResourceBlocks blocks = sound;
    blocks[0].data[at] ^= 0x7F;
    EXPECT_EQ(Read(blocks).back(), second);
    // Whatever the flipped byte left of the first item must at least be drawn without failing; the
    // picture is not looked at.
    CopyWithWordsAsPixels(*opened);

    // The flipped byte may have raised alerts of its own. A record cut short at any length loses
    // its item and shows exactly one.
    alerts.shown.clear();
    blocks[0].data = {sound[0].data.begin(), sound[0].data.begin() + ptrdiff_t(at)};
    EXPECT_THAT(Read(blocks), ElementsAre(second));
    EXPECT_EQ(alerts.shown.size(), 1u);
  }
}

}  // namespace
