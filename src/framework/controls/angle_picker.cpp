/*
 * Turns mouse positions into whole degrees, draws them as a hand on a disc, and ties the dial to a
 * number field. Every new angle goes through SetAngle, which wraps it into the range and sends no
 * event; the events come from TrackMousePhase alone. TAngleLink, a filter on the common root view,
 * hears both sides and copies the value across. That SetAngle is silent keeps the two from
 * answering each other without end.
 */
#include "framework/controls/angle_picker.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <string>

#include "codes/framework/controls.h"
#include "framework/controls/number_field.h"
#include "framework/events/event_filter.h"
#include "framework/views/track_command.h"
#include "graphics/drawing/smooth_shapes.h"
#include "platform/look.h"

namespace {

constexpr double kDegreesPerRadian = 180 / std::numbers::pi;
constexpr int kAngleStep = 15;

class TAngleLink : public TEventFilter {
public:
  TAngleLink(TAnglePicker& picker, TFixedPoint& field)
      : TEventFilter("angl"_code), picker_(picker), field_(field) {}

  void PassEvent(EventNumber number, TEventTarget* source, TEvent* event) override {
    // Typed and set values both count, so a field changed by code moves the dial as well.
    if (source == &field_ && (number == kEventNumberTyped || number == kEventNumberSet)) {
      picker_.SetAngle(field_.GetValue());
    } else if (source == &picker_ && number == kEventAngleChanged) {
      field_.SetValue(picker_.GetAngle());
      // Sent in the field's name, so that listeners to the field learn of the dialled value.
      // Should it come back to this filter, SetAngle finds the same angle and nothing more
      // happens.
      field_.HandleEvent(kEventNumberTyped, &field_);
    } else if (source == &picker_ && number == kEventAngleReleased) {
      field_.SelectAll();
    }
    // The link takes no event for itself: whichever branch ran, the base class gets it too.
    TEventFilter::PassEvent(number, source, event);
  }

private:
  TAnglePicker& picker_;
  TFixedPoint& field_;
};

}  // namespace

void TAnglePicker::SetRange(int minimum, int maximum) {
  minimum_ = minimum;
  maximum_ = maximum;
  // Wraps the present angle into the new range.
  SetAngle(angle_);
}

void TAnglePicker::SetHalfTurn(bool halfTurn) {
  halfTurn_ = halfTurn;
  InvalidateAll();
}

// Adds or takes off whole periods: in -180 to 180 the period is 360, so 270 becomes -90 and -200
// becomes 160. Both ends are kept as they are, so 180 does not turn into -180.
void TAnglePicker::SetAngle(int angle) {
  const int period = maximum_ - minimum_;
  // Without this, a range of no width would leave the second loop adding 0 for ever.
  if (period <= 0) angle = minimum_;
  while (period > 0 && angle > maximum_) angle -= period;
  while (angle < minimum_) angle += period;
  if (std::exchange(angle_, angle) != angle) InvalidateAll();
}

int TAnglePicker::GetAngle() const {
  // A line at 135 degrees looks the same as one at -45, so the half turn folds the outer angles:
  // 135 gives -45, and -135 gives 45. The stored angle_ is not changed.
  if (!halfTurn_ || std::abs(angle_) <= 90) return angle_;
  return angle_ < 0 ? angle_ + 180 : angle_ - 180;
}

void TAnglePicker::TrackMousePhase(const TrackStep& step) {
  if (IsDimmed()) return;
  // Measured from the centre. The vertical difference is reversed because v grows downwards, while
  // angles grow anticlockwise.
  const double degrees =
      std::atan2(Size().v / 2 - step.next.v, step.next.h - Size().h / 2) * kDegreesPerRadian;
  long angle = std::lround(degrees);
  // Rounds to the nearest step, not down: 53 / 15 is about 3.5, which rounds to 4 and gives 60.
  if (platform::CurrentModifiers().shift) angle = std::lround(double(angle) / kAngleStep) * kAngleStep;

  const int before = angle_;
  SetAngle(static_cast<int>(angle));
  // Compares the wrapped angles, so a drag within the same degree sends nothing. The release is
  // sent even if the angle never changed.
  if (angle_ != before) HandleEvent(kEventAngleChanged, this);
  if (step.phase == TrackPhase::kRelease) HandleEvent(kEventAngleReleased, this);
}

void TAnglePicker::Draw(GraphicsPort& port, const LongRect&) {
  namespace look = platform::look;
  const int32_t side = std::min(Size().v, Size().h);
  // The largest circle that fits, centred in a view that need not be square.
  const LongRect disc = LongRect::At({(Size().v - side) / 2, (Size().h - side) / 2}, {side, side});
  const double radius = side / 2.0;
  FillRoundedRect(port, disc, radius, ToRGB16Color(look::kEdge));
  FillRoundedRect(port, disc.InsetByPoint({1, 1}), radius - 1, ToRGB16Color(look::kField));

  const RGB16Color color = ToRGB16Color(IsDimmed() ? look::kOff : look::kAccent);
  const double radians = angle_ / kDegreesPerRadian;
  const ExactPoint centre = {disc.top + radius, disc.left + radius};
  // A vector from the centre, 5 short of the edge. At 90 degrees it is {-(radius - 5), 0},
  // straight up.
  const ExactPoint hand = {-std::sin(radians) * (radius - 5), std::cos(radians) * (radius - 5)};
  // A half turn draws through the centre to both sides, since its line has no direction.
  DrawSmoothLine(port, halfTurn_ ? centre - hand : centre, centre + hand, 2, color);
  DrawSmoothLine(port, centre, centre, 6, color);
}

void TAnglePicker::DescribeParts(std::vector<platform::NamedPart>& parts) const {
  parts.push_back({.name = GetName(),
                   .role = platform::NamedPart::Role::kPicture,
                   .bounds = GetExtent(),
                   .enabled = !IsDimmed(),
                   .value = std::to_string(GetAngle())});
}

void NewAngleLink(TView& root, FourCharCode picker, FourCharCode field, AngleKind kind) {
  auto& dial = root.RequireSubView<TAnglePicker>(picker);
  auto& number = root.RequireSubView<TFixedPoint>(field);
  number.SetDecimals(0);
  // Wider than the dial's range on purpose of use: 270 may stand in the field while the dial shows
  // -90.
  number.SetRange(-360, 360);
  number.SetRequired(true);
  const int limit = kind == AngleKind::kHalfTurn ? 90 : 180;
  dial.SetRange(-limit, limit);
  dial.SetHalfTurn(kind == AngleKind::kHalfTurn);
  // The field's value wins at the start. The dial's range is set before, so the value is wrapped
  // to fit it.
  dial.SetAngle(number.GetValue());
  root.AddFilter(std::make_unique<TAngleLink>(dial, number));
}
