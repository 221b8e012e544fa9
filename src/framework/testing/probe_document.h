#pragma once

#include <functional>
#include <memory>
#include <string>

#include "framework/testing/probe_view.h"
#include "framework/windows/window.h"
#include "platform/testing/script.h"

// A shown window that a probe view fills. Close frees it, from inside that window's own handler.
class TProbeDocument : public TWindowOwner {
public:
  TProbeDocument(const std::string& name, ViewLog& log, LongPoint location);

  void WindowWantsToClose(TWindow&) override;
  platform::Spot At(LongPoint point) const { return {window->PlatformWindow(), point}; }

  std::unique_ptr<TWindow> window;
  TProbeView& view;
  std::function<void()> onClose = [] {};
};
