// A SANE driver for tests. It scans in grey. On its glass of 4 by 4 inches lies a print of 2.4 by 1.6 inches,
// turned by 6 degrees, whose left half is darker than its right. Its other devices misbehave or lack
// something.

#include <sane/sane.h>
#include <sane/saneopts.h>
#include <signal.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <complex>
#include <cstdlib>
#include <fstream>
#include <string>

namespace {

constexpr SANE_Device kDevices[] = {{"print", "Fake", "with a print", ""},
                                    {"crash", "Fake", "that crashes", ""},
                                    {"hang", "Fake", "that hangs", ""},
                                    {"stuck", "Fake", "that never starts", ""},
                                    {"slow", "eSCL", "Slow Fake", ""},
                                    {"short", "Fake", "with short rows", ""},
                                    {"endless", "Fake", "without an end", ""},
                                    {"empty", "Fake", "with empty frames", ""},
                                    {"feeder", "Fake", "with a feeder that jams", ""},
                                    {"plain", "Fake", "without options", ""}};
constexpr double kInch = 25.4;
// In millimetres as fixed-point numbers, from 0 to 4 inches in steps of 1 mm.
constexpr SANE_Range kGlass = {0, SANE_FIX(4 * kInch), SANE_FIX(1)};
// The first word is the length of the list, not a resolution.
constexpr SANE_Word kResolutions[] = {3, 75, 100, 200};
constexpr char kFeeder[] = "ADF";
constexpr int kSheetsBeforeJam = 2;

// These are both the option numbers of the driver and the indexes into values. kSource must stay
// the last real one, since sane_fake_open hides it by lowering the count.
enum Option { kCount, kResolution, kLeft, kTop, kRight, kBottom, kSource, kOptions };

std::string device;
std::array<SANE_Word, kOptions> values = {kOptions, 75, 0, 0, kGlass.max, kGlass.max};
int bytesRead = 0;
int sheetsStarted = 0;

int PixelsBetween(Option from, Option to) {
  // Rounds down: 101 mm at 75 pixels per inch are 298.2, so 298 pixels.
  return int(SANE_UNFIX(values[to] - values[from]) / kInch * values[kResolution]);
}

// Points are complex numbers in inches, with the real part across and the imaginary part down.
// Dividing by the unit number at 6 degrees turns a point back around the print's middle, so that
// the print can be tested as an upright rectangle.
SANE_Byte LevelAt(int row, int column) {
  const std::complex<double> corner = {SANE_UNFIX(values[kLeft]) / kInch, SANE_UNFIX(values[kTop]) / kInch};
  const std::complex<double> onGlass =
      corner + std::complex(column + 0.5, row + 0.5) / double(values[kResolution]);
  const std::complex<double> onPrint = (onGlass - std::complex(2.1, 1.7)) / std::polar(1.0, 6 * M_PI / 180);
  if (std::abs(onPrint.real()) > 1.2 || std::abs(onPrint.imag()) > 0.8) return 245;
  return onPrint.real() < 0 ? 60 : 140;
}

// A file beside the settings, for the test.
void LeaveNote(const char* name) {
  // Opening the stream is enough to create the empty file. SANE_CONFIG_DIR must be set, as a null
  // pointer can't become a string.
  std::ofstream(std::string(std::getenv("SANE_CONFIG_DIR")) + "/" + name);
}

}  // namespace

