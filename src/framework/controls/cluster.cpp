/*
 * Groups controls under a heading and keeps the radio buttons among them exclusive. A hit from a
 * direct radio button reaches TCluster::DoEvent, which has Choose switch all of them and note the
 * identifier. The subclasses build on this: they number the buttons, let pictures stand for them,
 * compute the heading, or fold the group away under a check box.
 */
#include "framework/controls/cluster.h"

#include <utility>

#include "codes/framework/controls.h"
#include "codes/framework/dialogs.h"
#include "foundation/resources/resources.h"
#include "foundation/text/names.h"
#include "framework/controls/buttons.h"
#include "framework/controls/popup.h"
#include "framework/views/view_registry.h"
#include "graphics/drawing/drawing.h"
#include "graphics/text/text.h"
#include "platform/look.h"

namespace look = platform::look;

TCluster::TCluster(ViewRecord& record)
    : TControl(record, kEventClusterHit), caption_(record.fields.ReadCountedText()) {}

void TCluster::SetCaption(std::string caption) {
  caption_ = std::move(caption);
  InvalidateAll();
}

void TCluster::SetChosenID(FourCharCode identifier) {
  const TView* chosen = nullptr;
  for (const auto& subView : SubViews()) {
    if (subView->Identifier() == identifier) chosen = subView.get();
  }
  Choose(chosen);
  // Set again after Choose, which stores 0 when no subview matches. An unknown identifier is thus
  // still what GetChosenID answers, though all buttons are off.
  chosen_ = identifier;
}

void TCluster::Choose(const TView* chosen) {
  for (TRadio* radio : SubViewsOfClass<TRadio>(*this)) {
    // The radio buttons handle these two events without sending a hit, so this does not lead back
    // into DoEvent.
    radio->HandleEvent(radio == chosen ? kEventTurnOn : kEventTurnOff, this);
  }
  chosen_ = chosen ? chosen->Identifier() : 0;
}

void TCluster::DoEvent(EventNumber number, TEventTarget* source, TEvent* event) {
  const auto* view = dynamic_cast<TView*>(source);
  // The test of the superview leaves out hits that come up from a cluster nested in this one,
  // which has its own choice.
  if (number == kEventRadioHit && view && view->SuperView() == this) Choose(view);
  TControl::DoEvent(number, source, event);
}

void TCluster::Draw(GraphicsPort& port, const LongRect&) {
  const std::string heading = Heading();
  if (heading.empty()) return;
  TextStyle style = GetTextStyle();
  style.face |= kFaceBold;
  if (IsDimmed()) style.color = ToRGB16Color(look::kOff);
  SetPortTextStyle(port, style);
  DrawTextInBox(port, heading, {0, 0, look::kLineHeight, Size().h});
  // The rule starts beside the text, so the width is measured in the bold style set above.
  DrawRule(port, {look::kLineHeight / 2 + 1, MeasureTextWidth(port, heading)});
}

void TCluster::DescribeParts(std::vector<platform::NamedPart>& parts) const {
  parts.push_back({.name = Heading(),
                   .role = platform::NamedPart::Role::kText,
                   .bounds = {0, 0, look::kLineHeight, Size().h},
                   .enabled = !IsDimmed()});
}

void TCluster::DrawRule(GraphicsPort& port, LongPoint from) const {
  FillRectSolid(port, {from.v, from.h + look::kGap, from.v + 1, Size().h}, ToRGB16Color(look::kLine));
}

std::string CaptionAround(const TView& view) {
  // Starts at the superview, so a cluster that asks does not get its own caption. Clusters without
  // a caption are passed over.
  for (const TView* around = view.SuperView(); around; around = around->SuperView()) {
    const auto* cluster = dynamic_cast<const TCluster*>(around);
    if (cluster && !cluster->GetCaption().empty()) return cluster->GetCaption();
  }
  return {};
}

int TRadioCluster::GetSelectedRadio() const {
  // Counts down from the last button and ends at 0 if none is on. The test for 0 comes first, so
  // GetRadio is not asked for a number it would answer with null.
  int number = static_cast<int>(SubViewsOfClass<TRadio>(*this).size());
  while (number > 0 && !GetRadio(number)->IsOn()) --number;
  return number;
}

