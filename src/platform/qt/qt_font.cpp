/*
 * Measures, wraps and draws text with Qt, and loads the program's own interface fonts when they
 * are first needed. ToQFont turns a FontSpec into a QFont; Font keeps it with its metrics in a
 * cache, so that equal specs share one Loaded. Narrow text is laid out at full width and squeezed
 * by a scale, which Width, Wrap and Draw must apply alike. The caches are emptied when the Qt
 * application ends, and fill again if another one starts.
 */
#include "platform/qt/qt_font.h"

#include <algorithm>
#include <map>
#include <set>

#include <QFontDatabase>
#include <QFontMetrics>
#include <QGuiApplication>
#include <QPainter>
#include <QTextLayout>
#include <QtMath>

#include "core/failure.h"
#include "platform/qt/installed_fonts.h"
#include "platform/qt/qt_geometry.h"
#include "platform/qt/qt_image.h"
#include "platform/qt/qt_text.h"

// Qt's macro only works outside every namespace.
static void RegisterFontFiles() {
  Q_INIT_RESOURCE(interface_font);
}

namespace platform {
namespace {

constexpr double kNarrowScale = 0.8;

// As cmake/interface_font.cmake names it.
std::string FileOfCut(const FontSpec& spec) {
  if (spec.weight == FontWeight::kRegular) return spec.italic ? "Italic" : "Regular";
  return std::string(spec.weight == FontWeight::kBold ? "Bold" : "Semibold")
      .append(spec.italic ? "Italic" : "");
}

// Fonts that the program adds replace installed ones of the same name, for as long as the toolkit runs. Each
// takes a millisecond, so none is added before it is asked for.
void LoadInterfaceFace(const FontSpec& spec = {}) {
  static std::set<std::string> loaded;
  // Empty means the first call since the toolkit started, so the resource and the cleanup are
  // registered once for each run of it.
  if (loaded.empty()) {
    RegisterFontFiles();
    qAddPostRoutine([] { loaded.clear(); });
  }
  const auto [file, isNew] = loaded.insert(FileOfCut(spec));
  if (isNew && QFontDatabase::addApplicationFont(":/fonts/" + ToQString(*file)) < 0) FailProgramError();
}

void AppendLines(const QString& paragraph, const QFont& font, const QTextOption& option, double width,
                 std::vector<std::string>& lines) {
  QTextLayout layout(paragraph, font);
  layout.setTextOption(option);
  layout.beginLayout();
  for (QTextLine line = layout.createLine(); line.isValid(); line = layout.createLine()) {
    // The width must be set before the text range is read, because this is what breaks the line.
    // An empty paragraph still yields one line, so blank lines are kept.
    line.setLineWidth(width);
    QString words = paragraph.mid(line.textStart(), line.textLength());
    while (words.endsWith(' ')) words.chop(1);
    lines.push_back(words.toStdString());
  }
  layout.endLayout();
}

}  // namespace

QFont ToQFont(const FontSpec& spec) {
  LoadInterfaceFace(spec);
  // The program's own faces need no lookup; any other face that is not installed gives way to the
  // interface face.
  const bool installed = spec.face == kInterfaceFace || spec.face == kFixedPitchFace ||
                         QFontDatabase::hasFamily(ToQString(spec.face));
  QFont font(ToQString(installed ? spec.face : kInterfaceFace));
  font.setPixelSize(std::max(spec.size, 1));
  font.setWeight(QFont::Weight(spec.weight));
  font.setItalic(spec.italic);
  font.setUnderline(spec.underline);
  font.setStrikeOut(spec.strikeOut);
  // Any other stretch could bring in an installed condensed cut of the face.
  font.setStretch(QFont::Unstretched);
  // Full hinting, which a desktop may ask for, would change the widths.
  font.setHintingPreference(QFont::PreferVerticalHinting);
  return font;
}

// What equal Fonts share. The members are initialized in the order of their declaration: font
// needs the spec, measure the font, and the metrics all of them.
struct Font::Loaded {
  explicit Loaded(const FontSpec& wanted) : spec(wanted), font(ToQFont(wanted)), measure(font) {
    metrics = {.ascent = measure.ascent(),
               .descent = measure.descent(),
               .leading = std::max(measure.leading(), 0),
               .averageWidth = Scaled(measure.averageCharWidth()),
               .maxWidth = Scaled(measure.maxWidth())};
  }

