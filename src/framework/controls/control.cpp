/*
 * Builds a control from its resource record and gives it the behaviour that subclasses share:
 * dimming, margins, text style and the hit on release. The constructor and ReadTextStyle take
 * fields from one reader in sequence, so each read or skip must stay in step with the record's
 * layout. A mouse release inside an undimmed control ends in SendHit, which passes on the event
 * number settled at construction or set later.
 */
#include "framework/controls/control.h"

#include <string>

#include "framework/views/track_command.h"
#include "framework/views/view_registry.h"
#include "graphics/ports/port.h"

TextStyle ReadTextStyle(ResourceReader& fields) {
  const auto face = static_cast<TextFace>(fields.ReadUint16());
  const int size = fields.ReadInt16();
  // Braces evaluate their items from left to right, so the three reads keep the record's order.
  const RGB16Color color{fields.ReadUint16(), fields.ReadUint16(), fields.ReadUint16()};
  const std::string font = fields.ReadCountedText();
  return MakeTextStyle(font.empty() ? kSystemFont : FindFontNumber(font), face,
                       size ? size : TextStyle().size, color);
}

TControl::TControl(ViewRecord& record, EventNumber eventNumber) : TView(record), eventNumber_(eventNumber) {
  ResourceReader& fields = record.fields;
  const auto framedEdges = static_cast<uint8_t>(fields.ReadUint16());
  fields.Skip(4);
  fixedInsetMargins_ = fields.ReadFlag();
  dimmed_ = fields.ReadFlag();
  fields.Skip(2);
  // The flag in the record wins over the number that a subclass passed in.
  if (fields.ReadFlag()) eventNumber_ = kEventDismiss;
  inset_ = fields.ReadRect();
  insetSize_ = Size() - inset_.TopLeft() - inset_.BottomRight();
  textStyle_ = ReadTextStyle(fields);
  if (framedEdges != 0) AddAdorner(std::make_unique<TCompartmentAdorner>(framedEdges), kAdornerPriorityLast);
}

void TControl::SetDimmed(bool dimmed) {
  if (dimmed == dimmed_) return;
  dimmed_ = dimmed;
  if (GetWindow()) SyncPlatformControls();
  InvalidateAll();
}

LongRect TControl::GetInsetRect() const {
  // A control 100 wide with margins of 3 starts with 94 inside; widened to 120 it has 114 with
  // fixed margins, and still 94 without.
  const LongPoint size = fixedInsetMargins_ ? Size() - inset_.TopLeft() - inset_.BottomRight() : insetSize_;
  return LongRect::At(Translation() + inset_.TopLeft(), size);
}

GraphicsPort* TControl::Focus() {
  GraphicsPort* port = TView::Focus();
  if (port) port->State().text = {.font = textStyle_.font, .face = textStyle_.face, .size = textStyle_.size};
  return port;
}

void TControl::DescribeParts(std::vector<platform::NamedPart>& parts) const {
  parts.push_back({.name = GetName(), .bounds = GetExtent(), .enabled = !dimmed_});
}

void TControl::TrackMousePhase(const TrackStep& step) {
  if (step.phase == TrackPhase::kRelease && !dimmed_ && ContainsPoint(step.next)) SendHit();
}

platform::FontSpec TControl::GetFontSpec() const {
  return ToFontSpec(textStyle_.font, textStyle_.face, textStyle_.size);
}
