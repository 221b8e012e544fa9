/*
 * Draws the rulers beside an image view and lets the user move their origin. A drag from the
 * corner box starts a tracker, which shows a cross and on release posts a command; the command
 * changes the document's origin and refreshes the rulers. A ruler works out its scale and origin
 * anew from the document, the zoom and the preferences, and keeps the last ones seen only to
 * decide whether to repaint. Points pass between the view and a ruler through window coordinates.
 */
#include "document/view/rulers.h"

#include <cmath>
#include <memory>
#include <utility>

#include "codes/document/rulers.h"
#include "document/image/image_document.h"
#include "document/view/image_overlay.h"
#include "document/view/image_view.h"
#include "document/view/image_window.h"
#include "foundation/resources/resources.h"
#include "framework/views/track_command.h"
#include "framework/windows/window_list.h"
#include "graphics/drawing/drawing.h"
#include "graphics/drawing/pictures.h"
#include "graphics/text/text.h"
#include "platform/look.h"

namespace look = platform::look;

namespace {

constexpr int kRulerFontSize = 9;
constexpr int32_t kDigitHeight = RulerScale::kDigitSize;
// Draw starts this far before the area, so that a number whose tick lies outside still gets its
// visible part drawn. It leaves room for eight stacked digits: 2 + 8 * 8 = 66 pixels.
constexpr int32_t kLabelReach = 2 + 8 * kDigitHeight;  // from its tick

// Keeps whichever origin is not in use. Doing and undoing are the same swap, so the two may
// alternate any number of times.
class TSetRulerOriginCommand : public TCommand {
public:
  TSetRulerOriginCommand(TImageDocument& document, LongPoint origin)
      : TCommand(kCmdSetRulerOrigin, &document, {.causesChange = false}),
        document_(document),
        other_(origin) {}

  void DoIt() override {
    std::swap(document_.Properties().rulerOrigin, other_);
    RefreshAllRulers();
  }
  void UndoIt() override { DoIt(); }

private:
  TImageDocument& document_;
  LongPoint other_;
};

void MakeSetRulerOriginCommand(TImageDocument& document, LongPoint origin) {
  // Posts nothing if the origin would stay the same, so no command without effect is made.
  if (origin == document.Properties().rulerOrigin) return;
  PostEvent(std::make_unique<TSetRulerOriginCommand>(document, origin));
}

// Its points are the image view's.
class TRulerOriginTracker : public TTrackCommand {
public:
  TRulerOriginTracker(TImageView& view, LongPoint start)
      : TTrackCommand(kCmdSetRulerOrigin, view, start), imageView_(view), cross_(view) {}

private:
  // Press and movement only show the cross; the document is left alone until the release.
  void TrackHook(const TrackStep& step) override {
    if (step.phase == TrackPhase::kPress) SetCursorById(kCursorRulerOrigin);
    if (step.phase != TrackPhase::kRelease) return ShowCross(step.next);
    cross_.Hide();
    const LongRect seen = imageView_.VisibleRectWithPasteboard();
    // A release both above and left of the visible part gives the drag up. Beyond just one of
    // those edges it still counts.
    const bool staysInCorner = step.next.v < seen.top && step.next.h < seen.left;
    if (!staysInCorner) MakeSetRulerOriginCommand(imageView_.Document(), OriginAt(step.next));
  }

  void ShowCross(LongPoint point) {
    const LongRect seen = imageView_.VisibleRectWithPasteboard();
    const Region cross = Region(LongRect{point.v, seen.left, point.v + 1, seen.right}) |
                         Region(LongRect{seen.top, point.h, seen.bottom, point.h + 1});
    // The region is captured by copy, so the drawing does not depend on this call still running.
    cross_.Show(cross, [cross](GraphicsPort& port) {
      SetForeColorRGB(port, ToRGB16Color(look::kText));
      SetBackColorRGB(port, ToRGB16Color(look::kField));
      FillRegionWithPattern(port, cross, kGrayPattern);
    });
    // The marks on the rulers follow the cross; they take window coordinates, as each ruler
    // converts to its own.
    imageView_.ImageWindow().SetMouseMarks(imageView_.LocalToWindowPoint(point));
  }

  // An axis on which the point is outside the window keeps its origin.
  LongPoint OriginAt(LongPoint point) const {
    // The window's extent in the view's coordinates: if the view begins at {16, 16}, a window from
    // 0 to 400 runs from -16 to 384.
    const LongRect window = imageView_.ImageWindow().GetExtent() - imageView_.LocalToWindowPoint({});
    const LongPoint pixel = imageView_.GetZoom().ViewToImagePoint(point);
    LongPoint origin = imageView_.Document().Properties().rulerOrigin;
    if (point.v >= window.top && point.v < window.bottom) origin.v = pixel.v;
    if (point.h >= window.left && point.h < window.right) origin.h = pixel.h;
    return origin;
  }

  TImageView& imageView_;
  TDragFeedback cross_;
};

}  // namespace

TRulerControl::TRulerControl(TImageView& view, Orientation along)
    : view_(view),
      along_(along),
      unitsChanged_(GetPreferencesSignals().unitsChanged.Connect([this] { Refresh(); })) {}

RulerScale TRulerControl::Scale() const {
  // The width of one image pixel in the view serves for both directions.
  return ComputeTickScale(GetPreferences().rulerUnit, FixedToReal(view_.Document().Resolution()),
                          view_.GetZoom().ImageToViewReal({1, 1}).h, GetPointsPerInch());
}