  double WidthScale() const { return spec.narrow ? kNarrowScale : 1; }
  // Rounds up, so that text never gets less room than it needs: a width of 11 in a narrow font is
  // 8.8 and becomes 9.
  int Scaled(int width) const { return qCeil(width * WidthScale()); }

  FontSpec spec;
  QFont font;
  QFontMetrics measure;
  FontMetrics metrics;
};

Font::Font(const FontSpec& spec) {
  static std::map<FontSpec, std::shared_ptr<const Loaded>> cache;
  // Fonts that outlive the cache keep their Loaded through their own pointer.
  if (cache.empty()) qAddPostRoutine([] { cache.clear(); });
  auto& entry = cache[spec];
  if (!entry) entry = std::make_shared<const Loaded>(spec);
  loaded_ = entry;
}

const FontSpec& Font::Spec() const {
  return loaded_->spec;
}

const FontMetrics& Font::Metrics() const {
  return loaded_->metrics;
}

int Font::Width(std::string_view text) const {
  return loaded_->Scaled(loaded_->measure.horizontalAdvance(ToQString(text)));
}

std::vector<std::string> Font::Wrap(std::string_view text, int width) const {
  QTextOption option;
  option.setWrapMode(QTextOption::WrapAtWordBoundaryOrAnywhere);
  // The layout works in widths before squeezing, so limits are divided by the scale: 80 pixels in
  // a narrow font allow 100, and half a pixel more below.
  option.setTabStopDistance(Metrics().TabDistance() / loaded_->WidthScale());

  std::vector<std::string> lines;
  for (const QString& paragraph : ToQString(text).split('\n')) {
    // Width rounds, so a text may need up to half a pixel more than it was measured.
    AppendLines(paragraph, loaded_->font, option, width / loaded_->WidthScale() + 0.5, lines);
  }
  return lines;
}

void Font::Draw(Image& image, const Region& deviceClip, LongPoint baseline, std::string_view text,
                Pixel color) const {
  const Region clip = deviceClip & image.DeviceBounds();
  if (clip.IsEmpty() || text.empty()) return;

  QImage view = ViewAsQImage(image);
  // With a ratio of 1 the painter works in device pixels, as the clip does. The clip must be set
  // before the painter is moved and scaled, or it would be transformed too.
  view.setDevicePixelRatio(1);
  QPainter painter(&view);
  painter.setClipRegion(ToQRegion(clip));
  painter.translate(image.ToDevice(baseline.h), image.ToDevice(baseline.v));
  painter.scale(image.Ratio(), image.Ratio());
  painter.scale(loaded_->WidthScale(), 1);
  painter.setFont(loaded_->font);
  // Pixels have their colours multiplied by alpha, but QColor expects them plain.
  painter.setPen(QColor::fromRgba(qUnpremultiply(color)));
  painter.drawText(QPointF(), ToQString(text));
}

std::vector<std::string> InstalledFaces() {
  // Comes first because FollowInstalledFonts adds a font from the resource that this registers.
  LoadInterfaceFace();
  FollowInstalledFonts();
  std::vector<std::string> faces;
  for (const QString& family : QFontDatabase::families()) {
    // A family that is installed twice comes with its makers in brackets.
    faces.push_back(family.section(" [", 0, 0).toStdString());
  }
  // Sorting puts equal names side by side, where unique can find them.
  std::ranges::sort(faces);
  faces.erase(std::ranges::unique(faces).begin(), faces.end());
  return faces;
}

// Qt keeps references to the count and the arguments, so they must live as long as the
// application. It is declared last and therefore destroyed first.
struct FontsWithoutDisplay::Toolkit {
  std::string words[3] = {"fonts", "-platform", "offscreen"};
  char* arguments[4] = {words[0].data(), words[1].data(), words[2].data(), nullptr};
  int count = 3;
  QGuiApplication application{count, arguments};
};

FontsWithoutDisplay::FontsWithoutDisplay() {
  // If an application exists already, its fonts are used and toolkit_ stays empty.
  if (!QCoreApplication::instance()) toolkit_ = std::make_unique<Toolkit>();
}

FontsWithoutDisplay::~FontsWithoutDisplay() = default;

}  // namespace platform
