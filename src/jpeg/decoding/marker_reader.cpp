#include "jpeg/decoding/marker_reader.h"

#include <algorithm>
#include <numeric>

#include "codes/jpeg.h"
#include "core/failure.h"
#include "jpeg/common/markers.h"
#include "jpeg/decoding/bit_reader.h"

namespace jpeg {
namespace {

constexpr int kMaxSampling = 4;
constexpr int kMaxBaselineMcuBlocks = 10;
constexpr int kBaselineTables = 2;
constexpr int kMaxShift = 11;
constexpr size_t kTransformMarkSize = 12;
constexpr int kMaxDirectoryScans = 32;

void Require(bool condition, FailureCode code) {
  if (!condition) RaiseFailure(code);
}

[[noreturn]] void RefuseMarker(uint8_t marker) {
  if (marker == kLosslessFrame) RaiseFailure(kErrJpegLossless);
  if (marker >= kFirstDifferentialFrame && marker <= kLastDifferentialFrame)
    RaiseFailure(kErrJpegDifferential);
  if (marker >= kFirstArithmeticMarker && marker <= kLastArithmeticMarker) RaiseFailure(kErrJpegArithmetic);
  RaiseFailure(kErrJpegBadMarker);
}

// The code of all ones must stay free, because that is what pads the data.
bool LeavesCodeFree(const HuffmanSpec& spec) {
  int free = 1;
  return std::all_of(spec.counts.begin(), spec.counts.end(), [&](int count) {
    free = 2 * free - count;
    return free > 0;
  });
}

// Of three components, in a file without our own mark. JFIF knows nothing but YCbCr; other programs name the
// components so, or mark the file as we do, under a name of their own.
bool AreStoredAsRgb(const std::vector<Component>& components, const std::vector<Segment>& segments) {
  bool isMarked = false;
  for (const auto& [marker, data] : segments) {
    if (marker == kApp0 && StartsWith(data, kJfifSignature)) return false;
    if (marker == kApp14 && data.size() >= kTransformMarkSize) isMarked |= data[kTransformMarkSize - 1] == 0;
  }
  return isMarked || (components[0].id == 'R' && components[1].id == 'G' && components[2].id == 'B');
}

void CheckProgression(const Scan& scan) {
  if (scan.first > 0) {
    Require(scan.first <= scan.last && scan.last < kBlockSize, kErrJpegBadBand);
    Require(scan.components.size() == 1, kErrJpegInterleavedBand);
  } else {
    Require(scan.last == 0, kErrJpegMixedBand);
  }
  Require(scan.shift <= kMaxShift && (scan.previousShift == 0 || scan.shift < scan.previousShift),
          kErrJpegBadRefinement);
}

}  // namespace

// Big-endian fields that fail where their bytes end.
class MarkerReader::Fields {
public:
  struct Nibbles {
    int high, low;
  };

  explicit Fields(std::span<const uint8_t> bytes) : rest_(bytes) {}

  std::span<const uint8_t> Rest() const { return rest_; }

