/*
 * Turns the text of drawings into shapes to paint and runs of words or tags. DrawingParser cuts a
 * file into lines, a Statement hands out the words of one line from the left, and Perform picks a
 * method by the first word. Segments gather in one current path until a painting statement moves
 * it into the artwork, or `end` keeps it under a number for `use`. Limits on numbers, segments and
 * length are checked on the way, and the first breach ends the reading.
 */
#include "formats/artwork/drawing/recorded_artwork.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <map>
#include <utility>

#include "codes/formats/artwork.h"
#include "core/failure.h"
#include "foundation/text/text.h"

namespace {

constexpr double kLargestDrawingNumber = 32767;
// For all files of one call together. Segments brought in by `use` and those of a stroke's rim
// count as well.
constexpr size_t kMostSegments = 2'000'000;
// The rim of one stroked curve can have about as many.
constexpr size_t kSegmentsOfStrokedSegment = 100;
// Painting takes time by the length of the outlines, and a few bytes can draw miles. In sides of the page.
constexpr double kLongestOutlines = 20'000;
constexpr double kHairline = 0.01;
constexpr std::string_view kDrawingBlanks = " \t\r";

void RequireOfDrawing(bool holds) {
  if (!holds) RaiseFailure(kErrDamagedTemplate);
}

// One line, taken from the left.
class Statement {
public:
  // Trailing blanks go here, among them the '\r' of a line that ends in "\r\n". In a line of
  // blanks nothing is found, npos + 1 wraps to 0, and the rest is empty.
  explicit Statement(std::string_view line)
      : rest_(line.substr(0, line.find_last_not_of(kDrawingBlanks) + 1)) {
    Advance(0);
  }

  bool IsAtEnd() const { return rest_.empty(); }

  std::string_view Word() { return Advance(std::min(rest_.find_first_of(kDrawingBlanks), rest_.size())); }
  std::string_view Rest() { return Advance(rest_.size()); }

  double Number() {
    const std::string_view word = Word();
    double value = 0;
    const auto [end, error] = std::from_chars(word.data(), word.data() + word.size(), value);
    // The whole word must be a number, so "1x" and a missing word fail. from_chars does accept
    // "nan", but that fails the comparison, which is false for it.
    RequireOfDrawing(error == std::errc() && end == word.data() + word.size() &&
                     std::abs(value) <= kLargestDrawingNumber);
    return value;
  }

  uint8_t Byte() {
    const double value = Number();
    // Tested before rounding: 254.5 becomes 255, while 255.4 fails.
    RequireOfDrawing(value >= 0 && value <= 255);
    return static_cast<uint8_t>(std::lround(value));
  }

  std::string Name() { return QuotedUpTo(rest_.find('"', 1)); }
  // It ends the line, so it may hold quotes itself.
  std::string Text() { return QuotedUpTo(rest_.rfind('"')); }

private:
  std::string QuotedUpTo(size_t closing) {
    // In a text without a closing quote, rfind finds the opening one at 0, which must not count as
    // the end.
    RequireOfDrawing(rest_.starts_with('"') && closing != rest_.npos && closing > 0);
    return MakeValidUtf8(Advance(closing + 1).substr(1, closing - 1));
  }

  // Also drops the blanks after what was taken, so that the rest starts at the next word or is
  // empty, as IsAtEnd needs. The views point into the file's text, which must outlive them.
  std::string_view Advance(size_t count) {
    const std::string_view taken = rest_.substr(0, count);
    rest_.remove_prefix(std::min(rest_.find_first_not_of(kDrawingBlanks, count), rest_.size()));
    return taken;
  }

  std::string_view rest_;
};

// Reads one file. Nothing that it sets reaches into the next.
class DrawingParser {
public:
  DrawingParser(TRecordedArtwork& artwork, size_t& segments) : artwork_(artwork), segments_(segments) {}

