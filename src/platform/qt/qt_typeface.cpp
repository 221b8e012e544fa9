/*
 * Turns text into glyph outlines measured in ems, and lists the installed typefaces. A Typeface
 * opens its font at kDesignEm pixels; ShapedLine lets Qt set the text and cuts the line into
 * cells, InkOf takes a cell's path and advance, and ToGlyph divides them by kDesignEm. A letter
 * that the font lacks is sought in another installed font, and failing that gets the missing
 * glyph. Fonts of the program and of the font folder are loaded before a typeface is looked up by
 * name or the list is made.
 */
#include <algorithm>
#include <optional>
#include <tuple>

#include <QCoreApplication>
#include <QFontDatabase>
#include <QGlyphRun>
#include <QPainterPathStroker>
#include <QRawFont>
#include <QTextBoundaryFinder>
#include <QTextLayout>

#include "platform/qt/installed_fonts.h"
#include "platform/qt/qt_font.h"
#include "platform/qt/qt_outline.h"
#include "platform/qt/qt_text.h"
#include "platform/typeface.h"

namespace platform {
namespace {

// Fonts are opened at the size that most are designed at, so that nothing is rounded.
constexpr int kDesignEm = 2048;
// About 85.3 units, or 1/24 em.
constexpr double kThickening = kDesignEm / 24.0;
// Index 0 is what a font draws for characters that it does not have.
constexpr quint32 kMissingGlyph = 0;

std::filesystem::path fontFolder;
// Differs from fontFolder until that is loaded. It is cleared when the toolkit ends, so that a new
// one loads the folder again.
std::filesystem::path loadedFontFolder;

void LoadFontFolder() {
  if (loadedFontFolder == fontFolder) return;
  loadedFontFolder = fontFolder;
  qAddPostRoutine([] { loadedFontFolder.clear(); });
  // With an error code a folder that does not exist counts as empty instead of throwing.
  std::error_code missing;
  for (const auto& file : std::filesystem::directory_iterator(fontFolder, missing))
    QFontDatabase::addApplicationFont(ToQString(file.path().native()));
}

void LoadOwnFonts() {
  LoadFontFolder();
  for (const FontWeight weight : {FontWeight::kRegular, FontWeight::kSemibold, FontWeight::kBold}) {
    // Called only for its side effect, which is to load each cut of the interface face.
    for (const bool italic : {false, true}) ToQFont({.weight = weight, .italic = italic});
  }
}

// The interface face stands second, for letters that the first family lacks. Without hinting the
// outlines keep their designed shape.
QFont AtDesignSize(QFont font) {
  font.setFamilies({font.family(), ToQString(kInterfaceFace)});
  font.setPixelSize(kDesignEm);
  font.setHintingPreference(QFont::PreferNoHinting);
  font.setStyleStrategy(QFont::ForceOutline);
  return font;
}

QFont FontOfCut(const TypefaceName& name) {
  LoadOwnFonts();
  const QString family = ToQString(name.family);
  if (!QFontDatabase::hasFamily(family)) return ToQFont();
  // The size given here does not matter to a Typeface, as AtDesignSize replaces it.
  return QFontDatabase::font(family, ToQString(name.style), look::kFontSize);
}

// The toolkit's smallest. Where letters are spaced it sets no ligatures but those that a script needs: others
// would keep letters from being spaced, and change words that are in files.
constexpr double kLetterSpacing = 1 / 64.0;

// What a line has for one letter with its marks, or for some letters that are drawn as one.
struct LineCell {
  // The cell covers the text from here up to, but not including, to, counted in UTF-16 units.
  qsizetype from;
  qsizetype to;
  QList<QGlyphRun> runs;

