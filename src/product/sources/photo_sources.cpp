/*
 * Gets photos from the sources that the user has chosen for the camera, the scanner, one file type
 * and another device. Each row of kSlotRows ties a slot to its setting and two commands, which
 * InstallSources registers: one asks for a source and stores its name, the other reads that name,
 * asking first if there is none, and acquires from it. The stored settings are all that the two
 * share.
 */
#include "product/sources/photo_sources.h"

#include <algorithm>

#include "codes/exchange.h"
#include "codes/product/buttons.h"
#include "codes/product/sources.h"
#include "codes/product/tips.h"
#include "core/run_detached.h"
#include "document/formats/format_list.h"
#include "document/saving/file_dialogs.h"
#include "document/saving/open_hooks.h"
#include "foundation/failure_report.h"
#include "foundation/resources/resources.h"
#include "foundation/settings/settings.h"
#include "framework/application/application_base.h"
#include "framework/features/features.h"
#include "framework/windows/alert.h"
#include "framework/windows/window_list.h"
#include "product/controller/product_hooks.h"
#include "product/sources/acquire_list.h"
#include "product/sources/panorama/stitch_folder.h"
#include "product/sources/scanning/acquire_scan.h"
#include "product/sources/scanning/straighten.h"

namespace {

struct SlotRow {
  AcquireSlot slot;
  const char* setting;
  CommandNumber acquire;
  CommandNumber choose;
  TipNumber tip;
};

// Every AcquireSlot needs a row, because SettingOfSlot uses what it finds without testing for the
// end of the table.
constexpr SlotRow kSlotRows[] = {
    {AcquireSlot::kCamera, "CAMERA", kCmdFromCamera, kCmdChooseCamera, kTipSourceChosen},
    {AcquireSlot::kScanner, "SCANNER", kCmdFromScanner, kCmdChooseScanner, kTipSecondSourceChosen},
    {AcquireSlot::kFileType, "FILETYPE", kCmdFromOneType, kCmdChooseOneType, kTipFourthSourceChosen},
    {AcquireSlot::kOtherDevice, "OTHERDEVICE", kCmdFromOtherDevice, kCmdChooseOtherDevice,
     kTipFifthSourceChosen},
};

const char* SettingOfSlot(AcquireSlot slot) {
  return std::ranges::find(kSlotRows, slot, &SlotRow::slot)->setting;
}

void OpenFileOfType(const std::string& name) {
  const std::vector<const TFileFormat*> formats = FormatsForOpening();
  const auto found = std::ranges::find(formats, name, &TFileFormat::GetName);
  // A stored name that fits no format proposes nothing, and the open command runs all the same.
  // The variable keeps the proposal alive until that command returns.
  const auto proposal = ProposeTypeToOpen(found == formats.end() ? nullptr : *found);
  Application().DispatchMenuCommand(kCmdOpen);
}

void AcquireFromSlot(AcquireSlot slot) {
  const std::string source = RequireSourceInSlot(slot);
  if (slot == AcquireSlot::kFileType) return OpenFileOfType(source);
  RunAcquireByName(source);
}

}  // namespace

std::string SourceInSlot(AcquireSlot slot) {
  return GetAppSettingString(SettingOfSlot(slot));
}

void ChooseAcquireSource(AcquireSlot slot) {
  const auto ask = slot == AcquireSlot::kFileType ? AskForFileType : AskForDevice;
  // A cancelled question fails before anything is written, so the slot keeps its earlier source.
  WriteAppSettingString(SettingOfSlot(slot), ask(SourceInSlot(slot)));
}

std::string RequireSourceInSlot(AcquireSlot slot) {
  if (SourceInSlot(slot).empty()) ChooseAcquireSource(slot);
  return SourceInSlot(slot);
}

bool RunAcquireByName(const std::string& name) {
  // This title stands for opening a file, not for a device, so it has to be caught before the
  // scanner code looks it up.
  if (name == GetIndexedString(kTextOpenAsSource)) return Application().DispatchMenuCommand(kCmdOpen);
  if (IsDocumentOpenAllowed()) return ReportFailures([&] { AcquireWithDialog(name); });
  AlertNotice(kAlertOnePhotoOnly);
  return false;
}

void InstallSources(Features& features) {
  RegisterAcquireListClasses();
  InstallStraighten(features);
  for (const SlotRow& row : kSlotRows) {
    // The commands keep a reference to the row beyond this loop, which works because the table
    // lives as long as the program. Choosing a source needs no room for a photo, but acquiring
    // does.
    features.Commands().Add(row.acquire, HasRoomForPhoto, [&row] { AcquireFromSlot(row.slot); });
    features.Commands().Add(row.choose, kAlways, [&row] {
      ChooseAcquireSource(row.slot);
      PostTip(row.tip);
    });
  }
  features.Commands().Alias(kButtonScan, kCmdFromScanner);
  features.Commands().Alias(kButtonCamera, kCmdFromCamera);
  // Beside the start, which does not wait for disks.
  features.AtStart([] { RunDetached(RemoveForgottenStitchFolders); });
}