  void Parse(std::string_view text) {
    RequireOfDrawing(text.starts_with(kDrawingMark));
    text.remove_prefix(kDrawingMark.size());
    Statement head = NextLine(text);
    ReadPage(head);
    while (!text.empty()) {
      Statement statement = NextLine(text);
      if (!statement.IsAtEnd()) Perform(statement);
      // Words left over after a statement are an error. A blank line passes.
      RequireOfDrawing(statement.IsAtEnd());
    }
    // An unfinished shape, or a path that nothing painted, fails the file.
    RequireOfDrawing(!defining_ && path_.IsEmpty());
  }

private:
  static Statement NextLine(std::string_view& text) {
    const std::string_view line = text.substr(0, text.find('\n'));
    // The last line may lack its '\n', hence the limit on what is removed.
    text.remove_prefix(std::min(line.size() + 1, text.size()));
    return Statement(line);
  }

  void ReadPage(Statement& head) {
    const double width = head.Number();
    const double height = head.Number();
    RequireOfDrawing(width >= 1 && height >= 1 && head.IsAtEnd());
    // The first file sets the page. Sizes of later ones are checked but not used; as a side is at
    // least 1, an empty size means that none was set.
    if (artwork_.pageSize == RealPoint{}) artwork_.pageSize = {height, width};
  }

  void Perform(Statement& statement) {
    const std::string_view word = statement.Word();
    // Segments and `end` come before the test of `defining_`, since nothing else may stand between
    // `shape` and `end`.
    if (word.size() == 1) return AddSegment(word[0], statement);
    if (word == "end") return EndShape();
    RequireOfDrawing(!defining_);
    if (word == "fill") return Paint({});
    if (word == "eofill") return Paint({.fill = platform::OutlineFill::kEvenOdd});
    if (word == "erase") return Paint({.action = PaintAction::kErase});
    if (word == "stroke") return Stroke();
    if (word == "use") return UseShape(statement);
    if (word == "shape") return BeginShape(statement);
    if (word == "text") return AddText(statement);
    if (word == "tag") return AddTag(statement);
    if (word == "rgb") {
      color_ = {statement.Byte(), statement.Byte(), statement.Byte()};
    } else if (word == "width") {
      width_ = statement.Number();
    } else {
      RequireOfDrawing(word == "clip");
      // The corner has to be read before the size that follows it. A new clip replaces the old one
      // and holds until the file ends.
      const RealPoint corner = Place(statement);
      clip_ = RealRect::FromPoints(corner, corner + Offset(statement));
    }
  }

  // Heights go upward in the file and downward in the artwork: "1 2" becomes v -2, h 1. The x must
  // be read first.
  static RealPoint Offset(Statement& statement) {
    const double x = statement.Number();
    return {-statement.Number(), x};
  }

  // On a page 2 points high, "0 1.5" lies at v = 2 - 1.5 = 0.5.
  RealPoint Place(Statement& statement) const {
    return Offset(statement) + RealPoint{artwork_.pageSize.v, 0};
  }

  void CountSegments(size_t count) { RequireOfDrawing((segments_ += count) <= kMostSegments); }

  void AddSegment(char kind, Statement& statement) {
    CountSegments(1);
    RequireOfDrawing(kind == 'm' || !path_.IsEmpty());
    if (kind == 'm') {
      path_.MoveTo(contourStart_ = Place(statement));
      // Each new contour starts the corners again. Up to three straight lines add to them, and
      // curves are left out.
      corners_ = {contourStart_};
      cornerCount_ = 1;
    } else if (kind == 'l') {
      path_.LineTo(Place(statement));
      if (corners_ && cornerCount_ < corners_->size()) (*corners_)[cornerCount_++] = path_.Points().back();
    } else if (kind == 'c') {
      // A braced list is evaluated from left to right, so the points are read in the order of the
      // line. Arguments of a call would not promise that.
      const std::array points = {Place(statement), Place(statement), Place(statement)};
      path_.CurveTo(points[0], points[1], points[2]);
    } else {
      RequireOfDrawing(kind == 'h');
      path_.LineTo(contourStart_);
    }
  }

  // Goes from point to point, through the control points of curves and across the gaps between
  // contours. The sum runs on through the file, so many short outlines reach the limit too.
  void CountLengthOfPath() {
    const auto points = path_.Points();
    for (size_t index = 1; index < points.size(); ++index)
      length_ += Length(points[index] - points[index - 1]);
    RequireOfDrawing(length_ <= kLongestOutlines * std::max(artwork_.pageSize.v, artwork_.pageSize.h));
  }

