#pragma once

#include <sys/types.h>

#include <cstdint>
#include <filesystem>
#include <optional>

// What has become of a file since it was last seen. A disk that doesn't answer counts as gone.
enum class FileFate { kAsLeft, kChanged, kDeleted, kDiskIsGone };

// How a file was left: to tell later whether anybody has touched it.
class FileTrace {
public:
  // As the file is now. Take it before you read the file, and after you have written it.
  explicit FileTrace(const std::filesystem::path& file);

  // Absolute. Links are left in it.
  const std::filesystem::path& Path() const { return path_; }
  // Whether the other path leads to this file, or to where it was. Only the other one's disk is asked.
  bool IsOf(const std::filesystem::path& other) const;
  // These two are for the main thread, which never waits long for them.
  FileFate Look() const;
  // Nothing if the file is gone.
  std::optional<int64_t> SizeNow() const;

  // Another program can give a file its old date and size, but not its old number and time of change as well.
  struct Signs {
    int64_t number = 0;
    int64_t size = 0;
    int64_t written = 0;  // in nanoseconds
    int64_t changed = 0;

    friend bool operator==(const Signs&, const Signs&) = default;
  };

private:
  std::filesystem::path path_;
  std::filesystem::path realPath_;
  Signs signs_;
  dev_t disk_ = 0;
};
