/*
 * Draws the strip of a page: its icon, its lines of text and its buttons, below a bar of tabs.
 * ShowPage stores the page and has the panel arranged again; LayOutButtons works out layout_, on
 * which Draw, DrawButton and DescribeParts then rely. Button indices count in page_.buttons and
 * layout_.buttons alike, so page and arrangement have to change together.
 */
#include "product/controls/strip.h"

#include <utility>

#include "codes/product/controller.h"
#include "foundation/resources/resources.h"
#include "framework/palettes/palette_drawing.h"
#include "graphics/drawing/smooth_shapes.h"
#include "product/controls/shades.h"

namespace look = platform::look;

namespace {

struct ButtonColors {
  look::Color edge, ground, icon, title;
};

// Being lit or dimmed takes the emphasis away, in the colours as well as in the edge and the bold
// title.
bool StandsOut(const PageButton& button) {
  return button.standsOut && !button.lit && !button.dimmed;
}

// The order of the tests is the rule: dimmed comes first, then emphasis, then pressed, then lit. A
// lit button therefore looks the same under the pointer as without it. A choice that stands out
// skips its own test while pressed and gets the common pressed colours.
ButtonColors ColorsOf(const PageButton& button, bool isHovered, bool isPressed) {
  if (button.dimmed) return {look::kLine, look::kFace, look::kOff, look::kOff};
  // A choice that is filled looks as if it were made.
  if (StandsOut(button) && button.isChoice && !isPressed)
    return {look::kAccent, isHovered ? kHoveredGround : look::kField, look::kAccent, look::kAccent};
  if (StandsOut(button) && !button.isChoice) {
    const look::Color ground = isPressed ? kPressedAccent : isHovered ? kHoveredAccent : look::kAccent;
    return {ground, ground, look::kField, look::kField};
  }
  if (isPressed) return {look::kAccent, kPressedGround, look::kAccent, look::kText};
  if (button.lit) return {look::kAccent, look::kTint, look::kAccent, look::kText};
  return {isHovered ? look::kAccent : look::kEdge, isHovered ? kHoveredGround : look::kField, look::kAccent,
          look::kText};
}

// It keeps the margin that an icon has.
void DrawPatch(GraphicsPort& port, const LongRect& place, RGB16Color color) {
  // An icon place 32 wide leaves 5 on each side and a patch of 22.
  const int margin = place.Width() / 6;
  const LongRect patch = place.InsetByPoint({margin, margin});
  FillRoundedRect(port, patch, look::kButtonCorner, ToRGB16Color(look::kEdge));
  FillRoundedRect(port, patch.InsetByPoint({1, 1}), look::kButtonCorner - 1, color);
}

// Paints discs over each other: the outline, the ground one pixel further in, then the dot. A
// filled ring 16 wide shows a dot of 10. The ground has to be that of the button, or the hole
// would show as a spot.
void DrawRing(GraphicsPort& port, const LongRect& ring, bool isFilled, look::Color ground) {
  const auto fill = [&](int inset, look::Color color) {
    const LongRect disc = ring.InsetByPoint({inset, inset});
    FillRoundedRect(port, disc, disc.Width() / 2.0, ToRGB16Color(color));
  };
  fill(0, isFilled ? look::kAccent : look::kSoft);
  fill(1, ground);
  if (isFilled) fill(3, look::kAccent);
}

}  // namespace

void TQLGenericPanel::ShowPage(Page page) {
  if (page == page_) return;
  page_ = std::move(page);
  Rearrange();
}

std::vector<TQLButtonBar::Button> TQLGenericPanel::LayOutButtons() {
  layout_ = LayOutPage(page_, Size().h);
  std::vector<Button> buttons;
  for (const PageButton& button : page_.buttons) {
    // The size before the push is the index of the button being added.
    buttons.push_back({{.name = button.title,
                        .bounds = layout_.buttons[buttons.size()].box,
                        .enabled = !button.dimmed,
                        .checked = button.lit},
                       button.help});
  }
  return buttons;
}

void TQLGenericPanel::Draw(GraphicsPort& port, const LongRect& area) {
  TQLButtonBar::Draw(port, area);
  if (!layout_.icon.IsEmpty()) DrawSmallIcon(port, page_.icon, layout_.icon, look::kAccent);
  // Without advice the plain text is softer; a promise is bold and keeps the default colour.
  const look::Color color = page_.advice.empty() ? look::kSoft : look::kText;
  for (const auto& [text, isPromise, box] : layout_.lines)
    DrawLabel(port, text, box, isPromise ? LabelStyle{kFaceBold} : LabelStyle{.color = color});
}

void TQLGenericPanel::DrawButton(GraphicsPort& port, int index, Touch touch) const {
  const PageButton& button = page_.buttons[index];
  const auto& [box, ring, icon, title] = layout_.buttons[index];
  const ButtonColors colors = ColorsOf(button, touch == Touch::kHovered, touch == Touch::kPressed);
  FillRoundedRect(port, box, look::kButtonCorner, ToRGB16Color(colors.edge));
  // The corner shrinks by the width of the edge, so that the two curves run parallel.
  const int edge = StandsOut(button) ? 2 : 1;
  FillRoundedRect(port, box.InsetByPoint({edge, edge}), look::kButtonCorner - edge,
                  ToRGB16Color(colors.ground));
  if (!ring.IsEmpty()) DrawRing(port, ring, button.lit, colors.ground);
  if (!icon.IsEmpty() && button.patch) {
    DrawPatch(port, icon, *button.patch);
  } else if (!icon.IsEmpty()) {
    DrawScaledIcon(port, button.icon, icon, colors.icon);
  }
  DrawLabel(port, button.title, title, {StandsOut(button) ? kFaceBold : kFacePlain, colors.title});
}

void TQLGenericPanel::DescribeParts(std::vector<platform::NamedPart>& parts) const {
  if (!layout_.lines.empty()) {
    // The first and last boxes span the text as long as the lines stand in order. Promise and text
    // share these bounds.
    const LongRect bounds = layout_.lines.front().box.Union(layout_.lines.back().box);
    const auto texts =
        page_.advice.empty() ? std::vector{page_.promise, page_.text} : std::vector{page_.advice};
    for (const std::string& text : texts)
      parts.push_back({.name = text, .role = platform::NamedPart::Role::kText, .bounds = bounds});
  }
  TQLButtonBar::DescribeParts(parts);
}

template <typename Bar>
Bar& TQLPalette::AddBar(int top, int height) {
  return AddSubView(std::make_unique<Bar>(LongRect::At({top, 0}, {height, Size().h}),
                                          SizeDeterminers{.h = SizeDeterminer::kSuperView}));
}

// The panel starts where the tabs end. The width of 1 is a mere start, as both bars take their
// width from the window.
TQLPalette::TQLPalette()
    : TWindow({.kind = platform::WindowKind::kStrip}, {TQLPaletteTitle::kHeight + kPageHeight, 1}),
      tabs_(AddBar<TQLPaletteTitle>(0, TQLPaletteTitle::kHeight)),
      panel_(AddBar<TQLGenericPanel>(TQLPaletteTitle::kHeight, kPageHeight)) {
  SetTitle(GetIndexedString(kTextStripTitle));
  PlatformWindow().SetBackground(look::kPanel);
}
