/*
 * Builds buttons from their resource records and turns clicks into events of the view system. The
 * titled ones wrap a platform control, whose onClick sends the hit, while TPictureButton tracks
 * the mouse itself. Radio buttons also take orders from their cluster, as kEventTurnOn and
 * kEventTurnOff.
 */
#include "framework/controls/buttons.h"

#include <utility>

#include "codes/framework/controls.h"
#include "framework/views/track_command.h"
#include "framework/views/view_registry.h"
#include "graphics/drawing/drawing.h"

TButton::TButton(ViewRecord& record)
    : TTitledControl(record, kEventButtonHit), button_(MakeButton<platform::PushButton>()) {
  // Needs MakeButton to have run, for the title is written through the pointer that it stores in
  // the base class.
  SetControlTitle(record.fields.ReadCountedText());
  button_.SetCancel(Identifier() == kCancelItem);
}

TCheckBox::TCheckBox(ViewRecord& record)
    : TTitledControl(record, kEventCheckBoxHit), box_(MakeButton<platform::CheckBox>()) {
  // Reading moves through the record, so the state must be read before the title.
  SetChecked(record.fields.ReadUint16() != 0);
  SetControlTitle(record.fields.ReadCountedText());
}

TRadio::TRadio(ViewRecord& record)
    : TTitledControl(record, kEventRadioHit), radio_(MakeButton<platform::RadioButton>()) {
  SetOn(record.fields.ReadUint16() != 0);
  SetControlTitle(record.fields.ReadCountedText());
}

void TRadio::DoPostCreate() {
  // Tells the cluster around it which button is on; SetOn alone would leave the cluster's chosen_
  // at 0.
  if (IsOn()) HandleEvent(kEventRadioHit, this);
}

void TRadio::DoEvent(EventNumber number, TEventTarget* source, TEvent* event) {
  // Orders end here and send no hit, so a cluster that switches its buttons does not set itself
  // off again.
  if (number == kEventTurnOn || number == kEventTurnOff) return SetOn(number == kEventTurnOn);
  // A hit may also come from code, without a click that has already turned the button on.
  if (number == kEventRadioHit) SetOn(true);
  TTitledControl::DoEvent(number, source, event);
}

void TRadio::AttachToWindow() {
  radio_.SetGroup(SuperView());
  TTitledControl::AttachToWindow();
}

void TPictureButton::TrackMousePhase(const TrackStep& step) {
  // Follows the pointer: dragging off the button lifts the inversion, dragging back restores it,
  // and a release ends it.
  const bool pressed = step.phase != TrackPhase::kRelease && !IsDimmed() && ContainsPoint(step.next);
  if (std::exchange(pressed_, pressed) != pressed) {
    InvalidateAll();
    // Shows the change at once, before the base class handles the step.
    UpdateNow();
  }
  TControl::TrackMousePhase(step);
}

void TPictureButton::HighlightHook(GraphicsPort& port, const LongRect&) {
  if (pressed_) InvertRegion(port, GetExtent().InsetByPoint({1, 1}));
}
