/*
 * Lets the user choose the scratch disks and the share of memory, and starts virtual memory with
 * the result. ShowMemoryDialog binds the form to copies and writes them only after OK: the share
 * through WriteMemoryUsagePercent, the disks with the preferences record. StartVirtualMemory reads
 * the preferences, opens the dialog if the disks lack room or the user holds the keys for it, and
 * then reads them again.
 */
#include "shell/memory_dialog.h"

#include <algorithm>
#include <filesystem>
#include <string>
#include <vector>

#include "codes/pixels.h"
#include "codes/shell.h"
#include "foundation/failure_report.h"
#include "foundation/files/paths.h"
#include "foundation/files/volumes.h"
#include "foundation/resources/resources.h"
#include "foundation/settings/memory_budget.h"
#include "foundation/settings/settings.h"
#include "foundation/text/names.h"
#include "foundation/text/text.h"
#include "framework/controls/popup.h"
#include "framework/dialogs/form.h"
#include "framework/features/features.h"
#include "framework/windows/alert.h"
#include "pixels/store/virtual_memory.h"
#include "platform/desktop.h"
#include "shell/preferences_record.h"

namespace {

constexpr int64_t kMegabyte = 1 << 20;
constexpr int64_t kLeastScratchRoom = 4 * kMegabyte;

bool IsAllowedForScratch(Volume::Kind kind) {
  switch (kind) {
    case Volume::Kind::kFixed: return true;
    case Volume::Kind::kRemovable: return GetPreferenceFlag(PreferenceFlag::kAllowRemovableScratch);
    case Volume::Kind::kNetwork: return GetPreferenceFlag(PreferenceFlag::kAllowNetworkScratch);
    case Volume::Kind::kOptical: break;
  }
  return false;
}

// Those that the user may choose for scratch files.
std::vector<Volume> ListScratchVolumes() {
  std::vector<Volume> volumes = ListVolumes();
  std::erase_if(volumes, [](const Volume& volume) {
    return !IsAllowedForScratch(volume.kind) || !GetScratchFolderOn(volume.mountPoint);
  });
  return volumes;
}

// The volumes that may hold scratch files follow the pop-up's own one item, which means "no choice".
void BindVolume(Form& form, FourCharCode popup, std::string& chosen) {
  // The first entry belongs to the pop-up's own item. After it, a volume adds one name and one
  // item, so that item n stands for names[n]; leaving one of the two out would shift the choice.
  std::vector<std::string> names = {""};
  for (const Volume& volume : ListScratchVolumes()) {
    const std::string& name = names.emplace_back(volume.mountPoint.native());
    form.Get<TPopup>(popup).AppendItem(name == "/" ? GetString(kStringRootVolume) : MakeValidUtf8(name));
  }
  form.Choice(popup, chosen, names);
}

// Brings the share into the range that yields at least a megabyte.
void BindShare(Form& form, int& percent) {
  const int64_t memory = GetApplicationMemory();
  // Held at a megabyte or more, so that the division below never meets zero and least can't exceed
  // 100.
  const int64_t available = std::max(memory - GetBaseReserve(memory), kMegabyte);
  // Rounded up: of 40 MB, 2.5 percent would make a megabyte, so least is 3, which yields 1.2 MB.
  // With a single megabyte available least is 100, and the field is disabled because there is
  // nothing to choose.
  const auto least = static_cast<int32_t>((100 * kMegabyte + available - 1) / available);
  percent = std::clamp(percent, least, 100);
  form.Number("perc"_code, percent, {.range = {least, 100}}).EnabledIf([=] { return least < 100; });
  form.Label("aval"_code, [=] { return FormatMemorySize(available); });
  // Takes percent by reference, so that the label follows the field. The variable must therefore
  // outlive the form.
  form.Label("used"_code, [=, &percent] { return FormatMemorySize(available * percent / 100); });
}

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
  PreferencesRecord record = GetPreferences();
  int percent = GetMemoryUsagePercent();
  Form form(ViewOf(kind));
  BindVolume(form, "dsk1"_code, record.scratchVolume1);
  BindVolume(form, "dsk2"_code, record.scratchVolume2);
  if (kind == MemoryDialog::kMemoryAndScratchDisks) BindShare(form, percent);

  // Taken after BindShare, which may have moved the share into its range. Such a correction alone
  // is not written; a change by the user is.
  const int firstPercent = percent;
  if (form.Pose() != kOkItem) return;
  if (percent != firstPercent) WriteMemoryUsagePercent(percent);
  ApplyPreferences(record);
}

void StartVirtualMemory() {
  VirtualMemorySettings settings = PreferredVirtualMemory();
  const bool hasRoom = HasScratchRoom(settings);
  const platform::Modifiers held = platform::QueryHeldModifiers();
  // The dialog also comes up when there is room, if both keys are held. If room is lacking, that
  // decides which view is shown, keys or not.
  if (!hasRoom || (held.control && held.alt)) {
    ReportFailures(
        [&] { ShowMemoryDialog(hasRoom ? MemoryDialog::kScratchDisks : MemoryDialog::kScratchDiskFull); });
    // The dialog may have changed the disks, so they are read and measured anew. After Cancel they
    // are as before, which is enough if they had room.
    settings = PreferredVirtualMemory();
    if (!HasScratchRoom(settings)) RaiseFailure(kErrScratchFull);
  }
  InitVirtualMemory(settings);
}

void WarnIfNothingCanBeKept() {
  constexpr int64_t kRoomForSettings = kMegabyte;
  // The folder may not exist yet, so its nearest existing parent is asked for the space. The climb
  // ends at the root at the latest, since that has no relative part.
  std::filesystem::path folder = GetSettingsFolderPath();
  while (folder.has_relative_path() && !FolderExists(folder)) folder = folder.parent_path();
  const auto disk = GetDiskSpace(folder);
  // If the space can't be found out, there is no warning.
  if (disk && disk->freeBytes < kRoomForSettings) AlertNotice(kAlertHomeDiskFull);
}

void InstallMemoryDialog(Features& features) {
  features.Commands().Add(kCmdMemoryDialog, kAlways,
                          [] { ShowMemoryDialog(MemoryDialog::kMemoryAndScratchDisks); });
}
