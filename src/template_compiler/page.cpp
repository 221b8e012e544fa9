/*
 * Lays out the items of a source on a sheet and writes them as a drawing. ComposePage first
 * refuses words and windows that lie on no face. The constructor of PageComposer then fits the
 * faces into the panels, collecting the moved items and the places of photos, and Compose writes
 * them out. Both go through faces and items in the same order, by which Write finds the place that
 * belongs to a window.
 */
#include "template_compiler/page.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "template_compiler/drawing_writer.h"

namespace template_compiler {
namespace {

// A photo's mask reaches a little beyond its rectangle; so far the paper is painted white to hide it.
constexpr double kWhiteRim = kPointsPerMillimetre;
// So that rounding to pixels leaves no gap in a window, and a place never seems to leave its panel.
constexpr double kPhotoOverlap = 0.5;
constexpr double kInsidePanel = 0.5;
// How far the rectangle around a window may stick out of its face before it is refused.
constexpr double kDrawingSlack = 0.15;

RealPoint MiddleOf(const RealRect& rect) {
  return (rect.TopLeft() + rect.BottomRight()) * 0.5;
}

AffineMatrix TurnAbout(RealPoint centre, double degrees) {
  const double angle = degrees * std::numbers::pi / 180;
  const AffineMatrix turn = {std::cos(angle), -std::sin(angle), std::sin(angle), std::cos(angle)};
  return AffineMatrix::Translation(-centre).Concat(turn).Concat(AffineMatrix::Translation(centre));
}

// Finds the rectangle that fits the window once turned by whole degrees. The outline is turned
// back to upright about the origin and measured, then the middle of its bounds is turned forward
// again, and the upright rectangle is moved there. A circle of radius 35 around (36, 36) at 30
// degrees gives a square from 1 to 71 and the angle 30.
Placement PlacementAround(const Window& window) {
  const int angle = static_cast<int>(std::lround(window.angle));
  const RealRect upright = TightBounds(Mapped(window.outline, TurnAbout({}, -angle)));
  const RealPoint middle = TurnAbout({}, angle).Apply(MiddleOf(upright));
  return {upright + (middle - MiddleOf(upright)), angle};
}

// Draws both outlines over the area their bounds share and looks for a pixel that both cover.
// Coverage ends at 255, so one outline alone can't reach 300, nor can two that split a pixel along
// a common edge; 200 and 100 do.
bool ShareAnArea(const platform::Outline& first, const platform::Outline& second) {
  const RealRect common = first.Bounds().Intersect(second.Bounds());
  const LongRect area = LongRect::FromPoints(Round(common.TopLeft()), Round(common.BottomRight()));
  const std::vector<uint8_t> a = platform::CoverageOf(first, area);
  const std::vector<uint8_t> b = platform::CoverageOf(second, area);
  constexpr int kMoreThanTouching = 300;
  return !std::ranges::equal(a, b, [](int one, int other) { return one + other < kMoreThanTouching; });
}

// Keeps references to the source and the sheet, which must outlive it. Compose may be called once
// only, as it moves the page out.
class PageComposer {
public:
  PageComposer(const Source& source, const Sheet& sheet)
      : source_(source), sheet_(sheet), writer_(sheet.size) {
    for (const Panel& panel : sheet.panels) {
      if (const auto face = source.faces.find(panel.face); face != source.faces.end())
        AddFace(face->second, panel);
    }
  }

  Page Compose(PageRole role) {
    if (role == PageRole::kTemplate) WriteSheetTags();
    // The white goes under the artwork of all faces, so it must be painted before the first of
    // them.
    for (const Placement& photo : page_.photos) writer_.Paint({photo.Corners(kWhiteRim), {255, 255, 255}});
    for (const Face& face : faces_) {
      writer_.Clip(face.rect);
      for (const Item& item : face.items) Write(item);
    }
    if (role == PageRole::kTemplate) {
      writer_.AddTag("layer layername \"Design\"");
    } else if (!page_.photos.empty() || !page_.words.empty()) {
      // Known only after the faces are written, because Write is what collects the words.
      Refuse(source_.where, "an ornament has no photos, and its texts need data-art");
    }
    page_.drawing = writer_.Text();
    return std::move(page_);
  }

private:
  struct Face {
    RealRect rect;
    std::vector<Item> items = {};
  };

  void AddFace(const RealRect& drawn, const Panel& panel) {
    const AffineMatrix matrix = FitFace(drawn, panel.rect);
    Face& face = faces_.emplace_back(Face{Mapped(drawn, matrix)});
    for (const Item& item : source_.items) {
      // Items with a sample are left out here. One that overlaps two faces is placed on both, and
      // Clip cuts it at each.
      if (!item.sample.empty() || !item.Bounds().Overlaps(drawn)) continue;
      const Item& placed = face.items.emplace_back(item.Mapped(matrix));
      if (const auto* window = std::get_if<Window>(&placed.what)) AddWindow(*window, face.rect, panel.rect);
      const auto* words = std::get_if<Words>(&placed.what);
      // Measured after the move, against the face as it lies on the sheet. Words that aren't
      // editable may reach out and are cut by the clip.
      if (words && words->isEditable && !face.rect.ContainsRect(TightBounds(words->Outline())))
        Refuse(words->where, "these words leave their face; make them smaller, or move them");
    }
  }

