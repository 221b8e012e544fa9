/*
 * Gives the application its look by placing a proxy in front of Qt's Fusion style. Qt asks the
 * proxy for metrics, sizes, rectangles and drawing; it answers some itself, hands much of the
 * drawing to the painting functions and passes the rest on to Fusion. Measures and drawing have to
 * agree, so a change to one often needs a change to the other. Two things outlast a call: the
 * focus ring, which follows the application's focusChanged signal, and the flag for mnemonics, set
 * by an event filter. InstallHouseStyle connects all this and needs an existing QApplication.
 */
#include "platform/qt/style/house_style.h"

#include <QAbstractButton>
#include <QAbstractScrollArea>
#include <QAbstractSpinBox>
#include <QApplication>
#include <QCheckBox>
#include <QComboBox>
#include <QDialogButtonBox>
#include <QFocusFrame>
#include <QKeyEvent>
#include <QLineEdit>
#include <QPointer>
#include <QProxyStyle>
#include <QRadioButton>
#include <QScrollBar>
#include <QToolTip>

#include "core/scope_guard.h"
#include "platform/qt/qt_font.h"
#include "platform/qt/style/house_painting.h"

namespace platform {
namespace {

constexpr int kPopupMargin = 4;
constexpr int kShortestThumb = 32;
constexpr int kTextInset = 2;  // what Qt's fields put before their text by themselves

// The list of a combo box lives in such a window. Null counts as not in a popup.
bool IsInPopup(const QWidget* widget) {
  return widget && widget->window()->windowType() == Qt::Popup;
}

// Null is allowed and gives false, since qobject_cast passes null through. FollowFocus relies on
// it when no widget has the focus.
bool WantsFocusRing(const QWidget* widget) {
  if (IsInPopup(widget)) return false;
  return qobject_cast<const QAbstractButton*>(widget) || qobject_cast<const QLineEdit*>(widget) ||
         qobject_cast<const QComboBox*>(widget) || qobject_cast<const QAbstractScrollArea*>(widget);
}

// The box around such a field is its border.
bool IsInSpinBox(const QWidget* widget) {
  return widget && qobject_cast<const QAbstractSpinBox*>(widget->parentWidget());
}

// Check boxes and radio buttons wear it around their mark.
void DrawFocusRing(QPainter& painter, const QRect& frame, const QWidget* focused) {
  constexpr int kRing = look::kFocusRingWidth;
  constexpr int kMark = look::kCheckMarkSize;
  // The focus frame is larger than its widget by the margins from pixelMetric. Taking the same
  // width off each side gives back the widget's own rectangle, around which the ring is then
  // drawn.
  const QRect control = frame.adjusted(kRing, kRing, -kRing, -kRing);
  const QRect mark(control.left(), control.top() + (control.height() - kMark) / 2, kMark, kMark);
  // Check boxes and radio buttons are QAbstractButtons too, so they must be sorted out before the
  // general test below.
  if (qobject_cast<const QCheckBox*>(focused)) return painting::FocusRing(painter, mark, look::kFieldCorner);
  if (qobject_cast<const QRadioButton*>(focused)) return painting::FocusRing(painter, mark, kMark / 2.0);
  const bool isButton = qobject_cast<const QAbstractButton*>(focused);
  painting::FocusRing(painter, control, isButton ? look::kButtonCorner : look::kFieldCorner);
}

// The bar has no arrows: all of it is track.
QRect ScrollBarPart(const QStyleOptionSlider& bar, QStyle::SubControl part) {
  const bool isHorizontal = bar.orientation == Qt::Horizontal;
  const int length = isHorizontal ? bar.rect.width() : bar.rect.height();
  // The whole content is the range plus one page. It is counted in 64 bits, because the range
  // alone can exceed an int, and is at least 1, because the next line divides by it. Example: a
  // length of 200, a range of 0 to 300 and a page of 100 give a whole of 400 and a share of 50;
  // the thumb then has 150 pixels to travel, and position 150 puts it at 75.
  const qint64 whole = std::max<qint64>(1, qint64{bar.maximum} - bar.minimum + bar.pageStep);
  const int share = static_cast<int>(qint64{length} * bar.pageStep / whole);
  // The limit to `length` comes last, so that a bar shorter than the shortest thumb is filled by
  // it and the travel below can't become negative.
  const int thumb = std::min(length, std::max(share, kShortestThumb));
  const int start = QStyle::sliderPositionFromValue(bar.minimum, bar.maximum, bar.sliderPosition,
                                                    length - thumb, bar.upsideDown);
  // The spans count from 0, which presumes that the bar's rectangle starts at the origin of its
  // widget.
  const auto span = [&](int from, int to) {
    return isHorizontal ? QRect(from, 0, to - from, bar.rect.height())
                        : QRect(0, from, bar.rect.width(), to - from);
  };
  switch (part) {
    case QStyle::SC_ScrollBarGroove: return span(0, length);
    case QStyle::SC_ScrollBarSubPage: return span(0, start);
    case QStyle::SC_ScrollBarSlider: return span(start, start + thumb);
    case QStyle::SC_ScrollBarAddPage: return span(start + thumb, length);
    // Other parts, the arrows among them, get an empty rectangle and so take up no room.
    default: return {};
  }
}

// Answers what it knows and leaves everything else to the base class. Qt passes options by their
// base type, so the overrides use qstyleoption_cast before they read special fields. The overrides
// that Qt calls for measuring and drawing are const; the state changes in FollowFocus and
// ShowMnemonics.
class HouseStyle : public QProxyStyle {
public:
  HouseStyle() : QProxyStyle("fusion") {}