extern "C" {

SANE_Status sane_fake_init(SANE_Int* version, SANE_Auth_Callback) {
  *version = SANE_VERSION_CODE(1, 0, 0);
  return SANE_STATUS_GOOD;
}

SANE_Status sane_fake_get_devices(const SANE_Device*** devices, SANE_Bool) {
  // One longer than the devices, so that a null pointer ends the list. It is static because the
  // caller reads it after the return.
  static const SANE_Device* list[std::size(kDevices) + 1] = {};
  for (size_t at = 0; at < std::size(kDevices); ++at) list[at] = &kDevices[at];
  *devices = list;
  return SANE_STATUS_GOOD;
}

SANE_Status sane_fake_open(SANE_String_Const name, SANE_Handle* handle) {
  device = name;
  // The plain device has nothing but the count, the feeder has all options, and the others have
  // all but the source.
  values[kCount] = device == "plain" ? 1 : device == "feeder" ? kOptions : kSource;
  *handle = &device;
  return SANE_STATUS_GOOD;
}

const SANE_Option_Descriptor* sane_fake_get_option_descriptor(SANE_Handle, SANE_Int option) {
  constexpr const char* kNames[] = {"",
                                    SANE_NAME_SCAN_RESOLUTION,
                                    SANE_NAME_SCAN_TL_X,
                                    SANE_NAME_SCAN_TL_Y,
                                    SANE_NAME_SCAN_BR_X,
                                    SANE_NAME_SCAN_BR_Y,
                                    SANE_NAME_SCAN_SOURCE};
  // Static, since callers hold on to the descriptors. The number must be below kOptions.
  static SANE_Option_Descriptor descriptors[kOptions];
  SANE_Option_Descriptor& is = descriptors[option];
  is = {kNames[option],
        "",
        "",
        SANE_TYPE_FIXED,
        SANE_UNIT_MM,
        sizeof(SANE_Word),
        SANE_CAP_SOFT_SELECT,
        SANE_CONSTRAINT_RANGE,
        {.range = &kGlass}};
  if (option == kResolution) {
    is.type = SANE_TYPE_INT;
    is.constraint_type = SANE_CONSTRAINT_WORD_LIST;
    is.constraint.word_list = kResolutions;
  }
  // Without a list of choices, SaneDevice::Sources finds none, while FeedsSheets still reads the
  // text. The size stays that of a word, four bytes, which just holds ADF and its null.
  if (option == kSource) {
    is.type = SANE_TYPE_STRING;
    is.constraint_type = SANE_CONSTRAINT_NONE;
  }
  return &is;
}

SANE_Status sane_fake_control_option(SANE_Handle, SANE_Int option, SANE_Action action, void* value,
                                     SANE_Int*) {
  // Setting it is answered with the same text, so the source can't be changed.
  if (option == kSource) {
    std::ranges::copy(kFeeder, static_cast<char*>(value));
    return SANE_STATUS_GOOD;
  }
  SANE_Word& word = *static_cast<SANE_Word*>(value);
  while (device == "stuck" && action == SANE_ACTION_SET_VALUE) pause();
  // An edge is rounded down to whole millimetres, 25.4 to 25, and the result is written back to
  // the caller below.
  if (action == SANE_ACTION_SET_VALUE)
    values[option] = option == kResolution ? word : word - word % kGlass.quant;
  word = values[option];
  return SANE_STATUS_GOOD;
}

SANE_Status sane_fake_start(SANE_Handle) {
  if (device == "slow") sleep(1);
  bytesRead = 0;
  // Counts on over the life of the process, while bytesRead begins anew with each sheet.
  ++sheetsStarted;
  return SANE_STATUS_GOOD;
}

// The short device claims half the bytes that its width needs, and the empty one says that another
// frame will follow.
SANE_Status sane_fake_get_parameters(SANE_Handle, SANE_Parameters* frame) {
  const int width = PixelsBetween(kLeft, kRight);
  *frame = {SANE_FRAME_GRAY,
            device != "empty",
            device == "short" ? width / 2 : width,
            width,
            PixelsBetween(kTop, kBottom),
            8};
  return SANE_STATUS_GOOD;
}

SANE_Status sane_fake_read(SANE_Handle, SANE_Byte* bytes, SANE_Int room, SANE_Int* count) {
  // The first read succeeds, so the failure comes when some rows are already on their way.
  if (device == "crash" && bytesRead > 0) raise(SIGSEGV);
  if (device == "empty") return SANE_STATUS_EOF;
  // Two sheets come through whole; the third jams after its first read.
  if (device == "feeder" && sheetsStarted > kSheetsBeforeJam && bytesRead > 0) return SANE_STATUS_JAMMED;
  if (device == "hang" && bytesRead > 0) LeaveNote("hanging");
  while (device == "hang" && bytesRead > 0) pause();
  const int width = PixelsBetween(kLeft, kRight);
  *count = std::min(room, 1000);
  // A read seldom ends with a row: of 1000 bytes at a width of 298, three rows take 894 and 106
  // are left over. The endless device skips this limit and so has no last byte.
  if (device != "endless") *count = std::min(*count, width * PixelsBetween(kTop, kBottom) - bytesRead);
  for (int at = 0; at < *count; ++at, ++bytesRead) bytes[at] = LevelAt(bytesRead / width, bytesRead % width);
  return *count > 0 ? SANE_STATUS_GOOD : SANE_STATUS_EOF;
}

void sane_fake_cancel(SANE_Handle) {
  LeaveNote("cancelled");
}
void sane_fake_close(SANE_Handle) {}
void sane_fake_exit() {}
}
