#pragma once

#include <filesystem>
#include <optional>
#include <utility>

#include "framework/palettes/palette_panel.h"
#include "product/galleries/thumbnails/thumb_list_view.h"

// A page of a palette that shows the photos of a folder in its TQLFileThumbListView 'list'. It looks at the
// folder again whenever it comes into sight.
class TQLFileThumbPanel : public TPalettePanel {
public:
  using TPalettePanel::TPalettePanel;

  TQLFileThumbListView& List() const { return *list_; }
  std::optional<ThumbEntry> GetSelectedEntry() const { return list_->GetSelectedEntry(); }

  // An empty path leaves the entries to the caller.
  void SetFolder(std::filesystem::path folder, EntryOrder order = EntryOrder::kByName);
  // Without a look at it until the panel is shown.
  void SetFolderForLater(std::filesystem::path folder) { folder_ = std::move(folder); }
  // Answers whether it now shows other files, or in another order.
  bool RescanIfChanged();

  void DoPostCreate() override;
  void PanelShownChanged() override;
  // Selects what lies there, and offers the panel's own menu.
  void ShowContextMenu(LongPoint point) override;

private:
  TQLFileThumbListView* list_ = nullptr;
  std::filesystem::path folder_;
  EntryOrder order_ = EntryOrder::kByName;
};

// Lets view resources name this class and the list.
void RegisterThumbnailClasses();