  QPalette standardPalette() const override;
  using QProxyStyle::polish;
  void polish(QWidget* widget) override;
  int styleHint(StyleHint hint, const QStyleOption* option, const QWidget* widget,
                QStyleHintReturn* answer) const override;
  int pixelMetric(PixelMetric metric, const QStyleOption* option, const QWidget* widget) const override;
  QSize sizeFromContents(ContentsType type, const QStyleOption* option, const QSize& contents,
                         const QWidget* widget) const override;
  QRect subElementRect(SubElement element, const QStyleOption* option, const QWidget* widget) const override;
  QRect subControlRect(ComplexControl control, const QStyleOptionComplex* option, SubControl part,
                       const QWidget* widget) const override;
  void drawPrimitive(PrimitiveElement element, const QStyleOption* option, QPainter* painter,
                     const QWidget* widget) const override;
  void drawControl(ControlElement element, const QStyleOption* option, QPainter* painter,
                   const QWidget* widget) const override;
  void drawComplexControl(ComplexControl control, const QStyleOptionComplex* option, QPainter* painter,
                          const QWidget* widget) const override;
  // Fusion's own would have every start load the plug-ins for image files.
  QIcon standardIcon(StandardPixmap icon, const QStyleOption* option, const QWidget* widget) const override {
    if (icon == SP_ToolBarHorizontalExtensionButton) return painting::MoreMenusMark();
    return QProxyStyle::standardIcon(icon, option, widget);
  }
  // Fusion would tint the thumbnails of selected rows.
  QPixmap generatedIconPixmap(QIcon::Mode mode, const QPixmap& pixmap,
                              const QStyleOption* option) const override {
    return mode == QIcon::Selected ? pixmap : QProxyStyle::generatedIconPixmap(mode, pixmap, option);
  }

  bool eventFilter(QObject* object, QEvent* event) override;
  void FollowFocus(QWidget* focused);

private:
  void DrawButtonLabel(QStyleOptionButton button, QPainter* painter, const QWidget* widget) const;
  void DrawRow(QStyleOptionViewItem row, QPainter* painter, const QWidget* widget) const;
  void ShowMnemonics(bool show);
  // Either flag makes the painter take the "&" out of the text. They differ in whether the letter
  // after it is underlined.
  int MnemonicFlags() const { return showsMnemonics_ ? Qt::TextShowMnemonic : Qt::TextHideMnemonic; }

