#pragma once

#include <filesystem>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "document/formats/file_format.h"

class TDiskFile;

// The first places of the list belong to the layered format.
inline constexpr int kNativeOpenFormatId = 0;
inline constexpr int kNativeFormatId = 1;  // holds any document
inline constexpr int kNativeProjectFormatId = 2;
inline constexpr int kMarrowickFormatId = 3;

// Makes these the program's formats, and numbers them from 0: the fixed ones as they come, then the others
// in the order of their names. A document may outlive the list: it only holds a clone.
void BuildFileFormatList(FileFormats formats, FileFormats fixed = {});

int CountFileFormats();
// Null outside the list.
TFileFormat* GetFileFormatAt(int index);
// By the name that people see, in any case. Null if there is none.
const TFileFormat* FindFileFormatByName(std::string_view name);

// What the open and the save dialog offer.
std::vector<const TFileFormat*> FormatsForOpening();
std::vector<const TFileFormat*> FormatsForSaving(SaveKind kind);
// "JPEG (*.jpg;*.jpe)".
std::string FileTypeMenuText(const TFileFormat& format);

// The first format that claims the extension; null if none does.
const TFileFormat* FileFormatForExtension(ExtensionCode extension);
const TFileFormat* FileFormatForName(const std::filesystem::path& path);
// By content, asking first those that claim the extension; null if nobody knows the file.
const TFileFormat* DetectFileFormat(const TDiskFile& file);
// The same, or a failure that names the file: it is gone, a folder, unreadable, empty or no photo.
const TFileFormat& CheckAndDetectFile(const std::filesystem::path& path);
