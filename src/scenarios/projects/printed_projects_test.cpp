// From an SVG file to the printed PDF, on A4 and on Letter. Lengths are millimetres.

#include <array>
#include <chrono>
#include <cmath>
#include <sstream>

#include "app/testing/editor_fixture.h"
#include "codes/product/sources.h"
#include "commands/canvas/crop_command.h"
#include "commands/canvas/rotate_canvas.h"
#include "document/formats/format_list.h"
#include "document/image/project_pages.h"
#include "framework/menus/menu_commands.h"
#include "platform/folders.h"
#include "print/job/pdf_devices.h"
#include "print/job/print_job.h"
#include "product/controller/photo_operations.h"
#include "product/hold/hold_folder.h"
#include "product/placing/place_photo.h"
#include "projects/labels/sheet_grid.h"
#include "projects/paper/papers.h"
#include "projects/templates/open_project.h"
#include "scenarios/testing/printed_sheet.h"

namespace {

// Draws templates as SVG, has a separate program compile them, opens the results in the editor,
// prints them to PDF and measures the ink at chosen points. The order is fixed: Draw adds a file
// to a common folder, Compile turns the whole folder into templates, and only then can Open and
// Print work on one of them. The tests run once for each paper, and the expected positions follow
// from the paper's size. The colours here are those that the drawings use and the printed sheets
// are searched for.
constexpr RGB8 kInkBlack = {0, 0, 0};
constexpr RGB8 kInkMagenta = {255, 0, 255};
constexpr RGB8 kInkGreen = {0, 255, 0};
constexpr RGB8 kNoInk = {255, 255, 255};

// Numbers come out as a stream writes them by default, with at most six significant digits.
std::string Text(const auto&... parts) {
  std::ostringstream text;
  (text << ... << parts);
  return text.str();
}

// Takes x and the width first, as SVG does, whereas a RealExtent holds the vertical measure first.
// The last argument is pasted in as further attributes; without a fill among them SVG paints the
// box black.
std::string Box(double x, double y, double width, double height, const std::string& rest) {
  return Text("<rect x='", x, "' y='", y, "' width='", width, "' height='", height, "' ", rest, "/>\n");
}

// The rectangle has no fill and leaves no ink. It only tells the compiler where a face lies.
std::string Face(const std::string& name, double x, RealExtent size) {
  return Box(x, 0, size.h, size.v, "fill='none' data-face='" + name + "'");
}

// Every edge is where it should be, within half a millimetre. Where the page was drawn finer, reducing it may
// cost a colour one level.
void ExpectInkOn(const PrintedSheet& sheet, RealExtent middle, RealExtent size, RGB8 ink) {
  // Tries the middle of each of the four edges, half a millimetre inside and half a millimetre
  // outside. For a box 10 high around 50 the upper edge is at 45, so 45.5 must have the ink and
  // 44.5 must not. Outside, any other colour will do, since a neighbouring face may lie there.
  for (const RealExtent way : {RealExtent{-1, 0}, {1, 0}, {0, -1}, {0, 1}}) {
    const auto at = [&](double beyond) {
      RGB8 color =
          sheet.At(middle.v + way.v * (size.v / 2 + beyond), middle.h + way.h * (size.h / 2 + beyond));
      // Lifts 254 to 255 and leaves other values alone.
      for (uint8_t& part : color) part += part == 254;
      return color;
    };
    EXPECT_EQ(at(-0.5), ink) << way.v << ", " << way.h;
    EXPECT_NE(at(0.5), ink) << way.v << ", " << way.h;
  }
}

class PrintedProjects : public EditorFixture, public testing::WithParamInterface<bool> {
protected:
  void SetUp() override {
    Start();
    Settle();
    std::filesystem::create_directory(folder / "sources");
    // The compiler is given just the folder of sources and one for its output, so the list of
    // papers has to lie among the drawings.
    std::filesystem::copy(platform::ProgramFolder() / "paper.dat", folder / "sources");
  }

  static bool IsLetter() { return GetParam(); }
  // The paper's height comes first, then its width, as in every RealExtent here.
  static RealExtent Upright() { return IsLetter() ? RealExtent{279.4, 215.9} : RealExtent{297, 210}; }