  void AddWindow(const Window& window, const RealRect& face, const RealRect& panel) {
    Placement photo = PlacementAround(window);
    const RealRect room = face.InsetByPoint({-kDrawingSlack, -kDrawingSlack});
    // Both the upright rectangle and the turned one must fit, so a window that fits by itself can
    // still be refused for its corners.
    if (!room.ContainsRect(photo.rect) || !room.ContainsRect(photo.Corners().Bounds()))
      Refuse(window.where, "the rectangle around this window leaves its face; move it inward");
    for (const auto& [outline, line] : windows_) {
      if (ShareAnArea(photo.Corners(), outline))
        Refuse(window.where, "the rectangle around this window reaches into the window of line " +
                                 std::to_string(line) + ", where its photo would show; move them apart");
    }
    // Joins the list after the loop, so that a window isn't compared with itself.
    windows_.emplace_back(window.outline, window.where.line);
    // Grown only after the checks, so the overlap can't cause a refusal. In a panel from 0 to 72,
    // a window that fills it gets -0.5 to 72.5, which is then cut to 0.5 to 71.5.
    photo.rect = photo.rect.InsetByPoint({-kPhotoOverlap, -kPhotoOverlap})
                     .Intersect(panel.InsetByPoint({kInsidePanel, kInsidePanel}));
    page_.photos.push_back(photo);
  }

  void WriteSheetTags() {
    const bool isUpright = sheet_.orientation == SheetOrientation::kPortrait;
    writer_.AddTag(isUpright ? "layout orientation portrait" : "layout orientation landscape");
    if (const auto& stock = sheet_.stock)
      writer_.AddTag("paper vendor \"" + stock->group + "\" sku \"" + stock->name + "\"");
    for (const Panel& panel : sheet_.panels) {
      // A panel without a kind gets no tag, though its face is drawn like the others.
      if (panel.kind.empty()) continue;
      writer_.AddTag("cardpanel kind " + panel.kind + " pagenumber " + std::to_string(panel.page) +
                         (panel.printsUpsideDown ? " rotateatprint" : ""),
                     OutlineOf(panel.rect));
    }
  }

  void Write(const Item& item) {
    if (const auto* window = std::get_if<Window>(&item.what)) {
      // Counts on AddWindow having stored the places in this same order. The counter has moved on
      // by the time the name is made, so names start at 1, and a single photo has no number.
      const Placement& photo = page_.photos[writtenPhotos_++];
      // Clears the exact outline of the window, while the tag below gets the turned rectangle
      // around it.
      writer_.Paint({.outline = window->outline, .action = PaintAction::kErase});
      const std::string number = page_.photos.size() > 1 ? " " + std::to_string(writtenPhotos_) : "";
      const std::string prompt = window->prompt.empty() ? "" : " prompt \"" + window->prompt + "\"";
      writer_.AddTag("photo mask layername \"Photo" + number + "\"" + prompt, photo.Corners(), photo.angle);
    } else if (const auto* words = std::get_if<Words>(&item.what); words && words->isEditable) {
      writer_.AddEditable(*words);
      page_.words.push_back(ShapeOf(item));
    } else {
      writer_.Paint(ShapeOf(item));
    }
  }

  const Source& source_;
  const Sheet& sheet_;
  DrawingWriter writer_;
  Page page_;
  std::vector<Face> faces_;
  std::vector<std::pair<platform::Outline, int>> windows_;
  size_t writtenPhotos_ = 0;
};

}  // namespace

// The rectangle grows before it is turned, and its middle stays where it was, so the rim is
// equally wide on all sides.
platform::Outline Placement::Corners(double wider) const {
  return Mapped(OutlineOf(rect.InsetByPoint({-wider, -wider})), TurnAbout(MiddleOf(rect), angle));
}

AffineMatrix Placement::FromUnitSquare() const {
  return AffineMatrix::MapRectToRect({0, 0, 1, 1}, rect).Concat(TurnAbout(MiddleOf(rect), angle));
}

// Takes the smaller of the two scales, so the whole face fits and keeps its proportions, and
// centres it. A face of 144 by 72 on a panel of 216 by 72 gets min(1.5, 1) = 1 and 36 points to
// spare at the left and right.
AffineMatrix FitFace(const RealRect& face, const RealRect& panel) {
  const double scale = std::min(panel.Width() / face.Width(), panel.Height() / face.Height());
  return AffineMatrix::Translation(-MiddleOf(face))
      .Concat(AffineMatrix::Scaling({scale, scale}))
      .Concat(AffineMatrix::Translation(MiddleOf(panel)));
}

// Maps two opposite corners only, which is enough for a matrix that scales and moves, such as
// FitFace's, but not for one that turns.
RealRect Mapped(const RealRect& rect, const AffineMatrix& matrix) {
  return RealRect::FromPoints(matrix.Apply(rect.TopLeft()), matrix.Apply(rect.BottomRight()));
}

Page ComposePage(const Source& source, const Sheet& sheet, PageRole role) {
  for (const Item& item : source.items) {
    const auto* words = std::get_if<Words>(&item.what);
    const auto* window = std::get_if<Window>(&item.what);
    const auto holds = [&](const auto& face) { return item.Bounds().Overlaps(face.second); };
    // PageComposer passes over items that touch no face, so words or a window there would vanish
    // without a message. Other artwork may lie outside.
    if ((words || window) && std::ranges::none_of(source.faces, holds))
      Refuse(words ? words->where : window->where, "this lies on no face");
  }
  return PageComposer(source, sheet).Compose(role);
}

}  // namespace template_compiler
