#pragma once

// The files in which features keep their settings: brushes, curves, halftone screens. Their types are those
// of foundation/files/file_types.h.

#include <filesystem>
#include <functional>
#include <memory>
#include <string_view>
#include <vector>

#include "core/failure.h"
#include "core/four_char_code.h"
#include "foundation/files/disk_file.h"
#include "foundation/files/file_replacement.h"

class TByteReader;
class TByteWriter;

struct ChosenSettingsFile {
  std::filesystem::path path;
  FourCharCode type;
};

// Cancelling these two is a silent failure.
TDiskFile ChooseAndOpenFile(FourCharCode type);
// A file of that name stays as it is until the caller commits the new one.
std::unique_ptr<TFileReplacement> ChooseAndCreateFile(std::string_view defaultName, FourCharCode type);

// These two answer false when the user has cancelled, or has been told of a failure.
bool ChooseAndReadFile(const std::vector<FourCharCode>& types, FailureMessage message,
                       const std::function<void(TByteReader&, const ChosenSettingsFile&)>& read);
bool ChooseAndWriteFile(std::string_view defaultName, FourCharCode type, FailureMessage message,
                        const std::function<void(TByteWriter&)>& write);
