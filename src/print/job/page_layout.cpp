/*
 * Works out in printer dots where a photo, or one page of a project, lands on the sheet.
 * PageLayouter places the source at its true size, then fits, cuts or repeats it as the options
 * ask, and at last adds the project's panels. These steps change layout_.whole in place, so their
 * order counts: `fits` is first judged at true size, and panels are placed by the final rectangle.
 * Pieces pile up in layout_, so a PageLayouter is good for one LayOut.
 */
#include "print/job/page_layout.h"

#include <algorithm>
#include <cmath>

#include "document/image/image_document.h"

namespace {

LongPoint Rounded(RealExtent extent) {
  return {RealToLong(std::round(extent.v)), RealToLong(std::round(extent.h))};
}

template <typename Number>
RealExtent Times(BasicPoint<Number> extent, RealExtent factor) {
  return {extent.v * factor.v, extent.h * factor.h};
}

LongPoint Half(LongPoint extent) {
  return {extent.v / 2, extent.h / 2};
}

// Keeps a very thin photo from vanishing, and FitTo from dividing by zero.
LongPoint AtLeastOne(LongPoint size) {
  return {std::max(size.v, 1), std::max(size.h, 1)};
}

// Moves it no further than it must.
LongRect MovedInto(const LongRect& rect, const LongRect& room) {
  // The range that the top left corner may take. It is only valid if `rect` is no larger than
  // `room`.
  const LongRect corners = LongRect::At(room.TopLeft(), room.Size() - rect.Size());
  return LongRect::At(corners.Pin(rect.TopLeft()), rect.Size());
}

class PageLayouter {
public:
  // A photo of 150 pixels per inch on a printer of 600 dots per inch gets 4 dots per pixel. The
  // grid is worked out here, for this very page.
  PageLayouter(const TImageDocument& document, const PrinterPage& page, const LayoutOptions& options)
      : document_(document),
        page_(page),
        options_(options),
        project_(GetPrintHooks().describeProject(document)),
        grid_(options.grid ? std::optional(options.grid(page)) : std::nullopt),
        dotsPerInch_{double(page.resolution.v), double(page.resolution.h)},
        dotsPerPixel_{dotsPerInch_.v / FixedToReal(document.Resolution()),
                      dotsPerInch_.h / FixedToReal(document.Resolution())} {}

  PageLayout LayOut(int pageNumber) {
    const LongRect selection = options_.onlySelection ? SelectionToPrint(document_) : LongRect{};
    // A selection takes the place of the whole page, whatever the page number; without one inside
    // the image, the page is printed.
    const LongRect source = selection.IsEmpty() ? SourceOfPage(pageNumber) : selection;
    layout_.whole = {source, Placed(TrueSize(source))};
    layout_.fits = page_.pageRect.ContainsRect(layout_.whole.destRect);

    if (grid_ && grid_->labels) {
      LayOutLabels(*grid_->labels);
    } else if (grid_) {
      LayOutGrid();
    } else if (!layout_.fits && !project_ && options_.overhang == Overhang::kFit) {
      FitTo(Times(page_.pageRect.Size(), {1, 1}));
      // Centring goes by the paper, so with uneven margins even a fitted photo can stick out of
      // the printable part.
      layout_.whole.destRect = MovedInto(layout_.whole.destRect, page_.pageRect);
    } else if (!layout_.fits && !HasPages()) {
      CutToPage();
    }

    if (selection.IsEmpty() && project_) AddPanels(pageNumber);
    // A page without panels of its own is printed in one piece.
    if (layout_.pieces.empty()) layout_.pieces = {layout_.whole};
    return layout_;
  }

private:
  bool HasPages() const { return project_ && !project_->pages.empty(); }

  // For a project with pages, a number outside 1 to their count throws. Otherwise the number is
  // ignored.
  LongRect SourceOfPage(int pageNumber) const {
    const LongRect& bounds = document_.GetBounds();
    return HasPages() ? IntersectLongRects(project_->pages.at(size_t(pageNumber - 1)), bounds) : bounds;
  }

  LongPoint TrueSize(const LongRect& source) const {
    const RealExtent size = Times(source.Size(), dotsPerPixel_);
    // A size just short of a whole dot, such as 1999.995, becomes 2000.005 and so keeps its last
    // dot.
    constexpr double kSlack = 0.01;
    return AtLeastOne(page_.isPostScript
                          ? Rounded(size)
                          : LongPoint{RealToLong(size.v + kSlack), RealToLong(size.h + kSlack)});
  }

  // Centres on the paper, not on its printable part, whose corner is at 0. With 1000 printable
  // dots, 20 above and 60 below them, the second term is (-20 + 1060 - 0 - 1000) / 2 = 20, which
  // moves the photo down by 20.
  LongRect Centered(LongPoint size) const {
    const LongRect& page = page_.pageRect;
    const LongRect& paper = page_.paperRect;
    return LongRect::At(Half(page.Size() - size) +
                            Half(paper.TopLeft() + paper.BottomRight() - page.TopLeft() - page.BottomRight()),
                        size);
  }

  LongRect Placed(LongPoint size) const {
    // Read as three rows of three: the code 5 gives 5 / 3 = 1, the middle row, and 5 % 3 = 2, the
    // right edge.
    const int code = static_cast<int>(project_ ? project_->placement : PagePlacement::kCenter) - 1;
    const LongPoint centered = Centered(size).TopLeft();
    const LongPoint far = page_.pageRect.BottomRight() - size;
    const auto pick = [](int third, int32_t middle, int32_t end) {
      return third == 0 ? 0 : third == 2 ? end : middle;
    };
    return LongRect::At({pick(code / 3, centered.v, far.v), pick(code % 3, centered.h, far.h)}, size);
  }

