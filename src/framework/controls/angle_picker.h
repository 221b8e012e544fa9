#pragma once

#include "codes/framework/palettes.h"
#include "framework/controls/control.h"

class TFixedPoint;

// A dial for whole degrees, anticlockwise from three o'clock; Shift makes steps of 15. It sends
// kEventAngleChanged while it is dragged, and kEventAngleReleased at the end.
class TAnglePicker : public TControl {
public:
  explicit TAnglePicker(ViewRecord& record) : TControl(record) {}

  void SetRange(int minimum, int maximum);
  // It shows a line without a direction, and answers -90 to 90.
  void SetHalfTurn(bool halfTurn);
  // Wrapped into the range.
  void SetAngle(int angle);
  int GetAngle() const;

  void TrackMousePhase(const TrackStep& step) override;

protected:
  void Draw(GraphicsPort& port, const LongRect& area) override;
  void DescribeParts(std::vector<platform::NamedPart>& parts) const override;

private:
  int angle_ = 0;
  int minimum_ = -180;
  int maximum_ = 180;
  bool halfTurn_ = false;
};

enum class AngleKind { kDirection, kHalfTurn };

// Keeps a dial and a number field of `root` in step. Set and read the field, or bind it in a Form: to all
// others it looks as if the user had typed what is dialled.
void NewAngleLink(TView& root, FourCharCode picker, FourCharCode field, AngleKind kind);
