/*
 * Runs one scan and makes a photo of each sheet. The settings become the arguments of a process,
 * whose replies are then read in a loop: a place sets the resolution and corner, a frame opens
 * channels, rows fill them, and the end of a sheet turns the receiver into a photo and puts an
 * empty one in its place. Replies that contradict each other or come out of order end the job with
 * a failure.
 */
#include "product/sources/scanning/scan_job.h"

#include <algorithm>
#include <array>

#include "codes/product/sources.h"
#include "document/image/image_document.h"
#include "foundation/progress/progress.h"
#include "pixels/flat_buffer.h"
#include "product/sources/acquired_photo.h"

namespace {

constexpr int kResolutionIfUnknown = 72;
constexpr int kHighestScanResolution = 9999;

void RequireSoundScan(bool isSound) {
  if (!isSound) RaiseFailure(kErrScannerStrangeData);
}

// Puts one sheet together from its frames. It may end early, as a short sheet in a feeder does.
class SheetReceiver {
public:
  // The fields are the number of channels in the sheet, the first channel of this frame, how many
  // it carries, the width and the height. LongPoint takes the vertical part first, hence 4 before
  // 3.
  void BeginFrame(const ScannerReply& reply) {
    const int count = reply.Number(0);
    const LongPoint size = {reply.Number(4), reply.Number(3)};
    first_ = reply.Number(1);
    inFrame_ = reply.Number(2);
    RequireSoundScan((count == 1 || count == 3) && size.h > 0);
    // A frame carries one channel or all of them. Of 3 channels, a frame of one may begin at 0, 1
    // or 2, and a frame of three only at 0.
    RequireSoundScan((inFrame_ == 1 || inFrame_ == count) && first_ >= 0 && first_ <= count - inFrame_);
    if (size.v > kMaxImageSide || size.h > kMaxImageSide) RaiseFailure(kErrScanTooLarge);

    // The sheet's first frame decides the number of channels and the room; later frames must agree
    // with its count and width. A height of 0 or less means an unknown length, which gets the
    // tallest buffer allowed and is cut in Finish.
    if (rows_.empty()) {
      rows_.resize(count);
      lengthIsUnknown_ = size.v <= 0;
      room_ = {lengthIsUnknown_ ? kMaxImageSide : size.v, size.h};
      for (int slot = 0; slot < count; ++slot) channels_[slot] = NewPixelBuffer(LongRect::OfSize(room_));
    }
    RequireSoundScan(count == std::ssize(rows_) && size.h == room_.h);
    // Each channel comes once, or a driver could go on for ever with frames that hold nothing.
    for (int slot = first_; slot < first_ + inFrame_; ++slot)
      RequireSoundScan(!std::exchange(hasBegun_[slot], true));
  }

  void StoreRows(const std::string& samples) {
    const int rowBytes = room_.h * inFrame_;
    // Before the first frame rowBytes is 0, and this test must come first or the remainder would
    // divide by zero. At a width of 100 with 3 channels a row takes 300 bytes, so 1500 bytes are 5
    // rows.
    RequireSoundScan(rowBytes > 0 && !samples.empty() && samples.size() % rowBytes == 0);
    // Channels of one frame grow together, so the first one's count tells where the band begins
    // for all.
    const LongRect band = LongRect::At({rows_[first_], 0}, {int32_t(samples.size() / rowBytes), room_.h});
    if (band.bottom > room_.v) RaiseFailure(lengthIsUnknown_ ? kErrScanTooLarge : kErrScannerStrangeData);
    const ConstPlane plane = {reinterpret_cast<const uint8_t*>(samples.data()), rowBytes, inFrame_};
    for (int channel = 0; channel < inFrame_; ++channel) {
      StorePlaneInPixelBuffer(*channels_[first_ + channel], band, plane.Shifted(channel));
      rows_[first_ + channel] = band.bottom;
    }
  }

  void ShowProgress() const {
    int64_t done = 0;
    for (const int rows : rows_) done += rows;
    // Of an unknown length the bar takes a square to be half.
    const int64_t all = lengthIsUnknown_ ? done + room_.h * std::ssize(rows_) : room_.v * std::ssize(rows_);
    // At a width of 1000 with one channel of unknown length, 500 rows show as 500 of 1500. Before
    // the first frame the total is 0, which the maximum lifts to 1.
    UpdateProgress(done, std::max<int64_t>(all, 1));
  }

  ScannedSheet Finish(int resolution, LongPoint corner) const {
    // The photo is as tall as its shortest channel: 900, 900 and 880 rows give 880. A channel that
    // never came has 0 rows and fails the sheet.
    const int height = rows_.empty() ? 0 : std::ranges::min(rows_);
    RequireSoundScan(height > 0);
    return {NewAcquiredPhoto(channels_, {height, room_.h}, IntToFixed(resolution)), resolution, corner,
            lengthIsUnknown_};
  }

private:
  ChannelSet channels_;
  std::vector<int> rows_;  // that each channel has got
  std::array<bool, 3> hasBegun_ = {};
  LongPoint room_;
  bool lengthIsUnknown_ = false;
  int first_ = 0;  // of the frame's channels
  int inFrame_ = 0;
};

// The program takes these by position: six without an area, ten with one. The area must stay last,
// since it may be absent.
std::vector<std::string> ArgumentsOfScan(const ScanJob& job) {
  std::vector<std::string> arguments = {scan::kScanJob, job.scanner.device, job.settings.source};
  std::vector<int> numbers = {int(job.settings.colors), job.settings.resolution, job.mostSheets};
  if (job.area)
    numbers.insert(numbers.end(), {job.area->left, job.area->top, job.area->right, job.area->bottom});
  for (const int number : numbers) arguments.push_back(std::to_string(number));
  return arguments;
}

}  // namespace

void RunScanJob(const ScanJob& job, std::vector<ScannedSheet>& sheets) {
  const TShowProgressSection shown;
  std::optional<TProgressTask> task(kTextScanning);
  ScannerProcess process(ArgumentsOfScan(job));
  int resolution = kResolutionIfUnknown;
  LongPoint corner;
  SheetReceiver sheet;
  for (int count = 0;;) {
    const ScannerReply reply = process.Next([&] { sheet.ShowProgress(); });
    switch (reply.kind) {
      case scan::Reply::kPlace:
        // A resolution outside 2 to 9999 is passed over, and the one before it stays in force, at
        // first kResolutionIfUnknown.
        if (reply.Number(0) > 1 && reply.Number(0) <= kHighestScanResolution) resolution = reply.Number(0);
        corner = {reply.Number(2), reply.Number(1)};
        break;
      case scan::Reply::kFrame: sheet.BeginFrame(reply); break;
      case scan::Reply::kRows: sheet.StoreRows(reply.rows); break;
      case scan::Reply::kSheetEnd:
        RequireSoundScan(++count <= job.mostSheets);
        // The exchange leaves an empty receiver for the next sheet, whose frames would otherwise
        // be refused as channels that had already begun.
        sheets.push_back(std::exchange(sheet, {}).Finish(resolution, corner));
        task.emplace(kTextScanning);
        break;
      // The job may only end with kDone and at least one sheet; an unexpected reply fails here
      // too.
      default: return RequireSoundScan(reply.kind == scan::Reply::kDone && count > 0);
    }
  }
}
