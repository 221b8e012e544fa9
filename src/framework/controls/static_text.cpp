#include "framework/controls/static_text.h"

#include "foundation/resources/resources.h"
#include "framework/views/track_command.h"
#include "framework/views/view_registry.h"
#include "graphics/text/text.h"

platform::Alignment ReadAlignment(ResourceReader& fields) {
  switch (static_cast<Justification>(fields.ReadInt16())) {
    case Justification::kRight: return platform::Alignment::kRight;
    case Justification::kCenter: return platform::Alignment::kCenter;
    default: return platform::Alignment::kLeft;
  }
}

TStaticText::TStaticText(ViewRecord& record)
    : TNativeControl(record, kEventStaticTextHit), label_(MakeControl<platform::Label>()) {
  label_.SetAlignment(ReadAlignment(record.fields));
  label_.SetCaption(record.fields.ReadCountedText());
  label_.SetColor(ToPixel(GetTextStyle().color));
}

void TStaticText::SetTextFromList(ListItem item) {
  SetText(GetIndexedString(item));
}

void THotText::TrackMousePhase(const TrackStep& step) {
  if (step.phase == TrackPhase::kPress) HandleEvent(kEventSelectNextField, this);
}
