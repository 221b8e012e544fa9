#pragma once

#include <concepts>
#include <memory>
#include <string_view>
#include <utility>

#include "framework/controls/cluster.h"
#include "framework/controls/control.h"
#include "framework/windows/window.h"
#include "platform/controls/control.h"

// A view that a control of the platform stands for. The control follows the view's window, place and
// state. When the user gives it the focus the view becomes the window target, and the user cannot leave it
// while the view fails to Validate.
template <std::derived_from<TView> Base>
class TControlHost : public Base {
public:
  void TakeKeyboardFocus() override { control_->TakeFocus(); }
  bool HasKeyboardFocus() const { return control_->HasFocus(); }
  void SetToolTip(std::string_view text) { control_->SetToolTip(text); }
  void SetFont(const platform::FontSpec& font) { control_->SetFont(font); }

protected:
  using Base::Base;

  // A subclass calls this once, from its constructor.
  template <std::derived_from<platform::Control> Control, typename... Arguments>
  Control& MakeControl(Arguments&&... arguments) {
    control_ = std::make_unique<Control>(std::forward<Arguments>(arguments)...);
    control_->SetBounds(this->GetExtent());
    control_->onFocus = [this] { this->HandleEvent(kEventWantsToBeTarget, this); };
    control_->mayLeave = [this] { return this->Validate(); };
    if constexpr (std::derived_from<Base, TControl>) {
      SetFont(this->GetFontSpec());
      this->RemoveAdornerById(TCompartmentAdorner::kIdentifier);
    }
    return static_cast<Control&>(*control_);
  }

  // Enabled and not dimmed.
  bool IsUsable() const {
    if constexpr (std::derived_from<Base, TControl>) {
      if (this->IsDimmed()) return false;
    }
    return this->IsEnabled();
  }

  // `rect` is in the view's coordinates.
  void Place(platform::Control& control, const LongRect& rect) const {
    control.SetBounds(this->LocalToWindowRect(rect));
    control.SetEnabled(IsUsable());
    control.SetShown(this->IsShownInWindow());
  }
  platform::Window* PlatformWindow() const {
    return this->GetWindow() ? &this->GetWindow()->PlatformWindow() : nullptr;
  }

  void AttachToWindow() override {
    control_->SetWindow(PlatformWindow());
    control_->SetHeading(CaptionAround(*this));
  }
  void SyncPlatformControls() override { Place(*control_, this->GetExtent()); }

private:
  std::unique_ptr<platform::Control> control_;
};

using TNativeControl = TControlHost<TControl>;
