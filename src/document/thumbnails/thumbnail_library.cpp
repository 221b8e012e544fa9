/*
 * Background workers turn wishes into thumbnails, and the main thread keeps the results in a cache
 * limited by bytes. Ask puts jobs on the shared desk; a worker takes one, makes the picture if it
 * has to, and posts Finish to the main thread, which stores the result and emits `changed`. The
 * desk's mutex guards what both sides touch, while the cache and the counters belong to the main
 * thread. A timer adds workers when the present ones are stuck.
 */
#include "document/thumbnails/thumbnail_library.h"

#include <tbb/task_arena.h>

#include <algorithm>
#include <chrono>

#include "core/run_detached.h"
#include "foundation/progress/background_work.h"
#include "framework/features/features.h"
#include "platform/event_loop.h"

namespace {

using namespace std::chrono_literals;

constexpr auto kTimeBetweenLooks = 1s;
constexpr auto kPatienceAtTheEnd = 1s;
constexpr size_t kMostWorkers = 100;

size_t BytesOf(const FileThumbnail& thumbnail) {
  return sizeof thumbnail + thumbnail.picture.Pixels().size_bytes();
}

}  // namespace

TThumbnailLibrary& ThumbnailLibrary() {
  return GetFeatures().Shared<TThumbnailLibrary>();
}

TThumbnailLibrary::TThumbnailLibrary(size_t capacity)
    : capacity_(capacity), desk_(std::make_shared<Desk>()), workersWatch_([this] { LookAfterWorkers(); }) {
  desk_->library = this;
}

// Whoever reads a file stops at once, unless its folder does not answer.
TThumbnailLibrary::~TThumbnailLibrary() {
  {
    // Work tests `library` and posts under this same lock, so after this no worker makes a weak
    // reference to a library that is being destroyed.
    const std::scoped_lock lock(desk_->mutex);
    desk_->library = nullptr;
  }
  desk_->stop.request_stop();
  // One deadline for them together: the wait is about a second in total, not a second for each
  // worker.
  const auto deadline = std::chrono::steady_clock::now() + kPatienceAtTheEnd;
  for (const std::future<void>& worker : workers_) worker.wait_until(deadline);
}

const FileThumbnail* TThumbnailLibrary::Find(const std::filesystem::path& file, int32_t side) {
  const auto found = kept_.find({file, side});
  if (found == kept_.end()) return nullptr;
  found->second.lastUse = ++uses_;
  return &found->second.thumbnail;
}

void TThumbnailLibrary::Ask(const void* asker, std::span<const std::filesystem::path> files, int32_t side) {
  std::deque<Job> jobs;
  for (const std::filesystem::path& file : files) {
    const Key key{file, side};
    const auto found = kept_.find(key);
    if (found == kept_.end()) {
      jobs.push_back({key, std::nullopt, doubts_});
    } else if (found->second.checkedAt != doubts_) {
      // Kept since before the last Doubt. With the known version the worker can compare first, and
      // reads the file again only if it has changed.
      jobs.push_back({key, found->second.thumbnail.version, doubts_});
    }
  }

  {
    const std::scoped_lock lock(desk_->mutex);
    // This comes before the return below, so asking for nothing new still withdraws the asker's
    // older wishes.
    std::erase_if(desk_->wishes, [&](const Wishes& wishes) { return wishes.asker == asker; });
    // Finish will emit `changed` for these anyway.
    std::erase_if(jobs, [&](const Job& job) { return desk_->underWay.contains(job.key); });
    if (jobs.empty()) return;
    desk_->wishes.push_front({asker, std::move(jobs)});
  }
  desk_->wished.notify_all();
  if (workers_.empty()) StartWorkers();
  if (finishedAtLastLook_) return;
  finishedAtLastLook_ = finished_;
  workersWatch_.Start(kTimeBetweenLooks);
}

void TThumbnailLibrary::StartWorkers() {
  for (int count = tbb::this_task_arena::max_concurrency(); count > 0; --count)
    workers_.push_back(RunDetached([desk = desk_] { Work(*desk); }));
}

// Where nothing gets done, all of them wait for a folder that does not answer. Others take over.
void TThumbnailLibrary::LookAfterWorkers() {
  const bool areAllBusy = [&] {
    const std::scoped_lock lock(desk_->mutex);
    return !desk_->wishes.empty() && desk_->underWay.size() >= workers_.size();
  }();
  if (!areAllBusy) {
    workersWatch_.Stop();
    finishedAtLastLook_.reset();
    return;
  }
  // No file was finished between two looks. The limit is tested before a whole batch is added:
  // with 16 cores the count goes from 96 to 112 and stays there.
  const bool isStuck = finishedAtLastLook_ == finished_;
  finishedAtLastLook_ = finished_;
  if (isStuck && workers_.size() < kMostWorkers) StartWorkers();
}

