#pragma once

#include <optional>

#include "framework/views/view.h"
#include "shell/commands_palette/command_entries.h"

// A grid of buttons, each of which sends its command as a menu would.
class TCommandsView : public TView {
public:
  explicit TCommandsView(ViewRecord& record);

  // An entry without a name gets no button: the program does not have its command.
  void ShowEntries(const CommandEntries& entries, int columns);
  LongPoint PreferredSize() const;

protected:
  void Draw(GraphicsPort& port, const LongRect& area) override;
  void DescribeParts(std::vector<platform::NamedPart>& parts) const override;
  void DoMouseCommand(LongPoint point, const platform::MouseEvent& press) override;

private:
  LongRect ButtonRect(size_t button) const;
  std::optional<size_t> ButtonAt(LongPoint point) const;
  void DrawButton(GraphicsPort& port, size_t button) const;

  int32_t columnWidth_;
  int columns_ = 1;
  CommandEntries buttons_;
  std::optional<size_t> pressed_;
};
