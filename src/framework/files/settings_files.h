#pragma once

// The files in which features keep their settings: brushes, curves, halftone screens. Their types are those
// of foundation/files/file_types.h.

#include <filesystem>
#include <functional>
#include <string_view>
#include <vector>

#include "core/failure.h"
#include "core/four_char_code.h"

class TByteReader;
class TByteWriter;

struct ChosenSettingsFile {
  std::filesystem::path path;
  FourCharCode type;
};

// Both answer false when the user has cancelled, or has been told of a failure. Without a title the
// dialog has that of all settings.
bool ChooseAndReadFile(const std::vector<FourCharCode>& types, FailureMessage message,
                       const std::function<void(TByteReader&, const ChosenSettingsFile&)>& read,
                       std::string_view title = {});
bool ChooseAndWriteFile(std::string_view defaultName, FourCharCode type, FailureMessage message,
                        const std::function<void(TByteWriter&)>& write);
