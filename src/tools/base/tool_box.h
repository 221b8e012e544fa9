#pragma once

#include <concepts>
#include <functional>
#include <map>
#include <utility>
#include <vector>

#include "core/signal.h"
#include "framework/features/features.h"
#include "tools/base/tool.h"

// All tools, and which of them is in the user's hand.
class ToolBox {
public:
  void Add(TTool& tool);
  // Null when it is not installed.
  TTool* Find(ToolId id) const;
  // In the order of ToolId.
  std::vector<TTool*> All() const;

  TTool& Current() const;
  // One that is not installed means the default tool.
  void SetCurrentTool(ToolId id);
  void RestorePreviousTool() { SetCurrentTool(previous_); }
  // The one that a click there would go to.
  TTool& ToolAt(TImageView& view, LongPoint point, const ModifierState& keys) const;

  // A tool has been chosen, be it the same again.
  Signal<> toolChosen;
  // Its settings, its picture or whether it is enabled.
  Signal<TTool&> toolChanged;
  Signal<> optionsRequested;
  // Whether the default tool drags what is selected.
  std::function<bool()> pointerMovesSelection = [] { return false; };

  // This tool is the one under the pointer, and has just set the cursor.
  Signal<TTool&> cursorSet;

private:
  std::map<ToolId, TTool*> tools_;
  ToolId current_ = ToolId::kDefault;
  ToolId previous_ = ToolId::kDefault;
};

ToolBox& Tools();

inline void SetCurrentTool(ToolId id) {
  Tools().SetCurrentTool(id);
}

// For an Install function. It brings the tool's button, its options and its section of the preferences.
template <std::derived_from<TTool> Tool>
Tool& AddTool(Features& features, auto&&... arguments) {
  Tool& tool = features.Section<Tool>(std::forward<decltype(arguments)>(arguments)...);
  features.Shared<ToolBox>().Add(tool);
  return tool;
}

// The default tool, the keys, and the road from the image views to the tools. Before any other tool.
void InstallToolBase(Features& features);
