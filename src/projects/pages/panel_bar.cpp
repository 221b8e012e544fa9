/*
 * Shows a column of radio buttons beside a card, one for each side, and switches the card to the
 * side that is pressed. Choose changes the document and has the menus set up again; that signal
 * brings each bar to FollowDocument, which renews its copy of the pages, rearranges its buttons if
 * the pages differ, and moves its view. Bars in several windows of one card thus stay in step.
 * Layout and drawing read the copy in shown_, so it must be renewed before Rearrange.
 */
#include "projects/pages/panel_bar.h"

#include <algorithm>

#include "codes/projects/pages.h"
#include "document/image/image_document.h"
#include "document/view/image_view.h"
#include "foundation/resources/resources.h"
#include "framework/application/application_base.h"
#include "framework/menus/menu_commands.h"
#include "framework/palettes/palette_drawing.h"
#include "framework/views/modal_view_handler.h"
#include "graphics/drawing/drawing.h"
#include "graphics/drawing/smooth_shapes.h"
#include "platform/desktop.h"
#include "product/controls/shades.h"

namespace look = platform::look;

namespace {

constexpr int kSideBarWidth = 108;
constexpr int kSideMargin = 6;
constexpr int kSidePitch = 66;
constexpr int kSideGap = 4;
constexpr int kSketchHeight = 32;
// In a low window the buttons move closer, and at last do without their sketches.
constexpr int kSketchAndTitleHeight = kSketchHeight + 2 + look::kLineHeight;

// A side is sketched as the part of the open card that it is, around the middle of the sketch.
struct SideLook {
  PanelKind kind;
  ListItem title;
  LongRect card;
  LongRect side;
};

// Sides are given as top, left, bottom and right around a middle of 0, 0. The open book is 22 high
// and 34 wide, and its leaves meet at 0, the fold.
constexpr LongRect kFlatCard = {-11, -15, 11, 15};
constexpr LongRect kBookCard = {-11, -17, 11, 17};
constexpr LongRect kLeftLeaf = {-11, -17, 11, 0};
constexpr LongRect kRightLeaf = {-11, 0, 11, 17};
constexpr LongRect kTentCard = {-15, -11, 15, 11};
constexpr LongRect kUpperLeaf = {-15, -11, 0, 11};
constexpr LongRect kLowerLeaf = {0, -11, 15, 11};
constexpr LongRect kShutBook = {-12, -9, 12, 9};
constexpr LongRect kShutTent = {-9, -12, 9, 12};

// The first entry also serves kinds that are not listed, so it should stay a plain card. Where
// side equals card the whole sketch is filled; a back has only a small bar below the middle.
constexpr SideLook kSideLooks[] = {
    {PanelKind::kFront, kTextSideFront, kFlatCard, kFlatCard},
    {PanelKind::kSideFoldFront, kTextSideFront, kShutBook, kShutBook},
    {PanelKind::kTopFoldFront, kTextSideFront, kShutTent, kShutTent},
    {PanelKind::kInsideLeft, kTextSideInsideLeft, kBookCard, kLeftLeaf},
    {PanelKind::kInsideRight, kTextSideInsideRight, kBookCard, kRightLeaf},
    {PanelKind::kInsideTop, kTextSideInsideTop, kTentCard, kUpperLeaf},
    {PanelKind::kInsideBottom, kTextSideInsideBottom, kTentCard, kLowerLeaf},
    {PanelKind::kSideFoldInsideSpread, kTextSideInside, kBookCard, kBookCard},
    {PanelKind::kTopFoldInsideSpread, kTextSideInside, kTentCard, kTentCard},
    {PanelKind::kInsideCenter, kTextSideInside, kBookCard, {-11, -6, 11, 6}},
    {PanelKind::kBack, kTextSideBack, kFlatCard, {3, -5, 7, 5}},
    {PanelKind::kSideFoldBack, kTextSideBack, kShutBook, {4, -4, 8, 4}},
    {PanelKind::kTopFoldBack, kTextSideBack, kShutTent, {1, -4, 5, 4}},
};

const SideLook& LookOf(PanelKind kind) {
  const auto found = std::ranges::find(kSideLooks, kind, &SideLook::kind);
  // An unlisted kind still gets a title and a sketch.
  return found == std::end(kSideLooks) ? kSideLooks[0] : *found;
}

void DrawSketch(GraphicsPort& port, const SideLook& side, LongPoint middle, look::Color ink) {
  // Painted in layers: the card in ink, then its inside one dot smaller, which leaves an outline,
  // and the side on top. Another order would cover the side.
  FillRoundedRect(port, side.card + middle, 2, ToRGB16Color(ink));
  FillRoundedRect(port, side.card.InsetByPoint({1, 1}) + middle, 1, ToRGB16Color(look::kField));
  FillRoundedRect(port, side.side + middle, 2, ToRGB16Color(ink));
}

}  // namespace

