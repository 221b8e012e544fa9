#pragma once

#include <condition_variable>
#include <deque>
#include <filesystem>
#include <list>
#include <map>
#include <mutex>
#include <set>
#include <span>
#include <thread>
#include <vector>

#include "core/signal.h"
#include "core/weak_ref.h"
#include "product/galleries/thumbnails/file_thumbnail.h"

// Makes the thumbnails of files on all cores, and keeps those that were looked at last. Its calls are for the
// main thread; none of them touches a file or waits.
class TThumbnailLibrary : public TWeakTarget {
public:
  static constexpr size_t kUsualCapacity = 48 << 20;

  // In bytes.
  explicit TThumbnailLibrary(size_t capacity = kUsualCapacity) : capacity_(capacity) {}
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

  void Work(const std::stop_token& stop);
  std::optional<Job> WaitForJob(const std::stop_token& stop);
  // Without a thumbnail if the known one is still good.
  void Finish(const Job& job, std::optional<FileThumbnail> thumbnail);
  void KeepWithinCapacity();

  const size_t capacity_;
  std::map<Key, Kept> kept_;
  size_t keptBytes_ = 0;
  uint64_t uses_ = 0;
  uint64_t doubts_ = 0;

  std::mutex mutex_;  // for the next two
  std::list<Wishes> wishes_;
  std::set<Key> underWay_;
  std::condition_variable_any wished_;
  std::vector<std::jthread> workers_;  // from the first wish on
};

TThumbnailLibrary& ThumbnailLibrary();