  // It never enlarges.
  void FitTo(RealExtent room) {
    const LongPoint size = layout_.whole.destRect.Size();
    // The smaller ratio serves both directions, which keeps the proportions: 3000 by 2000 dots in
    // a room of 1500 by 1500 give 0.5, hence 1500 by 1000.
    const double scale = std::min(room.v / size.v, room.h / size.h);
    if (scale >= 1) return;
    layout_.fitScale = scale;
    layout_.whole.destRect = Centered(AtLeastOne(Rounded(Times(size, {scale, scale}))));
  }

  void CutToPage() {
    auto& [source, dest, isUpsideDown] = layout_.whole;
    const LongRect visible = dest.Intersect(page_.pageRect);
    const RealExtent pixelsPerDot = {1 / dotsPerPixel_.v, 1 / dotsPerPixel_.h};
    // What is cut off, in pixels of the image: 200 dots beyond the left edge at 4 dots per pixel
    // are 50 pixels.
    LongPoint before = Rounded(Times(visible.TopLeft() - dest.TopLeft(), pixelsPerDot));
    LongPoint after = Rounded(Times(dest.BottomRight() - visible.BottomRight(), pixelsPerDot));
    // In a mirrored print, the left edge of the page shows the right edge of the image.
    if (options_.isMirrored) std::swap(before.h, after.h);
    const LongPoint size = AtLeastOne(source.Size() - before - after);
    // If the size was raised to one pixel, it could lie just outside the source; this moves it
    // back.
    source = MovedInto(LongRect::At(source.TopLeft() + before, size), source);
    dest = visible;
  }

  void LayOutLabels(const LabelCells& labels) {
    const RealExtent label = Times(labels.size, dotsPerInch_);
    const RealExtent step = Times(labels.pitch, dotsPerInch_);
    FitTo(label);
    // Label margins count from the corner of the sheet, not of the printable part.
    Repeat(page_.paperRect.TopLeft() + Rounded(Times(labels.margin, dotsPerInch_)), label, step);

    LongRect all = layout_.whole.destRect;
    // From the first label to the last there is one step less than there are labels: 3 columns
    // make 2 steps. The sheet fits if both ends are printable.
    all = all.Union(all + Rounded(Times(labels.count - LongPoint{1, 1}, step)));
    layout_.fits = page_.pageRect.ContainsRect(all);
  }

  void LayOutGrid() {
    const LongPoint copies = grid_->copies;
    const RealExtent cell = Times(page_.pageRect.Size(), {1.0 / copies.v, 1.0 / copies.h});
    if (!layout_.fits && !project_) {
      FitTo(cell);
      layout_.fits = true;
    }
    Repeat(page_.pageRect.TopLeft(), cell, cell);
  }

  // Each copy is centred in its cell.
  void Repeat(LongPoint firstCell, RealExtent cellSize, RealExtent step) {
    const LongPoint size = layout_.whole.destRect.Size();
    // The first copy's place; the offsets of the others count from it, and its own is zero.
    layout_.whole.destRect = LongRect::At(firstCell + Half(Rounded(cellSize) - size), size);
    layout_.offsets.clear();
    for (int32_t row = 0; row < grid_->copies.v; ++row) {
      for (int32_t column = 0; column < grid_->copies.h; ++column)
        layout_.offsets.push_back(Rounded(Times(LongPoint{row, column}, step)));
    }
  }

  void AddPanels(int pageNumber) {
    const PagePiece& whole = layout_.whole;
    // Panels shrink along with the whole, if FitTo has changed its scale.
    const RealExtent scale = Times(dotsPerPixel_, {layout_.fitScale, layout_.fitScale});
    for (const PrintPanel& panel : project_->panels) {
      const LongRect source = IntersectLongRects(panel.rect, document_.GetBounds());
      if (panel.page != pageNumber || source.IsEmpty()) continue;
      const LongPoint offset = Rounded(Times(source.TopLeft() - whole.sourceRect.TopLeft(), scale));
      LongRect dest =
          LongRect::At(whole.destRect.TopLeft() + offset, AtLeastOne(Rounded(Times(source.Size(), scale))));
      if (options_.isMirrored)
        dest += {0, whole.destRect.left + whole.destRect.right - dest.left - dest.right};
      layout_.pieces.push_back({source, dest, panel.isUpsideDown});
    }
  }

  const TImageDocument& document_;
  const PrinterPage& page_;
  const LayoutOptions& options_;
  const std::optional<ProjectLayout> project_;
  const std::optional<SheetGrid> grid_;
  // Must be declared before dotsPerPixel_, whose initializer reads it.
  const RealExtent dotsPerInch_;
  const RealExtent dotsPerPixel_;
  PageLayout layout_;
};

}  // namespace

// A project that lists no pages still counts as one, as SourceOfPage then takes the whole image.
int CountPrintPages(const TImageDocument& document) {
  const std::optional<ProjectLayout> project = GetPrintHooks().describeProject(document);
  return project ? std::max(1, static_cast<int>(project->pages.size())) : 1;
}

PageLayout ComputePrintPageLayout(const TImageDocument& document, const PrinterPage& page,
                                  const LayoutOptions& options, int pageNumber) {
  return PageLayouter(document, page, options).LayOut(pageNumber);
}

LongRect SelectionToPrint(const TImageDocument& document) {
  return IntersectLongRects(document.Selection().GetSelectionMask().rect, document.GetBounds());
}