void TThumbnailLibrary::Doubt() {
  // Nothing is thrown away, so Find goes on giving the old pictures until new ones arrive.
  ++doubts_;
  changed.Emit({});
}

void TThumbnailLibrary::Work(Desk& desk) {
  const std::stop_token stop = desk.stop.get_token();
  const TBackgroundSection background(stop);
  // One file to a core: the threads that serve the photo being edited stay free.
  tbb::task_arena alone(1);
  while (const std::optional<Job> job = WaitForJob(desk, stop)) {
    const std::filesystem::path file = job->key.first;
    std::optional<FileThumbnail> thumbnail;
    // If the version still matches, `thumbnail` stays empty, which tells Finish to keep the old
    // one.
    if (!job->known || GetFileVersion(file) != job->known) {
      alone.execute([&] { thumbnail = MakeFileThumbnailPicture(file, job->key.second); });
    }
    const std::scoped_lock lock(desk.mutex);
    if (!desk.library) return;
    platform::Post([self = TWeakRef(desk.library), job = *job, thumbnail = std::move(thumbnail)]() mutable {
      if (self) self->Finish(job, std::move(thumbnail));
    });
  }
}

std::optional<TThumbnailLibrary::Job> TThumbnailLibrary::WaitForJob(Desk& desk, const std::stop_token& stop) {
  std::optional<Job> job;
  std::unique_lock lock(desk.mutex);
  // The condition itself takes the job, under the lock, so two workers cannot get the same one.
  desk.wished.wait(lock, stop, [&] { return (job = TakeJob(desk)).has_value(); });
  return stop.stop_requested() ? std::nullopt : job;
}

// A folder that does not answer must not keep everybody.
std::optional<TThumbnailLibrary::Job> TThumbnailLibrary::TakeJob(Desk& desk) {
  const auto isOpen = [&](const Job& job) {
    const std::filesystem::path folder = std::filesystem::path(job.key.first).parent_path();
    const auto isThere = [&](const Key& key) {
      return std::filesystem::path(key.first).parent_path() == folder;
    };
    // With 8 cores a silent folder holds at most 16 workers. Once LookAfterWorkers has raised
    // their number to 24, 8 are left for other folders.
    return std::ranges::count_if(desk.underWay, isThere) < 2 * tbb::this_task_arena::max_concurrency();
  };
  // Two askers may want the same file; the job under way serves both.
  for (Wishes& wishes : desk.wishes)
    std::erase_if(wishes.jobs, [&](const Job& job) { return desk.underWay.contains(job.key); });
  std::erase_if(desk.wishes, [](const Wishes& wishes) { return wishes.jobs.empty(); });
  for (Wishes& wishes : desk.wishes) {
    const auto found = std::ranges::find_if(wishes.jobs, isOpen);
    if (found == wishes.jobs.end()) continue;
    const Job job = *found;
    wishes.jobs.erase(found);
    desk.underWay.insert(job.key);
    return job;
  }
  return std::nullopt;
}

void TThumbnailLibrary::Finish(const Job& job, std::optional<FileThumbnail> thumbnail) {
  ++finished_;
  {
    const std::scoped_lock lock(desk_->mutex);
    desk_->underWay.erase(job.key);
  }
  // The folder has a place free again, which may open a job that a waiting worker had to pass
  // over.
  desk_->wished.notify_one();
  const auto found = kept_.find(job.key);
  if (thumbnail) {
    // The old picture's bytes go before it is overwritten, or the sum would drift from what is
    // kept.
    if (found != kept_.end()) keptBytes_ -= BytesOf(found->second.thumbnail);
    keptBytes_ += BytesOf(*thumbnail);
    // Not the present `doubts_`: after a Doubt during the work, the entry must count as unchecked.
    kept_[job.key] = {std::move(*thumbnail), ++uses_, job.askedAt};
    KeepWithinCapacity();
  } else if (found != kept_.end()) {
    found->second.checkedAt = job.askedAt;
  }
  changed.Emit(job.key.first);
}

void TThumbnailLibrary::KeepWithinCapacity() {
  // The newest entry stays even if it exceeds the capacity by itself.
  while (keptBytes_ > capacity_ && kept_.size() > 1) {
    const auto oldest = std::ranges::min_element(kept_, {}, [](auto& entry) { return entry.second.lastUse; });
    keptBytes_ -= BytesOf(oldest->second.thumbnail);
    kept_.erase(oldest);
  }
}
