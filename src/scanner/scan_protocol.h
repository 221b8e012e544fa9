#pragma once

// What the editor and the scanner's program say to each other. The program is started for one job:
//
//   brevanto-scanner list
//   brevanto-scanner describe DEVICE
//   brevanto-scanner scan DEVICE SOURCE COLORS RESOLUTION SHEETS [LEFT TOP RIGHT BOTTOM]
//
// An empty SOURCE is the glass; without an area all of it is scanned. Lengths are micrometres from the
// glass's corner. The job is cancelled when the program's input ends.
//
// It answers in lines of fields between tabs. The first field is a Reply's letter; the last line is kDone or
// kFailed.

#include <chrono>

namespace scan {

inline constexpr const char* kProgramName = "brevanto-scanner";
inline constexpr const char* kListJob = "list";
inline constexpr const char* kDescribeJob = "describe";
inline constexpr const char* kScanJob = "scan";

inline constexpr char kFieldSeparator = '\t';
inline constexpr double kMicrometresPerInch = 25400;
inline constexpr std::chrono::seconds kTimeToCleanUp{8};
inline constexpr std::chrono::seconds kTimeToHeedCancel{4};  // of those
inline constexpr int kLargestRowsReply = 4 << 20;            // bytes

enum class Colors { kBlackAndWhite, kGrey, kColor };

enum class Reply : char {
  // Of list. Those that are plugged in come first; those on the network can take seconds.
  kDevice = 'd',  // name, title

  // Of describe, each as often as it applies.
  kSource = 's',      // name; the glass is the first
  kColors = 'c',      // Colors
  kResolution = 'r',  // pixels per inch, rising
  kGlass = 'g',       // width, height; only if a part of it can be chosen

  // Of scan: kPlace, and then for each sheet one frame or three, each with its rows, and kSheetEnd.
  kPlace = 'p',  // resolution, left, top: as the driver has rounded them. Now the scanner starts
  kFrame = 'f',  // the sheet's channels, this frame's first, how many it has, width, height or -1
  kRows = 'b',   // how many bytes follow the line: whole rows, a byte for each sample, 0 is black
  kSheetEnd = 'e',

  kDone = '.',
  kFailed = '!',  // Trouble
};

enum class Trouble { kOther, kCancelled, kBusy, kJammed, kCoverOpen, kNoSheets, kAccessDenied, kStrangeData };

}  // namespace scan
