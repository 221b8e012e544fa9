/*
 * Checks templates from the reading of their tags to saving, printing and the shipped files. The
 * smaller tests build documents from drawings written here, above all kSmallCard, and compare them
 * with figures that follow from those drawings. The later ones walk the template folders of both
 * paper sizes, join files and measure what the recordings hold. Drawing coordinates count points
 * upward from the bottom of the page, while rects are top, left, bottom, right, counted down from
 * the top.
 */
#include "codes/projects/templates.h"

#include <gmock/gmock.h>

#include <set>

#include "codes/formats/artwork.h"
#include "commands/transform/quad.h"
#include "document/formats/format_list.h"
#include "document/image/image_document.h"
#include "document/testing/layered_documents.h"
#include "formats/formats.h"
#include "foundation/files/disk_file.h"
#include "framework/features/features.h"
#include "platform/folders.h"
#include "platform/font.h"
#include "print/job/print_document.h"
#include "projects/paper/papers.h"
#include "projects/templates/project_files.h"
#include "projects/templates/project_printing.h"
#include "projects/templates/template_files.h"
#include "projects/templates/template_reader.h"
#include "testing/expect_failure.h"
#include "testing/printers.h"
#include "testing/temporary_folder.h"
#include "text/items/real_text_item.h"
#include "text/items/text_records.h"

namespace {

namespace fs = std::filesystem;
namespace chrono = std::chrono;
using testing::ElementsAre;

constexpr double kMillimetre = 72 / 25.4;
// On a page 72 high this outline is the rect 12, 12, 36, 60: its top is 72 - 60 and its bottom 72
// - 36. At 150 pixels per inch that is 25, 25, 75, 125.
constexpr std::string_view kBox = "m 12 60\nl 60 60\nl 60 36\nl 12 36\nh\nstroke\n";

// Black on the left half, with a window in it.
const std::string kSmallCard =
    "QN1 144 72\nwidth 0\ntag 0 <layout orientation landscape>\n"
    "tag 0 <paper vendor \"Labels\" sku \"Round\">\n" +
    std::string(kBox) +
    "tag 0 <cardpanel kind back pagenumber 2 rotateatprint>\n"
    "m 0 0\nl 72.24 0\nl 72.24 72\nl 0 72\nfill\nm 12 60\nl 60 60\nl 60 36\nl 12 36\nerase\n" +
    std::string(kBox) +
    "tag 0 <photo mask prompt \"Me\">\nrgb 1 2 3\n"
    "text \"Quicksand-Bold\" 12 -3 100 20 center \"Łódź Ω {year}\"\ntag 0 <layer layername \"Art\">\n";

class Templates : public testing::Test {
protected:
  Templates() { RegisterFileFormats(); }

  static TemplateItems ItemsOf(const std::string& body) {
    return ReadTemplateItems(LayerProjectData({"QN1 144 72\nwidth 0\n" + body}).Recording());
  }
  static std::unique_ptr<TImageDocument> Project(const std::string& drawing) {
    auto document = std::make_unique<TImageDocument>();
    ReadTemplate(*document, std::make_shared<LayerProjectData>(std::vector{drawing}), 2028);
    return document;
  }
  // Throws when there is no path or when the first one is no real text, so a wrong document fails
  // the test at once.
  static const TextFields& FirstWords(const TImageDocument& document) {
    return dynamic_cast<const TRealTextItem&>(*PathsOf(document).at(0)).Fields();
  }
  static fs::path Tree(const char* paper) { return TemplateFolder().parent_path() / paper; }