  void Paint(ArtworkShape shape) {
    // Painting without a path is allowed and does nothing.
    if (path_.IsEmpty()) return;
    CountLengthOfPath();
    shape.outline = std::exchange(path_, {});
    shape.color = color_;
    shape.clip = clip_;
    artwork_.shapes.push_back(std::move(shape));
  }

  // A hairline only marks a place for a tag.
  void Stroke() {
    // The corners stay when the path goes, so a tag that follows can still take them.
    if (width_ <= kHairline) path_ = {};
    // Must come before StrokeOf, which may make about a hundred times as many segments: 2,000,000
    // / 100 allows 20,000 steps.
    RequireOfDrawing(path_.Steps().size() <= kMostSegments / kSegmentsOfStrokedSegment);
    // The line is measured before the costly stroking, and Paint adds the length of the rim.
    CountLengthOfPath();
    if (!path_.IsEmpty()) path_ = platform::StrokeOf(path_, width_);
    CountSegments(path_.Steps().size());
    Paint({});
  }

  void BeginShape(Statement& statement) {
    // A path begun earlier would otherwise become part of the shape.
    RequireOfDrawing(path_.IsEmpty());
    defining_ = statement.Number();
  }

  void EndShape() {
    RequireOfDrawing(defining_.has_value());
    // A number defined twice keeps the later outline. The path is empty again afterwards.
    kept_[*std::exchange(defining_, std::nullopt)] = std::exchange(path_, {});
  }

  void UseShape(Statement& statement) {
    const auto found = kept_.find(statement.Number());
    RequireOfDrawing(found != kept_.end());
    CountSegments(found->second.Steps().size());
    // Moved by an offset, not a place: the kept outline already lies on the page, so adding the
    // page's height again would push it off.
    path_.Append(found->second, Offset(statement));
  }

  void AddText(Statement& statement) {
    // The members are initialized in the order written, which is the order of the words in the
    // line.
    ArtworkRun run = {.face = statement.Name(),
                      .size = statement.Number(),
                      .angle = statement.Number(),
                      .origin = Place(statement),
                      .color = color_};
    const std::string_view alignment = statement.Word();
    RequireOfDrawing(alignment == "left" || alignment == "center" || alignment == "right");
    if (alignment != "left")
      run.alignment = alignment == "center" ? RunAlignment::kCenter : RunAlignment::kRight;
    run.text = statement.Text();
    AddRun(std::move(run));
  }

  void AddTag(Statement& statement) {
    const double angle = statement.Number();
    RequireOfDrawing(!statement.IsAtEnd());
    AddRun({.text = MakeValidUtf8(statement.Rest()), .angle = angle});
    const std::string& text = artwork_.runs.back().text;
    RequireOfDrawing(text.starts_with('<') && text.ends_with('>'));
  }

  void AddRun(ArtworkRun run) {
    // A run takes the corners away, so the next one has none unless another contour was begun.
    run.corners = std::exchange(corners_, std::nullopt);
    artwork_.runs.push_back(std::move(run));
  }

  TRecordedArtwork& artwork_;
  size_t& segments_;
  double length_ = 0;
  platform::Outline path_;
  RealPoint contourStart_;
  std::optional<std::array<RealPoint, 4>> corners_;
  size_t cornerCount_ = 0;
  RGB8 color_ = {};
  double width_ = 1;
  std::optional<RealRect> clip_;
  // By the number in the file. Number() lets no NaN through, which would upset the order of the
  // keys.
  std::map<double, platform::Outline> kept_;
  std::optional<double> defining_;
};

}  // namespace

TRecordedArtwork RecordArtworkPages(std::span<const std::string_view> files) {
  RequireOfDrawing(!files.empty());
  TRecordedArtwork artwork;
  size_t segments = 0;
  // A new parser for each file resets colour, width, clip, kept shapes and length, while the
  // artwork and the count of segments carry on.
  for (const std::string_view file : files) DrawingParser(artwork, segments).Parse(file);
  return artwork;
}