  QPointer<QFocusFrame> focusRing_;  // a sibling of the focused widget, and destroyed with its parent
  bool showsMnemonics_ = false;      // from a press of Alt to the next click
};

QPalette HouseStyle::standardPalette() const {
  // This constructor takes the button and window colours and derives the other roles from them.
  // The lines below replace those that should not be derived.
  QPalette palette(ToQColor(look::kField), ToQColor(look::kFace));
  for (const auto role :
       {QPalette::WindowText, QPalette::Text, QPalette::ButtonText, QPalette::ToolTipText}) {
    // Without a group, setColor writes the role for all groups, so the disabled colour has to come
    // after it.
    palette.setColor(role, ToQColor(look::kText));
    palette.setColor(QPalette::Disabled, role, ToQColor(look::kOff));
  }
  palette.setColor(QPalette::Base, ToQColor(look::kField));
  palette.setColor(QPalette::ToolTipBase, ToQColor(look::kField));
  palette.setColor(QPalette::Highlight, ToQColor(look::kAccent));
  palette.setColor(QPalette::HighlightedText, ToQColor(look::kField));
  palette.setColor(QPalette::PlaceholderText, ToQColor(look::kSoft));
  return palette;
}

void HouseStyle::polish(QWidget* widget) {
  QProxyStyle::polish(widget);
  // Their frame paints the ground, with round corners.
  if (auto* area = qobject_cast<QAbstractScrollArea*>(widget);
      area && area->frameShape() != QFrame::NoFrame) {
    // A viewport that filled itself would lay its square corners over the round ones.
    area->viewport()->setAutoFillBackground(false);
    // painting::ScrollBar fills its ground with the window colour of this palette, which makes the
    // bar blend into the field.
    area->verticalScrollBar()->setPalette(QPalette(ToQColor(look::kField), ToQColor(look::kField)));
  }
}

int HouseStyle::styleHint(StyleHint hint, const QStyleOption* option, const QWidget* widget,
                          QStyleHintReturn* answer) const {
  switch (hint) {
    // Fusion asks this for the labels it draws, such as those of buttons. The menus drawn here use
    // MnemonicFlags() instead.
    case SH_UnderlineShortcut: return showsMnemonics_;
    case SH_ComboBox_Popup:
    case SH_DialogButtonBox_ButtonsHaveIcons:
    case SH_EtchDisabledText:
    // The ring lies beneath its widget in the stacking order, not on top of it.
    case SH_FocusFrame_AboveWidget:
    case SH_FocusFrame_Mask:
    case SH_Menu_AllowActiveAndDisabled:
    // Alt by itself then doesn't move the focus to the menu bar; eventFilter uses the key to show
    // the mnemonics.
    case SH_MenuBar_AltKeyNavigation:
    case SH_ScrollBar_ContextMenu: return false;
    case SH_Menu_Scrollable: return true;
    case SH_DialogButtonLayout: return QDialogButtonBox::GnomeLayout;  // OK comes last, as in our dialogs
    default: return QProxyStyle::styleHint(hint, option, widget, answer);
  }
}

int HouseStyle::pixelMetric(PixelMetric metric, const QStyleOption* option, const QWidget* widget) const {
  switch (metric) {
    case PM_FocusFrameHMargin:
    case PM_FocusFrameVMargin: return look::kFocusRingWidth;
    case PM_IndicatorWidth:
    case PM_IndicatorHeight:
    case PM_ExclusiveIndicatorWidth:
    case PM_ExclusiveIndicatorHeight: return look::kCheckMarkSize;
    case PM_CheckBoxLabelSpacing: return look::kGap + 1;  // Qt counts this one from the mark's last pixel
    case PM_RadioButtonLabelSpacing:
    case PM_MenuBarHMargin: return look::kGap;
    case PM_ScrollBarExtent: return look::kScrollBarWidth;
    case PM_ScrollBarSliderMin: return kShortestThumb;
    case PM_MenuHMargin:
    case PM_MenuVMargin:
    case PM_ToolTipLabelFrameWidth: return kPopupMargin;
    // The border takes one pixel. Scroll areas get a second, which keeps their content off it.
    case PM_DefaultFrameWidth: return qobject_cast<const QAbstractScrollArea*>(widget) ? 2 : 1;
    // The width of the frame that PopupPanel paints.
    case PM_MenuPanelWidth: return 1;
    case PM_ButtonShiftHorizontal:
    case PM_ButtonShiftVertical:
    case PM_MenuBarItemSpacing:
    case PM_MenuBarPanelWidth:
    case PM_MenuBarVMargin: return 0;
    default: return QProxyStyle::pixelMetric(metric, option, widget);
  }
}

QSize HouseStyle::sizeFromContents(ContentsType type, const QStyleOption* option, const QSize& contents,
                                   const QWidget* widget) const {
  const QSize usual = QProxyStyle::sizeFromContents(type, option, contents, widget);
  switch (type) {
    case CT_PushButton:
      // Built from the bare contents, not from Fusion's size: a short label gets the minimum
      // width, a longer one its own width plus the padding on both sides.
      return {std::max(look::kButtonMinimumWidth, contents.width() + 2 * look::kButtonPadding),
              look::kButtonHeight};
    case CT_LineEdit:
    // The width stays Fusion's, which already allows for more than the text.
    case CT_ComboBox: return {usual.width(), look::kFieldHeight};
    case CT_ItemViewItem:
      // The row height is a lower limit, so rows with tall icons keep their size.
      return {usual.width() + 2 * look::kFieldPadding, std::max(usual.height(), look::kRowHeight)};
    case CT_MenuBarItem: return painting::MenuBarItemSize(contents);
    case CT_MenuItem:
      if (const auto* item = qstyleoption_cast<const QStyleOptionMenuItem*>(option)) {
        return painting::MenuItemSize(*item, contents);
      }
      return usual;
    default: return usual;
  }
}

QRect HouseStyle::subElementRect(SubElement element, const QStyleOption* option,
                                 const QWidget* widget) const {
  // The field adds kTextInset by itself, so the text ends up kFieldPadding from the edge: a
  // padding of 8 would need 6 here.
  constexpr int kInset = look::kFieldPadding - kTextInset;
  switch (element) {
    case SE_LineEditContents:
      // In a spin box the field has no border of its own and needs no room for one. Elsewhere the
      // single pixel above and below is the border.
      return IsInSpinBox(widget) ? option->rect : option->rect.adjusted(kInset, 1, -kInset, -1);
    case SE_ItemViewItemText:
      return QProxyStyle::subElementRect(element, option, widget).adjusted(kPopupMargin, 0, 0, 0);
    default: return QProxyStyle::subElementRect(element, option, widget);
  }
}

QRect HouseStyle::subControlRect(ComplexControl control, const QStyleOptionComplex* option, SubControl part,
                                 const QWidget* widget) const {
  // The text has to end before the arrow, for which DropDownPanel uses the same
  // kDropDownArrowWidth.
  if (control == CC_ComboBox && part == SC_ComboBoxEditField) {
    // The label is drawn one pixel inside.
    return option->rect.adjusted(look::kFieldPadding - 1, 1, 2 - look::kDropDownArrowWidth, -1);
  }
  const auto* bar = qstyleoption_cast<const QStyleOptionSlider*>(option);
  // Sliders share this option type, so the control has to be tested as well.
  if (control == CC_ScrollBar && bar) return ScrollBarPart(*bar, part);
  return QProxyStyle::subControlRect(control, option, part, widget);
}

void HouseStyle::drawPrimitive(PrimitiveElement element, const QStyleOption* option, QPainter* painter,
                               const QWidget* widget) const {
  // The painting functions change pen, brush and hints. The guard puts them back on whichever
  // return is taken, so nothing leaks into what Qt draws next.
  painter->save();
  const ScopeExit restore([&] { painter->restore(); });
  switch (element) {
    case PE_PanelButtonCommand: return painting::ButtonPanel(*painter, *option);
    case PE_IndicatorCheckBox: return painting::CheckMark(*painter, *option);
    case PE_IndicatorRadioButton: return painting::RadioMark(*painter, *option);
    case PE_PanelLineEdit:
      if (!IsInSpinBox(widget)) painting::FieldPanel(*painter, *option);
      return;
    case PE_Frame:
      // Lists in a drop-down get the square panel with its frame, other frames the look of a
      // field.
      if (IsInPopup(widget)) return painting::PopupPanel(*painter, option->rect);
      return painting::FieldPanel(*painter, *option);
    case PE_PanelMenu:
    case PE_FrameMenu:
    case PE_PanelTipLabel: return painting::PopupPanel(*painter, option->rect);
    case PE_IndicatorToolBarSeparator:
      return painting::Separator(*painter, option->rect);  // in drop-down lists
    // Nothing is drawn for these. Focus shows in the ring, or in DrawRow as a border around the
    // row.
    case PE_FrameFocusRect:
    case PE_FrameStatusBarItem: return;
    default: return QProxyStyle::drawPrimitive(element, option, painter, widget);
  }
}

void HouseStyle::drawControl(ControlElement element, const QStyleOption* option, QPainter* painter,
                             const QWidget* widget) const {
  painter->save();
  const ScopeExit restore([&] { painter->restore(); });
  // A cast gives null if the option is of another type. The branches therefore test the element
  // together with its option, and a mismatch ends at Fusion.
  const auto* button = qstyleoption_cast<const QStyleOptionButton*>(option);
  const auto* row = qstyleoption_cast<const QStyleOptionViewItem*>(option);
  const auto* item = qstyleoption_cast<const QStyleOptionMenuItem*>(option);
  const auto* progress = qstyleoption_cast<const QStyleOptionProgressBar*>(option);

  if (element == CE_PushButtonLabel && button) return DrawButtonLabel(*button, painter, widget);
  if (element == CE_ItemViewItem && row) return DrawRow(*row, painter, widget);
  if (element == CE_MenuBarItem && item) return painting::MenuBarItem(*painter, *item, MnemonicFlags());
  if (element == CE_MenuItem && item) return painting::MenuItem(*painter, *item, MnemonicFlags());
  if (element == CE_ProgressBar && progress) return painting::ProgressBar(*painter, *progress);
  // While the ring is painted, `widget` is the frame itself. The control inside, whose type
  // decides the shape, has to come from the frame.
  if (element == CE_FocusFrame && focusRing_)
    return DrawFocusRing(*painter, option->rect, focusRing_->widget());
  if (element == CE_MenuBarEmptyArea) return painting::MenuBarGround(*painter, option->rect);
  QProxyStyle::drawControl(element, option, painter, widget);
}

void HouseStyle::drawComplexControl(ComplexControl control, const QStyleOptionComplex* option,
                                    QPainter* painter, const QWidget* widget) const {
  painter->save();
  const ScopeExit restore([&] { painter->restore(); });
  const auto* bar = qstyleoption_cast<const QStyleOptionSlider*>(option);
  // Paints the box and the arrow only; Qt draws the current text as a separate control element.
  if (control == CC_ComboBox) return painting::DropDownPanel(*painter, *option);
  if (control == CC_ScrollBar && bar) {
    // The thumb comes from the function that also answers subControlRect, so the pointer grabs
    // exactly what is painted.
    return painting::ScrollBar(*painter, *bar, ScrollBarPart(*bar, SC_ScrollBarSlider));
  }
  QProxyStyle::drawComplexControl(control, option, painter, widget);
}

// The option is a copy, so the new text colour stays in this call. The base class must do the
// drawing: the class's own drawControl would lead straight back here.
void HouseStyle::DrawButtonLabel(QStyleOptionButton button, QPainter* painter, const QWidget* widget) const {
  if (painting::IsDefaultButton(button)) {
    button.palette.setColor(QPalette::ButtonText, ToQColor(look::kField));
    // Counts on a font sized in pixels, as pixelSize() answers -1 for one sized in points.
    painter->setFont(ToQFont({.size = painter->font().pixelSize(), .weight = FontWeight::kSemibold}));
  }
  QProxyStyle::drawControl(CE_PushButtonLabel, &button, painter, widget);
}

void HouseStyle::DrawRow(QStyleOptionViewItem row, QPainter* painter, const QWidget* widget) const {
  const QColor ground = ToQColor(row.state.testFlag(State_Selected) ? look::kTint : look::kField);
  if (row.state.testFlag(State_Selected)) painter->fillRect(row.rect, ground);
  // The box is filled with the same ground, so a focused row looks selected or not just as it
  // would without the border. In a popup the tint has to do.
  if (row.state.testFlag(State_HasFocus) && !IsInPopup(widget))
    painting::Box(*painter, row.rect, ground, ToQColor(look::kAccent), look::kFieldCorner);
  // These states are already on the screen. Left in, they would make Fusion add its own highlight,
  // hover and focus marks and switch the text to the colour for highlighted rows.
  row.state &= ~(State_Selected | State_HasFocus | State_MouseOver);
  QProxyStyle::drawControl(CE_ItemViewItem, &row, painter, widget);
}

// Sees the events of all objects, because it is installed on the application. It only watches: the
// answer false lets each event go on to its receiver. One key press can pass here more than once,
// for the window and then for the widget, which does no harm as ShowMnemonics ignores repeats.
bool HouseStyle::eventFilter(QObject*, QEvent* event) {
  if (event->type() == QEvent::MouseButtonPress) ShowMnemonics(false);
  if (event->type() == QEvent::KeyPress && static_cast<QKeyEvent*>(event)->key() == Qt::Key_Alt) {
    ShowMnemonics(true);
  }
  return false;
}

void HouseStyle::ShowMnemonics(bool show) {
  // std::exchange gives back the old value, so the costly repaint below happens only on a real
  // change.
  if (std::exchange(showsMnemonics_, show) == show) return;
  // Any widget may show a mnemonic, hence all are repainted.
  for (QWidget* widget : QApplication::allWidgets()) widget->update();
}

// Widgets that want no ring count as null, and setWidget(nullptr) hides the frame. The frame is
// made at the first need. If it was destroyed along with its parent, the QPointer has become null
// and the next focused widget gets a new one.
void HouseStyle::FollowFocus(QWidget* focused) {
  if (!WantsFocusRing(focused)) focused = nullptr;
  if (focused && !focusRing_) focusRing_ = new QFocusFrame(focused);
  if (focusRing_) focusRing_->setWidget(focused);
}

}  // namespace

void InstallHouseStyle() {
  auto* style = new HouseStyle;
  // The application takes ownership of the style. The pointer stays usable below as long as no
  // other style is set.
  QApplication::setStyle(style);
  QApplication::setPalette(style->standardPalette());
  QApplication::setFont(ToQFont());
  // Tool tips keep a palette and a font of their own, apart from the application's.
  QToolTip::setPalette(style->standardPalette());
  QToolTip::setFont(ToQFont({.size = look::kSmallFontSize}));
  qApp->installEventFilter(style);
  // With `style` as context the connection ends when the style is destroyed, so the lambda can't
  // run on a dead pointer.
  QObject::connect(qApp, &QApplication::focusChanged, style,
                   [style](QWidget*, QWidget* focused) { style->FollowFocus(focused); });
}

}  // namespace platform
