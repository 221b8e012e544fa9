/*
 * Draws a label's text itself and keeps it in two forms: the caption with its '&' marks, for
 * drawing and mnemonics, and the plain text, which is handed to QLabel. SetText and SetCaption
 * both end in LabelWidget::SetCaption and differ only in whether '&' is a mark.
 */
#include "platform/controls/label.h"

#include <QLabel>
#include <QPainter>
#include <QStyle>

#include "platform/qt/qt_text.h"
#include "platform/qt/style/house_style.h"

namespace platform {
namespace {

// A QLabel, so that screen readers know it. It draws by itself, because QLabel neither shortens a text nor
// shows a mnemonic that it does not also handle.
class LabelWidget : public QLabel {
public:
  LabelWidget() {
    setTextFormat(Qt::PlainText);
    setAttribute(Qt::WA_TransparentForMouseEvents);
  }

  const QString& Caption() const { return caption_; }

  void SetCaption(const QString& caption) {
    caption_ = caption;
    QString plain = caption;
    // Goes on behind the removed mark, so the second of two ampersands stays: "R&&D &Co" becomes
    // "R&D Co".
    for (qsizetype mark = plain.indexOf('&'); mark >= 0; mark = plain.indexOf('&', mark + 1))
      plain.remove(mark, 1);
    setText(plain);
    update();
  }

protected:
  void paintEvent(QPaintEvent*) override {
    QPainter painter(this);
    painter.setPen(palette().color(QPalette::WindowText));
    const bool underlines = style()->styleHint(QStyle::SH_UnderlineShortcut, nullptr, this);
    const int flags =
        static_cast<int>(alignment()) | (underlines ? Qt::TextShowMnemonic : Qt::TextHideMnemonic);
    // Wraps from nearly two lines of height on: with a font 16 high, from 30.
    if (height() >= 2 * fontMetrics().height() - 2) {
      painter.drawText(rect(), flags | Qt::TextWordWrap, caption_);
      return;
    }
    // Measures the plain text, because marks take up no room when drawn.
    const bool fits = fontMetrics().horizontalAdvance(text()) <= width();
    painter.drawText(
        rect(), flags | Qt::AlignVCenter | Qt::TextSingleLine,
        fits ? caption_ : fontMetrics().elidedText(caption_, Qt::ElideRight, width(), Qt::TextShowMnemonic));
  }

private:
  QString caption_;
};

LabelWidget& AsLabel(QWidget& widget) {
  return static_cast<LabelWidget&>(widget);
}

}  // namespace

Label::Label(std::string_view text) : Control(std::make_unique<LabelWidget>()) {
  SetAlignment(Alignment::kLeft);
  SetText(text);
}

void Label::SetText(std::string_view text) {
  // Doubled, an ampersand is drawn as one and marks nothing: "R&D" is kept as "R&&D", and Text()
  // gives "R&D" again.
  AsLabel(Widget()).SetCaption(ToQString(text).replace("&", "&&"));
}

void Label::SetCaption(std::string_view caption) {
  AsLabel(Widget()).SetCaption(ToQString(caption));
}

std::string Label::Text() const {
  return AsLabel(Widget()).text().toStdString();
}

std::string Label::Caption() const {
  return AsLabel(Widget()).Caption().toStdString();
}

void Label::SetAlignment(Alignment alignment) {
  AsLabel(Widget()).setAlignment(ToQAlignment(alignment));
}

void Label::SetColor(look::Color color) {
  QPalette palette = Widget().palette();
  // The disabled colour is left alone, so a disabled label still looks it.
  palette.setColor(QPalette::Active, QPalette::WindowText, ToQColor(color));
  palette.setColor(QPalette::Inactive, QPalette::WindowText, ToQColor(color));
  Widget().setPalette(palette);
}

}  // namespace platform
