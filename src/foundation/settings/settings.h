#pragma once

#include <cstdint>
#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

// Small settings in an INI file that people may edit. Keys ignore case. Nothing here fails: what can't be
// read has its default, and what can't be written lasts until the program ends. Main thread only.

// Makes the settings folder and reads the file; both names come from the resources. Until then, and with
// an empty path, settings are kept in memory only.
void SetUpSettingsFile();
void SetUpSettingsFile(const std::filesystem::path& file);

// The folder of the settings file; empty before it is set up.
std::filesystem::path GetSettingsFolderPath();

std::string GetAppSettingString(std::string_view key, std::string_view fallback = {});
int32_t GetAppSettingInt(std::string_view key, int32_t fallback);
// No value, or one that does not fit, deletes the key.
void WriteAppSettingString(std::string_view key, std::optional<std::string_view> value);
void WriteAppSettingInt(std::string_view key, int64_t value);
// The file can't hold line breaks.
bool FitsAppSetting(std::string_view value);

// Switches that are only ever set by editing the file.
enum class PreferenceFlag { kAllowNetworkScratch, kAllowRemovableScratch };

bool GetPreferenceFlag(PreferenceFlag flag);

// What printers are sent: "PRINTMODE" overrules what they say of themselves.
enum class PrintMode { kPixels, kPostScript, kDetect };

PrintMode GetPrintMode();
