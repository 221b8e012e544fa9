/*
 * Adds a command for each entry of kExports, and two buttons that stand for the PDF and TIFF
 * copies. The format is found by its extension, once when the command's availability is asked for
 * and again when the posted action saves the copy.
 */
#include "exchange/export_commands.h"

#include "codes/document/saving.h"
#include "codes/product/buttons.h"
#include "document/formats/format_list.h"
#include "document/image/image_document.h"
#include "document/view/photo_commands.h"
#include "framework/events/command.h"

namespace {

struct Export {
  CommandNumber command;
  const char* extension;
};

constexpr Export kExports[] = {{kCmdExportJpeg, "JPG"},    {kCmdSaveCopyAsJpeg, "JPG"},
                               {kCmdExportPng, "PNG"},     {kCmdExportPdf, "PDF"},
                               {kCmdSaveCopyAsPdf, "PDF"}, {kCmdSaveCopyAsTiff, "TIF"}};

const TFileFormat* FormatOf(const Export& entry) {
  return FileFormatForExtension(ExtensionCode(entry.extension));
}

}  // namespace

void InstallExportCommands(Features& features) {
  for (const Export& entry : kExports) {
    // The lambdas outlive this function. Their reference to `entry` stays valid because kExports
    // is a constant of the whole program.
    const auto canExport = [&entry](const ViewMenuState& state) {
      const TFileFormat* format = FormatOf(entry);
      return format && format->CanSaveDocument(state.document, SaveKind::kCopy);
    };
    PhotoCommandsOf(features).Add(entry.command, canExport, [&entry](const ViewMenuState& state) {
      PostAction(&state.document, [&entry, &document = state.document] {
        // The dereference relies on canExport having found the format.
        document.GetFileHandler().SaveInFormat(*FormatOf(entry), SaveKind::kCopy);
      });
    });
  }
  PhotoCommandsOf(features).Alias(kButtonSaveAsPdf, kCmdSaveCopyAsPdf);
  PhotoCommandsOf(features).Alias(kButtonSaveAsTiff, kCmdSaveCopyAsTiff);
}
