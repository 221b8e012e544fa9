/*
 * Keeps the faces of a card as rectangles in points and tells which one is current, lies under a
 * pixel or belongs to a page. The rectangles become pixels only when asked for, through the
 * document's resolution and bounds. A document holds its list through a shared pointer, and
 * ShowSide swaps in a changed copy instead of writing into the list. CopyOfShownSide builds on all
 * this to cut the current face out as an image of its own.
 */
#include "document/image/project_pages.h"

#include <algorithm>

#include "document/image/image_document.h"
#include "document/image/image_size.h"

std::optional<int> TProjectPageList::AddPanel(ProjectPanel panel) {
  if (std::ssize(panels_) == kMostPanels) return std::nullopt;
  panels_.push_back(std::move(panel));
  return static_cast<int>(panels_.size()) - 1;
}

void TProjectPageList::SetCurrentPanel(int index) {
  if (index >= 0 && index < std::ssize(panels_)) current_ = index;
}

int TProjectPageList::LastPageNumber() const {
  int last = 1;
  for (const ProjectPanel& panel : panels_) last = std::max(last, panel.pageNumber);
  return last;
}

std::vector<ProjectPanel> TProjectPageList::PanelsOnPage(int pageNumber) const {
  std::vector<ProjectPanel> panels = panels_;
  std::erase_if(panels, [&](const ProjectPanel& panel) { return panel.pageNumber != pageNumber; });
  return panels;
}

LongRect TProjectPageList::GetPageBounds(int pageNumber, const TImageDocument& document) const {
  if (panels_.empty()) return document.GetBounds();
  LongRect bounds;
  for (const ProjectPanel& panel : PanelsOnPage(pageNumber)) {
    const LongRect rect = ConvertPointRectToPixels(panel.rect, document);
    // A panel that lies wholly outside the image is cut to nothing and must not stretch the union.
    // The first one with any area replaces the empty start value, so a page without such panels
    // answers an empty rectangle.
    if (!rect.IsEmpty()) bounds = bounds.IsEmpty() ? rect : bounds.Union(rect);
  }
  return bounds;
}

const TProjectPageList& ProjectOf(const TImageDocument& document) {
  // One shared empty list lets this answer a reference even for a document without a list.
  static const TProjectPageList none;
  const auto& project = document.Properties().projectPages;
  return project ? *project : none;
}

bool IsTemplateProject(const TImageDocument& document) {
  return ProjectOf(document).settings.madeFromTemplate;
}

bool HasProjectPages(const TImageDocument& document) {
  return !ProjectOf(document).Panels().empty();
}

std::optional<int> SideAt(const TImageDocument& card, LongPoint pixel) {
  const std::span<const ProjectPanel> panels = ProjectOf(card).Panels();
  // Where panels overlap, the earliest in the list wins. Pages play no part, so a panel of another
  // page can be found.
  const auto side = std::ranges::find_if(panels, [&](const ProjectPanel& panel) {
    return ConvertPointRectToPixels(panel.rect, card).ContainsPoint(pixel);
  });
  if (side == panels.end()) return std::nullopt;
  return static_cast<int>(side - panels.begin());
}

void ShowSide(TImageDocument& card, int index) {
  // Whoever still holds the old list goes on seeing the old side.
  const auto changed = std::make_shared<TProjectPageList>(ProjectOf(card));
  changed->SetCurrentPanel(index);
  card.Properties().projectPages = changed;
}

LongRect ConvertPointRectToPixels(const LongRect& rect, const TImageDocument& document) {
  return IntersectLongRects(PixelsOfPointRect(rect, document.Resolution()), document.GetBounds());
}

LongRect ShownSide(const TImageDocument& document) {
  // Must come before the lookup below: an empty list still has 0 as its current index.
  if (!HasProjectPages(document)) return document.GetBounds();
  const TProjectPageList& card = ProjectOf(document);
  const LongRect side = ConvertPointRectToPixels(card.Panels()[card.GetCurrentPanel()].rect, document);
  return side.IsEmpty() ? document.GetBounds() : side;
}

std::unique_ptr<TImageDocument> CopyOfShownSide(const TImageDocument& card) {
  const LongRect side = ShownSide(card);
  auto copy = card.Duplicate(TImageDocument::Duplication::kFlatten);
  // The new image begins at the origin, but the channels still lie in the card's coordinates. With
  // a side that begins at 300 across, pixel 310 must land at 10, hence the negative offset.
  ImageDataRef image = copy->ImageData()->CloneEmpty(LongRect::OfSize(side.Size()));
  for (const int slot : SlotsInMask(image->GetChannels().PresenceMask())) {
    copy->GetChannelRef(slot)->CopyOffsetTo(-side.TopLeft(), *image->GetChannelRef(slot), image->Bounds());
  }
  copy->ExchangeImageData(image);
  // Panels and paths are placed in the whole card's coordinates, which the cut image no longer
  // has.
  copy->Properties().projectPages = nullptr;
  copy->Properties().paths = nullptr;
  copy->Properties().geometryChanged = true;
  return copy;
}
