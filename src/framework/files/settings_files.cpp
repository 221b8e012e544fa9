/*
 * Lets the user choose a settings file and then reads or writes it through a callback.
 * Four-character type codes are looked up in a table to get the dialog's type entries, the dialog
 * gives a path, and the callback works on a stream over that file. ReportFailures encloses all of
 * it, so a cancelled dialog and a failed read or write both end in a plain false.
 */
#include "framework/files/settings_files.h"

#include <algorithm>
#include <string>

#include "codes/file_chooser.h"
#include "foundation/failure_report.h"
#include "foundation/files/disk_file.h"
#include "foundation/files/file_replacement.h"
#include "foundation/files/paths.h"
#include "foundation/resources/resources.h"
#include "foundation/streams/byte_reader.h"
#include "foundation/streams/byte_writer.h"
#include "foundation/text/text.h"
#include "framework/files/file_dialog.h"

namespace {

namespace fs = std::filesystem;

struct SettingsType {
  FourCharCode type;
  ListItem text;
};

constexpr SettingsType kSettingsTypes[] = {
    {"7QBR"_code, kTextBrushesFiles},        {"7QCK"_code, kTextKernelFiles},
    {"7QCO"_code, kTextSwatchesFiles},       {"7QCT"_code, kTextColorTableFiles},
    {"7QDT"_code, kTextDuotoneFiles},        {"7QFK"_code, kTextCommandsFiles},
    {"7QHA"_code, kTextHueSaturationFiles},  {"7QHS"_code, kTextScreensFiles},
    {"7QIC"_code, kTextInksFiles},           {"7QLS"_code, kTextLevelsFiles},
    {"7QLT"_code, kTextToneMapFiles},        {"7QMS"_code, kTextMonitorFiles},
    {"7QSC"_code, kTextCurvesFiles},         {"7QSR"_code, kTextScratchPadFiles},
    {"7QSS"_code, kTextSeparationFiles},     {"7QST"_code, kTextSeparationTablesFiles},
    {"7QSV"_code, kTextSelectiveColorFiles}, {"7QTF"_code, kTextTransferFiles},
    {"7QXT"_code, kTextColorRangeFiles},     {"PAL "_code, kTextPaletteFiles},
};

// The code must be in the table. FailProgramError has to leave the function, since found would
// otherwise point past the end.
FileTypeItem ItemFor(FourCharCode type) {
  const auto* found = std::ranges::find(kSettingsTypes, type, &SettingsType::type);
  if (found == std::end(kSettingsTypes)) FailProgramError();
  return FileTypeItem::FromText(GetIndexedString(found->text));
}

// Without an extension: the dialog adds that of the type.
std::string Make83Name(std::string_view name) {
  // "My best curves.x" is cut at its first dot, loses its blanks and becomes "Mybestcurves", then
  // "Mybestcu". Blanks go first so that they use up none of the eight characters.
  std::string base = ReduceToFileName(name);
  base = base.substr(0, base.find('.'));
  std::erase(base, ' ');
  return FirstCharacters(base, 8);
}

ChosenSettingsFile AskGetFile(const std::vector<FourCharCode>& types, std::string_view title) {
  FileDialogRequest request{.title = std::string(title)};
  if (title.empty()) request.title = GetString(kStringOpenSettingsTitle);
  // Added in the order of types, so that the index in choice.type is valid for both lists.
  for (const FourCharCode type : types) request.types.push_back(ItemFor(type));
  const platform::FileChoice choice = RunFileDialog(request);
  return {choice.paths.front(), types.at(choice.type)};
}

fs::path AskPutFile(std::string_view defaultName, FourCharCode type) {
  return RunFileDialog({.mode = platform::ChooserMode::kSave,
                        .title = GetString(kStringSaveSettingsTitle),
                        .types = {ItemFor(type)},
                        .path = Make83Name(defaultName)})
      .paths.front();
}

}  // namespace

bool ChooseAndReadFile(const std::vector<FourCharCode>& types, FailureMessage message,
                       const std::function<void(TByteReader&, const ChosenSettingsFile&)>& read,
                       std::string_view title) {
  return ReportFailures([&] {
    const ChosenSettingsFile chosen = AskGetFile(types, title);
    // The dialog stays outside this block because the message needs the name of the chosen file.
    WithFailureMessage(message, ReduceToFileName(chosen.path), [&] {
      TDiskFile file(chosen.path);
      TByteReader reader(file);
      read(reader, chosen);
    });
  });
}

bool ChooseAndWriteFile(std::string_view defaultName, FourCharCode type, FailureMessage message,
                        const std::function<void(TByteWriter&)>& write) {
  return ReportFailures([&] {
    const fs::path path = AskPutFile(defaultName, type);
    WithFailureMessage(message, ReduceToFileName(path), [&] {
      TFileReplacement replacement(path);
      TByteWriter writer(replacement.File());
      // If this fails, Commit is never reached and the old file stays as it was. Flush must come
      // before Commit, or bytes still held by the writer would be missing from the new file.
      write(writer);
      writer.Flush();
      replacement.Commit();
    });
  });
}
