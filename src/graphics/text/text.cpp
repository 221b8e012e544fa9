/*
 * Measures, draws, wraps and shortens text in the font that a port's text state describes. Each
 * public function makes the font once and hands it down. Drawing runs from DrawTextRun or
 * DrawTextInBox through DrawStyled, which handles outlines, to DrawGlyphs, which paints inside the
 * clip and treats one-bit ports apart. Only DrawTextRun moves the pen.
 */
#include "graphics/text/text.h"

#include <algorithm>
#include <vector>

#include "foundation/text/text.h"
#include "graphics/ports/port.h"

namespace {

constexpr std::string_view kEllipsis = "…";

platform::Font PortFont(const GraphicsPort& port) {
  const TextState& text = port.State().text;
  return platform::Font(ToFontSpec(text.font, text.face, text.size));
}

// A bitmap takes every grey for black, which would make smoothed letters fat.
void FillHalfCovered(platform::Image& image, const platform::Image& coverage, platform::Pixel color) {
  // The top byte is the coverage: 128 and more gives the full colour, 127 and less keeps the pixel
  // as it was.
  std::ranges::transform(
      image.Pixels(), coverage.Pixels(), image.Pixels().begin(),
      [=](platform::Pixel pixel, platform::Pixel cover) { return cover >> 24 >= 128 ? color : pixel; });
}

void DrawGlyphs(GraphicsPort& port, const platform::Font& font, LongPoint baseline, std::string_view text,
                RGB16Color color) {
  // Slanted and accented letters reach beyond their cells.
  const int margin = 2 * font.Metrics().Height();
  // A flat rectangle along the baseline, grown on all sides: with a height of 15 it reaches 30
  // beyond the text each way. Ink outside it would be cut off.
  const LongRect reach = LongRect::At(baseline, {0, font.Width(text)}).InsetByPoint({-margin, -margin});

  // Relative to the port's top left. Taking off a band's offset below makes it relative to the
  // image, so that all bands continue the same letters.
  const LongPoint start = baseline - port.State().origin;
  port.Paint(port.ToDevice(reach), [&](platform::Image& image, const Region& area, LongPoint offset) {
    // Only ports of ratio 1 are painted in bands, so the offset is logical too.
    if (port.GetPortPixMap().depth != PixelDepth::kOneBit) {
      return font.Draw(image, area, start - offset, text, ToPixel(color));
    }
    // The letters go onto an empty image of the same size first, as their coverage cannot be told
    // from the background once they are blended. Drawing them within the area also keeps the clip,
    // because FillHalfCovered itself goes over the whole image.
    platform::Image coverage(image.Size(), 1, 0);
    font.Draw(coverage, area, start - offset, text, platform::kBlackPixel);
    FillHalfCovered(image, coverage, ToPixel(color));
  });
}

void DrawStyled(GraphicsPort& port, const platform::Font& font, LongPoint baseline, std::string_view text) {
  const PortState& state = port.State();
  if (!(state.text.face & kFaceOutline)) return DrawGlyphs(port, font, baseline, text, state.foreColor);

  // Eight copies, each one logical pixel off, form the rim. The letters in the background colour
  // must come last, or the copies would cover them.
  for (const int v : {-1, 0, 1}) {
    for (const int h : {-1, 0, 1}) {
      if (v != 0 || h != 0) DrawGlyphs(port, font, baseline + LongPoint{v, h}, text, state.foreColor);
    }
  }
  DrawGlyphs(port, font, baseline, text, state.backColor);
}

// A line of a text box, cut at its tabs.
struct TabbedLine {
  // The text is a view into the line given to the constructor, which must outlive the runs.
  struct Run {
    int start;
    std::string_view text;
  };

  TabbedLine(const platform::Font& font, std::string_view line) {
    // At least 1, because the loop divides by it.
    const int tabDistance = std::max(font.Metrics().TabDistance(), 1);
    // Each tab leads to the next stop strictly beyond the text: with stops 32 apart, a run ending
    // at 10 is followed by one at 32, and a run ending at 32 by one at 64. An empty line still
    // gets one empty run.
    for (int start = 0;; start = (width / tabDistance + 1) * tabDistance) {
      const size_t tab = line.find('\t');
      runs.push_back({start, line.substr(0, tab)});
      width = start + font.Width(runs.back().text);
      if (tab == std::string_view::npos) break;
      line.remove_prefix(tab + 1);
    }
  }

  std::vector<Run> runs;
  int width = 0;
};

// The room is what the line leaves free. If it is negative, a right-justified line starts left of
// the box, and the clip cuts it there.
int Indent(Justification justification, int room) {
  switch (justification) {
    case Justification::kRight: return room;
    case Justification::kCenter: return room / 2;
    case Justification::kLeft: break;
  }
  return 0;
}

}  // namespace

void SetPortTextStyle(GraphicsPort& port, const TextStyle& style) {
  // Replaces the whole text state; the pen and the background colour stay.
  port.State().text = {.font = style.font, .face = style.face, .size = style.size};
  port.State().foreColor = style.color;
}

platform::FontMetrics GetFontMetricsInfo(const GraphicsPort& port) {
  return PortFont(port).Metrics();
}

int MeasureTextWidth(const GraphicsPort& port, std::string_view text) {
  return PortFont(port).Width(text);
}

void DrawTextRun(GraphicsPort& port, std::string_view text) {
  const platform::Font font = PortFont(port);
  LongPoint& pen = port.State().pen.location;
  DrawStyled(port, font, pen, text);
  // By the full width, even where the clip hid the text, so that the next run joins on.
  pen.h += font.Width(text);
}

int MeasureTextBox(const GraphicsPort& port, std::string_view text, int width) {
  const platform::Font font = PortFont(port);
  return int(font.Wrap(text, width).size()) * font.Metrics().LineSpacing();
}

void DrawTextInBox(GraphicsPort& port, std::string_view text, const LongRect& box,
                   Justification justification) {
  // Must come before the clip is narrowed, as it restores the state it finds here.
  const TPortStateSaver saver(port);
  IntersectClip(port, box);

  const platform::Font font = PortFont(port);
  int32_t top = box.top;
  for (const std::string& words : font.Wrap(text, box.Width())) {
    // Later lines would start below the box. One that starts inside is drawn, and the clip cuts
    // what hangs out.
    if (top >= box.bottom) break;
    const TabbedLine line(font, words);
    // Justification uses the width up to the end of the last run, so the tabbed parts move
    // together.
    const LongPoint baseline{top + font.Metrics().ascent,
                             box.left + Indent(justification, box.Width() - line.width)};
    for (const TabbedLine::Run& run : line.runs) {
      DrawStyled(port, font, baseline + LongPoint{0, run.start}, run.text);
    }
    top += font.Metrics().LineSpacing();
  }
}

bool TruncateTextToWidth(const GraphicsPort& port, std::string& text, int width) {
  const platform::Font font = PortFont(port);
  if (font.Width(text) <= width) return false;

  const auto cutAfter = [&](size_t count) { return FirstCharacters(text, count).append(kEllipsis); };
  // The ellipsis alone stays even where it does not fit.
  size_t fitting = 0;
  // Halves the range between a count taken to fit and one known to be too many, until they are
  // neighbours. With 14 characters of which 4 fit, it tries 7, 3, 5 and 4. Counting characters
  // instead of bytes keeps UTF-8 sequences whole.
  for (size_t tooMany = CountCharacters(text); fitting + 1 < tooMany;) {
    const size_t count = (fitting + tooMany) / 2;
    (font.Width(cutAfter(count)) < width ? fitting : tooMany) = count;
  }
  text = cutAfter(fitting);
  return true;
}
