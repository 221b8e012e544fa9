#pragma once

#include "codes/framework/controls.h"
#include "framework/views/view.h"
#include "graphics/text/fonts.h"

// The base of all that a dialog or palette is made of. When the user hits a control, it sends itself its
// event number, which travels up to the window. What the program sets sends nothing, unless a class says so.
//
// A plain control draws nothing and is hit by a click that ends inside it.
class TControl : public TView {
public:
  // A record that says "dismisses" makes the event number kEventDismiss.
  explicit TControl(ViewRecord& record, EventNumber eventNumber = kEventControlHit);

  EventNumber GetEventNumber() const { return eventNumber_; }
  void SetEventNumber(EventNumber number) { eventNumber_ = number; }

  // A dimmed control is greyed and cannot be hit. Its subviews stay as they are.
  bool IsDimmed() const { return dimmed_; }
  virtual void SetDimmed(bool dimmed);

  // The extent without the margins. Unless the record fixes the margins, it keeps its size.
  LongRect GetInsetRect() const;
  const TextStyle& GetTextStyle() const { return textStyle_; }

  GraphicsPort* Focus() override;
  void TrackMousePhase(const TrackStep& step) override;

protected:
  void SendHit() { HandleEvent(eventNumber_, this); }
  platform::FontSpec GetFontSpec() const;
  // A button of the control's name.
  void DescribeParts(std::vector<platform::NamedPart>& parts) const override;

private:
  EventNumber eventNumber_;
  bool dimmed_ = false;
  bool fixedInsetMargins_ = false;
  LongRect inset_;
  LongPoint insetSize_;
  TextStyle textStyle_;
};

class ResourceReader;

// Face, size, colour and font name, as the records of controls and lists hold them.
TextStyle ReadTextStyle(ResourceReader& fields);
