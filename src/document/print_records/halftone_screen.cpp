/*
 * Computes halftone screens for four inks and reads and writes screens in their stored form.
 * Automatic screens come either from fixed angles or from a table of cells that fit whole printer
 * dots. In storage, a set consists of one fixed-size record per screen, followed by the texts of
 * the custom shapes in the same order. The reading and writing functions must therefore match
 * field by field. The preferences section strings three such sets and the last automatic request
 * together.
 */
#include "document/print_records/halftone_screen.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <span>
#include <vector>

#include "codes/foundation.h"
#include "core/failure.h"
#include "foundation/streams/byte_reader.h"
#include "foundation/streams/byte_writer.h"
#include "framework/features/features.h"

namespace {

// The cells, in printer dots, of screens whose angles have rational tangents.
struct CellRow {
  int threshold;  // thousandths of lines per dot from which the row is used
  int black;      // both ways
  int longLeg;    // of cyan and magenta
  int shortLeg;
  int yellow;
};

// Sorted by falling threshold, and the last row has 0, so the search in RationalRulings() finds a
// row for any positive ratio.
constexpr CellRow kCells[] = {
    {146, 4, 6, 2, 6},   {103, 6, 9, 3, 9},    {87, 7, 11, 4, 11},   {76, 8, 12, 4, 12},
    {62, 10, 15, 5, 15}, {52, 12, 18, 6, 18},  {45, 14, 21, 7, 21},  {39, 16, 24, 8, 24},
    {35, 18, 27, 9, 27}, {31, 20, 30, 10, 30}, {29, 22, 33, 11, 33}, {0, 24, 36, 12, 36},
};

struct Ruling {
  Fixed frequency;
  Fixed angle;
};

Fixed NearestFixed(double value) {
  return static_cast<Fixed>(std::lround(value * kFixedOne));
}

// In the order cyan, magenta, yellow, black. The frequency is used as it was asked for, without
// fitting it to the printer's dots.
std::array<Ruling, 4> AccurateRulings(Fixed frequency) {
  return {{{frequency, IntToFixed(105)},
           {frequency, IntToFixed(165)},
           {frequency, IntToFixed(90)},
           {frequency, IntToFixed(45)}}};
}

// Of a cell whose side runs `across` and `up`, turned on by `turn` degrees.
Ruling RulingOfCell(const AutoScreenRequest& request, int across, int up, int turn) {
  // The cell's side in dots gives the frequency: at 300 dots per inch, a cell of 4 by 4 has a side
  // of 5.657 dots, so 53.03 lines per inch.
  const double exact = std::min(FixedToReal(request.resolution) / std::hypot(across, up), 30000.0);
  // Rounds in the unit that is shown, yet returns lines per inch. Per inch, 53.03 becomes 53.0;
  // per centimeter it goes through 2088 lines per meter, shown as 20.88, and comes back as 53.035.
  const double shown = request.unit == DensityUnit::kPerCentimeter ? std::round(exact * 39.37007874) * 0.0254
                                                                   : std::round(exact * 10) / 10;
  const double angle = turn + std::atan2(up, across) * 180 / std::numbers::pi;
  return {NearestFixed(shown), NearestFixed(std::round(angle * 10) / 10)};
}

std::array<Ruling, 4> RationalRulings(const AutoScreenRequest& request) {
  // A resolution of 0 would divide by zero, and a negative ratio would match no row, leaving the
  // search below with nothing to dereference.
  if (request.resolution <= 0 || request.frequency <= 0) RaiseFailure(kErrBadParameter);
  // For 133 lines at 2400 dots this is 55, which selects the row with threshold 52. The factor is
  // a double because the product of the fixed-point numbers could overflow an integer.
  const double ratio = std::round(1000.0 * request.frequency / request.resolution);
  const CellRow& row = *std::ranges::find_if(kCells, [&](auto& cells) { return cells.threshold <= ratio; });
  return {RulingOfCell(request, row.longLeg, row.shortLeg, 90),
          RulingOfCell(request, row.shortLeg, row.longLeg, 90), RulingOfCell(request, row.yellow, 0, 90),
          RulingOfCell(request, row.black, row.black, 0)};
}

// By their stored codes. A custom shape is stored as minus the length of its text.
constexpr DotShape kStoredShapes[] = {DotShape::kRound,  DotShape::kEllipse, DotShape::kLine,
                                      DotShape::kSquare, DotShape::kCross,   DotShape::kCustom,
                                      DotShape::kDiamond};
// This slot of kStoredShapes only keeps the diamond at 6. ReadFixedPart() tests for the code
// before it uses the table.
constexpr int16_t kPrinterDefaultCode = 5;
constexpr int kFirstVersionWithFlags = 4;
constexpr int kReservedBytes = 4;

// Leaves room in `screen` for a custom text, which follows later.
HalftoneScreen ReadFixedPart(TByteReader& reader, int version, ScreenFlags& flags) {
  HalftoneScreen screen;
  screen.frequency = reader.ReadLong();
  screen.unit = ReadDensityUnit(reader);
  screen.angle = reader.ReadLong();
  const int16_t code = reader.ReadShort();
  reader.Skip(kReservedBytes);
  // For older versions the && skips the read itself, so no bytes are taken that those records
  // lack, and both flags become false.
  flags.accurate = version >= kFirstVersionWithFlags && reader.ReadBoolean();
  flags.printerDefault = version >= kFirstVersionWithFlags && reader.ReadBoolean();
  if (screen.angle < IntToFixed(-180) || screen.angle > IntToFixed(180) ||
      code >= std::ssize(kStoredShapes)) {
    RaiseFailure(kErrDamagedData);
  }

  if (code < 0) {
    screen.shape = DotShape::kCustom;
    // A code of -120 announces 120 bytes of text. ReadScreens() fills them in once it has read the
    // fixed parts of the whole set.
    screen.spotFunction.resize(-code);
  } else if (code == kPrinterDefaultCode) {
    // The shape stays the default diamond.
    flags.printerDefault = true;
  } else {
    screen.shape = kStoredShapes[code];
  }
  return screen;
}

// The flags of the last screen count for all.
ScreenFlags ReadScreens(TByteReader& reader, int version, std::span<HalftoneScreen> screens) {
  ScreenFlags flags;
  // Read into a copy first, so that a failure halfway leaves the caller's screens unchanged.
  std::vector<HalftoneScreen> read;
  while (read.size() < screens.size()) read.push_back(ReadFixedPart(reader, version, flags));
  for (HalftoneScreen& screen : read) {
    std::ranges::copy(reader.ReadBytes(std::ssize(screen.spotFunction)), screen.spotFunction.begin());
  }
  std::ranges::move(read, screens.begin());
  return flags;
}

// Both the stored length and the written text come from here, so they agree even when a text is
// cut. The limit of 32767 keeps the negated length within 16 bits.
std::string_view StoredText(const HalftoneScreen& screen) {
  if (screen.shape != DotShape::kCustom) return {};
  return std::string_view(screen.spotFunction).substr(0, HalftoneScreen::kLongestSpotFunction);
}

int16_t StoredShapeCode(const HalftoneScreen& screen) {
  if (screen.shape == DotShape::kCustom) return static_cast<int16_t>(-std::ssize(StoredText(screen)));
  return static_cast<int16_t>(std::ranges::find(kStoredShapes, screen.shape) - kStoredShapes);
}

// Writes the records as ReadFixedPart() expects them from version 4 on, repeating the set's flags
// in each. The texts must wait until the last record is out.
void WriteScreens(TByteWriter& writer, ScreenFlags flags, std::span<const HalftoneScreen> screens) {
  for (const HalftoneScreen& screen : screens) {
    writer.WriteLong(screen.frequency);
    writer.WriteShort(static_cast<uint16_t>(screen.unit));
    writer.WriteLong(screen.angle);
    writer.WriteShort(StoredShapeCode(screen));
    writer.WriteZeros(kReservedBytes);
    writer.WriteBoolean(flags.accurate);
    writer.WriteBoolean(flags.printerDefault);
  }
  for (const HalftoneScreen& screen : screens) writer.WriteText(StoredText(screen));
}

class TScreenSection final : public TPreferenceSection {
public:
  TScreenSection() : TPreferenceSection("scrn"_code, 10) {}

