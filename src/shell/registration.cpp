#include "shell/registration.h"

#include <algorithm>
#include <string>
#include <string_view>
#include <system_error>
#include <vector>

#include "codes/shell/registration.h"
#include "core/failure.h"
#include "foundation/files/file_replacement.h"
#include "foundation/files/paths.h"
#include "foundation/resources/file_resources.h"
#include "platform/desktop/tool_process.h"
#include "platform/folders.h"

namespace {

struct RegisteredFile {
  ResourceNumber source;
  const char* folder;  // in the data folder
  const char* name;    // in `folder`
  const char* lister;  // the tool that must look at `folder` after a change, if there is one

  std::filesystem::path Folder() const { return platform::DataFolder() / folder; }
  std::filesystem::path Path() const { return Folder() / name; }
};

// The entry comes last: a registration that was cut short is begun again at the next start.
constexpr RegisteredFile kRegisteredFiles[] = {
    {kFileProgramIcon, "icons", "hicolor/scalable/apps/brevanto.svg", nullptr},
    {kFileDocumentType, "mime", "packages/brevanto.xml", "update-mime-database"},
    {kFileDesktopEntry, "applications", "brevanto.desktop", "update-desktop-database"}};

// Quoted as an argument, and escaped once more as the value of a key.
std::string QuoteForEntry(std::string_view argument) {
  std::string text = "\"";
  for (const char character : argument) {
    switch (character) {
      case '"':
      case '`':
      case '$': text += std::string(R"(\\)") + character; break;
      case '\\': text += R"(\\\\)"; break;
      case '\n': text += R"(\n)"; break;
      case '%': text += "%%"; break;
      default: text += character;
    }
  }
  return text + "\"";
}

std::string StartLineFor(const std::string& program) {
  // Some desktops look for the program before they have turned "%%" back, and drop the entry.
  const std::string starter = program.find('%') == program.npos ? "" : "nice -n 0 ";
  return "Exec=" + starter + QuoteForEntry(program) + " %F\n";
}

std::vector<uint8_t> ContentsOf(const RegisteredFile& file, const std::filesystem::path& program) {
  std::string text = GetFileResource(file.source);
  if (file.source == kFileDesktopEntry) text += StartLineFor(program);
  return {text.begin(), text.end()};
}

bool TellDesktopOf(const RegisteredFile& file) {
  return !file.lister || platform::RunTool({{file.lister, file.Folder()}}).exitCode == 0;
}

void RequireDone(const std::error_code& error, const RegisteredFile& file) {
  if (error) RaiseFailure(TranslateSystemError(error.value()), {}, file.Path());
}

}  // namespace

bool IsServerRegistered(const std::filesystem::path& program) {
  return std::ranges::all_of(kRegisteredFiles, [&](const RegisteredFile& file) {
    return FileExistsAsFile(file.Path()) && ReadFileContents(file.Path()) == ContentsOf(file, program);
  });
}

void RegisterServer(const std::filesystem::path& program) {
  bool isTold = true;
  for (const RegisteredFile& file : kRegisteredFiles) {
    std::error_code error;
    std::filesystem::create_directories(file.Path().parent_path(), error);
    RequireDone(error, file);
    ReplaceFileContents(file.Path(), ContentsOf(file, program));
    isTold &= TellDesktopOf(file);
  }
  if (!isTold) RaiseFailure(kErrDesktopNotTold);
}

void UnregisterServer() {
  bool isTold = true;
  for (const RegisteredFile& file : kRegisteredFiles) {
    std::error_code error;
    if (std::filesystem::remove(file.Path(), error)) isTold &= TellDesktopOf(file);
    RequireDone(error, file);
  }
  if (!isTold) RaiseFailure(kErrDesktopNotTold);
}
