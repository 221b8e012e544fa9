/*
 * Draws the single elements of the widget style and works out the sizes of menu entries. Colours
 * follow from the state flags in the style option, with the disabled state tested before pointer
 * and focus. Much of the drawing comes down to three shapes: a bordered Box, a borderless Bar and
 * a Stroke along open lines. Each of them sets the pen and any brush it needs, so the elements
 * don't depend on what an earlier one left in the painter.
 */
#include "platform/qt/style/house_painting.h"

#include <algorithm>

#include "platform/qt/style/house_style.h"

namespace platform::painting {
namespace {

// QColor::darker divides the brightness, so 104 turns a value of 208 into about 200.
constexpr int kHoverDarkness = 104;  // per cent, as QColor::darker counts
constexpr int kPressedDarkness = 112;
constexpr int kMenuBarPadding = 10;
constexpr int kMenuMarkWidth = 26;  // the columns of check marks and of the arrows of submenus
constexpr int kShortcutGap = 24;
// Odd, so that the line of one pixel has four pixels on each side.
constexpr int kSeparatorHeight = 9;

bool Has(const QStyleOption& option, QStyle::StateFlag state) {
  return option.state.testFlag(state);
}

bool IsEnabled(const QStyleOption& option) {
  return Has(option, QStyle::State_Enabled);
}

// A pressed element under the pointer carries both flags, so the pressed state is tested first.
QColor UnderPointer(const QStyleOption& option, look::Color color) {
  if (!IsEnabled(option)) return ToQColor(color);
  if (Has(option, QStyle::State_Sunken)) return ToQColor(color).darker(kPressedDarkness);
  if (Has(option, QStyle::State_MouseOver)) return ToQColor(color).darker(kHoverDarkness);
  return ToQColor(color);
}

look::Color Fill(const QStyleOption& option) {
  return IsEnabled(option) ? look::kField : look::kFace;
}

QColor Border(const QStyleOption& option) {
  if (!IsEnabled(option)) return ToQColor(look::kLine);
  return ToQColor(Has(option, QStyle::State_HasFocus) ? look::kAccent : look::kEdge);
}

// The points are offsets from `center`, which lets one list of points serve at any position. A
// polyline ignores the brush.
void Stroke(QPainter& painter, const QPolygonF& points, const QPointF& center, look::Color color,
            qreal width) {
  painter.setRenderHint(QPainter::Antialiasing);
  painter.setPen(QPen(ToQColor(color), width, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
  painter.drawPolyline(points.translated(center));
}

void Tick(QPainter& painter, const QRectF& rect, look::Color color) {
  Stroke(painter, QList<QPointF>{{-3.5, 0.3}, {-0.9, 2.9}, {3.7, -2.7}}, rect.center(), color, 1.8);
}

// The ground of a check box or radio button.
void MarkPanel(QPainter& painter, const QStyleOption& option, qreal corner) {
  if (!Has(option, QStyle::State_On)) {
    Box(painter, option.rect, UnderPointer(option, Fill(option)), Border(option), corner);
    return;
  }
  // Fill and border share one colour here, so focus doesn't change the border of a set mark.
  const QColor fill = UnderPointer(option, IsEnabled(option) ? look::kAccent : look::kOff);
  Box(painter, option.rect, fill, fill, corner);
}

bool IsHighlighted(const QStyleOptionMenuItem& item) {
  return IsEnabled(item) && Has(item, QStyle::State_Selected);
}

// A highlighted entry lies on the accent colour, where its usual ink gives way to the field
// colour.
look::Color MenuInk(const QStyleOptionMenuItem& item, look::Color plain) {
  if (!IsEnabled(item)) return look::kOff;
  return IsHighlighted(item) ? look::kField : plain;
}

void Highlight(QPainter& painter, const QRect& rect, look::Color color) {
  Box(painter, rect, ToQColor(color), ToQColor(color), look::kFieldCorner);
}

}  // namespace

// A line of one pixel is centred on its path, so the path moves in by half a pixel. For a width of
// 20 it runs at 0.5 and 19.5 and covers exactly the first and the last pixel. The radius shrinks
// by the same half, which leaves the outer edge with the radius `corner`.
void Box(QPainter& painter, const QRectF& rect, const QColor& fill, const QColor& border, qreal corner) {
  painter.setRenderHint(QPainter::Antialiasing);
  painter.setPen(border);
  painter.setBrush(fill);
  painter.drawRoundedRect(rect.adjusted(0.5, 0.5, -0.5, -0.5), corner - 0.5, corner - 0.5);
}

// Half the shorter side as radius: 100 by 6 gets round ends of radius 3, and a square becomes a
// circle, as RadioMark needs.
void Bar(QPainter& painter, const QRectF& rect, const QColor& color) {
  const qreal corner = std::min(rect.width(), rect.height()) / 2;
  painter.setRenderHint(QPainter::Antialiasing);
  painter.setPen(Qt::NoPen);
  painter.setBrush(color);
  painter.drawRoundedRect(rect, corner, corner);
}

// The pen is centred half its width outside `around`, so the ring's inner edge touches `around`
// and nothing is painted over the control itself.
void FocusRing(QPainter& painter, const QRectF& around, qreal corner) {
  constexpr qreal kHalf = look::kFocusRingWidth / 2.0;
  QColor color = ToQColor(look::kAccent);
  color.setAlphaF(static_cast<float>(look::kFocusRingOpacity));
  painter.setRenderHint(QPainter::Antialiasing);
  painter.setPen(QPen(color, look::kFocusRingWidth));
  painter.setBrush(Qt::NoBrush);
  painter.drawRoundedRect(around.adjusted(-kHalf, -kHalf, kHalf, kHalf), corner + kHalf, corner + kHalf);
}

// False for options of other types and for a disabled default button. The style asks this for the
// label too, so that panel and label agree.
bool IsDefaultButton(const QStyleOption& option) {
  const auto* button = qstyleoption_cast<const QStyleOptionButton*>(&option);
  return button && button->features.testFlag(QStyleOptionButton::DefaultButton) && IsEnabled(option);
}

void ButtonPanel(QPainter& painter, const QStyleOption& option) {
  const bool isDefault = IsDefaultButton(option);
  const QColor fill = UnderPointer(option, isDefault ? look::kAccent : Fill(option));
  Box(painter, option.rect, fill, isDefault ? fill : Border(option), look::kButtonCorner);
}

void FieldPanel(QPainter& painter, const QStyleOption& option) {
  Box(painter, option.rect, IsEnabled(option) ? option.palette.color(QPalette::Base) : ToQColor(look::kFace),
      Border(option), look::kFieldCorner);
}

void CheckMark(QPainter& painter, const QStyleOption& option) {
  MarkPanel(painter, option, look::kFieldCorner);
  if (Has(option, QStyle::State_On)) Tick(painter, option.rect, look::kField);
}

void RadioMark(QPainter& painter, const QStyleOption& option) {
  // The space around the dot: a mark of 16 pixels gets a dot of 7.
  constexpr qreal kRing = 4.5;
  MarkPanel(painter, option, option.rect.width() / 2.0);
  if (!Has(option, QStyle::State_On)) return;
  Bar(painter, QRectF(option.rect).adjusted(kRing, kRing, -kRing, -kRing), ToQColor(look::kField));
}

void DropDownPanel(QPainter& painter, const QStyleOption& option) {
  Box(painter, option.rect, UnderPointer(option, Fill(option)), Border(option), look::kFieldCorner);
  const QRectF rect = option.rect;
  // The arrow sits in the middle of the strip at the right end. The QRectF matters, as
  // QRect::right() is one less than the real edge.
  const QPointF center(rect.right() - look::kDropDownArrowWidth / 2.0, rect.center().y());
  Stroke(painter, QList<QPointF>{{-4.5, -2}, {0, 2.5}, {4.5, -2}}, center,
         IsEnabled(option) ? look::kSoft : look::kOff, 1.4);
}

void ScrollBar(QPainter& painter, const QStyleOptionSlider& option, const QRect& thumb) {
  constexpr qreal kMargin = 3.5;
  painter.fillRect(option.rect, option.palette.window());
  // With an empty range there is nothing to scroll, and the bar shows its ground alone.
  if (!IsEnabled(option) || option.minimum == option.maximum) return;
  look::Color color = look::kEdge;
  if (Has(option, QStyle::State_MouseOver)) color = look::kOff;
  // Tested last, so that dragging wins over hovering.
  if (Has(option, QStyle::State_Sunken)) color = look::kSoft;
  Bar(painter, QRectF(thumb).adjusted(kMargin, kMargin, -kMargin, -kMargin), ToQColor(color));
}

void ProgressBar(QPainter& painter, const QStyleOptionProgressBar& option) {
  QRectF bar = option.rect;
  bar.setTop(option.rect.top() + (option.rect.height() - look::kProgressBarHeight) / 2);
  // Has to follow setTop, which moves the upper edge alone and so changes the height.
  bar.setHeight(look::kProgressBarHeight);
  Bar(painter, bar, ToQColor(look::kLine));
  // Leaves the empty track, and keeps a range of zero out of the division below.
  if (option.progress <= option.minimum || option.maximum <= option.minimum) return;
  const qreal done = (qreal(option.progress) - option.minimum) / (qreal(option.maximum) - option.minimum);
  // Never narrower than high, so that a small share is a full dot: 1 per cent of 200 pixels would
  // be 2, and at a height of 6 it becomes 6.
  bar.setWidth(std::max(bar.width() * done, bar.height()));
  Bar(painter, bar, ToQColor(look::kAccent));
}

// Square, because round corners of a desktop window need a compositor.
void PopupPanel(QPainter& painter, const QRect& rect) {
  // The second fill leaves one pixel of the first visible all round, as the frame.
  painter.fillRect(rect, ToQColor(look::kEdge));
  painter.fillRect(rect.adjusted(1, 1, -1, -1), ToQColor(look::kField));
}

void Separator(QPainter& painter, const QRect& row) {
  painter.fillRect(row.left(), row.center().y(), row.width(), 1, ToQColor(look::kLine));
}

QPixmap MoreMenusMark() {
  constexpr int kSide = 32;  // twice the size at which it is shown
  QPixmap mark(kSide, kSide);
  mark.fill(Qt::transparent);
  QPainter painter(&mark);
  painter.setRenderHint(QPainter::Antialiasing);
  painter.setPen(Qt::NoPen);
  painter.setBrush(ToQColor(look::kText));
  // The centres lie at 8, 16 and 24 of 32, thus at 4, 8 and 12 when shown.
  for (const int quarter : {1, 2, 3}) painter.drawEllipse(QPointF(kSide * quarter / 4, kSide / 2), 2.5, 2.5);
  return mark;
}

// The second fill spares the lowest row of pixels, which stays as the line under the bar.
void MenuBarGround(QPainter& painter, const QRect& rect) {
  painter.fillRect(rect, ToQColor(look::kLine));
  painter.fillRect(rect.adjusted(0, 0, 0, -1), ToQColor(look::kPanel));
}

void MenuBarItem(QPainter& painter, const QStyleOptionMenuItem& item, int textFlags) {
  MenuBarGround(painter, item.rect);
  const bool isOpen = IsHighlighted(item) && Has(item, QStyle::State_Sunken);
  if (IsHighlighted(item)) {
    // One pixel stays free above the highlight, and below it one more besides the line of the
    // ground.
    Highlight(painter, item.rect.adjusted(0, 1, 0, -2), isOpen ? look::kAccent : look::kTint);
  }
  const look::Color ink = IsEnabled(item) ? look::kText : look::kOff;
  painter.setPen(ToQColor(isOpen ? look::kField : ink));
  painter.drawText(item.rect.adjusted(0, 0, 0, -1), Qt::AlignCenter | textFlags, item.text);
}

void MenuItem(QPainter& painter, const QStyleOptionMenuItem& item, int textFlags) {
  if (item.menuItemType == QStyleOptionMenuItem::Separator) return Separator(painter, item.rect);
  if (IsHighlighted(item)) Highlight(painter, item.rect, look::kAccent);

  const QRect text = item.rect.adjusted(kMenuMarkWidth, 0, -kMenuMarkWidth, 0);
  painter.setFont(item.font);
  painter.setPen(ToQColor(MenuInk(item, look::kText)));
  // Qt puts label and shortcut into one text with a tab between them, such as "Save\tCtrl+S".
  // Without a tab the second part is empty.
  painter.drawText(text, Qt::AlignVCenter | Qt::TextSingleLine | textFlags, item.text.section('\t', 0, 0));
  painter.setPen(ToQColor(MenuInk(item, look::kSoft)));
  // The shortcut may reach 13 pixels into the column of the arrow.
  painter.drawText(text.adjusted(0, 0, kMenuMarkWidth / 2, 0), Qt::AlignVCenter | Qt::AlignRight,
                   item.text.section('\t', 1));

  QRectF mark(item.rect.topLeft(), QSize(kMenuMarkWidth, item.rect.height()));
  if (item.checked) Tick(painter, mark, MenuInk(item, look::kAccent));
  if (item.menuItemType != QStyleOptionMenuItem::SubMenu) return;
  // The same box moves from the column of check marks to that of arrows.
  mark.moveRight(item.rect.right());
  Stroke(painter, QList<QPointF>{{-1, -4}, {3, 0}, {-1, 4}}, mark.center(), MenuInk(item, look::kSoft), 1.4);
}

QSize MenuBarItemSize(const QSize& text) {
  return {text.width() + 2 * kMenuBarPadding, look::kMenuBarHeight};
}

// The menu itself adds the width of its longest shortcut.
QSize MenuItemSize(const QStyleOptionMenuItem& item, const QSize& text) {
  // A menu leaves out an item without width.
  if (item.menuItemType == QStyleOptionMenuItem::Separator) return {1, kSeparatorHeight};
  // Has to leave room for both columns that MenuItem keeps free: a text of 100 pixels gives 100 +
  // 52 + 24 = 176.
  return {text.width() + 2 * kMenuMarkWidth + kShortcutGap, look::kMenuItemHeight};
}

}  // namespace platform::painting