  void Draw(const std::string& title, const std::string& marks, const std::string& shapes) {
    // The file's name is a mere number. The template is later found by the title and the folder by
    // the kind, so two drawings may share a title if their kinds differ. The stream is a temporary
    // that closes at the end of the statement, so the file is complete when Compile runs.
    std::ofstream(folder / "sources" / Text(++sources_, ".svg"))
        << "<svg xmlns='http://www.w3.org/2000/svg' viewBox='0 0 900 300' " << marks << "><title>" << title
        << "</title>\n"
        << shapes << "</svg>\n";
  }

  // Answers the folder of this paper's templates.
  std::filesystem::path Compile() const {
    ProgramProcess compiler({folder / "sources", folder / "out"},
                            platform::ProgramFolder() / "compile_templates");
    EXPECT_EQ(compiler.WaitForExit(), 0) << compiler.ErrorOutput();
    // One run makes the templates for both papers, each in a folder of its own.
    return folder / "out" / (IsLetter() ? "letter" : "a4");
  }

  static void Open(const TemplateChoice& choice) {
    Play(Script().Do([&] { OpenTemplateProject(choice); }));
  }

  // The orientation comes from the project, so a template has to be open.
  static PrinterPage Page() {
    const platform::Paper paper = {IsLetter() ? platform::kLetterSize : platform::kA4Size};
    return PrinterPage::For(
        paper, {300, 300},
        ProjectOf(Photo()).settings.landscape ? PageOrientation::kLandscape : PageOrientation::kPortrait);
  }

  std::filesystem::path Print(const LayoutOptions& layout = {},
                              ResolutionChoice resolution = ResolutionChoice::kOwn) const {
    const PrintJob job = {.page = Page(),
                          .layout = layout,
                          .resolution = resolution,
                          .isOnPaper = false,
                          .lastPage = CountPrintPages(Photo())};
    // Each call writes to the same file, so the path stands for the latest print only.
    PrintPages(Photo(), job, *NewFileDevice(folder / "print.pdf", job.page), [] {});
    return folder / "print.pdf";
  }

  // Where a point of a page that was drawn at 196 x 283 is printed.
  static RealExtent OnFlyer(double down, double across) {
    // The drawing's 283 fill the paper's height less 7 mm at both ends, and its middle, at 98,
    // lies on the middle of the paper. On A4 the scale is 283 / 283 = 1 and the left edge comes to
    // 105 - 98 = 7. On Letter it is 265.4 / 283, about 0.94.
    const double scale = (Upright().v - 14) / 283;
    return {7 + down * scale, Upright().h / 2 + (across - 98) * scale};
  }
  static RGB8 InkOnFlyer(const PrintedSheet& sheet, double down, double across) {
    const RealExtent at = OnFlyer(down, across);
    return sheet.At(at.v, at.h);
  }

