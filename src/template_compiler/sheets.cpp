/*
 * Works out on which sheets a source is printed, and where its faces lie on them. SheetsFor is the
 * way in: SheetsOfKind picks the layouts from data-kind and the shape of the front, and the result
 * is then checked against the source's faces and data-stock. Cards are cut into cells from a
 * table, stock takes its size from the paper table, and the other kinds have one panel as large as
 * the sheet. Tables are in millimetres, v before h, and become points in CardSheet and PlainSheet.
 */
#include "template_compiler/sheets.h"

#include <algorithm>

namespace template_compiler {
namespace {

// All sizes here are millimetres.
struct ByRegion {
  RealPoint In(const Region& region) const { return region.paper == PaperRegion::kA4 ? a4 : letter; }

  RealPoint a4;
  RealPoint letter;
};

// Taken off each side of a card's face, those at a fold too, and off the whole page for plain
// kinds.
constexpr double kUnprintedRim = 7;
constexpr ByRegion kSheetSize = {{297, 210}, {279.4, 215.9}};
constexpr ByRegion kPostcardSize = {{148, 105}, {152.4, 101.6}};
constexpr ByRegion kLetterEnvelopePage = {{96, 206}, {90.8, 227.3}};
constexpr ByRegion kCardEnvelopePage = {{100, 148}, {97.1, 132}};
// Width over height. A front of 220 by 110 has 2.0 and is long; one of 162 by 114 has 1.42 and
// takes the card envelope's page.
constexpr double kLongEnvelopeShape = 1.8;
constexpr RealPoint kPhotoPrintPage = {152.4, 101.6};

constexpr auto kPortrait = SheetOrientation::kPortrait;
constexpr auto kLandscape = SheetOrientation::kLandscape;
constexpr bool kTurned = true;

struct Place {
  std::string_view face;
  std::string_view kind;
  int page;
  // Row, then column, counted from 0 at the top left, while pages count from 1.
  LongPoint cell;
  bool turned = false;
};

struct CardKind {
  std::string_view folder;
  bool isPostcard;
  bool isWide;
  SheetOrientation orientation;
  // How many rows and columns of faces one side of the paper holds.
  LongPoint cells;
  // The front must come first, for the preview shows the first panel.
  std::vector<Place> places;
};

// Those of two pages turn on the long edge of the sheet.
// clang-format off
const CardKind kCardKinds[] = {
    {"Side2F1S", false, false, kPortrait, {2, 2}, {
        {"front", "sidefoldfront", 1, {1, 1}},            {"inside1", "insideleft", 1, {0, 1}, kTurned},
        {"inside2", "insideright", 1, {0, 0}, kTurned},   {"back", "sidefoldback", 1, {1, 0}}}},
    {"Top2F1S", false, true, kLandscape, {2, 2}, {
        {"front", "topfoldfront", 1, {0, 0}, kTurned},    {"inside1", "insidetop", 1, {0, 1}},
        {"inside2", "insidebottom", 1, {1, 1}},           {"back", "topfoldback", 1, {1, 0}}}},
    {"Side1F2S", false, false, kLandscape, {1, 2}, {
        {"front", "sidefoldfront", 1, {0, 1}},            {"inside1", "insideleft", 2, {0, 1}, kTurned},
        {"inside2", "insideright", 2, {0, 0}, kTurned},   {"back", "sidefoldback", 1, {0, 0}}}},
    {"Top1F2S", false, true, kPortrait, {2, 1}, {
        {"front", "topfoldfront", 1, {1, 0}},             {"inside1", "insidetop", 2, {1, 0}, kTurned},
        {"inside2", "insidebottom", 2, {0, 0}, kTurned},  {"back", "topfoldback", 1, {0, 0}, kTurned}}},
    {"PostWide", true, true, kLandscape, {1, 1}, {{"front", "front", 1, {}}, {"back", "back", 2, {}, kTurned}}},
    {"PostTall", true, false, kPortrait, {1, 1}, {{"front", "front", 1, {}}, {"back", "back", 2, {}}}},
};
// clang-format on

constexpr std::string_view kUprightPages[] = {"Covers", "Flyers",         "Letterhd",
                                              "TShirt", "Calendar/Month", "Calendar/Year"};
// These names serve both as data-kind and as the sheet's folder.
constexpr std::string_view kWidePages[] = {"Album", "Cert", "Banners"};
constexpr std::string_view kStockCells[] = {"BusCards", "ShlfTalk", "Labels",   "Buttons",
                                            "Tickets",  "Coupons",  "CompSlip", "SealPrnt"};

RealPoint Turned(RealPoint size) {
  return {size.h, size.v};
}

Sheet CardSheet(const std::string& parent, const CardKind& kind, const Region& region) {
  const RealPoint upright = (kind.isPostcard ? kPostcardSize : kSheetSize).In(region) * kPointsPerMillimetre;
  const RealPoint paper = kind.orientation == kPortrait ? upright : Turned(upright);
  // For Side2F1S on A4 the paper is 297 by 210 mm in 2 by 2 cells, so a face is 148.5 by 105, and
  // its panel 134.5 by 91 once the rim is off.
  const RealPoint face = {paper.v / kind.cells.v, paper.h / kind.cells.h};
  const double rim = kUnprintedRim * kPointsPerMillimetre;
  Sheet sheet = {parent + "/" + std::string(kind.folder), paper, {}, kind.orientation};
  for (const Place& place : kind.places) {
    // Page 2 starts one paper height down, below page 1. On Side1F2S in A4 its panels are counted
    // from 210 mm, and the sheet's height grows to 420 below.
    const RealPoint corner = {(place.page - 1) * paper.v + place.cell.v * face.v, place.cell.h * face.h};
    sheet.panels.push_back({std::string(place.face), RealRect::At(corner, face).InsetByPoint({rim, rim}),
                            std::string(place.kind), place.page, place.turned});
    sheet.size.v = std::max(sheet.size.v, place.page * paper.v);
  }
  return sheet;
}

Sheet PlainSheet(const std::string& folder, RealPoint millimetres, SheetOrientation orientation) {
  // The panel covers the sheet to its edges; a caller that wants a rim takes it off beforehand.
  const RealPoint size = millimetres * kPointsPerMillimetre;
  return {folder, size, {{"front", RealRect::OfSize(size)}}, orientation};
}

// Always portrait: anything else would turn the whole sheet, not the label.
Sheet StockSheet(const std::string& folder, const Source& source, const Region& region) {
  const std::string stock = source.Attribute("data-stock");
  // Split at the first slash. Without one, npos + 1 wraps to 0, so the whole value is looked up
  // both as group and as row.
  const size_t slash = stock.find('/');
  const PaperRow* row = region.stock.Find(stock.substr(0, slash), stock.substr(slash + 1));
  if (!row)
    Refuse(source.where,
           "data-stock=\"" + stock + "\" must name a group and a row of paper.dat: \"Labels/Round\"");
  const PaperRow inches = row->InInches();
  // The factor comes to 25.4, for PlainSheet expects millimetres: a label 2 inches high passes as
  // 50.8 and ends as 144 points.
  Sheet sheet = PlainSheet(
      folder, RealPoint{inches.labelHeight, inches.labelWidth} * (72 / kPointsPerMillimetre), kPortrait);
  // The row is kept as the table has it, not the copy in inches.
  sheet.stock = *row;
  return sheet;
}

std::vector<Sheet> SheetsOfKind(const Source& source, const Region& region) {
  const std::string kind = source.Attribute("data-kind");
  const RealRect& front = source.faces.at("front");
  // A square front counts as upright. The front must exist, or at() throws; ReadSource refuses a
  // source without one.
  const bool isWide = front.Width() > front.Height();
  if (kind == "card" || kind == "invitation" || kind == "postcard") {
    std::vector<Sheet> sheets;
    // A card or an invitation gets two sheets, one folded twice and one printed on two sides; a
    // postcard gets one.
    for (const CardKind& card : kCardKinds) {
      if (card.isWide == isWide && card.isPostcard == (kind == "postcard"))
        sheets.push_back(CardSheet(kind == "invitation" ? "Invites" : "Card", card, region));
    }
    return sheets;
  }
  // A4 leaves 283 by 196 mm once the rim is off both sides.
  const RealPoint page = kSheetSize.In(region) - RealPoint{2 * kUnprintedRim, 2 * kUnprintedRim};
  if (std::ranges::count(kUprightPages, kind)) return {PlainSheet(kind, page, kPortrait)};
  if (std::ranges::count(kWidePages, kind)) return {PlainSheet(kind, Turned(page), kLandscape)};
  if (std::ranges::count(kStockCells, kind)) return {StockSheet(kind, source, region)};
  if (kind == "Borders")
    return {PlainSheet(kind, isWide ? Turned(kPhotoPrintPage) : kPhotoPrintPage, kPortrait)};
  // The last kind left is the envelope, so an unknown name is refused here, after the other lists
  // have been tried.
  if (kind != "Envelope")
    Refuse(source.where, "there is no data-kind=\"" + kind + "\"; the README lists the kinds");
  const bool isLong = front.Width() > kLongEnvelopeShape * front.Height();
  return {PlainSheet(kind, (isLong ? kLetterEnvelopePage : kCardEnvelopePage).In(region), kLandscape)};
}

}  // namespace

std::vector<Region> RegionsWith(std::string_view paperFile) {
  // The same file is read once for each region, so that a region holds only its own table.
  return {{PaperRegion::kA4, "a4", ReadPaperTable(paperFile, PaperRegion::kA4)},
          {PaperRegion::kLetter, "letter", ReadPaperTable(paperFile, PaperRegion::kLetter)}};
}

std::vector<Sheet> SheetsFor(const Source& source, const Region& region) {
  std::vector<Sheet> sheets = SheetsOfKind(source, region);
  // Looking at the first sheet is enough, since the sheets of one kind share their faces. The
  // check goes one way: a card that has only a front passes.
  for (const auto& [face, rect] : source.faces) {
    if (!std::ranges::count(sheets.front().panels, face, &Panel::face))
      Refuse(source.where, "this kind has no face '" + face + "'");
  }
  if (source.attributes.contains("data-stock") && !sheets.front().stock)
    Refuse(source.where, "this kind is not printed on stock; take data-stock away");
  return sheets;
}

}  // namespace template_compiler
