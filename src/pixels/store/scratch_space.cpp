#include "pixels/store/scratch_space.h"

#include <algorithm>
#include <mutex>
#include <optional>
#include <string_view>

#include "codes/foundation/files.h"
#include "codes/pixels.h"
#include "core/failure.h"
#include "core/scope_guard.h"
#include "foundation/files/disk_file.h"
#include "foundation/files/volumes.h"
#include "pixels/store/page_codec.h"
#include "pixels/store/page_memory.h"

namespace {

size_t Checksum(std::span<const uint8_t> bytes) {
  return std::hash<std::string_view>()({reinterpret_cast<const char*>(bytes.data()), bytes.size()});
}

}  // namespace

// Slots of one page each. A compressed page leaves the rest of its slot a hole that takes no room. Free slots
// never hold more room than used ones, and none once the disk was full: others need it, such as a photo that
// is being saved.
class TScratchSpace::File {
public:
  explicit File(std::filesystem::path folder) : folder_(std::move(folder)) {}

  int64_t Write(std::span<const uint8_t> bytes) {
    const int64_t slot = TakeSlot();
    ScopeExit giveBack([&] { Release(slot); });
    const auto write = [&] { file_->WriteData(slot * kPageSize, bytes); };
    if (Protect(write)) {
      // This slot may be a hole while free ones hold the room that it lacks.
      BeginToSaveRoom();
      write();
    }
    giveBack.Dismiss();
    return slot;
  }

  void Read(int64_t slot, std::span<uint8_t> bytes) const { file_->ReadData(slot * kPageSize, bytes); }

  void Release(int64_t slot) noexcept {
    const std::lock_guard lock(mutex_);
    freeSlots_.push_back(slot);
    ++roomyCount_;
    const int64_t usedCount = slotCount_ - std::ssize(freeSlots_);
    if (usedCount == 0) {
      file_.reset();
      freeSlots_.clear();
      roomyCount_ = 0;
      slotCount_ = 0;
      savesRoom_ = false;
    } else if (roomyCount_ > (savesRoom_ ? 0 : usedCount)) {
      VacateRoomySlots();
    }
  }

  int64_t PageCount() const {
    const std::lock_guard lock(mutex_);
    return slotCount_ - std::ssize(freeSlots_);
  }

  int64_t FreeBytes() const { return GetDiskSpace(folder_).value_or(DiskSpace()).freeBytes; }

private:
  int64_t TakeSlot() {
    const std::lock_guard lock(mutex_);
    if (!file_) file_ = TDiskFile::NewScratchFile(folder_);
    if (freeSlots_.empty()) {
      // Release must never allocate.
      if (freeSlots_.capacity() <= static_cast<size_t>(slotCount_)) freeSlots_.reserve(2 * slotCount_ + 1);
      return slotCount_++;
    }
    const int64_t slot = freeSlots_.back();
    freeSlots_.pop_back();
    if (roomyCount_ > 0) --roomyCount_;
    return slot;
  }

  void BeginToSaveRoom() {
    const std::lock_guard lock(mutex_);
    savesRoom_ = true;
    VacateRoomySlots();
  }

  // Neighbours together, which is far quicker.
  void VacateRoomySlots() noexcept {
    const auto roomy = std::span(freeSlots_).last(roomyCount_);
    std::ranges::sort(roomy);
    for (size_t first = 0, end = 0; first < roomy.size(); first = end) {
      do ++end;
      while (end < roomy.size() && roomy[end] == roomy[end - 1] + 1);
      file_->Vacate(roomy[first] * kPageSize, (end - first) * kPageSize);
    }
    roomyCount_ = 0;
  }

  const std::filesystem::path folder_;
  mutable std::mutex mutex_;
  std::optional<TDiskFile> file_;  // stays as it is while anybody holds a slot
  int64_t slotCount_ = 0;
  std::vector<int64_t> freeSlots_;
  int64_t roomyCount_ = 0;  // so many of the last free slots still hold room on the disk
  bool savesRoom_ = false;
};

TScratchSpace::TScratchSpace(const std::vector<std::filesystem::path>& folders, Compression compression)
    : compression_(compression) {
  for (const auto& folder : folders) files_.push_back(std::make_unique<File>(folder));
}

TScratchSpace::~TScratchSpace() = default;

TScratchSpace::Place TScratchSpace::Write(std::span<const uint8_t> page) {
  const auto packed = compression_ == Compression::kOff ? std::nullopt : CompressPage(page);
  const std::span<const uint8_t> stored = packed ? *packed : page;

  Place place{.storedSize = stored.size(), .checksum = Checksum(stored)};
  for (; place.file < std::ssize(files_); ++place.file) {
    const auto failure = Protect([&] { place.slot = files_[place.file]->Write(stored); });
    if (!failure) return place;
    if (failure->code != kErrDiskFull) RaiseFailure(kErrScratchWrite);
  }
  RaiseFailure(files_.size() > 1 ? kErrSecondScratchFull : kErrScratchFull);
}

void TScratchSpace::Read(const Place& place, std::span<uint8_t> page) const {
  std::vector<uint8_t> packed(place.storedSize < page.size() ? place.storedSize : 0);
  const std::span<uint8_t> stored = packed.empty() ? page : packed;

  if (Protect([&] { files_[place.file]->Read(place.slot, stored); }) || Checksum(stored) != place.checksum ||
      (!packed.empty() && !ExpandPage(packed, page))) {
    RaiseFailure(kErrScratchRead);
  }
}

void TScratchSpace::Release(const Place& place) noexcept {
  files_[place.file]->Release(place.slot);
}

int64_t TScratchSpace::PageCount() const {
  int64_t count = 0;
  for (const auto& file : files_) count += file->PageCount();
  return count;
}

int64_t TScratchSpace::FreeBytes() const {
  int64_t bytes = 0;
  for (const auto& file : files_) bytes += file->FreeBytes();
  return bytes;
}
