#include "shell/memory_dialog.h"

#include <algorithm>
#include <filesystem>
#include <string>
#include <vector>

#include "codes/pixels.h"
#include "codes/shell.h"
#include "foundation/failure_report.h"
#include "foundation/files/volumes.h"
#include "foundation/resources/resources.h"
#include "foundation/settings/memory_budget.h"
#include "foundation/text/names.h"
#include "foundation/text/text.h"
#include "framework/controls/edit_slider.h"
#include "framework/controls/popup.h"
#include "framework/controls/static_text.h"
#include "framework/dialogs/dialog.h"
#include "framework/features/features.h"
#include "framework/menus/menu.h"
#include "framework/menus/menu_commands.h"
#include "framework/views/view_registry.h"
#include "pixels/store/virtual_memory.h"
#include "platform/desktop.h"
#include "shell/preferences_record.h"

namespace {

constexpr int64_t kMegabyte = 1 << 20;
constexpr int64_t kLeastScratchRoom = 4 * kMegabyte;

// A pop-up of the volumes that may hold scratch files, after its own one item, which means "no choice".
class VolumeList {
public:
  VolumeList(TPopup& popup, const std::string& current) : popup_(popup) {
    TMenu menu(0, {});
    menu.AppendMenuItemText(popup.GetItemText(1));
    for (const Volume& volume : ListScratchVolumes()) {
      const std::string& name = names_.emplace_back(volume.mountPoint.native());
      menu.AppendMenuItemText(
          EscapeMenuItemText(name == "/" ? GetString(kStringRootVolume) : MakeValidUtf8(name)));
    }
    const auto found = std::ranges::find(names_, current);
    popup.SetMenu(menu, found == names_.end() ? 1 : 1 + static_cast<int>(found - names_.begin()));
  }

  const std::string& Chosen() const { return names_.at(popup_.GetCurrentItem() - 1); }

private:
  TPopup& popup_;
  std::vector<std::string> names_ = {""};
};

// Shows what the percentage comes to.
class TMemoryDialog : public TKVDialog {
public:
  using TKVDialog::TKVDialog;

  void DoPostCreate() override {
    TKVDialog::DoPostCreate();
    const int64_t memory = GetApplicationMemory();
    available_ = std::max(memory - GetBaseReserve(memory), kMegabyte);
    const auto least = static_cast<int32_t>((100 * kMegabyte + available_ - 1) / available_);
    firstPercent_ = std::clamp(GetMemoryUsagePercent(), least, 100);
    percent_ = &MakeEditSlider(*this, "perc"_code, {.range = {least, 100}}, firstPercent_);
    if (least == 100) percent_->SetEnabled(false);
    RequireSubView<TStaticText>("aval"_code).SetText(FormatMemorySize(available_));
    ShowShare();
  }

  FourCharCode PoseModally() override {
    const FourCharCode result = TKVDialog::PoseModally();
    if (result == kOkItem && percent_->GetValue() != firstPercent_)
      WriteMemoryUsagePercent(percent_->GetValue());
    return result;
  }

protected:
  void DoEvent(EventNumber number, TEventTarget* source, TEvent* event) override {
    if (number == kEventSliderMoved) ShowShare();
    TKVDialog::DoEvent(number, source, event);
  }

private:
  void ShowShare() {
    RequireSubView<TStaticText>("used"_code)
        .SetText(FormatMemorySize(available_ * percent_->GetValue() / 100));
  }

  int64_t available_ = 0;
  int firstPercent_ = 0;
  TEditSlider* percent_ = nullptr;
};

ViewNumber ViewOf(MemoryDialog kind) {
  if (kind == MemoryDialog::kMemoryAndScratchDisks) return kViewMemory;
  return kind == MemoryDialog::kScratchDisks ? kViewScratchDisks : kViewScratchDiskFull;
}

VirtualMemorySettings PreferredVirtualMemory() {
  return ConfiguredVirtualMemory(GetPreferences().scratchVolume1, GetPreferences().scratchVolume2);
}

bool HasScratchRoom(const VirtualMemorySettings& settings) {
  return TScratchSpace(settings.scratchFolders, settings.compression).FreeBytes() >= kLeastScratchRoom;
}

}  // namespace

void ShowMemoryDialog(MemoryDialog kind) {
  const auto dialog = CreateWindowFromResource(ViewOf(kind));
  PreferencesRecord record = GetPreferences();
  const VolumeList first(dialog->RequireSubView<TPopup>("dsk1"_code), record.scratchVolume1);
  const VolumeList second(dialog->RequireSubView<TPopup>("dsk2"_code), record.scratchVolume2);
  if (dialog->PoseModally() != kOkItem) return;
  record.scratchVolume1 = first.Chosen();
  record.scratchVolume2 = second.Chosen();
  ApplyPreferences(record);
}

void StartVirtualMemory() {
  VirtualMemorySettings settings = PreferredVirtualMemory();
  const bool hasRoom = HasScratchRoom(settings);
  const platform::Modifiers held = platform::QueryHeldModifiers();
  if (!hasRoom || (held.control && held.alt)) {
    ReportFailures(
        [&] { ShowMemoryDialog(hasRoom ? MemoryDialog::kScratchDisks : MemoryDialog::kScratchDiskFull); });
    settings = PreferredVirtualMemory();
    if (!HasScratchRoom(settings)) RaiseFailure(kErrScratchFull);
  }
  InitVirtualMemory(settings);
}

void InstallMemoryDialog(Features& features) {
  features.Commands().Add(kCmdMemoryDialog, kAlways,
                          [] { ShowMemoryDialog(MemoryDialog::kMemoryAndScratchDisks); });
  RegisterClass<TMemoryDialog>("TMemoryDialog");
}