double TRulerControl::OriginPosition() const {
  // The zoomed origin is kept as a real number, so its fraction still counts when Draw rounds each
  // tick. The second term is where the view's corner lies on this ruler.
  const RealPoint origin =
      view_.GetZoom().ImageToViewReal(ToRealPoint(view_.Document().Properties().rulerOrigin)) +
      ToRealPoint(WindowToLocalPoint(view_.LocalToWindowPoint({})));
  return IsHorizontal() ? origin.h : origin.v;
}

void TRulerControl::Refresh() {
  // A hidden ruler leaves the seen values as they are, so the first refresh after it is shown
  // still notices what changed meanwhile.
  if (!IsShownInWindow()) return;
  // Both exchanges must run. This one has its own statement, and the next stands left of the "or",
  // so neither is skipped when the other finds a change.
  const bool scaleChanged = std::exchange(seenScale_, Scale()) != Scale();
  if (std::exchange(seenOrigin_, OriginPosition()) != OriginPosition() || scaleChanged) InvalidateAll();
}

void TRulerControl::SetMouseMark(std::optional<LongPoint> windowPoint) {
  std::optional<int32_t> mark;
  if (windowPoint) mark = Along(WindowToLocalPoint(*windowPoint));
  if (mark == mark_) return;
  // The list is built in order: the exchange stores the new mark and yields the old one, and then
  // both places are repainted. No point at all just removes the old mark.
  for (const std::optional<int32_t> place : {std::exchange(mark_, mark), mark}) {
    if (place) Invalidate(TickRect(*place, kRulerThickness - 1));
  }
}

LongPoint TRulerControl::PointAt(int32_t along, int32_t across) const {
  return IsHorizontal() ? LongPoint{across, along} : LongPoint{along, across};
}

LongRect TRulerControl::TickRect(int32_t position, int32_t length) const {
  // The last pixel across is left to the edge line: a length of 14 covers 1 to 14 of the 16.
  return LongRect::At(PointAt(position, kRulerThickness - 1 - length), PointAt(1, length));
}

void TRulerControl::Draw(GraphicsPort& port, const LongRect& area) {
  FillRectSolid(port, area, ToRGB16Color(look::kPanel));
  FillRectSolid(port, LongRect::At(PointAt(0, kRulerThickness - 1), PointAt(Along(Size()), 1)),
                ToRGB16Color(look::kEdge));
  SetPortTextStyle(port, {.font = kSansSerifFont, .size = kRulerFontSize});

  const RulerScale scale = Scale();
  const double origin = OriginPosition();
  const auto tickAt = [&](int32_t position) {
    // Floor, not truncation, as positions before the origin are negative: -3 at a spacing of 5
    // belongs to tick -1, not 0.
    return int32_t(std::floor((position - origin) / scale.spacing));
  };
  // One tick more, because rounding may bring the next one into the area.
  const int32_t last = tickAt(Along(area.BottomRight())) + 1;
  for (int32_t tick = tickAt(Along(area.TopLeft()) - kLabelReach); tick <= last; ++tick) {
    // Each position is counted from the origin, so rounding errors do not add up: a spacing of 5.4
    // gives 5, 11, 16, 22.
    const auto position = int32_t(std::lround(origin + tick * scale.spacing));
    FillRectSolid(port, TickRect(position, scale.TickLength(tick)), ToRGB16Color(look::kSoft));
    if (const std::string number = scale.Label(tick); !number.empty()) DrawNumber(port, position, number);
  }
  // Comes last, so that no tick or number covers the mark.
  if (mark_) FillRectSolid(port, TickRect(*mark_, kRulerThickness - 1), ToRGB16Color(look::kAccent));
}

void TRulerControl::DrawNumber(GraphicsPort& port, int32_t position, const std::string& number) const {
  if (IsHorizontal()) {
    MovePenTo(port, {kDigitHeight + 1, position + 3});
    return DrawTextRun(port, number);
  }
  int32_t baseline = position + 2;
  // On the vertical ruler the digits stand upright, one below the other, each with a baseline
  // kDigitHeight further down.
  for (const char& digit : number) {
    baseline += kDigitHeight;
    MovePenTo(port, {baseline, 2});
    DrawTextRun(port, {&digit, 1});
  }
}

TRulerOriginBox::TRulerOriginBox(TImageView& view) : view_(view) {
  SetName(GetString(kStringRulerOrigin));
}

void TRulerOriginBox::Draw(GraphicsPort& port, const LongRect& area) {
  constexpr int32_t kCross = 10;
  constexpr int32_t kEnd = kRulerThickness - 1;
  FillRectSolid(port, area, ToRGB16Color(look::kEdge));
  // Leaves the last row and column in the edge colour, in line with the edges that the rulers
  // draw.
  FillRectSolid(port, {0, 0, kEnd, kEnd}, ToRGB16Color(look::kPanel));
  SetForeColorRGB(port, ToRGB16Color(look::kText));
  SetBackColorRGB(port, ToRGB16Color(look::kPanel));
  FillRectWithPattern(port, {kCross, 0, kCross + 1, kEnd}, kGrayPattern);
  FillRectWithPattern(port, {0, kCross, kEnd, kCross + 1}, kGrayPattern);
}

void TRulerOriginBox::DoMouseCommand(LongPoint point, const platform::MouseEvent& event) {
  if (event.button != platform::MouseButton::kLeft || PosedWindow()) return;
  // The first click of the pair has already started a tracker, but a release in the corner sets
  // nothing, so only this resets the origin.
  if (event.clicks == 2) return MakeSetRulerOriginCommand(view_.Document(), {});
  PostEvent(
      std::make_unique<TRulerOriginTracker>(view_, view_.WindowToLocalPoint(LocalToWindowPoint(point))));
}
