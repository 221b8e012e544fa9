/*
 * Opens a window filled by one probe view, which is also its target for commands and keys.
 */
#include "framework/testing/probe_document.h"

#include <utility>

#include "framework/application/application_base.h"

TProbeDocument::TProbeDocument(const std::string& name, ViewLog& log, LongPoint location)
    : TWindowOwner(&Application()),
      window(std::make_unique<TWindow>(platform::WindowStyle{}, LongPoint{100, 200}, this)),
      view(TProbeView::Add(*window, name, log, window->GetExtent())) {
  window->SetWindowTarget(&view);
  window->SetLocation(location);
  window->Show();
}

void TProbeDocument::WindowWantsToClose(TWindow&) {
  // The window is still open here; after the move below, At has none to use.
  onClose();
  window->Close();
  Application().FreeLater(std::move(window));
}