TProjectPanelBar::TProjectPanelBar(TImageView& view)
    : TQLButtonBar(LongRect::OfSize({1, kSideBarWidth})), view_(view) {
  // The handlers use this bar, so it holds their connections itself.
  connections_.push_back(pressed.Connect([this](int index) { Choose(index); }));
  // Revert, a finer image and a press in another window all end here.
  connections_.push_back(Application().Hooks().menusSetUp.Connect([this] { FollowDocument(); }));
  // Called directly once, so that the bar need not wait for the next set-up of the menus to get
  // its buttons.
  FollowDocument();
}

void TProjectPanelBar::Choose(int index) const {
  // While a modal state lasts, a press only beeps and the side stays.
  if (Application().Modal().InModalState()) return platform::Beep();
  // Keys must not act on what can no longer be seen.
  if (TModalViewHandler* operation = RunningOperation()) operation->Accept();
  ShowSide(view_.Document(), index);
  InvalidateMenuState();
}

void TProjectPanelBar::FollowDocument() {
  const TImageDocument& card = view_.Document();
  if (shown_ != ProjectOf(card)) {
    shown_ = ProjectOf(card);
    Rearrange();
  }
  // Outside the test, so the view is put on its side even when the buttons need no change.
  view_.ShowPart(ShownSide(card));
}

std::vector<TQLButtonBar::Button> TProjectPanelBar::LayOutButtons() {
  // At least 1, because the height is divided by it, even when there are no panels.
  const int count = std::max(int(shown_.Panels().size()), 1);
  // A bar 300 high with 6 sides gets a pitch of (300 - 6) / 6 = 49 instead of 66. Each box is then
  // kSideGap less high, here 45.
  const int pitch = std::min(kSidePitch, (Size().v - kSideMargin) / count);
  LongRect box = LongRect::At({kSideMargin, kSideMargin}, {pitch - kSideGap, Size().h - 2 * kSideMargin});
  std::vector<Button> buttons;
  for (const ProjectPanel& panel : shown_.Panels()) {
    // The size of the list before the push is the index of the panel at hand, so the first panel
    // is compared as 0. A name given to the panel goes before the title of its kind.
    buttons.push_back(
        {{.name = panel.customName.empty() ? GetIndexedString(LookOf(panel.kind).title) : panel.customName,
          .role = platform::NamedPart::Role::kRadioButton,
          .bounds = box,
          .checked = std::ssize(buttons) == shown_.GetCurrentPanel()},
         GetIndexedString(kTextSideHelp)});
    box += {pitch, 0};
  }
  return buttons;
}

void TProjectPanelBar::DrawButton(GraphicsPort& port, int index, Touch touch) const {
  // Buttons and panels are in the same order, one for one, so a single index serves both.
  const platform::NamedPart& button = Buttons()[index].part;
  const LongRect& box = button.bounds;
  if (button.checked || touch != Touch::kNone) {
    // Pressed goes before checked, and checked before hovered. A button that is none of these gets
    // no ground.
    const look::Color ground = touch == Touch::kPressed ? kPressedGround
                               : button.checked         ? look::kTint
                                                        : kHoveredGround;
    FillRoundedRect(port, box, look::kWindowCorner, ToRGB16Color(ground));
  }

  const look::Color ink = button.checked ? look::kAccent : look::kSoft;
  LongRect title = box;
  // Sketch and title are centred as one block, with the title on its last line. Where the box is
  // too low for both, the title has the whole box to itself.
  if (box.Height() >= kSketchAndTitleHeight) {
    const int32_t top = box.top + (box.Height() - kSketchAndTitleHeight) / 2;
    DrawSketch(port, LookOf(shown_.Panels()[index].kind),
               {top + kSketchHeight / 2, (box.left + box.right) / 2}, ink);
    title.bottom = top + kSketchAndTitleHeight;
    title.top = title.bottom - look::kLineHeight;
  }
  // A name wider than the box starts at its left edge instead of to the left of it.
  title.left += std::max((box.Width() - MeasureLabel(button.name, kFacePlain)) / 2, 0);
  DrawLabel(port, button.name, title, {kFacePlain, ink});
}
