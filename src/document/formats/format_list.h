#pragma once

#include <filesystem>
#include <memory>
#include <string>
#include <vector>

#include "document/formats/file_format.h"

class TDiskFile;

// Makes these the program's formats, and numbers them from 0 in the order of their names. A document may
// outlive the list: it only holds a clone.
void BuildFileFormatList(std::vector<std::unique_ptr<TFileFormat>> formats);

int CountFileFormats();
// Null outside the list.
TFileFormat* GetFileFormatAt(int index);

// What the open and the save dialog offer.
std::vector<const TFileFormat*> FormatsForOpening();
std::vector<const TFileFormat*> FormatsForSaving();
// "JPEG (*.jpg;*.jpe)".
std::string FileTypeMenuText(const TFileFormat& format);

// The first format that claims the extension; null if none does.
const TFileFormat* FileFormatForName(const std::filesystem::path& path);
// By content, asking first those that claim the extension; null if nobody knows the file.
const TFileFormat* DetectFileFormat(const TDiskFile& file);
// The same, or a failure that names the file: it is gone, a folder, unreadable, empty or no photo.
const TFileFormat& CheckAndDetectFile(const std::filesystem::path& path);
