#pragma once

#include <cstdint>
#include <filesystem>
#include <functional>
#include <string>

#include "testing/temporary_folder.h"

// Real trouble for code that saves. Not every machine allows it:
//
//   const SmallVolume volume(256 * 1024);
//   if (!volume.Refusal().empty()) GTEST_SKIP() << volume.Refusal();

// A volume that only this process sees. Make it before any thread starts.
class SmallVolume {
public:
  explicit SmallVolume(int64_t bytes);
  ~SmallVolume();

  // Why there is no such volume; empty if there is.
  const std::string& Refusal() const { return refusal_; }
  const std::filesystem::path& Path() const { return mountPoint_.Path(); }
  std::filesystem::path operator/(const std::filesystem::path& name) const { return mountPoint_ / name; }

  // Takes all the room that is left, with a file named "filler".
  void Fill() const;

private:
  TemporaryFolder mountPoint_;
  std::string refusal_;
};

// A network folder whose computer is off: whoever asks it anything waits for as long as this lives. Only this
// process sees it. Make it before any thread starts that shall see it.
class SilentVolume {
public:
  SilentVolume() : SilentVolume(nullptr) {}
  // In the place of a volume that has answered so far. Threads that started since that was made see it, too.
  explicit SilentVolume(const SmallVolume& share) : SilentVolume(&share) {}
  ~SilentVolume();

  // Why there is no such volume; empty if there is.
  const std::string& Refusal() const { return refusal_; }
  const std::filesystem::path& Path() const { return path_; }

private:
  explicit SilentVolume(const SmallVolume* share);

  TemporaryFolder mountPoint_;
  std::filesystem::path path_;
  int device_ = -1;
  std::string refusal_;
};

// While it lives, permissions bind this thread even if it is the superuser's. This works everywhere.
class WithoutPrivileges {
public:
  WithoutPrivileges();
  WithoutPrivileges(const WithoutPrivileges&) = delete;
  WithoutPrivileges& operator=(const WithoutPrivileges&) = delete;
  ~WithoutPrivileges();

private:
  uint32_t capabilities_;
};

// While it lives, the disk is as good as full for whoever writes beyond so many bytes into one file. This
// works everywhere, and needs no volume.
class FileSizeLimit {
public:
  explicit FileSizeLimit(int64_t bytes);
  FileSizeLimit(const FileSizeLimit&) = delete;
  FileSizeLimit& operator=(const FileSizeLimit&) = delete;
  ~FileSizeLimit();

private:
  uint64_t oldLimit_;
  void (*oldHandler_)(int);
};

enum class ChildFate { kKilled, kFinished, kFailed, kCannotBeTraced };

// Runs `body` in a child process and kills that as it is about to make its system call number `call`, counted
// from 0, of those that change a disk or wait for it. Counting up until the child finishes tries every moment
// that a disk can tell apart. Threads that the child starts are not counted. `before` makes the child ready:
// it is not traced, and so takes no longer than usual.
ChildFate KillAtSystemCall(
    int call, const std::function<void()>& body, const std::function<void()>& before = [] {});