  QRectF Box() const {
    QRectF box;
    for (const QGlyphRun& run : runs) box |= run.boundingRect();
    return box;
  }
  bool Lacks() const {
    return runs.isEmpty() || std::ranges::any_of(runs, [](const QGlyphRun& run) {
             return run.glyphIndexes().contains(kMissingGlyph);
           });
  }
};

// Asked for a part of a ligature, Qt answers with the whole glyph and marks the run. Two
// neighbours therefore share one if their first glyph and its position are the same.
bool IsInSameLigature(const LineCell& before, const LineCell& after) {
  const auto start = [](const LineCell& cell) {
    return std::pair(cell.runs[0].glyphIndexes().value(0), cell.runs[0].positions().value(0));
  };
  return !before.runs.isEmpty() && !after.runs.isEmpty() &&
         after.runs[0].flags() & QGlyphRun::SplitLigature && start(before) == start(after);
}

// Outlines that were asked for before: to fetch one takes longer than all the rest.
class GlyphPaths {
public:
  // The reference holds only until the next call, which may move the table's entries.
  const QPainterPath& Find(const QRawFont& font, quint32 glyph) {
    QPainterPath& path = paths_[{font, glyph}];
    if (path.isEmpty()) path = font.pathForGlyph(glyph);
    return path;
  }

private:
  QHash<std::pair<QRawFont, quint32>, QPainterPath> paths_;
};

// A text as the toolkit sets it in one line.
class ShapedLine {
public:
  ShapedLine(const QString& text, QFont font, Kerning kerning) {
    font.setKerning(kerning == Kerning::kOfFont);
    font.setLetterSpacing(QFont::AbsoluteSpacing, kLetterSpacing);
    QTextLayout layout(text, font);
    QTextOption option;
    option.setUseDesignMetrics(true);
    layout.setTextOption(option);
    layout.beginLayout();
    // No width is set, so the whole text goes into this one line.
    const QTextLine line = layout.createLine();
    layout.endLayout();

    baseline_ = line.ascent();
    for (int from = 0, to = 0; from < text.size(); from = to) {
      // Steps over a letter together with its marks.
      to = layout.nextCursorPosition(from);
      LineCell cell = {from, to, line.glyphRuns(from, to - from)};
      if (!cells_.empty() && IsInSameLigature(cells_.back(), cell)) {
        const int start = int(cells_.back().from);
        // The runs are fetched again for the joined range: cells 3 to 4 and 4 to 5 become one from
        // 3 to 5, and the glyph is drawn once.
        cells_.back() = {start, to, line.glyphRuns(start, to - start)};
      } else {
        cells_.push_back(std::move(cell));
      }
    }
    // Text that runs from right to left comes out of the loop in reading order, but callers expect
    // the order on the line. Cells with the same left edge keep their order in the text.
    std::ranges::stable_sort(cells_, {}, [](const LineCell& cell) { return cell.Box().left(); });
  }

  // From left to right.
  const std::vector<LineCell>& Cells() const { return cells_; }

