/*
 * Shows fixed text, and finds the text that labels a given view. Captions from a record may mark a
 * mnemonic, while text from a list goes through SetText and is shown literally.
 */
#include "framework/controls/static_text.h"

#include <algorithm>

#include "codes/framework/controls.h"
#include "foundation/resources/resources.h"
#include "framework/views/track_command.h"
#include "framework/views/view_registry.h"
#include "graphics/text/text.h"

// Takes one number from the reader, which then stands at what follows it. Values other than right
// and centre mean left.
platform::Alignment ReadAlignment(ResourceReader& fields) {
  switch (static_cast<Justification>(fields.ReadInt16())) {
    case Justification::kRight: return platform::Alignment::kRight;
    case Justification::kCenter: return platform::Alignment::kCenter;
    default: return platform::Alignment::kLeft;
  }
}

TStaticText::TStaticText(ViewRecord& record)
    : TNativeControl(record, kEventStaticTextHit), label_(MakeControl<platform::Label>()) {
  // The justification precedes the text in the record, so it must be read first.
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

void THotText::DescribeParts(std::vector<platform::NamedPart>& parts) const {
  parts.push_back({.name = GetText(), .bounds = GetExtent(), .enabled = !IsDimmed()});
}

TStaticText* LabelOf(const TView& view) {
  if (!view.SuperView()) return nullptr;
  const auto siblings = view.SuperView()->SubViews();
  const auto place = std::ranges::find(siblings, &view, &std::unique_ptr<TView>::get);
  // The first child has nothing before it, so place[-1] must not be touched then.
  auto* text = place == siblings.begin() ? nullptr : dynamic_cast<TStaticText*>(place[-1].get());
  // Both frames lie in the same superview. A text that ends at 16 shares a line with a view that
  // starts at 12, but not with one that starts at 16.
  const bool isLabel =
      text && text->GetFrame().bottom > view.GetFrame().top && text->GetText().ends_with(':');
  return isLabel ? text : nullptr;
}
