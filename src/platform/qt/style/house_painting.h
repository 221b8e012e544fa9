#pragma once

#include <QPainter>
#include <QStyleOption>

#include "platform/look.h"

// How each element looks. The style decides which of these to call, and where. They leave the painter
// changed.
namespace platform::painting {

// A rounded rectangle that fills `rect`, its border of one pixel included.
void Box(QPainter& painter, const QRectF& rect, const QColor& fill, const QColor& border, qreal corner);
// A line with round ends.
void Bar(QPainter& painter, const QRectF& rect, const QColor& color);
void FocusRing(QPainter& painter, const QRectF& around, qreal corner);

bool IsDefaultButton(const QStyleOption& option);
void ButtonPanel(QPainter& painter, const QStyleOption& option);
void FieldPanel(QPainter& painter, const QStyleOption& option);
void CheckMark(QPainter& painter, const QStyleOption& option);
void RadioMark(QPainter& painter, const QStyleOption& option);
void DropDownPanel(QPainter& painter, const QStyleOption& option);
void ScrollBar(QPainter& painter, const QStyleOptionSlider& option, const QRect& thumb);
void ProgressBar(QPainter& painter, const QStyleOptionProgressBar& option);
// Menus, tool tips and the lists that drop down.
void PopupPanel(QPainter& painter, const QRect& rect);
void Separator(QPainter& painter, const QRect& row);

void MenuBarGround(QPainter& painter, const QRect& rect);
// On the button that holds the menus for which the bar has no room.
QPixmap MoreMenusMark();
// `textFlags` show or hide the mnemonic.
void MenuBarItem(QPainter& painter, const QStyleOptionMenuItem& item, int textFlags);
void MenuItem(QPainter& painter, const QStyleOptionMenuItem& item, int textFlags);
QSize MenuBarItemSize(const QSize& text);
QSize MenuItemSize(const QStyleOptionMenuItem& item, const QSize& text);

}  // namespace platform::painting
