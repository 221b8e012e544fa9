#pragma once

#include <gtest/gtest.h>

#include <cstdint>
#include <filesystem>
#include <map>
#include <string>

// What each file holds, by its path in a folder: the "before" and "after" of a test that saves.
using FolderContents = std::map<std::filesystem::path, std::string>;

// Also of the folders in it.
FolderContents ContentsOfFolder(const std::filesystem::path& folder);
// Removes all other files.
void PutFolderContents(const std::filesystem::path& folder, const FolderContents& contents);
int64_t LargestFileIn(const FolderContents& contents);

// Whether each file is as it was before or as it is after, and whole. One interim file may lie there as well.
testing::AssertionResult IsEachFileOldOrNew(const FolderContents& found, const FolderContents& before,
                                            const FolderContents& after);