  // Moves the outlines so that the cell's left edge and the baseline are at zero. The winding fill
  // keeps overlapping marks from cutting holes into their letter.
  QPainterPath PathOf(const LineCell& cell, GlyphPaths& paths) const {
    const QPointF start(cell.Box().left(), baseline_);
    QPainterPath path;
    path.setFillRule(Qt::WindingFill);
    for (const QGlyphRun& run : cell.runs) {
      for (qsizetype index = 0; index < run.glyphIndexes().size(); ++index) {
        path.addPath(
            paths.Find(run.rawFont(), run.glyphIndexes()[index]).translated(run.positions()[index] - start));
      }
    }
    return path;
  }

private:
  double baseline_ = 0;
  std::vector<LineCell> cells_;
};

struct Ink {
  QPainterPath path;
  double advance;
};

// Nothing where a font lacks the letter, or has it only as a picture. A blank has no ink, and what only
// steers others has no width either.
std::optional<Ink> InkOf(const ShapedLine& line, const LineCell& cell, QChar first, GlyphPaths& paths) {
  // Takes off the spacing that ShapedLine added.
  const double advance = std::max(cell.Box().width() - kLetterSpacing, 0.0);
  const QPainterPath path = line.PathOf(cell, paths);
  if (cell.Lacks() || (path.isEmpty() && advance > 1 && !first.isSpace())) return std::nullopt;
  return Ink{path, advance};
}

// Searches by the first character alone, so InkOf still has to check that the marks are there too.
// The letter must not be empty.
std::optional<Ink> InkFromAnyFont(const QString& letter, GlyphPaths& paths) {
  const QString family = FamilyWithOutlineOf(letter.toStdU32String()[0]);
  if (family.isEmpty()) return std::nullopt;
  const ShapedLine line(letter, AtDesignSize(QFont(family)), Kerning::kNone);
  return InkOf(line, line.Cells()[0], letter[0], paths);
}

// Goes by the first character; marks, which are transparent to joining, do not count.
bool IsOfJoinedScript(const QString& letter) {
  const QChar::JoiningType type = QChar::joiningType(letter.toUcs4().at(0));
  return type != QChar::Joining_None && type != QChar::Joining_Transparent;
}

// Outlines have one colour, so the characters that give an emoji the colour of a skin become invisible ones.
QString TextToSet(std::u32string_view text) {
  std::u32string plain(text);
  for (char32_t& character : plain) {
    if (character < U' ') character = U' ';
    if (character >= U'\U0001F3FB' && character <= U'\U0001F3FF') character = U'\uFE0F';
  }
  return QString::fromStdU32String(plain);
}

QStringList LettersOf(const QString& text) {
  QStringList letters;
  QTextBoundaryFinder ends(QTextBoundaryFinder::Grapheme, text);
  for (qsizetype from = 0, to = 0; (to = ends.toNextBoundary()) > 0; from = to)
    letters.push_back(text.mid(from, to - from));
  return letters;
}

}  // namespace

void SetFontFolder(std::filesystem::path folder) {
  // Takes effect when fonts are next loaded; those of an earlier folder stay.
  fontFolder = std::move(folder);
}

std::vector<TypefaceName> InstalledTypefaces() {
  LoadOwnFonts();
  std::vector<TypefaceName> names;
  for (const std::string& face : InstalledFaces()) {
    const QString family = ToQString(face);
    if (QFontDatabase::isPrivateFamily(family) || !QFontDatabase::isSmoothlyScalable(family)) continue;
    QStringList styles = QFontDatabase::styles(family);
    std::ranges::sort(styles, {}, [&](const QString& style) {
      // By weight, then upright before italic, then name: Regular, Italic, Bold, Bold Italic.
      return std::tuple(QFontDatabase::weight(family, style), QFontDatabase::italic(family, style), style);
    });
    for (const QString& style : styles) names.push_back({face, style.toStdString()});
  }
  return names;
}

FontSpec NearestFontSpec(const TypefaceName& name, int size) {
  const QFont font = FontOfCut(name);
  // Keeps the family that was asked for, even if FontOfCut had to fall back to another font.
  FontSpec spec = {.face = name.family, .size = size, .italic = font.italic()};
  // Weights from 600 up to 699 become semibold and those from 700 bold; lighter ones keep the
  // default of FontSpec.
  if (font.weight() >= QFont::DemiBold)
    spec.weight = font.weight() >= QFont::Bold ? FontWeight::kBold : FontWeight::kSemibold;
  return spec;
}

struct Typeface::Loaded {
  explicit Loaded(const QFont& wanted) : font(AtDesignSize(wanted)), raw(QRawFont::fromFont(font)) {
    metrics = {.ascent = raw.ascent() / kDesignEm,
               .descent = raw.descent() / kDesignEm,
               .leading = std::max(raw.leading(), 0.0) / kDesignEm,
               .underlineOffset = raw.underlinePosition() / kDesignEm};
  }

