#include "platform/controls/text_fields.h"

#include <algorithm>

#include <QLineEdit>
#include <QPlainTextEdit>
#include <QScrollBar>
#include <QValidator>

#include "platform/desktop.h"
#include "platform/look.h"
#include "platform/qt/qt_text.h"

namespace platform {
namespace {

// Its text starts where that of a one-line field does.
class PaddedArea : public QPlainTextEdit {
public:
  PaddedArea() {
    const int side = look::kFieldPadding - frameWidth();
    document()->setDocumentMargin(0);
    setViewportMargins(side, 1, side, 1);
    // It is not seen until there is something to scroll. One that came and went would change where lines
    // break, and with some texts Qt would show and hide it without end.
    setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOn);
  }
};

// What is pasted may hold line breaks, which nobody would see in the name of a file.
class OneLine : public QValidator {
public:
  using QValidator::QValidator;

  State validate(QString& text, int&) const override {
    const auto isBreak = [](QChar character) {
      return character.category() == QChar::Other_Control || character == QChar::LineSeparator ||
             character == QChar::ParagraphSeparator;
    };
    if (std::ranges::any_of(std::as_const(text), isBreak)) std::ranges::replace_if(text, isBreak, QChar(' '));
    return Acceptable;
  }
};

QLineEdit& AsLine(QWidget& widget) {
  return static_cast<QLineEdit&>(widget);
}

QPlainTextEdit& AsArea(QWidget& widget) {
  return static_cast<QPlainTextEdit&>(widget);
}

// Qt counts an emoji as two.
int PlaceOf(const QString& text, int character) {
  const QList<uint> characters = text.toUcs4();
  const qsizetype count = std::clamp<qsizetype>(character, 0, characters.size());
  return int(QString::fromUcs4(reinterpret_cast<const char32_t*>(characters.data()), count).size());
}

int LengthOf(const QPlainTextEdit& area) {
  return area.document()->characterCount() - 1;
}

}  // namespace

void TextEntry::SelectAll() {
  Select(0, std::numeric_limits<int>::max());
}

TextField::TextField() : TextEntry(std::make_unique<QLineEdit>()) {
  AsLine(Widget()).setValidator(new OneLine(&Widget()));
  // Not textEdited, which leaves out what is written for a user by a screen reader.
  QObject::connect(&AsLine(Widget()), &QLineEdit::textChanged, [this] { Notify(onEdit); });
}

void TextField::SetText(std::string_view text) {
  const QSignalBlocker quiet(Widget());
  const QString shown = ToQString(text);
  AsLine(Widget()).setMaxLength(std::max(maxLength_, static_cast<int>(shown.size())));
  AsLine(Widget()).setText(shown);
}

std::string TextField::Text() const {
  return AsLine(Widget()).text().toStdString();
}

void TextField::SetMaxLength(int length) {
  maxLength_ = length;
  SetText(Text());
}

void TextField::Select(int start, int end) {
  QLineEdit& line = AsLine(Widget());
  start = PlaceOf(line.text(), start);
  line.setSelection(start, PlaceOf(line.text(), end) - start);
}

void TextField::SetAlignment(Alignment alignment) {
  AsLine(Widget()).setAlignment(ToQAlignment(alignment) | Qt::AlignVCenter);
}

TextArea::TextArea() : TextEntry(std::make_unique<PaddedArea>()) {
  QObject::connect(&AsArea(Widget()), &QPlainTextEdit::textChanged, [this] {
    DropExcess();
    Notify(onEdit);
  });
}

void TextArea::SetText(std::string_view text) {
  const QSignalBlocker quiet(Widget());
  AsArea(Widget()).setPlainText(ToQString(text));
  length_ = LengthOf(AsArea(Widget()));
}

std::string TextArea::Text() const {
  return AsArea(Widget()).toPlainText().toStdString();
}

void TextArea::SetMaxLength(int length) {
  maxLength_ = length;
}

void TextArea::Select(int start, int end) {
  const QString text = AsArea(Widget()).toPlainText();
  QTextCursor cursor = AsArea(Widget()).textCursor();
  cursor.setPosition(PlaceOf(text, start));
  cursor.setPosition(PlaceOf(text, end), QTextCursor::KeepAnchor);
  AsArea(Widget()).setTextCursor(cursor);
}

void TextArea::SetColors(Pixel text, Pixel ground) {
  QPalette palette = Widget().palette();
  palette.setColor(QPalette::Text, QColor::fromRgb(text));
  palette.setColor(QPalette::Base, QColor::fromRgb(ground));
  Widget().setPalette(palette);
  AsArea(Widget()).verticalScrollBar()->setPalette(QPalette(palette.base().color(), palette.base().color()));
}

bool TextArea::KeepsKey(const KeyEvent& key) const {
  return key.key == Key::kReturn || key.key == Key::kEnter;
}

// What was typed or pasted last ends at the cursor.
void TextArea::DropExcess() {
  QPlainTextEdit& area = AsArea(Widget());
  const int allowed = std::max(maxLength_, length_);
  const QSignalBlocker quiet(area);
  QTextCursor cursor = area.textCursor();
  if (LengthOf(area) > allowed) {
    cursor.joinPreviousEditBlock();
    cursor.movePosition(QTextCursor::PreviousCharacter, QTextCursor::KeepAnchor, LengthOf(area) - allowed);
    cursor.removeSelectedText();
    cursor.endEditBlock();
    Beep();
  }
  length_ = LengthOf(area);
}

}  // namespace platform
