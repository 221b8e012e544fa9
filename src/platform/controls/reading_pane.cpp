/*
 * Shows Markdown in a text browser and replaces the formats that Qt's import gives it. SetMarkdown
 * loads the text first, since loading discards earlier formats, then styles the blocks and last
 * the tables. Highlight lays marks over the document without changing it, so Text stays the same
 * after a search. A clicked link goes out through onLink.
 */
#include "platform/controls/reading_pane.h"

#include <QScrollBar>
#include <QTextBlock>
#include <QTextBrowser>
#include <QTextTable>

#include "platform/look.h"
#include "platform/qt/qt_font.h"
#include "platform/qt/qt_text.h"

namespace platform {
namespace {

constexpr int kReadingSize = 14;
constexpr int kReadingMargin = 22;
constexpr int kReadingLinePercent = 112;
constexpr int kTitleSize = 22;
constexpr int kHeadingSize = 16;
constexpr int kListIndent = 26;
constexpr int kCellPadding = 3;
constexpr int kFirstColumnWidth = 190;
constexpr look::Color kMarkerPen = 0xffec99;

QTextBrowser& AsBrowser(QWidget& widget) {
  return static_cast<QTextBrowser&>(widget);
}

// Loops over a copy of the block's format ranges, so setting formats here does not disturb it.
// Weights above normal become demi-bold, in headings and elsewhere.
void StyleLetters(const QTextBlock& block) {
  const int level = block.blockFormat().headingLevel();
  for (const QTextLayout::FormatRange& range : block.textFormats()) {
    QTextCharFormat format = range.format;
    if (format.isAnchor()) format.setForeground(QColor(look::kAccent));
    if (level > 0 || format.fontWeight() > QFont::Normal) format.setFontWeight(QFont::DemiBold);
    if (level > 0) {
      // A heading's relative size would compete with the pixel size, so it is removed first.
      format.clearProperty(QTextFormat::FontSizeAdjustment);
      format.setProperty(QTextFormat::FontPixelSize, level == 1 ? kTitleSize : kHeadingSize);
    }
    QTextCursor letters(block);
    // A range counts from the start of its block: in a block at 120, a range at 5 of length 3
    // selects 125 to 128.
    letters.setPosition(block.position() + range.start);
    letters.setPosition(letters.position() + range.length, QTextCursor::KeepAnchor);
    letters.setCharFormat(format);
  }
}

void StyleParagraph(const QTextBlock& block) {
  QTextCursor cursor(block);
  // Paragraphs in table cells keep their format; there the cell padding makes the space.
  if (cursor.currentTable()) return;
  QTextBlockFormat format = block.blockFormat();
  format.setTopMargin(format.headingLevel() > 1 ? look::kGroupGap : 0);
  format.setBottomMargin(block.textList() ? look::kGap * 3 / 4 : look::kGap);
  format.setLineHeight(kReadingLinePercent, QTextBlockFormat::ProportionalHeight);
  cursor.setBlockFormat(format);
}

void StyleTable(QTextTable& table) {
  QTextTableFormat format = table.format();
  format.setBorder(0);
  format.setTopMargin(look::kGap);
  format.setBottomMargin(look::kGap);
  format.setCellSpacing(0);
  format.setCellPadding(kCellPadding);
  format.setColumnWidthConstraints({QTextLength(QTextLength::FixedLength, kFirstColumnWidth)});
  table.setFormat(format);
}

}  // namespace

ReadingPane::ReadingPane() : Control(std::make_unique<QTextBrowser>()) {
  QTextBrowser& browser = AsBrowser(Widget());
  browser.setOpenLinks(false);
  browser.setContextMenuPolicy(Qt::NoContextMenu);
  browser.setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
  QFont font = ToQFont();
  font.setPixelSize(kReadingSize);
  browser.setFont(font);
  QObject::connect(&browser, &QTextBrowser::anchorClicked,
                   [this](const QUrl& target) { Notify(onLink, target.toString().toStdString()); });
}

// Markdown heeds no style sheet, so the look is put on afterwards.
void ReadingPane::SetMarkdown(std::string_view markdown) {
  QTextBrowser& browser = AsBrowser(Widget());
  QTextDocument& document = *browser.document();
  // Old marks hold cursors into the text that is about to go.
  browser.setExtraSelections({});
  document.setMarkdown(
      ToQString(markdown),
      QTextDocument::MarkdownFeatures(QTextDocument::MarkdownDialectGitHub) | QTextDocument::MarkdownNoHTML);
  document.setDocumentMargin(kReadingMargin);
  document.setIndentWidth(kListIndent);
  for (QTextBlock block = document.begin(); block.isValid(); block = block.next()) {
    StyleLetters(block);
    StyleParagraph(block);
  }
  for (QTextFrame* frame : document.rootFrame()->childFrames()) {
    if (auto* table = qobject_cast<QTextTable*>(frame)) StyleTable(*table);
  }
  browser.moveCursor(QTextCursor::Start);
  browser.verticalScrollBar()->setValue(0);
}

void ReadingPane::Highlight(std::span<const std::string> words) {
  QTextBrowser& browser = AsBrowser(Widget());
  QTextCharFormat marked;
  marked.setBackground(QColor(kMarkerPen));
  QList<QTextEdit::ExtraSelection> marks;
  QTextCursor first;
  for (const std::string& word : words) {
    // Each search goes on from the end of the last hit, so hits of one word do not overlap: "aa"
    // is found twice in "aaaa". A null cursor starts at the top, and a null result ends the loop.
    for (QTextCursor place; !(place = browser.document()->find(ToQString(word), place)).isNull();) {
      marks.push_back({place, marked});
      // The words come in any order: hits at 80 and then at 12 leave the view at 12.
      if (first.isNull() || place < first) first = place;
    }
  }
  browser.setExtraSelections(marks);
  if (first.isNull()) return;
  // Without this the first hit would be shown as selected, over its mark.
  first.clearSelection();
  browser.setTextCursor(first);
}

std::string ReadingPane::Text() const {
  return AsBrowser(Widget()).toPlainText().toStdString();
}

}  // namespace platform