  platform::FontsWithoutDisplay fonts_;
  PathResourceHook words_;
  ProjectFileHooks hooks_;
};

TEST_F(Templates, TagsAreReadWithAllTheirQuirks) {
  const auto photoOf = [](const std::string& body) {
    return std::get<TPhotoPlaceholderItem>(ItemsOf(body).layers.at(0));
  };
  // No layer is expected from a photo with no attributes, a layer with no name, an unknown tag, or
  // a mask that comes after an empty prompt.
  EXPECT_TRUE(ItemsOf("tag 0 <photo>\ntag 0 <layer>\ntag 0 <other mask>\ntag 0 <photo prompt \"\" mask>")
                  .layers.empty());
  EXPECT_EQ(photoOf("tag 0 <PHOTO Prompt \"Mia\" opacity 300>").prompt, "Mia");
  // The result fits 300 wrapped to a byte, 300 - 256 = 44, and then taken as a percentage: 44
  // percent of 255 is 112.2, cut to 112.
  EXPECT_EQ(photoOf("tag 0 <photo opacity 300>").opacity, 112);
  EXPECT_EQ(ItemsOf("tag 0 <layout orientation center>").project.settings,
            (ProjectSettings{.justification = 5}));
  EXPECT_EQ(FailureCodeOf([] { ItemsOf("tag 0 <layer layername \"" + std::string(32, 'a') + "\">"); }),
            kErrDamagedTemplate);

  // Over two runs, which passes over the outline between them.
  const std::string run = "text \"A\" 9 0 0 0 left ";
  EXPECT_EQ(photoOf(std::string(kBox) + run + "\"<photo \"\nm 0 0\nl 1 1\nstroke\n" + run + "\"mask>\"").rect,
            (LongRect{IntToFixed(12), IntToFixed(12), IntToFixed(36), IntToFixed(60)}));

  // 50 wide and 25 high, turned anticlockwise.
  const TPhotoPlaceholderItem tilted =
      photoOf("m 10 30\nl 50 60\nl 65 40\nl 25 10\nstroke\ntag 36.87 <photo mask>");
  // The long side goes 40 across and 30 up, so it is 50 long; the short one goes 15 by 20, so it
  // is 25. The centre is 35 above the bottom, which is 37 below the top, and half the height less
  // gives 24.5 as the top of the unturned rect.
  EXPECT_EQ(tilted.rotation, 37);
  EXPECT_NEAR(FixedToReal(tilted.rect.Width()), 50, 0.01);
  EXPECT_NEAR(FixedToReal(tilted.rect.top), 24.5, 0.01);

  std::string panels =
      "tag 0 <cardpanel kind front>\n" + std::string(kBox) + "tag 0 <cardpanel kind portrait>\n";
  for (int count = 0; count < 9; ++count)
    panels += std::string(kBox) + "tag 0 <cardpanel kind insidecenter pagenumber 70000>\n";
  const TProjectPageList project = ItemsOf(panels).project;
  // Of the nine inside panels eight are kept, and neither the front tag, which has no outline
  // before it, nor the portrait one heads the list. Page number 70000 wraps in 16 bits to 70000 -
  // 65536 = 4464.
  ASSERT_EQ(project.Panels().size(), 8u);
  EXPECT_EQ(project.Panels()[0].kind, PanelKind::kInsideCenter);
  EXPECT_EQ(project.LastPageNumber(), 4464);
}

TEST_F(Templates, ADrawingBecomesLayersWordsAndPanels) {
  const auto project = Project(kSmallCard);
  const TImageData& image = *project->ImageData();
  // At 150 pixels per inch 144 by 72 points become 300 by 150 pixels. The three layers are the
  // background, the photo and the artwork; the photo is the target because it has no project data.
  EXPECT_EQ(project->GetBounds(), (LongRect{0, 0, 150, 300}));
  ASSERT_EQ(image.CountLayers(), 3);
  EXPECT_EQ(image.GetTargetLayer(), 1);
  // The mask reaches two pixels beyond the box on each side, so that 25 becomes 23 and 125 becomes
  // 127.
  EXPECT_EQ(image.GetLayerRef(1)->mask->GetContentBounds(0), (LongRect{23, 23, 77, 127}));
  EXPECT_TRUE((LongRect{25, 25, 77, 125}).ContainsRect(image.GetLayerRef(1)->GetBounds()));
  const PixelBufferRef red = project->GetFlattenedChannels()[0];
  EXPECT_THAT((std::array{red->GetPixel({10, 10}), red->GetPixel({27, 27}), red->GetPixel({10, 200})}),
              ElementsAre(0, 255, 255));
  // The angle of -3 degrees becomes 357, size 12 is half the usual size, and an origin 20 above
  // the bottom of a page 72 high is 52 below its top.
  EXPECT_EQ(FirstWords(*project),
            (TextFields{.wording = {"Łódź Ω 2028", "Quicksand-Bold", TextAlignment::kCenter},
                        .color = {1, 2, 3},
                        .rotation = 357,
                        .widthScale = kFixedOne / 2,
                        .heightScale = kFixedOne / 2,
                        .origin = {IntToFixed(52), IntToFixed(100)}}));
  EXPECT_EQ(ProjectOf(*project).settings, (ProjectSettings{true, true, 0, "Labels", "Round"}));
  EXPECT_EQ(ProjectOf(*project).GetPageBounds(2, *project), (LongRect{25, 25, 75, 125}));
  EXPECT_TRUE(ProjectOf(*project).GetPageBounds(1, *project).IsEmpty());

  int told = 0;
  // Connected after the card was read, so the count covers the bare drawing alone.
  const Connection listening = TemplateHadNoTags().Connect([&] { ++told; });
  const auto bare = Project("QN1 9 9\ntext \"Nobody-Has\" 9 0 0 0 left \"a\"");
  EXPECT_EQ(told, 1);
  EXPECT_FALSE(bare->ImageData()->GetLayerRef(1)->projectData);
  EXPECT_EQ(FirstWords(*bare).wording.face, kDefaultFaceName);
  EXPECT_EQ(FailureCodeOf([] { JoinTemplateFiles(std::array{TemplateFolder() / "none.qn"}); }),
            kErrTemplateMissing);
}

TEST_F(Templates, ACutOrFlippedDrawingOpensOrIsCalledDamaged) {
  const TemporaryFolder folder;
  const auto failureOfOpening = [&](const std::string& drawing) {
    TDiskFile file = TDiskFile::NewScratchFile(folder.Path());
    file.WriteData(0, std::vector<uint8_t>(drawing.begin(), drawing.end()));
    TImageDocument document;
    return FailureCodeOf([&] { FileFormatForName("a.qn")->CloneFormat()->ReadDocument(document, file); });
  };
  EXPECT_EQ(failureOfOpening(kSmallCard), std::nullopt);
  EXPECT_EQ(failureOfOpening("QN1 14000 14000"), kErrDamagedTemplate);
  // Steps of three take the flipped bit through all eight positions in turn: 0, 3, 6, 1, 4, 7, 2,
  // 5.
  for (size_t at = 0; at < kSmallCard.size(); at += 3) {
    std::string flipped = kSmallCard;
    flipped[at] ^= static_cast<char>(1 << at % 8);
    // Damage may go unnoticed, as when a letter of the prompt changes, so success is treated like
    // kErrDamagedTemplate here; a different failure code fails the test.
    for (const std::string& drawing : {flipped, kSmallCard.substr(0, at)})
      EXPECT_EQ(failureOfOpening(drawing).value_or(kErrDamagedTemplate), kErrDamagedTemplate) << drawing;
  }
}

TEST_F(Templates, AProjectIsSavedWholeButNotIntoAJpeg) {
  const auto project = Project(kSmallCard);
  const TemporaryFolder folder;
  // Writing and reading use separate clones, so no state of a format object can pass from one to
  // the other.
  const auto savedAndOpened = [&](const TFileFormat& format) {
    TDiskFile file = TDiskFile::NewScratchFile(folder.Path());
    format.CloneFormat()->WriteDocument(*project, file);
    auto again = std::make_unique<TImageDocument>();
    format.CloneFormat()->ReadDocument(*again, file);
    return again;
  };
  const auto again = savedAndOpened(*GetFileFormatAt(kNativeFormatId));
  EXPECT_EQ(ProjectOf(*again), ProjectOf(*project));
  EXPECT_EQ(again->ImageData()->GetLayerRef(1)->placement, project->ImageData()->GetLayerRef(1)->placement);
  EXPECT_FALSE(again->ImageData()->GetLayerRef(1)->maskLinked);
  EXPECT_THAT(again->ImageData()->GetLayerRef(2)->projectData->Files(), ElementsAre(kSmallCard));
  EXPECT_EQ(FirstWords(*again).wording, FirstWords(*project).wording);
  EXPECT_TRUE(again->Properties().foreign.blocks.empty());
  EXPECT_FALSE(savedAndOpened(*FileFormatForName("a.jpg"))->Properties().projectPages);
}

TEST_F(Templates, BlocksHaveTheirBytesAndSurviveDamage) {
  ImageResourceBlocks blocks =
      CollectImageResources(*Project(kSmallCard), {.channelCount = 3, .layers = true});
  // Leaves the blocks of type QLUT other than 2102, in the order they were collected, which the
  // list of sizes below relies on.
  std::erase_if(
      blocks, [](const ImageResourceBlock& block) { return block.type != "QLUT"_code || block.id == 2102; });
  std::vector<std::pair<int, size_t>> sizes;
  for (const ImageResourceBlock& block : blocks) sizes.emplace_back(block.id, block.data.size());
  using testing::Pair;
  ASSERT_THAT(sizes, ElementsAre(Pair(3000, 270), Pair(3001, 57), Pair(2002, 8 + kSmallCard.size()),
                                 Pair(2100, 4), Pair(2101, 68)));
  // After a 16-bit 1 come four 16.16 numbers, the highest byte first: 12, 12, 36 and 60, the box
  // of the panel in points.
  EXPECT_THAT(std::span(blocks[1].data).first(25),
              testing::ElementsAreArray(
                  {0, 1, 0, 12, 0, 0, 0, 12, 0, 0, 0, 36, 0, 0, 0, 60, 0, 0, 0, 1, 0, 2, 0, 10, 0}));
  EXPECT_THAT(std::span(blocks[2].data).first(9), ElementsAre(0, 0, 0, 1, 0, 0, 0, 8, 'Q'));

  const auto document = Project(kSmallCard);
  // The same document takes every damaged block in turn, so each must leave it fit for the next.
  // Up to 60 leading bytes are tried, each once inverted and once as the point where the block is
  // cut off; a cut at 0 leaves no data at all.
  for (const ImageResourceBlock& block : blocks) {
    for (size_t at = 0; at < std::min<size_t>(block.data.size(), 60); ++at) {
      ImageResourceBlock flipped = block;
      flipped.data[at] ^= 0xFF;
      ImageResourceBlock cut = block;
      cut.data.resize(at);
      for (const auto& damaged : {flipped, cut})
        EXPECT_EQ(FailureCodeOf([&] { ApplyImageResources({damaged}, *document); }), std::nullopt);
    }
  }
}

TEST_F(Templates, ArtworkPrintsSharperThanItsPixelsUnlessItsDrawingIsDamaged) {
  Features features;
  InstallProjectPrinting();
  const auto project = Project(kSmallCard);
  const auto edgeAtFourTimes = [&] {
    const auto print = MakePrintDocumentLike(*project, {40, 40});
    FlattenAtResolution(*project, {100, 145, 110, 155}, *print, [] {});
    const PixelBufferRef red = print->GetFlattenedChannels()[0];
    return std::array{red->GetPixel({20, 2}), red->GetPixel({20, 21}), red->GetPixel({20, 22})};
  };
  // The black fill ends at 72.24 points, which is 150.5 pixels; (150.5 - 145) * 4 = 22, so column
  // 21 is the last black one.
  EXPECT_THAT(edgeAtFourTimes(), ElementsAre(0, 0, 255));
  // This drawing has no page size, so the layer's stored pixels are printed instead. Columns 21
  // and 22 both lie in document pixel 150, which the fill covers by half, so the edge turns grey
  // there.
  project->ImageData()->GetLayerRef(2)->projectData =
      std::make_shared<LayerProjectData>(std::vector<std::string>{"QN1"});
  EXPECT_THAT(edgeAtFourTimes(), ElementsAre(0, testing::Gt(40), testing::Lt(215)));
}

TEST_F(Templates, AReducedPhotoPrintsFromThePixelsOfItsFile) {
  Features features;
  InstallProjectPrinting();
  const auto project = Project(kSmallCard);
  constexpr LongRect kPlace = {100, 145, 110, 155};
  // The source has 40 by 40 pixels for a place of 10 by 10, black in rows 0 to 12 and white below.
  // That edge is 3.25 document pixels down, so a sharp step between rows 12 and 13 of the print
  // has to come from the source and not from the layer's own pixels.
  AddSolidLayer(*project, 128, kPlace).alternate.source = [&] {
    const LongRect bounds = {0, 0, 40, 40};
    LayerSource source = {{}, QuadFromRect(kPlace)};
    for (const int slot : {0, 1, 2, kTransparencySlot})
      source.channels[slot] = NewConstantPixelBuffer(bounds, 8, 255);
    source.channels[0]->FillRect({0, 0, 40, 13}, 0);
    return std::make_shared<const LayerSource>(std::move(source));
  }();
  const auto print = MakePrintDocumentLike(*project, {40, 40});
  FlattenAtResolution(*project, kPlace, *print, [] {});
  const PixelBufferRef red = print->GetFlattenedChannels()[0];
  EXPECT_EQ(red->GetPixel({20, 12}), 0);
  EXPECT_EQ(red->GetPixel({20, 13}), 255);
}

// In millimetres: of the panels of the first page, or else of all.
RealPoint PrintedSize(const TRecordedArtwork& artwork, const TProjectPageList& project) {
  LongRect all;
  for (const ProjectPanel& panel : project.PanelsOnPage(1))
    all = all.IsEmpty() ? panel.rect : all.Union(panel.rect);
  const RealPoint points =
      all.IsEmpty() ? artwork.pageSize : RealPoint{FixedToReal(all.Height()), FixedToReal(all.Width())};
  return points * (1 / kMillimetre);
}

TEST_F(Templates, EveryShippedOneFindsItsFontsAndFitsItsSheet) {
  constexpr double kMargins = 2 * 6.35;
  const std::vector<uint8_t> file = BytesOfFile(platform::ProgramFolder() / kPaperFileName);
  for (const auto& [tree, region, upright] :
       {std::tuple("a4", PaperRegion::kA4, RealPoint{297, 210}),
        std::tuple("letter", PaperRegion::kLetter, RealPoint{279.4, 215.9})}) {
    const PaperTable table = ReadPaperTable(std::string(file.begin(), file.end()), region);
    std::vector<TemplateChoice> choices;
    for (const auto& folder : fs::recursive_directory_iterator(Tree(tree))) {
      // A calendar is joined from several files, so its folders are not listed one by one; two
      // designs are added below through the functions that choose those files.
      if (folder.path().lexically_relative(Tree(tree)).string().starts_with("Calendar")) continue;
      for (const TemplateEntry& entry : ListTemplates(folder)) choices.push_back({{entry.path}});
    }
    for (const char* design : {"Calendar/Lang1/Tiles", "Calendar/Lang1/Meadow"}) {
      choices.push_back(MonthCalendarFiles(Tree(tree) / design, chrono::year(2028) / 2));
      choices.push_back(YearCalendarFiles(Tree(tree) / design, chrono::year(2028)));
    }
    // Guards against a folder with too few templates, with which the loop below would check little
    // or nothing.
    EXPECT_GE(choices.size(), 64u);

    for (const TemplateChoice& choice : choices) {
      SCOPED_TRACE(choice.files[0]);
      const TemplateDataRef data = JoinTemplateFiles(choice.files);
      const TemplateItems items = ReadTemplateItems(data->Recording());
      for (const ArtworkRun& run : items.words) EXPECT_TRUE(FindFace(run.face)) << run.face;
      EXPECT_TRUE(!items.layers.empty() && std::holds_alternative<TArtworkLayerItem>(items.layers.back()));

      const ProjectSettings& settings = items.project.settings;
      const RealPoint sheet = settings.landscape ? RealPoint{upright.h, upright.v} : upright;
      RealPoint room = sheet - RealPoint{kMargins, kMargins};
      // On label paper the design must fit one label and not the sheet, so no margins are taken
      // off. The label's size is converted from inches to millimetres.
      if (!settings.sku.empty()) {
        const PaperRow* row = table.Find(settings.vendor, settings.sku);
        ASSERT_TRUE(row);
        room = RealPoint{row->InInches().labelHeight, row->InInches().labelWidth} * 25.4;
      }
      const RealPoint size = PrintedSize(data->Recording(), items.project);
      EXPECT_LT(size.v, room.v + 0.05);
      EXPECT_LT(size.h, room.h + 0.05);
    }
  }
}

// Sheets are folded here as paper is: what lies beyond a fold comes to lie mirrored on this side of it.
TEST_F(Templates, EveryKindOfCardFoldsUpright) {
  for (const auto& [tree, upright] :
       {std::pair("a4", RealPoint{297, 210}), std::pair("letter", RealPoint{279.4, 215.9})}) {
    for (const char* file :
         {"Side2F1S/Birthday.qn", "Side1F2S/Birthday.qn", "Top2F1S/Winter.qn", "Top1F2S/Winter.qn"}) {
      SCOPED_TRACE(Tree(tree) / file);
      const TemplateDataRef data = JoinTemplateFiles(std::array{Tree(tree) / "Card" / file});
      const TProjectPageList project = ReadTemplateItems(data->Recording()).project;
      const RealPoint sheet = project.settings.landscape ? RealPoint{upright.h, upright.v} : upright;
      const bool opensAtSide = file[0] == 'S';
      ASSERT_EQ(project.Panels().size(), 4u);

      // The middle of each face from the sheet's middle, and whether its top is the sheet's, all seen from
      // side 1.
      std::vector<RealPoint> middles;
      std::vector<bool> isUpright;
      for (const ProjectPanel& panel : project.Panels()) {
        const LongPoint twice = panel.rect.TopLeft() + panel.rect.BottomRight();
        RealPoint middle =
            RealPoint{FixedToReal(twice.v), FixedToReal(twice.h)} * (0.5 / kMillimetre) - sheet * 0.5;
        bool up = !panel.rotateAtPrint;
        // Page 2 is drawn one sheet height below page 1. Seen from side 1, with the sheet turned
        // about its long edge, it is mirrored top to bottom in landscape and left to right in
        // portrait; only the first also turns the face upside down.
        if (panel.pageNumber == 2) {
          middle.v -= sheet.v;
          (project.settings.landscape ? middle.v : middle.h) *= -1;
          up ^= project.settings.landscape;
        } else if (project.LastPageNumber() == 1 && !middles.empty()) {
          // The first fold takes the inside behind.
          double& across = opensAtSide ? middle.v : middle.h;
          // A negative product means that this face lies across the first fold from the front.
          // With the front at 74 and the face at -74, folding brings the face to 74, behind the
          // front. Its top and bottom change places only if the card opens at the side, as that
          // first fold runs across the sheet's height.
          if (across * (opensAtSide ? middles[0].v : middles[0].h) < 0) {
            across *= -1;
            up ^= opensAtSide;
          }
        }
        middles.push_back(middle);
        isUpright.push_back(up);
      }
      EXPECT_LT(Length(middles[1] - middles[0]), 0.1) << "the first inside face backs the front";
      EXPECT_LT(Length(middles[2] - middles[3]), 0.1) << "the second backs the back";
      const RealPoint mirrored =
          opensAtSide ? RealPoint{middles[0].v, -middles[0].h} : RealPoint{-middles[0].v, middles[0].h};
      EXPECT_LT(Length(middles[3] - mirrored), 0.1) << "the fold is the sheet's centre line";
      const bool front = isUpright[0];
      // A front that is upright on the sheet lies in its right or lower half, with the fold at its
      // left or top; one that is upside down lies in the other half.
      EXPECT_EQ((opensAtSide ? middles[0].h : middles[0].v) > 0, front)
          << "the hinge is at the front's left or top";
      // A card that opens at the top has its front the other way up on the sheet than all else.
      EXPECT_THAT(isUpright, opensAtSide ? ElementsAre(front, front, front, front)
                                         : ElementsAre(front, !front, !front, !front));
    }
  }
}

TEST_F(Templates, EveryDayOfEveryMonthStandsUnderItsWeekday) {
  ASSERT_EQ(CalendarLanguages().size(), 9u);
  for (const auto& [language, firstDay] :
       {std::pair("Lang1", chrono::Monday), std::pair("Lang9", chrono::Sunday)}) {
    const fs::path design = Tree("a4") / "Calendar" / language / "Tiles";
    // Its numbers are the only shapes of a grid that are higher than a rule.
    const auto columnsOf = [](const fs::path& grid, double left, double monthWidth, double columnWidth) {
      const TemplateDataRef data = JoinTemplateFiles({&grid, 1});
      std::vector<unsigned> columns;
      // The columns are compared as a list, so a grid must record its numbers day by day and month
      // by month.
      for (const ArtworkShape& shape : data->Recording().shapes) {
        const RealRect box = shape.outline.Bounds();
        // fmod drops the whole months to the left, and the cast drops the place within the column.
        // In a year grid, with months 48.33 mm apart and columns 6.14 wide, a number 61.6 mm from
        // the grid's left edge leaves 13.3 and falls in column 2.
        if (box.Height() > kMillimetre)
          columns.push_back(unsigned(std::fmod(box.left / kMillimetre - left, monthWidth) / columnWidth));
      }
      return columns;
    };
    std::set<fs::path> seen;
    // The seven leap years in this span, 2028 to 2052, each start on a different weekday, so it
    // meets every kind of year, and with it every month length with every first day.
    for (chrono::year year(2026); year <= chrono::year(2052); ++year) {
      std::vector<unsigned> ofYear;
      for (unsigned number = 1; number <= 12; ++number) {
        const chrono::year_month month = year / chrono::month(number);
        std::vector<unsigned> wanted;
        // The difference of two weekdays is from 0 to 6, never negative. 1 February 2028 is a
        // Tuesday: column 1 where weeks start on Monday, 2 where they start on Sunday.
        for (chrono::sys_days day = month / 1; day <= chrono::sys_days(month / chrono::last);
             day += chrono::days(1))
          wanted.push_back(unsigned((chrono::weekday(day) - firstDay).count()));
        ofYear.insert(ofYear.end(), wanted.begin(), wanted.end());
        const fs::path grid = MonthCalendarFiles(design, month).files.at(1);
        if (seen.insert(grid).second) {
          EXPECT_EQ(columnsOf(grid, 0, 196, 28), wanted) << grid;
        }
      }
      const fs::path grid = YearCalendarFiles(design, year).files.at(1);
      if (seen.insert(grid).second) {
        EXPECT_EQ(columnsOf(grid, 4, 193.33 / 4, 43.0 / 7), ofYear) << grid;
      }
    }
    // Four month lengths times seven first days, and common or leap years times seven.
    EXPECT_EQ(seen.size(), 28u + 14u);
  }
}

}  // namespace
