// One job for one run: see scan_protocol.h.

#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <cstdio>
#include <cstdlib>
#include <set>
#include <string_view>
#include <thread>

#include "scanner/replies.h"
#include "scanner/row_unpacker.h"
#include "scanner/sane_device.h"

namespace {

using Arguments = std::vector<std::string>;
using scan::Reply;

// Places in the command line. A scan has six arguments without an area and ten with one.
enum ArgumentPlace { kJob, kDevice, kSource, kColors, kResolution, kSheets, kArea, kAreaEnd = kArea + 4 };

constexpr int kBytesPerRead = scan::kLargestRowsReply / 32;

// Set by the watching thread and looked at by the scanning one between reads and between sheets.
std::atomic<bool> cancelled = false;
// Set while a scan may need sane_cancel. Both threads fetch it with exchange, so only one of them
// gets the handle and makes the call.
std::atomic<SANE_Handle> scanning = nullptr;

// Also notices that the editor has died. The scan is cancelled by the thread that reads it: drivers are not
// all safe for any other. But some read a whole page in one call, so in the end the scanner is stopped from
// here.
void WatchForEndOfInput(const Replies& replies) {
  char ignored;
  // What arrives is ignored. Only the end of input or an error other than an interrupted call ends
  // the loop.
  for (ssize_t count = 1; count > 0 || (count < 0 && errno == EINTR);)
    count = read(STDIN_FILENO, &ignored, 1);
  cancelled = true;
  replies.HangUp();
  // Gives the main thread time to see the flag and clean up. If it manages, it ends the process
  // and nothing below runs.
  std::this_thread::sleep_for(scan::kTimeToHeedCancel);
  // That may hang, too.
  if (const SANE_Handle scanner = scanning.exchange(nullptr)) std::thread(sane_cancel, scanner).detach();
  std::this_thread::sleep_for(scan::kTimeToCleanUp - scan::kTimeToHeedCancel);
  // Ends the process even if a driver call still hangs in another thread.
  std::_Exit(EXIT_FAILURE);
}

// Network drivers give their protocol in place of the vendor, whose name is in the model's.
bool IsVendor(const std::string& name) {
  constexpr std::string_view kOthers[] = {"", "Noname", "eSCL", "WSD"};
  return std::ranges::count(kOthers, name) == 0;
}

std::string TitleOf(const SANE_Device& device) {
  const std::string vendor = device.vendor ? device.vendor : "", model = device.model ? device.model : "";
  if (model.empty()) return device.name;
  // Vendor "Foo" with model "Bar 10" gives "Foo Bar 10", while model "Foo Bar 10" is left as it
  // is.
  return IsVendor(vendor) && !model.starts_with(vendor) ? vendor + " " + model : model;
}

void List(const Replies& replies) {
  std::set<std::string> listed;
  // Asks for local devices first, so that they are reported before the search of the network
  // begins. The second answer can contain them again, which is why names are remembered.
  for (const SANE_Bool onlyLocal : {SANE_TRUE, SANE_FALSE}) {
    const SANE_Device** devices = nullptr;
    CheckStatus(sane_get_devices(&devices, onlyLocal));
    for (; *devices; ++devices) {
      if (listed.insert((*devices)->name).second)
        replies.Send(Reply::kDevice, {(*devices)->name, TitleOf(**devices)});
    }
  }
}

void Describe(SaneDevice& device, const Replies& replies) {
  using enum scan::Colors;
  for (const std::string& source : device.Sources()) replies.Send(Reply::kSource, {source});
  device.SetSource({});
  // Finds out which modes exist by trying to set each one.
  for (const scan::Colors colors : {kColor, kGrey, kBlackAndWhite}) {
    if (device.SetColors(colors)) replies.SendNumbers(Reply::kColors, {int(colors)});
  }
  for (const int resolution : device.Resolutions()) replies.SendNumbers(Reply::kResolution, {resolution});
  if (const auto glass = device.Glass())
    replies.SendNumbers(Reply::kGlass, {(*glass)[2] - (*glass)[0], (*glass)[3] - (*glass)[1]});
}

int NumberAt(const Arguments& arguments, size_t place) {
  return std::atoi(arguments[place].c_str());
}

void SetUp(SaneDevice& device, const Arguments& arguments, const Replies& replies) {
  using enum scan::Colors;
  // The source goes first and the glass is asked for last, because in SANE setting one option can
  // change what the others allow.
  device.SetSource(arguments[kSource]);
  // Tries the wanted mode, then grey, then colour, and stops at the first that the device accepts.
  for (const scan::Colors colors : {scan::Colors(NumberAt(arguments, kColors)), kGrey, kColor}) {
    if (device.SetColors(colors)) break;
  }
  device.SetResolution(NumberAt(arguments, kResolution));
  SaneDevice::Area area = {};
  if (const auto glass = device.Glass()) {
    area = *glass;
    // Without an area in the arguments this does nothing and the whole glass is scanned. Sides 0
    // and 2 are moved by the glass's first coordinate, 1 and 3 by its second: if the first is 5, a
    // request from 10 to 60 becomes 15 to 65.
    for (size_t side = 0; kArea + side < arguments.size(); ++side)
      area[side] = NumberAt(arguments, kArea + side) + (*glass)[side % 2];
    device.SetArea(area);
    // Reads back what the device made of the request, so the reply gives the actual place, again
    // relative to the glass.
    area = device.ChosenArea();
    for (const size_t side : {0, 1}) area[side] -= (*glass)[side];
  }
  replies.SendNumbers(Reply::kPlace, {device.Resolution().value_or(0), area[0], area[1]});
}

// The frame has been started. Answers whether it was the last of its sheet.
bool SendFrame(SANE_Handle scanner, const Replies& replies) {
  SANE_Parameters frame = {};
  CheckStatus(sane_get_parameters(scanner, &frame));
  RowUnpacker unpacker(frame);
  replies.SendNumbers(Reply::kFrame, {unpacker.ChannelsOfSheet(), unpacker.FirstChannel(),
                                      unpacker.Channels(), frame.pixels_per_line, frame.lines});
  std::vector<uint8_t> bytes(kBytesPerRead);
  while (!cancelled) {
    SANE_Int count = 0;
    const SANE_Status status = sane_read(scanner, bytes.data(), kBytesPerRead, &count);
    // False when the sheet comes in several frames, such as one for each colour. Scan then starts
    // the next.
    if (status == SANE_STATUS_EOF) return frame.last_frame;
    CheckStatus(status);
    // The span below may only be cut within the buffer, so a count from the driver is checked
    // first.
    if (count < 0 || count > kBytesPerRead) throw scan::Trouble::kStrangeData;
    const std::vector<uint8_t> rows = unpacker.Take(std::span(bytes).first(count));
    if (!rows.empty()) replies.SendRows(rows);
  }
  throw scan::Trouble::kCancelled;
}

void Scan(SaneDevice& device, const Arguments& arguments, const Replies& replies) {
  SetUp(device, arguments, replies);
  const int sheets = device.FeedsSheets() ? NumberAt(arguments, kSheets) : 1;
  // Set before the first start, so that the watching thread can stop a driver that hangs there.
  scanning = device.Handle();
  for (int sheet = 0; sheet < sheets && !cancelled; ++sheet) {
    const SANE_Status status = sane_start(device.Handle());
    // An empty feeder is the normal end after at least one sheet, but an error before the first.
    if (status == SANE_STATUS_NO_DOCS && sheet > 0) return;
    CheckStatus(status);
    while (!SendFrame(device.Handle(), replies)) CheckStatus(sane_start(device.Handle()));
    replies.Send(Reply::kSheetEnd);
  }
}

bool IsKnownJob(const Arguments& arguments) {
  if (arguments.empty()) return false;
  // The sizes checked here are what lets the jobs index their arguments without further checks.
  if (arguments[kJob] == scan::kScanJob) return arguments.size() == kArea || arguments.size() == kAreaEnd;
  return arguments == Arguments{scan::kListJob} ||
         (arguments[kJob] == scan::kDescribeJob && arguments.size() == 2);
}

}  // namespace

