/*
 * Hands out thumbnails already made and has the others made by worker threads. Ask sorts out which
 * files need work and queues them; Work takes jobs through WaitForJob and posts each result to the
 * event loop, where Finish stores it and emits changed. The mutex guards only wishes_ and
 * underWay_, which both sides use. The kept thumbnails and their counters have no lock, so they
 * may be touched on the main thread only.
 */
#include "product/galleries/thumbnails/thumbnail_library.h"

#include <tbb/task_arena.h>

#include <algorithm>

#include "foundation/progress/background_work.h"
#include "framework/features/features.h"
#include "platform/event_loop.h"

namespace {

size_t BytesOf(const FileThumbnail& thumbnail) {
  return sizeof thumbnail + thumbnail.picture.Pixels().size_bytes();
}

}  // namespace

TThumbnailLibrary& ThumbnailLibrary() {
  return GetFeatures().Shared<TThumbnailLibrary>();
}

TThumbnailLibrary::~TThumbnailLibrary() {
  // All are told to stop before the first is joined, so they wind down together. workers_ is the
  // last member and is destroyed first, so the joins happen while the mutex and the queue still
  // exist.
  for (std::jthread& worker : workers_) worker.request_stop();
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
      jobs.push_back({key, found->second.thumbnail.version, doubts_});
    }
  }

  const std::scoped_lock lock(mutex_);
  // This comes before the test for empty jobs, so asking for nothing new also cancels what this
  // asker still had waiting.
  std::erase_if(wishes_, [&](const Wishes& wishes) { return wishes.asker == asker; });
  std::erase_if(jobs, [&](const Job& job) { return underWay_.contains(job.key); });
  if (jobs.empty()) return;
  wishes_.push_front({asker, std::move(jobs)});
  while (std::ssize(workers_) < tbb::this_task_arena::max_concurrency()) {
    workers_.emplace_back([this](const std::stop_token& stop) { Work(stop); });
  }
  wished_.notify_all();
}

void TThumbnailLibrary::Doubt() {
  ++doubts_;
  changed.Emit({});
}

void TThumbnailLibrary::Work(const std::stop_token& stop) {
  const TBackgroundSection background(stop);
  // One file to a core: the threads that serve the photo being edited stay free.
  tbb::task_arena alone(1);
  while (const std::optional<Job> job = WaitForJob(stop)) {
    const std::filesystem::path file = job->key.first;
    std::optional<FileThumbnail> thumbnail;
    if (!job->known || GetFileVersion(file) != job->known) {
      alone.execute([&] { thumbnail = MakeFileThumbnailPicture(file, job->key.second); });
    }
    // A key stays in underWay_ until Finish runs, so no second worker starts on it while its
    // result waits in the loop.
    platform::Post([self = TWeakRef(this), job = *job, thumbnail = std::move(thumbnail)]() mutable {
      if (self) self->Finish(job, std::move(thumbnail));
    });
  }
}

std::optional<TThumbnailLibrary::Job> TThumbnailLibrary::WaitForJob(const std::stop_token& stop) {
  std::unique_lock lock(mutex_);
  // The wait can also end true after a stop if wishes are left, hence the second test.
  while (wished_.wait(lock, stop, [this] { return !wishes_.empty(); }) && !stop.stop_requested()) {
    std::deque<Job>& jobs = wishes_.front().jobs;
    const Job job = jobs.front();
    jobs.pop_front();
    if (jobs.empty()) wishes_.pop_front();
    if (underWay_.insert(job.key).second) return job;
  }
  return std::nullopt;
}

void TThumbnailLibrary::Finish(const Job& job, std::optional<FileThumbnail> thumbnail) {
  {
    const std::scoped_lock lock(mutex_);
    underWay_.erase(job.key);
  }
  const auto found = kept_.find(job.key);
  if (thumbnail) {
    if (found != kept_.end()) keptBytes_ -= BytesOf(found->second.thumbnail);
    keptBytes_ += BytesOf(*thumbnail);
    kept_[job.key] = {std::move(*thumbnail), ++uses_, job.askedAt};
    KeepWithinCapacity();
  } else if (found != kept_.end()) {
    // The time of asking is noted, not the present one: after a Doubt during the work, the entry
    // still counts as unchecked.
    found->second.checkedAt = job.askedAt;
  }
  changed.Emit(job.key.first);
}

void TThumbnailLibrary::KeepWithinCapacity() {
  // The newest entry has the highest lastUse and stays, even if it alone exceeds the capacity.
  while (keptBytes_ > capacity_ && kept_.size() > 1) {
    const auto oldest = std::ranges::min_element(kept_, {}, [](auto& entry) { return entry.second.lastUse; });
    keptBytes_ -= BytesOf(oldest->second.thumbnail);
    kept_.erase(oldest);
  }
}
