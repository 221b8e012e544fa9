/*
 * Passes the platform's callbacks to one TWindow, and leads back from a platform window to its
 * views, since WindowOf recognises this class by a dynamic cast.
 */
#pragma once

#include "platform/window.h"

class TWindow;

// The platform's side of a TWindow: it turns what happens to the window into calls of its views.
class WindowLink : public platform::Window {
public:
  // Runs inside TWindow's constructor, so it may only keep the reference. The window owns this
  // link, so the reference stays valid.
  WindowLink(const platform::WindowStyle& style, TWindow& window) : Window(style), window_(window) {}

  TWindow& GetWindow() const { return window_; }

  void OnPaint(const Region& update) override;
  void OnMove() override;
  void OnResize() override;
  void OnActivate(bool active) override;
  platform::Activation OnMouseActivate(const platform::MouseEvent& event) override;
  void OnCloseRequest() override;
  void OnMouseDown(const platform::MouseEvent& event) override;
  void OnMouseUp(const platform::MouseEvent& event) override;
  void OnMouseMove(const platform::MouseEvent& event) override;
  void OnMouseLeave() override;
  platform::Verdict OnWheel(const platform::WheelEvent& event) override;
  platform::Verdict OnKey(const platform::KeyEvent& key) override;
  std::vector<platform::NamedPart> NamedParts() const override;

private:
  TWindow& window_;
};
