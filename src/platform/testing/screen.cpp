/*
 * Reads back what the program shows, as lists of texts and as pictures. Texts come from one
 * top-level widget: its title, its own texts, those of its visible descendants, then the parts
 * that the windows inside it name. Pictures are put together from the backing stores of the
 * top-level widgets, painted from back to front, so the order of that list decides what covers
 * what.
 */
#include "platform/testing/screen.h"

#include <gtest/gtest.h>

#include <QAbstractButton>
#include <QAbstractItemView>
#include <QAction>
#include <QApplication>
#include <QBackingStore>
#include <QComboBox>
#include <QLabel>
#include <QLineEdit>
#include <QPainter>
#include <QPlainTextEdit>
#include <QRegularExpression>
#include <QScreen>
#include <QWindow>

#include "platform/frame.h"
#include "platform/qt/qt_geometry.h"
#include "platform/qt/qt_text.h"
#include "platform/qt/windows/desktop_peer.h"
#include "platform/qt/windows/frame_peer.h"
#include "platform/testing/finder.h"

namespace platform {
namespace {

QString WithoutMnemonic(QString text) {
  // "&File" becomes "File" and "Save && Close" becomes "Save & Close". A lone "&" at the end
  // stays, as no character follows it.
  static const QRegularExpression mark(QStringLiteral("&(.)"));
  return text.replace(mark, QStringLiteral("\\1"));
}

QStringList TextsOf(const QWidget& widget) {
  // A line break becomes a space, so a search for a phrase also finds it where the label wraps.
  if (const auto* label = qobject_cast<const QLabel*>(&widget)) return {label->text().replace('\n', ' ')};
  if (const auto* button = qobject_cast<const QAbstractButton*>(&widget))
    return {WithoutMnemonic(button->text())};
  if (const auto* field = qobject_cast<const QLineEdit*>(&widget)) return {field->text()};
  if (const auto* area = qobject_cast<const QPlainTextEdit*>(&widget)) return {area->toPlainText()};
  if (const auto* dropDown = qobject_cast<const QComboBox*>(&widget)) return {dropDown->currentText()};

  // One name may hold several texts, a line each. An empty name yields an empty text, which
  // TextsIn drops.
  QStringList texts = widget.accessibleName().split('\n');
  for (const QAction* item : widget.actions())
    texts << WithoutMnemonic(item->text()) << item->shortcut().toString();
  if (const auto* list = qobject_cast<const QAbstractItemView*>(&widget)) {
    // Takes the first column of the rows directly under the root, including rows scrolled out of
    // sight, but no nested rows.
    for (int row = 0; row < list->model()->rowCount(list->rootIndex()); ++row) {
      texts << list->model()->index(row, 0, list->rootIndex()).data().toString();
    }
  }
  return texts;
}

std::vector<std::string> TextsIn(const QWidget* topLevel) {
  if (!topLevel) return {};
  QStringList texts = QStringList{topLevel->windowTitle()} + TextsOf(*topLevel);
  for (const QWidget* widget : topLevel->findChildren<QWidget*>()) {
    // Qt also calls a widget visible when another one covers it, so covered texts are included.
    if (widget->isVisible()) texts += TextsOf(*widget);
  }
  for (const Window* window : finder::WindowsIn(*topLevel)) {
    for (const NamedPart& part : window->NamedParts()) texts << ToQString(part.name) << ToQString(part.value);
  }
  std::vector<std::string> result;
  for (const QString& text : texts) {
    if (!text.isEmpty()) result.push_back(text.toStdString());
  }
  return result;
}

QList<QWidget*> TopLevelsFromBack() {
  QList<QWidget*> widgets;
  if (Frame::Current() && Frame::Current()->IsShown()) widgets << &Frame::Current()->Peer();
  for (const qt::DesktopPeer* dialog : qt::DesktopPeer::Shown()) widgets << &dialog->OuterWidget();
  // Adds what is left, such as open menus, on top. The check for duplicates keeps the frame and
  // the dialogs at their places further back.
  for (QWidget* widget : QApplication::topLevelWidgets()) {
    if (widget->isVisible() && !widgets.contains(widget)) widgets << widget;
  }
  return widgets;
}

// What was last put on the screen, not what a fresh painting would give.
QImage Photograph(const QRect& area) {
  const double ratio = qApp->devicePixelRatio();
  // An area of 100 by 50 at a ratio of 2 needs 200 by 100 pixels. With the ratio set before the
  // painter starts, drawing still uses logical coordinates.
  QImage picture(area.size() * ratio, QImage::Format_RGB32);
  picture.setDevicePixelRatio(ratio);
  picture.fill(Qt::black);
  QPainter painter(&picture);
  for (const QWidget* widget : TopLevelsFromBack()) {
    if (!widget->windowHandle()->isExposed()) continue;  // Wayland has no picture of it
    // The offscreen display's grabWindow cuts a scaled window off at its logical size.
    const QPaintDevice* shown = widget->backingStore()->paintDevice();
    // The cast below is valid only for a QImage; a widget with another kind of store is left out.
    if (shown->devType() != QInternal::Image) continue;
    // The target is logical and relative to the area: a widget at 30, 20 in an area from 10, 10 is
    // drawn at 20, 10. The source rectangle counts device pixels.
    painter.drawImage(widget->geometry().translated(-area.topLeft()), static_cast<const QImage&>(*shown),
                      QRect(QPoint(), widget->size() * ratio));
  }
  return picture;
}

}  // namespace

std::vector<std::string> DialogTexts() {
  return TextsIn(finder::TopDialog());
}

bool IsDialogInSight() {
  const QWidget* dialog = finder::TopDialog();
  // The window handle is null until Qt has made a native window for the dialog.
  return dialog && dialog->windowHandle() && dialog->windowHandle()->isExposed();
}

std::vector<std::string> VisibleTexts() {
  return TextsIn(finder::FrontWidget());
}

std::vector<std::string> FrameTexts() {
  // Needs a current frame.
  return TextsIn(&Frame::Current()->Peer());
}

void SaveScreenshot(const std::filesystem::path& png) {
  QRect area;
  for (const QWidget* widget : TopLevelsFromBack()) area |= widget->geometry();
  EXPECT_TRUE(Photograph(area).save(QString::fromStdString(png.string()), "PNG")) << png;
}

void SaveScreenshot(const std::filesystem::path& png, const LongRect& screenArea) {
  EXPECT_TRUE(Photograph(ToQRect(screenArea)).save(QString::fromStdString(png.string()), "PNG")) << png;
}

uint32_t ScreenColorAt(LongPoint screenPoint) {
  // The mask removes the alpha byte: 0xFF336699 becomes 0x336699. On a scaled display the one
  // point covers several pixels, and the top left one counts.
  return Photograph({ToQPoint(screenPoint), QSize(1, 1)}).pixel(0, 0) & 0xFFFFFF;
}

}  // namespace platform