void TRadioCluster::SetSelectedRadio(int number) {
  // A number out of range gives null, which turns all buttons off; 0 is the plain way to say so.
  Choose(GetRadio(number));
}

TRadio* TRadioCluster::GetRadio(int number) const {
  const std::vector<TRadio*> radios = SubViewsOfClass<TRadio>(*this);
  return number >= 1 && number <= std::ssize(radios) ? radios[static_cast<size_t>(number - 1)] : nullptr;
}

void TPictRadioCluster::DoEvent(EventNumber number, TEventTarget* source, TEvent* event) {
  if (number == kEventPictureHit && source) {
    // The low byte of the identifier is its last character: for 'pic1' that is '1' - '0' + 1 = 2.
    // A number that no button has gives null and is ignored.
    TRadio* radio = GetRadio(static_cast<int>(source->Identifier() & 0xff) - '0' + 1);
    // Sent as the radio button's own hit, so it takes the same path as a click and the cluster
    // updates its choice.
    if (radio && !radio->IsDimmed()) radio->HandleEvent(kEventRadioHit, radio);
  }
  TRadioCluster::DoEvent(number, source, event);
}

void TSizeCluster::SetSize(std::optional<int64_t> bytes) {
  bytes_ = bytes;
  InvalidateAll();
}

std::string TSizeCluster::Heading() const {
  // Tests whether there is a number, not its value: a size of 0 is shown as a size.
  return GetCaption() + (bytes_ ? FormatMemorySize(*bytes_) : GetIndexedString(kTextSizeUnknown));
}

void TPopupCluster::DoPostCreate() {
  // With a caption, popup_ and checkBox_ stay null, so SetExpanded does nothing and Draw falls
  // back to the plain heading.
  if (!GetCaption().empty()) return;
  // Kept now, while the cluster has its full height, for unfolding later.
  expandedHeight_ = Size().v;
  for (const auto& subView : SubViews()) {
    popup_ = dynamic_cast<TPopup*>(subView.get());
    // Ends the search, so a check box after the pop-up does not fold anything; of several before
    // it, the last counts.
    if (popup_) break;
    if (auto* box = dynamic_cast<TCheckBox*>(subView.get())) checkBox_ = box;
  }
  if (checkBox_) checkBox_->SetChecked(true);
}

void TPopupCluster::SetExpanded(bool expanded) {
  // The exchange comes last in the test, so expanded_ does not change when a part is missing.
  if (!popup_ || !checkBox_ || std::exchange(expanded_, expanded) == expanded) return;
  checkBox_->SetChecked(expanded);
  for (const auto& subView : SubViews()) {
    // The check box must stay visible and enabled, or the user could not unfold the cluster again.
    if (subView.get() == checkBox_) continue;
    subView->SetShown(expanded);
    subView->SetEnabled(expanded);
  }
  // Folded, the cluster ends at the bottom edge of its check box: with that at 20 and a full
  // height of 90, it switches between 20 and 90.
  Resize({expanded ? expandedHeight_ : checkBox_->GetFrame().bottom, Size().h});
}

void TPopupCluster::DoEvent(EventNumber number, TEventTarget* source, TEvent* event) {
  if (number == kEventCheckBoxHit && checkBox_ && source == checkBox_) {
    SetExpanded(checkBox_->IsChecked());
    // From here on the hit counts as the cluster's own, so listeners see the cluster as its
    // source, not the check box.
    source = this;
  }
  TCluster::DoEvent(number, source, event);
}

void TPopupCluster::Draw(GraphicsPort& port, const LongRect& area) {
  if (!popup_) return TCluster::Draw(port, area);
  const LongRect& frame = popup_->GetFrame();
  // The rule runs from the right edge of the pop-up at half its height: a top of 10 and a height
  // of 20 put it at 20. Folded, the pop-up is hidden and the rule goes with it.
  if (expanded_) DrawRule(port, {frame.top + frame.Height() / 2, frame.right});
}