  void Read(TByteReader* reader) override {
    // Starts from the defaults, which remain if there is no reader, or for whatever was not yet
    // read when a failure occurs.
    ScreenPreferences& values = GetScreenPreferences() = ScreenPreferences();
    if (!reader) return;
    values.grayScreen.Read(*reader);
    values.colorScreens.Read(*reader);
    values.duotoneScreens.Read(*reader);
    values.autoResolution = reader->ReadLong();
    values.autoResolutionUnit = ReadDensityUnit(*reader);
    values.autoFrequency = reader->ReadLong();
    values.autoFrequencyUnit = ReadDensityUnit(*reader);
  }

  // There are no tags between the values, so the order must stay that of Read().
  void Write(TByteWriter& writer) override {
    const ScreenPreferences& values = GetScreenPreferences();
    values.grayScreen.Write(writer);
    values.colorScreens.Write(writer);
    values.duotoneScreens.Write(writer);
    writer.WriteLong(values.autoResolution);
    writer.WriteShort(static_cast<uint16_t>(values.autoResolutionUnit));
    writer.WriteLong(values.autoFrequency);
    writer.WriteShort(static_cast<uint16_t>(values.autoFrequencyUnit));
  }
};

}  // namespace

DensityUnit ReadDensityUnit(TByteReader& reader) {
  const auto unit = static_cast<DensityUnit>(reader.ReadShort());
  return unit == DensityUnit::kPerCentimeter ? unit : DensityUnit::kPerInch;
}