  std::span<const uint8_t> Take(size_t count) {
    Require(count <= rest_.size(), kErrJpegCutShort);
    const auto taken = rest_.first(count);
    rest_ = rest_.subspan(count);
    return taken;
  }
  uint8_t Byte() { return Take(1)[0]; }
  uint16_t Word() {
    const auto bytes = Take(2);
    return static_cast<uint16_t>(bytes[0] << 8 | bytes[1]);
  }
  Nibbles SplitByte() {
    const uint8_t byte = Byte();
    return {byte >> 4, byte & 15};
  }

private:
  std::span<const uint8_t> rest_;
};

MarkerReader::MarkerReader(std::span<const uint8_t> file) : rest_(file) {
  Require(ReadUpToScan(), kErrJpegUnreadable);
  frame_.transform = ChooseTransform();
  const int count = frame_.ComponentCount();
  const ColourKind kind = count == 1 ? ColourKind::kGrey : count == 3 ? ColourKind::kRgb : ColourKind::kCmyk;
  header_.info = {frame_.columns, frame_.rows, count, kind, frame_.codingMode};
  header_.subsampled = std::any_of(frame_.components.begin(), frame_.components.end(), [&](const auto& each) {
    return each.h < frame_.maxH || each.v < frame_.maxV;
  });
}

bool MarkerReader::NextScan(std::span<const uint8_t> unread) {
  if (!frame_.IsProgressive() && HasEveryComponent()) return false;
  rest_ = unread;
  if (ReadUpToScan()) return true;
  Require(HasEveryComponent(), kErrJpegUnreadable);
  return false;
}

bool MarkerReader::ReadUpToScan() {
  for (;;) {
    switch (const uint8_t marker = TakeMarker(rest_)) {
      case kStartOfImage:
        Require(!started_, kErrJpegSecondStart);
        started_ = true;
        break;
      case kBaselineFrame: ReadFrame(CodingMode::kBaseline); break;
      case kExtendedFrame: ReadFrame(CodingMode::kExtended); break;
      case kProgressiveFrame: ReadFrame(CodingMode::kProgressive); break;
      case kHuffmanTables: ReadHuffmanTables(); break;
      case kQuantisationTables: ReadQuantisationTables(); break;
      case kRestartInterval: restartInterval_ = TakeSegment().Word(); break;
      case kLineCount: SkipLineCount(); break;
      case kStartOfScan: ReadScan(); return true;
      case kEndOfImage: RequireStart(); return false;
      default:
        if (marker != kComment && (marker < kApp0 || marker > kApp15)) RefuseMarker(marker);
        ReadApplicationSegment(marker);
    }
  }
}

MarkerReader::Fields MarkerReader::TakeSegment() {
  Fields file(rest_);
  const size_t length = file.Word();  // counts itself
  Require(length >= 2, kErrJpegCutShort);
  const Fields segment(file.Take(length - 2));
  rest_ = file.Rest();
  return segment;
}

void MarkerReader::RequireStart() const {
  Require(started_, kErrJpegNoStartMarker);
}

void MarkerReader::ReadFrame(CodingMode mode) {
  Require(frame_.components.empty(), kErrJpegSecondStart);
  Fields fields = TakeSegment();
  Require(fields.Byte() == 8, kErrJpegPrecision);
  frame_.rows = fields.Word();
  Require(frame_.rows > 0, kErrJpegNoRows);
  frame_.columns = fields.Word();
  Require(frame_.columns > 0, kErrJpegNoColumns);
  const int count = fields.Byte();
  Require(count >= 1 && count <= kMaxComponents, kErrJpegComponentCount);
  Require(count != 2 && frame_.rows <= kMaxSide && frame_.columns <= kMaxSide, kErrJpegUnreadable);

  int mcuBlocks = 0;
  for (int index = 0; index < count; ++index) {
    const uint8_t id = fields.Byte();
    const auto [h, v] = fields.SplitByte();
    const int table = fields.Byte();
    Require(h >= 1 && h <= kMaxSampling && v >= 1 && v <= kMaxSampling, kErrJpegUnreadable);
    mcuBlocks += h * v;
    // Sampling factors only relate components to each other.
    frame_.AddComponent(count == 1 ? Component{id, 1, 1, table} : Component{id, h, v, table});
  }
  const bool beyondBaseline = mode == CodingMode::kBaseline && mcuBlocks > kMaxBaselineMcuBlocks;
  frame_.codingMode = beyondBaseline ? CodingMode::kExtended : mode;
  header_.quantisation.resize(count);
  CheckTablesAgainstFrame();
}

// It may follow the first scan. The frame has told the height already, or it would have been refused.
void MarkerReader::SkipLineCount() {
  Require(!frame_.components.empty(), kErrJpegBadMarker);
  TakeSegment();
}

void MarkerReader::ReadHuffmanTables() {
  RequireStart();
  for (Fields fields = TakeSegment(); !fields.Rest().empty();) {
    const auto [tableClass, number] = fields.SplitByte();
    Require(tableClass <= 1 && number < kMaxTables, kErrJpegHuffmanTableNumber);
    const bool isAc = tableClass == 1;

    HuffmanSpec spec;
    for (uint8_t& count : spec.counts) count = fields.Byte();
    const int total = std::accumulate(spec.counts.begin(), spec.counts.end(), 0);
    Require(LeavesCodeFree(spec) && total <= kMostSymbols, kErrJpegUnreadable);
    const auto symbols = fields.Take(total);
    spec.symbols.assign(symbols.begin(), symbols.end());
    (isAc ? huffman_.ac : huffman_.dc)[number] = std::move(spec);
  }
  CheckTablesAgainstFrame();
}

// Tables may come before the frame that decides what is allowed in them.
void MarkerReader::CheckTablesAgainstFrame() const {
  if (frame_.components.empty() || frame_.codingMode != CodingMode::kBaseline) return;
  for (int number = kBaselineTables; number < kMaxTables; ++number)
    Require(!huffman_.ac[number] && !huffman_.dc[number], kErrJpegBaselineTableNumber);
}

void MarkerReader::ReadQuantisationTables() {
  RequireStart();
  Require(!(scanned_ && frame_.IsProgressive()), kErrJpegLateQuantisers);
  for (Fields fields = TakeSegment(); !fields.Rest().empty();) {
    const auto [precision, number] = fields.SplitByte();
    Require(number < kMaxTables, kErrJpegQuantiserTableNumber);
    for (uint16_t& value : quantisation_[number].emplace()) {
      value = precision == 0 ? fields.Byte() : fields.Word();
      Require(value != 0, kErrJpegZeroQuantiser);
    }
  }
}

void MarkerReader::ReadApplicationSegment(uint8_t marker) {
  const Fields fields = TakeSegment();
  const auto data = fields.Rest();
  if (marker == kApp14 && data.size() >= kTransformMarkSize && StartsWith(data, kTransformSignature)) {
    ReadTransformMark(fields);
  } else {
    header_.segments.push_back({marker, {data.begin(), data.end()}});
  }
}

void MarkerReader::ReadTransformMark(Fields fields) {
  Require(started_ && !scanned_, kErrJpegMisplacedTransform);
  markedTransform_ = fields.Take(kTransformMarkSize).back();
  // Properties follow. None matters for decoding, but they must be well formed.
  while (fields.Rest().size() > 3) {
    const uint8_t type = fields.Byte();
    if (type < kScanDirectoryProperty) continue;
    const size_t length = fields.Word();
    Require(length <= fields.Rest().size(), kErrJpegUnreadable);
    const auto property = fields.Take(length);
    if (type != kScanDirectoryProperty) continue;
    Require(length >= 5, kErrJpegUnreadable);
    const size_t scans = property[0];
    Require(scans <= kMaxDirectoryScans, kErrJpegLongScanDirectory);
    Require(1 + 5 * scans <= length, kErrJpegUnreadable);
  }
}

void MarkerReader::ReadScan() {
  RequireStart();
  const auto any = [](const auto& tables) {
    return std::any_of(tables.begin(), tables.end(), [](const auto& table) { return table.has_value(); });
  };
  Require(!frame_.components.empty() && any(quantisation_) && (any(huffman_.dc) || any(huffman_.ac)),
          kErrJpegMissingTables);

  Fields fields = TakeSegment();
  const int count = fields.Byte();
  Require(count >= 1 && count <= frame_.ComponentCount(), kErrJpegScanComponentCount);
  scan_ = {};
  for (int i = 0; i < count; ++i) scan_.components.push_back(ReadScanComponent(fields));
  const int first = fields.Byte();
  const int last = fields.Byte();
  const auto [previousShift, shift] = fields.SplitByte();
  // A sequential scan holds whole blocks, whatever it says here.
  if (frame_.IsProgressive()) {
    scan_ = {std::move(scan_.components), first, last, previousShift, shift};
    CheckProgression(scan_);
  }
  CheckScanTables();

  for (int index = 0; index < frame_.ComponentCount(); ++index) {
    const int table = frame_.components[index].table;
    if (visits_[index][0] == 0 && table < kMaxTables && quantisation_[table]) {
      header_.quantisation[index] = *quantisation_[table];
    }
  }
  CountVisits();
  scanned_ = true;
}

ScanComponent MarkerReader::ReadScanComponent(Fields& fields) const {
  const uint8_t id = fields.Byte();
  const auto [dcTable, acTable] = fields.SplitByte();
  for (int index = 0; index < frame_.ComponentCount(); ++index) {
    const Component& component = frame_.components[index];
    const bool taken = std::any_of(scan_.components.begin(), scan_.components.end(),
                                   [index](const ScanComponent& other) { return other.index == index; });
    if (component.id != id || taken) continue;
    Require(component.table < kMaxTables && quantisation_[component.table], kErrJpegUndefinedQuantisers);
    return {index, dcTable, acTable};
  }
  RaiseFailure(kErrJpegUnknownComponent);
}

void MarkerReader::CheckScanTables() const {
  for (const ScanComponent& component : scan_.components) {
    if (scan_.UsesDcTables()) {
      Require(component.dcTable < kMaxTables && huffman_.dc[component.dcTable], kErrJpegMissingTables);
    }
    if (scan_.UsesAcTables()) {
      Require(component.acTable < kMaxTables && huffman_.ac[component.acTable], kErrJpegMissingTables);
    }
  }
}

// A few bytes can ask for a pass over all blocks. No sound file makes more passes over a coefficient than it
// has bits, and this limit keeps the others from taking for ever.
void MarkerReader::CountVisits() {
  for (const ScanComponent& component : scan_.components) {
    for (int k = scan_.first; k <= scan_.last; ++k) {
      const int visits = ++visits_[component.index][k];
      if (frame_.IsProgressive()) {
        Require(visits <= kMaxShift + 1, kErrJpegBadRefinement);
      } else {
        Require(visits == 1, kErrJpegUnreadable);
      }
    }
  }
}

bool MarkerReader::HasEveryComponent() const {
  return std::all_of(visits_.begin(), visits_.begin() + frame_.ComponentCount(),
                     [](const auto& visits) { return visits[0] > 0; });
}

ColourTransform MarkerReader::ChooseTransform() const {
  const auto& components = frame_.components;
  if (!markedTransform_) {
    if (components.size() != 3) return ColourTransform::kNone;
    return AreStoredAsRgb(components, header_.segments) ? ColourTransform::kNone : ColourTransform::kYCbCr;
  }
  const auto marked = static_cast<ColourTransform>(*markedTransform_);
  if (marked == ColourTransform::kNone) return marked;
  Require(marked == ColourTransform::kYCbCr || (marked == ColourTransform::kYcck && components.size() == 4),
          kErrJpegUnreadable);
  return TransformFor(frame_.ComponentCount());
}

}  // namespace jpeg
