/*
 * Fills a narrow column with one radio button for each section, from the top down, and paints
 * their icons and titles. SetSections stores a new list and has the bar arranged again.
 * LayOutButtons makes one box for each entry, and DrawButton paints by an index that counts in
 * sections_ and in Buttons() alike, so the two lists must keep the same order. The height of the
 * view decides how close the buttons sit and whether there is room for icons.
 */
#include "product/controls/section_column.h"

#include <algorithm>
#include <utility>

#include "codes/product/controller.h"
#include "foundation/resources/resources.h"
#include "framework/palettes/palette_drawing.h"
#include "graphics/drawing/smooth_shapes.h"
#include "product/controls/shades.h"

namespace look = platform::look;

namespace {

constexpr int kColumnWidth = 108;
constexpr int kColumnMargin = 6;
constexpr int kSectionPitch = 78;
constexpr int kSectionGap = 4;
constexpr int kSectionIconSize = 32;
// In a low frame the buttons move closer, and at last do without their icons.
constexpr int kIconAndTitleHeight = kSectionIconSize + 2 + look::kLineHeight;

}  // namespace

void TQLSectionButtons::SetSections(std::vector<PageButton> sections) {
  if (sections == sections_) return;
  sections_ = std::move(sections);
  Rearrange();
}

std::vector<TQLButtonBar::Button> TQLSectionButtons::LayOutButtons() {
  // An empty list counts as one, as the next step divides by it.
  const int count = std::max(int(sections_.size()), 1);
  // Nine sections in a height of 600 get (600 - 6) / 9 = 66 each instead of 78, so a button is 62
  // high.
  const int pitch = std::min(kSectionPitch, (Size().v - kColumnMargin) / count);
  LongRect box =
      LongRect::At({kColumnMargin, kColumnMargin}, {pitch - kSectionGap, Size().h - 2 * kColumnMargin});
  std::vector<Button> buttons;
  for (const PageButton& section : sections_) {
    buttons.push_back({{.name = section.title,
                        .role = platform::NamedPart::Role::kRadioButton,
                        .bounds = box,
                        .checked = section.lit},
                       section.help});
    box += {pitch, 0};
  }
  return buttons;
}

void TQLSectionButtons::DrawButton(GraphicsPort& port, int index, Touch touch) const {
  const PageButton& section = sections_[index];
  const LongRect& box = Buttons()[index].part.bounds;
  if (section.lit || touch != Touch::kNone) {
    // Pressed goes before lit, and lit before hovered.
    const look::Color ground = touch == Touch::kPressed ? kPressedGround
                               : section.lit            ? look::kTint
                                                        : kHoveredGround;
    FillRoundedRect(port, box, look::kWindowCorner, ToRGB16Color(ground));
  }

  const look::Color ink = section.lit ? look::kAccent : touch == Touch::kNone ? look::kSoft : look::kText;
  LongRect title = box;
  if (box.Height() >= kIconAndTitleHeight) {
    const LongPoint spare = box.Size() - LongPoint{kIconAndTitleHeight, look::kIconSize};
    const LongPoint corner = box.TopLeft() + LongPoint{spare.v / 2, spare.h / 2};
    DrawSmallIcon(port, section.icon, LongRect::At(corner, {kSectionIconSize, look::kIconSize}), ink);
    // The title takes the last line of the centred block; in a lower box it keeps the whole
    // height.
    title.bottom = corner.v + kIconAndTitleHeight;
    title.top = title.bottom - look::kLineHeight;
  }
  const TextFace face = section.lit ? kFaceBold : kFacePlain;
  // A title wider than its box starts at the left edge instead of outside it.
  title.left += std::max((box.Width() - MeasureLabel(section.title, face)) / 2, 0);
  DrawLabel(port, section.title, title, {face, ink});
}

TQLMainButtonPalette::TQLMainButtonPalette()
    : TWindow({.kind = platform::WindowKind::kColumn}, {1, kColumnWidth}),
      buttons_(AddSubView(std::make_unique<TQLSectionButtons>(GetExtent(), kFillsSuperView))) {
  SetTitle(GetIndexedString(kTextColumnTitle));
  PlatformWindow().SetBackground(look::kPanel);
}
