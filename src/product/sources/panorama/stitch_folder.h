#pragma once

#include <filesystem>

// Where the programs that join photos work: closed to other users, and gone with all that it holds.
class StitchFolder {
public:
  StitchFolder();
  StitchFolder(const StitchFolder&) = delete;
  StitchFolder& operator=(const StitchFolder&) = delete;
  ~StitchFolder();

  const std::filesystem::path& Path() const { return path_; }

private:
  std::filesystem::path path_;
  int lock_ = -1;
};

// Clears every disk of what killed programs have left. One that is still at work keeps its folder.
void RemoveForgottenStitchFolders();