int main(int count, char** texts) {
  const Arguments arguments(texts + 1, texts + count);
  if (!IsKnownJob(arguments)) {
    std::fprintf(stderr, "%s is started by the photo editor when it needs a scanner.\n", scan::kProgramName);
    return EXIT_FAILURE;
  }
  const Replies replies;
  // The thread keeps a reference to a local variable. This holds because main never returns from
  // here on, but leaves through _Exit.
  std::thread(WatchForEndOfInput, std::cref(replies)).detach();

  // Declared outside the try block, so that it can still be cancelled and closed after a failure.
  std::optional<SaneDevice> device;
  try {
    SANE_Int version = 0;
    CheckStatus(sane_init(&version, nullptr));
    if (arguments[kJob] == scan::kListJob) List(replies);
    if (arguments[kJob] == scan::kDescribeJob) Describe(device.emplace(arguments[kDevice]), replies);
    if (arguments[kJob] == scan::kScanJob) Scan(device.emplace(arguments[kDevice]), arguments, replies);
    replies.Send(Reply::kDone);
  } catch (scan::Trouble trouble) {
    replies.SendNumbers(Reply::kFailed, {int(trouble)});
  }
  if (scanning.exchange(nullptr)) sane_cancel(device->Handle());
  if (device) device->Close();
  // A failed job also ends with success, since the failure has been told in a reply.
  std::_Exit(EXIT_SUCCESS);
}