  std::vector<Glyph> SetLine(const QString& text, Kerning kerning) const {
    const ShapedLine line(text, font, kerning);
    std::vector<Glyph> glyphs;
    bool wasJoined = false;
    for (const LineCell& cell : line.Cells()) {
      // Cells count UTF-16 units, but Glyph::length counts characters: an emoji that takes two
      // units has length 1.
      const QString letter = text.mid(cell.from, cell.to - cell.from);
      std::optional<Ink> ink = InkOf(line, cell, letter[0], paths);
      if (!ink) ink = InkFromAnyFont(letter, paths);
      Glyph glyph = ToGlyph(ink.value_or(Ink{raw.pathForGlyph(kMissingGlyph), AdvanceOfMissing()}));
      glyph.isMissing = !ink;
      glyph.length = int(letter.toUcs4().size());

      const bool isJoined = IsOfJoinedScript(letter);
      // The glyphs go from left to right, so the one marked here is the left neighbour, whatever
      // the direction of the script.
      if (isJoined && wasJoined) glyphs.back().joinsNext = true;
      wasJoined = isJoined;
      glyphs.push_back(std::move(glyph));
    }
    return glyphs;
  }

  double AdvanceOfMissing() const {
    return raw.advancesForGlyphIndexes({kMissingGlyph}, QRawFont::UseDesignMetrics).value(0).x();
  }

  Glyph ToGlyph(Ink ink) const {
    ink.path.setFillRule(Qt::WindingFill);
    if (thickens) {
      QPainterPathStroker pen;
      pen.setWidth(kThickening);
      pen.setJoinStyle(Qt::MiterJoin);
      // The stroke adds half its width on either side. Moving the result by that half keeps the
      // left edge in place, and the advance grows by the full width to keep the gap to the next
      // letter.
      ink.path = ink.path.united(pen.createStroke(ink.path)).translated(kThickening / 2, 0);
      ink.advance += kThickening;
    }
    const QRectF box = ink.path.boundingRect();
    return {.outline = ToOutline(ink.path, 1.0 / kDesignEm),
            .advance = ink.advance / kDesignEm,
            .box = {box.top() / kDesignEm, box.left() / kDesignEm, box.bottom() / kDesignEm,
                    box.right() / kDesignEm}};
  }

  QFont font;
  QRawFont raw;
  TypefaceMetrics metrics;
  bool thickens = false;
  // Mutable because SetLine is const but fills it.
  mutable GlyphPaths paths;
};

Typeface::Typeface(const TypefaceName& name) : loaded_(std::make_shared<Loaded>(FontOfCut(name))) {}

Typeface::Typeface(const std::string& family, FontWeight weight, bool italic) {
  auto loaded = std::make_shared<Loaded>(ToQFont({.face = family, .weight = weight, .italic = italic}));
  // The family that was really opened, which may be a fallback, decides whether a bold cut exists.
  const QString found = loaded->raw.familyName();
  const auto isHeavy = [&](const QString& style) {
    return QFontDatabase::weight(found, style) >= QFont::DemiBold;
  };
  // Bold is imitated only where no style of the family is semibold or heavier.
  loaded->thickens =
      weight == FontWeight::kBold && std::ranges::none_of(QFontDatabase::styles(found), isHeavy);
  loaded_ = std::move(loaded);
}

const TypefaceMetrics& Typeface::Metrics() const {
  return loaded_->metrics;
}

std::vector<Glyph> Typeface::SetLine(std::u32string_view line, Kerning kerning) const {
  return loaded_->SetLine(TextToSet(line), kerning);
}

// Sets each letter by itself, so there is neither kerning nor joining between them.
std::vector<Glyph> Typeface::SetApart(std::u32string_view text) const {
  std::vector<Glyph> glyphs;
  for (const QString& letter : LettersOf(TextToSet(text)))
    glyphs.push_back(loaded_->SetLine(letter, Kerning::kNone).at(0));
  return glyphs;
}

std::u32string Typeface::MissingLetters(std::u32string_view text) const {
  QStringList letters = LettersOf(TextToSet(text));
  // Each missing letter is named once, in the order of first appearance. One that any installed
  // font can supply is not missing.
  letters.removeDuplicates();
  std::u32string missing;
  for (const QString& letter : letters) {
    if (loaded_->SetLine(letter, Kerning::kNone).at(0).isMissing) missing += letter.toStdU32String();
  }
  return missing;
}

}  // namespace platform