void HalftoneScreen::SetDefaultForResolution(Fixed dotsPerInch) {
  *this = {};
  // The divisor is the side of a black cell of 4 by 4 dots. 300 dots per inch give 53 lines, while
  // 2400 would give 424 and are held to 120.
  const double lines = std::round(FixedToReal(dotsPerInch) / (4 * std::numbers::sqrt2));
  frequency = NearestFixed(std::clamp(lines, 25.0, 120.0));
}

void ComputeAutoScreens(const AutoScreenRequest& request, FourScreens& screens) {
  auto rulings = request.accurate ? AccurateRulings(request.frequency) : RationalRulings(request);
  // Moves the last ruling to the front, so the inks get those of black, cyan, magenta and yellow.
  if (request.rotate) std::ranges::rotate(rulings, rulings.end() - 1);
  for (size_t ink = 0; ink < screens.size(); ++ink) {
    // Only these two change; shape, unit and custom text stay as they were.
    screens[ink].frequency = rulings[ink].frequency;
    screens[ink].angle = rulings[ink].angle;
  }
}

void SingleScreenSet::Read(TByteReader& reader) {
  flags = ReadScreens(reader, kScreenFormatVersion, {&screen, 1});
}

void SingleScreenSet::Write(TByteWriter& writer) const {
  WriteScreens(writer, flags, {&screen, 1});
}

HalftoneScreenSet::HalftoneScreenSet(Inks inks) {
  // 50 lines at 300 dots use the first row of cells. Cyan gets 47.4 lines at 108.4 degrees,
  // magenta 47.4 at 161.6, yellow 50 at 90 and black 53 at 45.
  ComputeAutoScreens(
      {.resolution = IntToFixed(300), .frequency = IntToFixed(50), .rotate = inks == Inks::kDuotone},
      screens);
}

void HalftoneScreenSet::Read(TByteReader& reader, int formatVersion) {
  // The flags are assigned only after the whole set has been read, so they too survive a failure.
  flags = ReadScreens(reader, formatVersion, screens);
}

void HalftoneScreenSet::Write(TByteWriter& writer) const {
  WriteScreens(writer, flags, screens);
}

// Each thread starts with its own defaults. Screens that the section reads on one thread do not
// show up on another.
ScreenPreferences& GetScreenPreferences() {
  // Thumbnails are made from documents on other threads, which must not copy what the user is changing.
  thread_local ScreenPreferences preferences;
  return preferences;
}

void InstallScreenPreferences(Features& features) {
  features.Section<TScreenSection>();
}