  // Set before SetUp starts the program, so that its language settings agree with the paper under
  // test.
  ScopedEnvironment locale{"LC_ALL", IsLetter() ? "en_US.UTF-8" : "en_GB.UTF-8"};
  TemporaryFolder folder;

private:
  int sources_ = 0;
};

// Cards

constexpr RGB8 kFaceInks[] = {{255, 0, 0}, kInkGreen, {0, 0, 255}, {255, 255, 0}};

struct FacePlace {
  // Counts from 1.
  int page;
  LongPoint half;  // -1 for the upper or left one, 0 for the middle
};

struct CardCase {
  std::string kind;
  RealExtent a4, letter;          // of a panel
  bool isLandscape;               // the sheet
  std::vector<LongPoint> folds;   // the halves that go behind, in turn
  std::vector<FacePlace> places;  // from the front to the back
  // The front then swings up, so the face on its back must be printed upside down to be read.
  bool opensUpwards = false;
};

// A face as it lies in the folded card, for somebody who looks at the first page.
struct Leaf {
  LongPoint half;
  // 0 is nearest to the onlooker. A flat sheet has 0 for its first page and 1 for its second.
  int depth;
  bool isUpright;
};

void Fold(std::vector<Leaf>& leaves, const std::vector<LongPoint>& folds) {
  // A flat sheet counts as two faces, and each fold doubles that. The half that goes behind is
  // turned over, so its depths are mirrored. For folds of top and then left, the front keeps 0,
  // the next face becomes 3 - 0 = 3, the third 3 and then 7 - 3 = 4, and the back 7 - 0 = 7. The
  // halves are not updated after a fold, which works because the second fold runs across the
  // first.
  int thickness = 2;
  for (const LongPoint behind : folds) {
    thickness *= 2;
    for (Leaf& leaf : leaves) {
      if (leaf.half.v * behind.v + leaf.half.h * behind.h <= 0) continue;
      leaf.depth = thickness - 1 - leaf.depth;
      // Going over a horizontal crease turns a face upside down; over a vertical one it stays
      // upright.
      leaf.isUpright ^= behind.v != 0;
    }
  }
}

// `size` is that of a face, and `upright` that of the paper.
void ExpectCardToFold(const CardCase& card, const std::vector<PrintedSheet>& pages, RealExtent size,
                      RealExtent upright) {
  const RealExtent sheet = card.isLandscape ? RealExtent{upright.h, upright.v} : upright;
  std::vector<Leaf> leaves;
  for (const auto& [page, half] : card.places) {
    SCOPED_TRACE(leaves.size());
    const PrintedSheet& printed = pages.at(page - 1);
    printed.ExpectSize(sheet.v, sheet.h);
    // A half of -1, 0 or 1 puts the middle at a quarter, a half or three quarters of the sheet.
    const RealExtent middle = {sheet.v * (2 + half.v) / 4, sheet.h * (2 + half.h) / 4};
    ExpectInkOn(printed, middle, size, kFaceInks[leaves.size()]);
    // The drawing has a black square of 10 mm in the upper left corner of each face. Found 5 mm in
    // from that corner, the face is upright; found at the opposite corner, it was printed upside
    // down. The assertion below demands exactly one of them.
    const auto hasSquare = [&](int way) {
      return printed.At(middle.v + way * (size.v / 2 - 5), middle.h + way * (size.h / 2 - 5)) == kInkBlack;
    };
    ASSERT_NE(hasSquare(-1), hasSquare(1));
    Leaf& leaf = leaves.emplace_back(Leaf{half, page - 1, hasSquare(-1)});
    if (page == 1) continue;
    // The sheet was turned over its long edge.
    (card.isLandscape ? leaf.half.v : leaf.half.h) *= -1;
    // The long edge of a landscape sheet is horizontal, so turning over it swaps top and bottom
    // and puts the page on its head. On a portrait sheet only left and right change places.
    leaf.isUpright ^= card.isLandscape;
  }

  Fold(leaves, card.folds);
  for (size_t face = 0; face < leaves.size(); ++face) {
    const bool swingsUp = card.opensUpwards && face == 1;
    EXPECT_EQ(leaves[face].isUpright == leaves[0].isUpright, !swingsUp) << face;
    // Going from the front to the back of the folded card, the faces must lie ever deeper, which
    // is the order in which they are read.
    EXPECT_TRUE(face == 0 || leaves[face].depth > leaves[face - 1].depth) << face;
    // Even depths look at the onlooker and odd ones away. A fold keeps this true, since the
    // mirrored depth is taken from an odd number.
    EXPECT_EQ(leaves[face].depth % 2, int(face % 2)) << "it faces the wrong way: " << face;
  }
}

TEST_P(PrintedProjects, EveryKindOfCardFoldsUpright) {
  constexpr LongPoint kTop = {-1, 0}, kBottom = {1, 0}, kLeft = {0, -1}, kRight = {0, 1};
  // clang-format off
  const CardCase cases[] = {
      {"Side2F1S", {134.5, 91}, {125.7, 93.95}, false, {kTop, kLeft}, {{1, {1, 1}}, {1, {-1, 1}}, {1, {-1, -1}}, {1, {1, -1}}}},
      {"Top2F1S", {91, 134.5}, {93.95, 125.7}, true, {kRight, kBottom}, {{1, {-1, -1}}, {1, {-1, 1}}, {1, {1, 1}}, {1, {1, -1}}}, true},
      {"Side1F2S", {196, 134.5}, {201.9, 125.7}, true, {kLeft}, {{1, kRight}, {2, kRight}, {2, kLeft}, {1, kLeft}}},
      {"Top1F2S", {134.5, 196}, {125.7, 201.9}, false, {kTop}, {{1, kBottom}, {2, kBottom}, {2, kTop}, {1, kTop}}, true},
      {"PostWide", {91, 134}, {87.6, 138.4}, true, {}, {{1, {}}, {2, {}}}},
      {"PostTall", {134, 91}, {138.4, 87.6}, false, {}, {{1, {}}, {2, {}}}}};
  // clang-format on
  const std::vector<std::string> faces = {"front", "inside1", "inside2", "back"};
  const std::vector<std::string> fills = {"#f00", "#0f0", "#00f", "#ff0"};

  for (const CardCase& card : cases) {
    const RealExtent size = IsLetter() ? card.letter : card.a4;
    std::string shapes;
    for (size_t face = 0; face < card.places.size(); ++face) {
      // The step of 220 is wider than the widest face, 201.9, so faces never overlap, and the
      // fourth still ends within the drawing's 900.
      const double x = 220.0 * double(face);
      // A postcard has no inside: its faces 0 and 1 take the names at 0 and 3, front and back.
      shapes += Face(card.folds.empty() ? faces[face * 3] : faces[face], x, size) +
                Box(x, 0, size.h, size.v, "fill='" + fills[face] + "'") + Box(x, 0, 10, 10, "");
    }
    Draw(card.kind, card.folds.empty() ? "data-kind='postcard'" : "data-kind='card'", shapes);
  }
  const std::filesystem::path templates = Compile();

  for (const CardCase& card : cases) {
    SCOPED_TRACE(card.kind);
    Open({{templates / "Card" / card.kind / (card.kind + ".qn")}});
    const std::filesystem::path saved = folder / "saved.pdf";
    Photo().GetFileHandler().SaveTo(saved, FileFormatForName(saved)->CloneFormat(), SaveKind::kCopy);
    // The printed pages and the saved copy must both fold into the same card.
    for (const std::filesystem::path& pdf : {Print(), saved}) {
      SCOPED_TRACE(pdf);
      std::vector<PrintedSheet> pages;
      for (int page = 1; page <= CountPrintPages(Photo()); ++page) pages.emplace_back(pdf, page);
      ExpectCardToFold(card, pages, IsLetter() ? card.letter : card.a4, Upright());
    }
    Photo().CloseUnasked();
  }
}

// Photos

TEST_P(PrintedProjects, APhotoFillsARoundAndATiltedWindow) {
  // A yellow ground carries a round, a tilted and a third window, and a green leaf that comes last
  // and so covers part of the round one.
  Draw("Windows", "data-kind='Flyers'",
       Face("front", 0, {283, 196}) + Box(0, 0, 196, 283, "fill='#ff0'") +
           "<circle data-photo='Round' cx='60' cy='50' r='30'/>" +
           Box(60, 130, 80, 60, "data-photo='Tilted' transform='rotate(20 100 160)'") +
           Box(20, 230, 80, 40, "data-photo='Empty'") + Box(50, 15, 20, 15, "fill='#0f0'"));
  const std::filesystem::path flyer = Compile() / "Flyers/Windows.qn";

  for (const Sketch& shape : {Sketch(3, "mmmm"), Sketch(4, "mmm")}) {
    const std::filesystem::path photo = WriteHeldCopy(OpenPhoto(shape, 180), "magenta");
    Photo().CloseUnasked();
    Open({{flyer}});
    // Two photos go into three windows, so the last one stays empty and must print without ink or
    // ground.
    for (int window = 0; window < 2; ++window) Play(Script().Do([&] { PlacePhotoInProject(photo); }));
    const PrintedSheet sheet(Print());
    Photo().CloseUnasked();

    const double sine = std::sin(20 * M_PI / 180);
    const double cosine = std::cos(20 * M_PI / 180);
    for (double v = 2; v < 281; v += 0.9) {
      for (double h = 2; h < 194; h += 0.9) {
        // How far outside each shape the point lies.
        const auto beyond = [](double x, double y, double halfWidth, double halfHeight) {
          // Negative inside and positive outside. For the leaf, a point 5 to the right of its
          // centre gives max(5 - 10, 0 - 7.5) = -5.
          return std::max(std::abs(x) - halfWidth, std::abs(y) - halfHeight);
        };
        const double leaf = beyond(h - 60, v - 22.5, 10, 7.5);
        const double empty = beyond(h - 60, v - 250, 40, 20);
        // The smaller of two distances describes both windows together. For the tilted one the
        // point is first turned back by 20 degrees around the window's centre at 100, 160.
        const double window = std::min(
            std::hypot(h - 60, v - 50) - 30,
            beyond((h - 100) * cosine + (v - 160) * sine, (v - 160) * cosine - (h - 100) * sine, 40, 30));
        // Points close to an edge may hold a blend of two colours, so they are left out.
        if (std::min({std::abs(leaf), std::abs(empty), std::abs(window)}) < 0.7) continue;
        // The order follows the drawing: the leaf lies over the round window, so it has to be
        // asked first.
        const RGB8 wanted = leaf < 0     ? kInkGreen
                            : empty < 0  ? kNoInk
                            : window < 0 ? kInkMagenta
                                         : RGB8{255, 255, 0};
        // FAIL leaves the test at once, so a misplaced window gives one message and not thousands.
        if (InkOnFlyer(sheet, v, h) != wanted) FAIL() << "at " << v << ", " << h;
      }
    }
  }
}

TEST_P(PrintedProjects, ArtworkThatWasFlippedOrTrimmedPrintsAsItIsSeen) {
  Draw("Corner", "data-kind='Flyers'", Face("front", 0, {283, 196}) + Box(0, 0, 98, 141, "fill='#0f0'"));
  Open({{Compile() / "Flyers/Corner.qn"}});
  const auto corners = [&] {
    const PrintedSheet sheet(Print());
    // Both points lie 28 from the drawing's middle at 98, at a height that the green quarter
    // covers. As drawn, the left one would be green and the right one bare.
    return std::pair(InkOnFlyer(sheet, 100, 70), InkOnFlyer(sheet, 100, 126));
  };
  Play(Script().ExpectGreyed({"Orientation", "Turn Right"}));
  EXPECT_FALSE(IsCommandEnabled(kCmdStraighten));

  Play(Script().Do([] { PostEvent(NewFlipCommand(Photo(), FlipAxes::kHorizontal)); }));
  EXPECT_EQ(corners(), std::pair(kNoInk, kInkGreen));
  // The flip is undone first, so that the trimming below keeps the quarter with the green in it.
  Play(Script().Press(Key{'Z'}, kControl));
  EXPECT_TRUE(HasVisibleArtwork(Photo()));

  const LongPoint size = Photo().GetBounds().Size();
  Play(Script().Do([&] { PostEvent(NewCropCommand(Photo(), LongRect::OfSize({size.v / 2, size.h / 2}))); }));
  EXPECT_EQ(corners(), std::pair(kInkGreen, kInkGreen));
}

// Labels

TEST_P(PrintedProjects, TheFirstAndTheLastLabelLieOnTheirCells) {
  const RealExtent size = IsLetter() ? RealExtent{33.86, 101.6} : RealExtent{38.1, 99.1};
  // The black box stays 2 mm inside the label on all sides, so its edges tell the position of each
  // label apart from its neighbours.
  const RealExtent inner = {size.v - 4, size.h - 4};
  Draw("Black", "data-kind='Labels' data-stock='Labels/Address'",
       Face("front", 0, size) + Box(2, 2, inner.h, inner.v, ""));
  Open({{Compile() / "Labels/Black.qn"}});
  // The drawing names its stock, and the grid is computed for the current paper, so that paper has
  // to be selected first.
  GetPapers().SelectPaperOf(Photo());
  const GridChoices grid = ComputeMaxGrid(Photo(), Page(), GetPapers().Current());
  ASSERT_EQ(grid.usual, (LongPoint{7, 2}));

  const PrintedSheet sheet(Print({.grid = GridForAnyPage(Photo(), GetPapers().Current(), grid.usual, true)}));
  // The numbers are the middles of the first and the last of 7 rows and 2 columns. On A4 six rows
  // further down is 34.2 + 6 * 38.1 = 262.8, and one column further right is 54.2 + 101.6 = 155.8.
  ExpectInkOn(sheet, IsLetter() ? RealExtent{38.09, 54.76} : RealExtent{34.2, 54.2}, inner, kInkBlack);
  ExpectInkOn(sheet, IsLetter() ? RealExtent{241.24, 161.14} : RealExtent{262.8, 155.8}, inner, kInkBlack);
}

// Calendars

constexpr int kCutoutSide = 20;
using Cutout = std::array<double, kCutoutSide * kCutoutSide>;

// The ink of a cell around its own centre, in squares of 0.4 mm: no two cells meet the pixels alike.
Cutout CutOut(const PrintedSheet& sheet, RealExtent corner) {
  std::vector<std::pair<RealExtent, int>> dots;
  RealExtent moment;
  double total = 0;
  // The samples stop short of the cell's far edges, which keeps the neighbours' ink out.
  for (double v = 0.2; v < 5.5; v += 0.2) {
    for (double h = 0.2; h < 5.9; h += 0.2) {
      const int ink = 255 - sheet.At(corner.v + v + 0.001, corner.h + h + 0.001)[0];
      if (ink == 0) continue;
      dots.push_back({{v, h}, ink});
      moment += {v * ink, h * ink};
      total += ink;
    }
  }
  // For a cell without ink the total is 0, but then there are no dots either, so the division
  // below is not reached and the cutout stays all zeros. That is what a blank stencil looks like
  // too.
  Cutout cutout{};
  for (const auto& [at, ink] : dots) {
    // Measures from the centre of the ink in squares of 0.4 mm and moves that centre to the middle
    // of the cutout, so that a figure compares alike wherever it stands in its cell.
    const double v = (at.v - moment.v / total) / 0.4 + kCutoutSide / 2;
    const double h = (at.h - moment.h / total) / 0.4 + kCutoutSide / 2;
    // Shares a dot among the four nearest squares by closeness: at row 9.25, three quarters go to
    // row 9 and one quarter to row 10.
    for (const int row : {int(v), int(v) + 1}) {
      for (const int column : {int(h), int(h) + 1})
        cutout.at(row * kCutoutSide + column) += ink * (1 - std::abs(v - row)) * (1 - std::abs(h - column));
    }
  }
  return cutout;
}

TEST_P(PrintedProjects, EveryDayOfALeapYearStandsUnderItsWeekday) {
  using namespace std::chrono;
  // Seven columns of 6.4 make the 44.8 and six rows of 6 the 36 of the box for the days below.
  constexpr RealExtent kCell = {6, 6.4};
  // Four months side by side take the drawing's 196, and three rows of them the 150 of their box.
  constexpr RealExtent kMonthStep = {50, 49};
  const std::vector<std::string> names = {"Sun", "Mon", "Tue", "Wed", "Thu", "Fri", "Sat"};
  const auto word = [&](const std::string& marks, double top, double left, double size,
                        const std::string& text) {
    return Text("<text ", marks, " x='", left + kCell.h / 2, "' y='", top + 4.6, "' font-size='", size,
                "' font-family='Quicksand' font-weight='700' text-anchor='middle'>", text, "</text>\n");
  };
  const std::string face = Face("front", 0, {283, 196});
  const std::string samples =
      Box(0, 40, 44.8, 8, "fill='none' data-month=''") + Box(0, 48, 44.8, 6, "fill='none' data-weekdays=''") +
      Box(0, 54, 44.8, 36, "fill='none' data-days=''") + word("", 10, 90, 8, "{year}") +
      word("data-sample='month'", 40, 18, 4, "June") + word("data-sample='weekday'", 48, 0, 2.4, "Mon") +
      word("data-sample='day'", 54, 0, 4.6, "1");
  Draw("Plain", "data-kind='Calendar/Year'",
       face + Box(0, 40, 196, 150, "fill='none' data-months='4'") + samples);
  Draw("Plain", "data-kind='Calendar/Month'", face + samples);
  // The stencils: no day, the days from 1 to 31, and the names.
  std::string words;
  // The place in the column is the meaning: 0 is left blank, 1 to 31 are days, and 32 to 38 are
  // the names from Sunday on. All 39 take 234 of the 283 available.
  for (int index = 1; index < 39; ++index) {
    words += word("data-art=''", kCell.v * index, 0, index < 32 ? 4.6 : 2.4,
                  index < 32 ? std::to_string(index) : names[index - 32]);
  }
  Draw("Stencils", "data-kind='Flyers'", face + words);
  const std::filesystem::path templates = Compile();

  const auto print = [&](const TemplateChoice& choice) {
    Open(choice);
    return PrintedSheet(Print({}, ResolutionChoice::kFinest));
  };
  const auto cut = [](const PrintedSheet& sheet, double top, double left) {
    return CutOut(sheet, OnFlyer(top, left));
  };
  std::vector<Cutout> stencils;
  const PrintedSheet stencilSheet = print({{templates / "Flyers/Stencils.qn"}});
  for (int index = 0; index < 39; ++index) stencils.push_back(cut(stencilSheet, kCell.v * index, 0));
  // Answers the number of the stencil with the smallest sum of squared differences. It always
  // finds one, so a smudge is read as whatever it resembles most; the checks on order and weekday
  // catch that.
  const auto read = [&](const Cutout& cutout) {
    std::vector<double> distances;
    for (const Cutout& stencil : stencils) {
      const double* a = cutout.data();
      const double* b = stencil.data();
      double& sum = distances.emplace_back();
      for (const double* end = a + cutout.size(); a != end; ++a, ++b) sum += (*a - *b) * (*a - *b);
    }
    return int(std::ranges::min_element(distances) - distances.begin());
  };

  for (const int language : {1, 2}) {
    const PrintedSheet sheet =
        print(YearCalendarFiles(templates / Text("Calendar/Lang", language, "/Plain"), 2028y));
    for (int index = 0; index < 12; ++index) {
      // The division is one of whole numbers and comes first. October, with index 9, is in row 2
      // and column 1, so its days begin at 154 down and 49 across.
      const double top = 54 + index / 4 * kMonthStep.v;
      const double left = index % 4 * kMonthStep.h;
      std::vector<weekday> heads;
      for (int column = 0; column < 7; ++column)
        heads.emplace_back(read(cut(sheet, top - kCell.v, left + column * kCell.h)) - 32);
      // The first language starts its weeks on Sunday on Letter and on Monday on A4; for the
      // second it is the other way round.
      EXPECT_EQ(heads[0], (language == 1) == IsLetter() ? Sunday : Monday);

      const year_month month = 2028y / (index + 1);
      int days = 0;
      // Six weeks of seven days. January 2028 needs them all when weeks begin on Sunday: it starts
      // on a Saturday, and 6 blank cells and 31 days make 37.
      for (int cell = 0; cell < 42; ++cell) {
        const int number = read(cut(sheet, top + cell / 7 * kCell.v, left + cell % 7 * kCell.h));
        if (number == 0) continue;
        // Each number found must be the next one, so a missing, repeated or misplaced day ends the
        // test here.
        ASSERT_EQ(number, ++days) << "in month " << index + 1;
        ASSERT_EQ(heads[cell % 7], weekday(month / number)) << number << " of month " << index + 1;
      }
      // Catches a month that stops too early or runs too long; February must reach 29.
      EXPECT_EQ(day(days), (month / last).day());
    }
  }
}

// False stands for A4 and true for Letter, and the names take the place of the bare values in the
// test's title.
INSTANTIATE_TEST_SUITE_P(On, PrintedProjects, testing::Bool(),
                         [](const auto& paper) { return paper.param ? "Letter" : "A4"; });

}  // namespace
