/*
 * Shows a list of pictures in a palette and passes the chosen one to a callback. ShowDesignPicker
 * sets the callback and then fills, shows and focuses the panel; opening an entry, dropping it or
 * pressing the button ends in Choose. OpenGalleryFolder uses the same panel for a folder's
 * pictures and sends the chosen file on as if it had been dropped. InstallDesignPicker has to run
 * before the other functions, since they look the panel up.
 */
#include "product/galleries/design_picker.h"

#include <algorithm>
#include <iterator>
#include <utility>

#include "codes/framework/controls.h"
#include "codes/product/galleries.h"
#include "exchange/transfer/drops.h"
#include "foundation/resources/resources.h"
#include "framework/controls/control.h"
#include "framework/features/features.h"
#include "framework/palettes/palette_manager.h"
#include "framework/views/view_registry.h"
#include "product/galleries/photo_gallery.h"

namespace {

constexpr int32_t kDesignSide = 128;
constexpr LongPoint kSmallestPicker = {220, 320};

class TQLTemplatesPanel : public TQLFileThumbPanel {
public:
  using TQLFileThumbPanel::TQLFileThumbPanel;

  void DoPostCreate() override {
    TQLFileThumbPanel::DoPostCreate();
    SetMinimumSize(kSmallestPicker);
    List().SetThumbnailSide(kDesignSide);
    List().SetEmptyText(GetIndexedString(kTextNoDesigns));
    List().onOpen = [this](const ThumbEntry& design) { Choose(design); };
    List().onDrop = [this](const ThumbEntry& design, LongPoint) { Choose(design); };
    // The signal tells of changes, so the button is also set once by hand below.
    selectionChanged_ = List().selectionChanged.Connect([this] { UpdateButton(); });
    UpdateButton();
  }

  std::function<void(const ThumbEntry&)> onChosen;

protected:
  // Every button hit counts as the choice; without a selected entry nothing happens.
  void DoEvent(EventNumber number, TEventTarget* source, TEvent* event) override {
    if (number != kEventButtonHit) return TQLFileThumbPanel::DoEvent(number, source, event);
    if (const std::optional<ThumbEntry> design = GetSelectedEntry()) Choose(*design);
  }

private:
  void UpdateButton() { RequireSubView<TControl>("pick"_code).SetDimmed(!GetSelectedEntry()); }

  // Calls a copy, because the callback may close the picker or show it anew, and that overwrites
  // onChosen while it still runs. After closing it is empty, and the choice is dropped.
  void Choose(const ThumbEntry& design) const {
    if (const auto tell = onChosen) tell(design);
  }

  Connection selectionChanged_;
};

TQLTemplatesPanel& DesignPicker() {
  return dynamic_cast<TQLTemplatesPanel&>(*Palettes().FindPanelById("dsgn"_code));
}

}  // namespace

void ShowDesignPicker(std::vector<ThumbEntry> designs, std::function<void(const ThumbEntry&)> onChosen) {
  TQLTemplatesPanel& picker = DesignPicker();
  picker.onChosen = std::move(onChosen);
  if (designs != picker.List().Entries()) picker.List().SetEntries({});  // back to the top
  picker.List().SetEntries(std::move(designs));
  // Its ring would look as if it were chosen.
  if (!picker.GetSelectedEntry() && !picker.List().Entries().empty()) picker.List().Select(0);
  picker.ShowPanel();
  picker.List().TakeKeys();
}

void CloseDesignPicker() {
  DesignPicker().onChosen = nullptr;
  DesignPicker().HidePanel();
}

bool IsDesignPickerShown() {
  return DesignPicker().IsPanelShown();
}

bool OpenGalleryFolder(const std::filesystem::path& folder) {
  CloseAllGalleries();
  const GalleryFolder galleries(folder);
  const std::vector<std::string> names = galleries.ListGalleryNames();
  if (names.empty()) return false;
  std::vector<ThumbEntry> pictures;
  for (const std::string& name : names)
    std::ranges::move(galleries.ListPhotos(name), std::back_inserter(pictures));
  ShowDesignPicker(std::move(pictures), [](const ThumbEntry& picture) {
    // The span of one file points into the entry, so a listener has to copy the path if it keeps
    // it.
    GetFeatures().Shared<DropSignals>().filesDropped.Emit({&picture.file, 1});
  });
  return true;
}

void InstallDesignPicker(Features& features) {
  RegisterClass<TQLTemplatesPanel>("TQLTemplatesPanel");
  AddPanel(features, {.view = kViewDesignPicker, .title = kTextDesignsTitle, .resizable = true});
}
