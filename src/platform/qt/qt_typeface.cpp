#include <algorithm>
#include <map>
#include <tuple>

#include <QCoreApplication>
#include <QFontDatabase>
#include <QGlyphRun>
#include <QPainterPathStroker>
#include <QRawFont>
#include <QTextLayout>

#include "platform/qt/qt_font.h"
#include "platform/qt/qt_outline.h"
#include "platform/qt/qt_text.h"
#include "platform/typeface.h"

namespace platform {
namespace {

// Fonts are opened at the size that most are designed at, so that nothing is rounded.
constexpr int kDesignEm = 2048;
constexpr double kThickening = kDesignEm / 24.0;
constexpr quint32 kMissingGlyph = 0;

std::filesystem::path fontFolder;
std::filesystem::path loadedFontFolder;

void LoadFontFolder() {
  if (loadedFontFolder == fontFolder) return;
  loadedFontFolder = fontFolder;
  qAddPostRoutine([] { loadedFontFolder.clear(); });
  std::error_code missing;
  for (const auto& file : std::filesystem::directory_iterator(fontFolder, missing))
    QFontDatabase::addApplicationFont(ToQString(file.path().native()));
}

void LoadOwnFonts() {
  LoadFontFolder();
  for (const FontWeight weight : {FontWeight::kRegular, FontWeight::kSemibold, FontWeight::kBold}) {
    for (const bool italic : {false, true}) ToQFont({.weight = weight, .italic = italic});
  }
}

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
  return QFontDatabase::font(family, ToQString(name.style), look::kFontSize);
}

QList<QGlyphRun> GlyphRunsOf(std::u32string_view text, const QFont& font) {
  QTextLayout layout(QString::fromUcs4(text.data(), qsizetype(text.size())), font);
  QTextOption option;
  option.setUseDesignMetrics(true);
  layout.setTextOption(option);
  layout.beginLayout();
  layout.createLine();
  layout.endLayout();
  return layout.glyphRuns();
}

double AdvanceOf(const QRawFont& font, quint32 index) {
  return font.advancesForGlyphIndexes({index}, QRawFont::UseDesignMetrics).value(0).x();
}

}  // namespace

void SetFontFolder(std::filesystem::path folder) {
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
      return std::tuple(QFontDatabase::weight(family, style), QFontDatabase::italic(family, style), style);
    });
    for (const QString& style : styles) names.push_back({face, style.toStdString()});
  }
  return names;
}

FontSpec NearestFontSpec(const TypefaceName& name, int size) {
  const QFont font = FontOfCut(name);
  FontSpec spec = {.face = name.family, .size = size, .italic = font.italic()};
  if (font.weight() >= QFont::DemiBold)
    spec.weight = font.weight() >= QFont::Bold ? FontWeight::kBold : FontWeight::kSemibold;
  return spec;
}

struct Typeface::Loaded {
  explicit Loaded(const QFont& wanted) : font(AtDesignSize(wanted)), raw(QRawFont::fromFont(font)) {
    metrics = {.ascent = raw.ascent() / kDesignEm,
               .descent = raw.descent() / kDesignEm,
               .leading = std::max(raw.leading(), 0.0) / kDesignEm,
               .maxAdvance = raw.maxCharWidth() / kDesignEm,
               .underlineOffset = raw.underlinePosition() / kDesignEm,
               .underlineThickness = raw.lineThickness() / kDesignEm};
  }

  std::pair<QRawFont, quint32> Find(char32_t character) const {
    const bool isBlank = !QChar::isPrint(character) || QChar::isSpace(character);
    const auto shows = [&](const QRawFont& source, quint32 index) {
      return index != kMissingGlyph && (isBlank || !source.pathForGlyph(index).isEmpty());
    };
    const quint32 own = raw.glyphIndexesForString(QString::fromUcs4(&character, 1)).value(0);
    if (shows(raw, own)) return {raw, own};
    for (const QGlyphRun& run : GlyphRunsOf({&character, 1}, font)) {
      const quint32 index = run.glyphIndexes().value(0);
      if (shows(run.rawFont(), index)) return {run.rawFont(), index};
    }
    return {raw, kMissingGlyph};
  }

  Glyph Load(char32_t character) const {
    const auto [source, index] = Find(character);
    QPainterPath path = source.pathForGlyph(index);
    path.setFillRule(Qt::WindingFill);
    double advance = AdvanceOf(source, index);
    if (thickens) {
      QPainterPathStroker pen;
      pen.setWidth(kThickening);
      pen.setJoinStyle(Qt::MiterJoin);
      path = path.united(pen.createStroke(path)).translated(kThickening / 2, 0);
      advance += kThickening;
    }
    const QRectF box = path.boundingRect();
    return {.outline = ToOutline(path, 1.0 / kDesignEm),
            .advance = advance / kDesignEm,
            .box = {box.top() / kDesignEm, box.left() / kDesignEm, box.bottom() / kDesignEm,
                    box.right() / kDesignEm}};
  }

  QFont font;
  QRawFont raw;
  TypefaceMetrics metrics;
  bool thickens = false;
  std::map<char32_t, Glyph> glyphs;
};

Typeface::Typeface(const TypefaceName& name) : loaded_(std::make_shared<Loaded>(FontOfCut(name))) {}

Typeface::Typeface(const std::string& family, FontWeight weight, bool italic)
    : loaded_(std::make_shared<Loaded>(ToQFont({.face = family, .weight = weight, .italic = italic}))) {
  const QString found = loaded_->raw.familyName();
  const auto isHeavy = [&](const QString& style) {
    return QFontDatabase::weight(found, style) >= QFont::DemiBold;
  };
  loaded_->thickens =
      weight == FontWeight::kBold && std::ranges::none_of(QFontDatabase::styles(found), isHeavy);
}

const TypefaceMetrics& Typeface::Metrics() const {
  return loaded_->metrics;
}

const Glyph& Typeface::GlyphOf(char32_t character) const {
  auto known = loaded_->glyphs.find(character);
  if (known == loaded_->glyphs.end())
    known = loaded_->glyphs.emplace(character, loaded_->Load(character)).first;
  return known->second;
}

double Typeface::Kerning(char32_t first, char32_t second) const {
  const char32_t pair[] = {first, second};
  const QList<QGlyphRun> runs = GlyphRunsOf({pair, 2}, loaded_->font);
  // The two may have been joined, or come from different fonts.
  if (runs.size() != 1 || runs[0].positions().size() != 2 || runs[0].isRightToLeft()) return 0;
  const QGlyphRun& run = runs[0];
  const double distance = run.positions()[1].x() - run.positions()[0].x();
  return (distance - AdvanceOf(run.rawFont(), run.glyphIndexes()[0])) / kDesignEm;
}

}  // namespace platform
