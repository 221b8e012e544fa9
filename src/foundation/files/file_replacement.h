#pragma once

#include <cstdint>
#include <filesystem>
#include <span>

#include "foundation/files/disk_file.h"

// The one way to write a file that is to last, whether or not it exists yet:
//
//   TFileReplacement replacement(path);
//   TByteWriter writer(replacement.File());
//   ...
//   writer.Flush();
//   replacement.Commit();
//
// Until Commit has succeeded the old file is untouched, whatever happens to the disk or the program, and
// after it the new one is whole. Where the file system allows, not even a kill leaves anything behind;
// elsewhere, a save on another day clears the folder of what was left.
class TFileReplacement {
public:
  // A symbolic link stays, and the file it leads to is replaced. A write-protected file is refused.
  explicit TFileReplacement(const std::filesystem::path& target);
  TFileReplacement(const TFileReplacement&) = delete;
  TFileReplacement& operator=(const TFileReplacement&) = delete;
  ~TFileReplacement();

  // Empty at first. Its Path() is the target's, for the sake of names in alerts and headers.
  TDiskFile& File() { return file_; }
  // Flushes the new file and puts it in the old one's place, with the old one's permissions.
  void Commit();

private:
  void OpenNewFile(unsigned permissions);
  void GiveNewFileAName();

  std::filesystem::path realTarget_;
  std::filesystem::path interimPath_;  // empty while the new file has no name
  TDiskFile file_;
};

void ReplaceFileContents(const std::filesystem::path& target, std::span<const uint8_t> bytes);
