/*
 * Builds the marker segments of a JPEG file as byte vectors, which the encoder passes to the sink.
 * The helpers each lay out the data of one segment, and Fields adds the marker and the length
 * around it. FileHeader joins the segments that are known from the parameters and the plan.
 * Huffman tables and scan headers have functions of their own, because the tables may be settled
 * only after the whole image was seen and a file can have several scans.
 */
#include "jpeg/encoding/marker_writer.h"

#include <algorithm>
#include <string_view>
#include <utility>

#include "jpeg/common/markers.h"

namespace jpeg {
namespace {

using namespace std::string_view_literals;

// The `sv` suffix keeps the closing zero, which is written as part of the comment.
constexpr std::string_view kCommentText = "File written by Orvek Marrowick\xA8 4.0\0"sv;
constexpr int kJfifVersion = 0x0102;
constexpr int kTransformMarkVersion = 100;
constexpr int kBlendedFlag = 0x8000;
constexpr int kFractionsFlag = 0x4000;

// Collects big-endian fields.
struct Fields {
  // Keeps only the low eight bits, so Word need not mask: 300 gives 1 from the shift and then 44.
  Fields& Byte(size_t value) {
    bytes.push_back(static_cast<uint8_t>(value));
    return *this;
  }
  Fields& Nibbles(int high, int low) { return Byte(high << 4 | low); }
  Fields& Word(size_t value) { return Byte(value >> 8).Byte(value); }
  Fields& Bytes(const auto& range) {
    for (const auto value : range) Byte(value);
    return *this;
  }
  // The length counts its own two bytes but not the marker, so two bytes of data give 4. It has 16
  // bits, which limits the data to 65533 bytes.
  Fields& AddSegment(uint8_t marker, const std::vector<uint8_t>& data) {
    return Bytes(Marker(marker)).Word(data.size() + 2).Bytes(data);
  }

  std::vector<uint8_t> bytes;
};

std::vector<uint8_t> JfifData(const JPEGCompressParams& params) {
  Fields data;
  data.Bytes(kJfifSignature)
      .Word(kJfifVersion)
      .Byte(kDotsPerInch)
      .Word(params.densityH)
      .Word(params.densityV);
  return data.Byte(0).Byte(0).bytes;  // no thumbnail
}

std::vector<uint8_t> TransformData(const EncoderPlan& plan) {
  Fields data;
  data.Bytes(kTransformSignature).Word(kTransformMarkVersion);
  data.Word((plan.subsampled ? kBlendedFlag : 0) | (plan.keepsFractions ? kFractionsFlag : 0)).Word(0);
  data.Byte(static_cast<size_t>(plan.frame.transform));
  // A directory is written only for two or more scans. Its size is one byte for the count and five
  // for each scan, one from the plan and four left zero, so three scans take 16.
  if (const size_t count = plan.directory.size(); count >= 2) {
    data.Byte(kScanDirectoryProperty).Word(5 * count + 1).Byte(count).Bytes(plan.directory);
    // The places of the scans are not known yet, and stay open.
    for (size_t i = 0; i < count; ++i) data.Word(0).Word(0);
  }
  return data.bytes;
}

std::vector<uint8_t> QuantisationData(const EncoderPlan& plan) {
  Fields data;
  for (size_t number = 0; number < plan.quantisers.size(); ++number) {
    // The high four bits of this byte are the precision, and zero there declares entries of eight
    // bits. Bytes would cut off larger ones.
    data.Byte(number).Bytes(plan.quantisers[number].written);
  }
  return data.bytes;
}

std::vector<uint8_t> FrameData(const Frame& frame) {
  Fields data;
  data.Byte(8).Word(frame.rows).Word(frame.columns).Byte(frame.components.size());
  for (const Component& component : frame.components) {
    data.Byte(component.id).Nibbles(component.h, component.v).Byte(component.table);
  }
  return data.bytes;
}

uint8_t FrameMarker(CodingMode mode) {
  return mode == CodingMode::kBaseline   ? kBaselineFrame
         : mode == CodingMode::kExtended ? kExtendedFrame
                                         : kProgressiveFrame;
}

}  // namespace

std::vector<uint8_t> FileHeader(const JPEGCompressParams& params, const EncoderPlan& plan) {
  Fields file{Marker(kStartOfImage)};
  // JFIF covers only grey and YCbCr, so four components go without its segment. Untransformed inks
  // get no transform mark either.
  const bool hasInks = params.components == 4;
  if (!hasInks) file.AddSegment(kApp0, JfifData(params));
  for (const Segment& segment : params.segments) file.AddSegment(segment.marker, segment.data);
  // Many programs show only one comment, and it should be the user's.
  if (std::ranges::count(params.segments, kComment, &Segment::marker) == 0) {
    file.AddSegment(kComment, Fields().Bytes(kCommentText).bytes);
  }
  if (!hasInks || plan.frame.transform == ColourTransform::kYcck)
    file.AddSegment(kApp14, TransformData(plan));
  file.AddSegment(kQuantisationTables, QuantisationData(plan));
  file.AddSegment(FrameMarker(plan.frame.codingMode), FrameData(plan.frame));
  if (plan.restartInterval > 0) file.AddSegment(kRestartInterval, Fields().Word(plan.restartInterval).bytes);
  // Without the move the bytes would be copied, since a member of a local is not moved by itself
  // on return.
  return std::move(file.bytes);
}

std::vector<uint8_t> HuffmanSegment(const TableSet<HuffmanSpec>& tables) {
  Fields data;
  for (const int tableClass : {0, 1}) {
    for (int number = 0; number < kMaxTables; ++number) {
      // The class goes into the high four bits: 0x00 is DC table 0 and 0x10 is AC table 0. The
      // tables share one segment, and those without symbols are skipped.
      const HuffmanSpec& spec = (tableClass == 0 ? tables.dc : tables.ac)[number];
      if (!spec.symbols.empty()) data.Nibbles(tableClass, number).Bytes(spec.counts).Bytes(spec.symbols);
    }
  }
  return Fields().AddSegment(kHuffmanTables, data.bytes).bytes;
}

// A scan refers to its components by their place in the frame, but the file needs their ids. A
// scan of all coefficients in one pass ends with 0, 63 and 0.
std::vector<uint8_t> ScanHeader(const Frame& frame, const Scan& scan) {
  Fields data;
  data.Byte(scan.components.size());
  for (const ScanComponent& component : scan.components) {
    data.Byte(frame.components[component.index].id).Nibbles(component.dcTable, component.acTable);
  }
  data.Byte(scan.first).Byte(scan.last).Nibbles(scan.previousShift, scan.shift);
  return Fields().AddSegment(kStartOfScan, data.bytes).bytes;
}

std::vector<uint8_t> Marker(int code) {
  return {kMarkerPrefix, static_cast<uint8_t>(code)};
}

}  // namespace jpeg
