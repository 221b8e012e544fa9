#pragma once

#include <condition_variable>
#include <deque>
#include <filesystem>
#include <future>
#include <list>
#include <map>
#include <memory>
#include <mutex>
#include <set>
#include <span>
#include <stop_token>
#include <vector>

#include "core/signal.h"
#include "core/weak_ref.h"
#include "document/thumbnails/file_thumbnail.h"
#include "platform/event_loop.h"

// Makes the thumbnails of files on all cores, and keeps those that were looked at last. Its calls are for the
// main thread; none of them touches a file or waits. A folder that never answers holds up only its own files.
class TThumbnailLibrary : public TWeakTarget {
public:
  static constexpr size_t kUsualCapacity = 48 << 20;

  // In bytes.
  explicit TThumbnailLibrary(size_t capacity = kUsualCapacity);
  ~TThumbnailLibrary();

  // Null until it has been made. Good until the loop runs again.
  const FileThumbnail* Find(const std::filesystem::path& file, int32_t side);
  // Has those made that are not there, in this order and before what others have asked for. What the same
  // asker wanted earlier is forgotten.
  void Ask(const void* asker, std::span<const std::filesystem::path> files, int32_t side);
  // Files may have changed: each is looked at again when it is next asked for.
  void Doubt();

  // What shows this file should be drawn again. An empty path means all.
  Signal<const std::filesystem::path&> changed;

private:
  using Key = std::pair<std::string, int32_t>;  // the path and the side

  struct Kept {
    FileThumbnail thumbnail;
    uint64_t lastUse = 0;
    uint64_t checkedAt = 0;  // of doubts_
  };
  struct Job {
    Key key;
    std::optional<FileVersion> known;
    uint64_t askedAt = 0;  // of doubts_
  };
  struct Wishes {
    const void* asker;
    std::deque<Job> jobs;
  };

  // What the workers share with the library. One that waits for a silent folder may outlive it.
  struct Desk {
    std::mutex mutex;  // for the next three
    TThumbnailLibrary* library;
    std::list<Wishes> wishes;
    std::set<Key> underWay;
    std::condition_variable_any wished;
    std::stop_source stop;
  };

  static void Work(Desk& desk);
  static std::optional<Job> WaitForJob(Desk& desk, const std::stop_token& stop);
  static std::optional<Job> TakeJob(Desk& desk);
  void StartWorkers();
  void LookAfterWorkers();
  // Without a thumbnail if the known one is still good.
  void Finish(const Job& job, std::optional<FileThumbnail> thumbnail);
  void KeepWithinCapacity();

  const size_t capacity_;
  std::map<Key, Kept> kept_;
  size_t keptBytes_ = 0;
  uint64_t uses_ = 0;
  uint64_t doubts_ = 0;
  uint64_t finished_ = 0;

  std::shared_ptr<Desk> desk_;
  std::vector<std::future<void>> workers_;  // from the first wish on
  platform::Timer workersWatch_;
  std::optional<uint64_t> finishedAtLastLook_;  // while that is running
};

TThumbnailLibrary& ThumbnailLibrary();
