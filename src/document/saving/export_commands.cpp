/*
 * Adds the menu commands that write the open photo as a JPEG, PNG, PDF or TIFF copy. A table ties
 * a command to a file extension, and the format is looked up when the command is offered and again
 * when it runs.
 */
#include "document/saving/export_commands.h"

#include "codes/document/saving.h"
#include "document/formats/format_list.h"
#include "document/image/image_document.h"
#include "document/view/photo_commands.h"
#include "framework/events/command.h"

namespace {

// A JPEG holds less than the photo, so closing that still asks whether to keep it.
enum class AfterExport { kAsBefore, kNeedsSaving };

struct Export {
  CommandNumber command;
  const char* extension;
  AfterExport after = AfterExport::kAsBefore;
};

constexpr Export kExports[] = {{kCmdExportJpeg, "JPG", AfterExport::kNeedsSaving},
                               {kCmdSaveCopyAsJpeg, "JPG", AfterExport::kNeedsSaving},
                               {kCmdExportPng, "PNG"},
                               {kCmdExportPdf, "PDF"},
                               {kCmdSaveCopyAsPdf, "PDF"},
                               {kCmdSaveCopyAsTiff, "TIF"}};

// Gives null when no listed format has the extension. PerformExport dereferences the result, so it
// relies on canExport having refused the command in that case.
const TFileFormat* FormatOf(const Export& entry) {
  return FileFormatForExtension(ExtensionCode(entry.extension));
}

void PerformExport(const Export& entry, TImageDocument& document) {
  document.GetFileHandler().SaveInFormat(*FormatOf(entry), SaveKind::kCopy);
  // An unchanged document gets a change count of 1; one that already needs saving keeps its count.
  if (entry.after == AfterExport::kNeedsSaving && !document.NeedsSaving()) document.SetChangeCount(1);
}

}  // namespace

void InstallExportCommands(Features& features) {
  for (const Export& entry : kExports) {
    // The lambdas keep a reference to the entry, which holds because kExports lives as long as the
    // program.
    const auto canExport = [&entry](const ViewMenuState& state) {
      const TFileFormat* format = FormatOf(entry);
      return format && format->CanWriteDocument(state.document, SaveKind::kCopy);
    };
    PhotoCommandsOf(features).Add(entry.command, canExport, [&entry](const ViewMenuState& state) {
      PostAction(&state.document, [&entry, &document = state.document] { PerformExport(entry, document); });
    });
  }
}
