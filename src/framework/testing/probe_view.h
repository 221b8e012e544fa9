#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "framework/views/track_command.h"
#include "framework/views/view.h"

using ViewLog = std::vector<std::string>;

// A view of one colour that writes down what happens to it, as "name what".
class TProbeView : public TView {
public:
  TProbeView(std::string name, ViewLog& log, const LongRect& frame, SizeDeterminers determiners = {});

  static TProbeView& Add(TView& superView, std::string name, ViewLog& log, const LongRect& frame);

  bool WantsHover() const override { return wantsHover; }
  void DoMouseOver(LongPoint point, HoverPhase phase) override;
  void TrackMousePhase(const TrackStep& step) override;
  bool Validate() override { return valid && TView::Validate(); }
  void SetupViewMenus() override;
  bool DoViewCommand(CommandNumber number) override;

  CommandNumber viewCommand = 0;  // the one that it serves
  uint32_t color = 0xffffff;
  bool wantsHover = false;
  bool valid = true;
  Region drawn;  // all that Draw could reach since it was last emptied

protected:
  void Draw(GraphicsPort& port, const LongRect& area) override;
  // Logs the key events, and takes none.
  void DoEvent(EventNumber number, TEventTarget* source, TEvent* event) override;

private:
  void Log(const std::string& what) { log_.push_back(name_ + " " + what); }

  std::string name_;
  ViewLog& log_;
};

// 0xRRGGBB of what the view's window shows at this point of the view.
uint32_t ColorAt(const TView& view, LongPoint point);
