/*
 * Registers the installed tools, keeps track of the current one and decides which tool gets the
 * mouse. ToolAt starts from the current tool, lets keys, dialogs and locked photos replace it, and
 * asks the result last.
 */
#include "tools/base/tool_box.h"

#include "core/failure.h"
#include "document/view/image_view.h"
#include "framework/menus/menu_commands.h"
#include "framework/windows/window_list.h"

void ToolBox::Add(TTool& tool) {
  // The box keeps only the address, so the tool must outlive its use here. A second tool with the
  // same id is a program error.
  if (!tools_.emplace(tool.Id(), &tool).second) FailProgramError();
}

TTool* ToolBox::Find(ToolId id) const {
  const auto found = tools_.find(id);
  return found == tools_.end() ? nullptr : found->second;
}

std::vector<TTool*> ToolBox::All() const {
  std::vector<TTool*> all;
  for (const auto& [id, tool] : tools_) all.push_back(tool);
  return all;
}

TTool& ToolBox::Current() const {
  // Throws if the id is not installed, so the default tool has to be there.
  return *tools_.at(current_);
}

void ToolBox::SetCurrentTool(ToolId id) {
  if (!Find(id)) id = ToolId::kDefault;
  if (id != current_) {
    // A tool that is put down may ask for the default tool on its way.
    TTool& old = Current();
    // While Deactivate runs the default tool is current, so a nested request for it finds nothing
    // to switch. The id wanted here is set afterwards and prevails.
    previous_ = std::exchange(current_, ToolId::kDefault);
    old.Deactivate();
    current_ = id;
    Current().Activate();
  }
  InvalidateMenuState();
  // Also sent when the current tool is chosen again.
  toolChosen.Emit();
}

TTool& ToolBox::ToolAt(TImageView& view, LongPoint point, const ModifierState& keys) const {
  TTool* tool = &Current().GetEffectiveTool(keys);
  // Under a dialog the photo can be looked at, but not changed.
  if (PosedWindow() && tool->Description().reach != ToolReach::kUnderDialogs) {
    // The hand is asked about the keys in turn, so zooming still works under a dialog.
    if (TTool* hand = Find(ToolId::kHand)) tool = &hand->GetEffectiveTool(keys);
  }
  if (view.IsLocked() && tool->Description().reach == ToolReach::kActivePhoto) {
    // Returned at once, without GetToolForView, so the view cannot bring in another tool.
    if (TTool* harmless = Find(Find(ToolId::kEyedropper) ? ToolId::kEyedropper : ToolId::kHand))
      return *harmless;
  }
  return tool->GetToolForView(view, point, keys);
}

ToolBox& Tools() {
  return GetFeatures().Shared<ToolBox>();
}
