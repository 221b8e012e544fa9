/*
 * Keeps one shared set of JPEG options and turns such sets into bytes and back. What
 * RememberJPEGOptions stores is what LastJPEGOptions returns and what the preference section
 * writes. The section and the image-resource block have layouts of their own, the scan script
 * being a long in one and a short in the other, and neither holds keepFlag.
 */
#include "formats/jpeg/jpeg_options.h"

#include "foundation/streams/byte_reader.h"
#include "foundation/streams/byte_writer.h"
#include "framework/features/features.h"
#include "jpeg/quality.h"

namespace {

void TakeIfWithin(int value, int minimum, int maximum, int& target) {
  if (value >= minimum && value <= maximum) target = value;
}

class TJPEGSection final : public TPreferenceSection {
public:
  TJPEGSection() : TPreferenceSection("JPEG"_code, 6) {}

  void Read(TByteReader* reader) override {
    // The reset comes before the null check, so without a reader the shared options become the
    // defaults.
    JPEGOptions& options = GetFeatures().Shared<JPEGOptions>() = {};
    if (!reader) return;
    options.quality = reader->ReadPinnedShort(jpeg::kLowestQuality, jpeg::kHighestQuality);
    options.progressive = reader->ReadBoolean();
    options.optimised = reader->ReadBoolean();
    options.scanScript = reader->ReadPinnedLong(1, kJPEGScanScripts);
  }

  void Write(TByteWriter& writer) override {
    const JPEGOptions& options = LastJPEGOptions();
    writer.WriteShort(static_cast<uint16_t>(options.quality));
    writer.WriteBoolean(options.progressive);
    writer.WriteBoolean(options.optimised);
    writer.WriteLong(options.scanScript);
  }
};

}  // namespace

JPEGOptions JPEGOptions::WithoutProgression() const {
  if (!progressive) return *this;
  // The scan script is left out and falls back to 1: quality 5, progressive, script 3 becomes
  // quality 5, optimised, script 1.
  return {.quality = quality, .optimised = true, .keepFlag = keepFlag};
}

void JPEGOptions::ReadBlock(std::span<const uint8_t> block) {
  TByteReader reader(block);
  if (reader.Remaining() < 2) return;
  // A quality out of range keeps the old value, but its bytes are consumed, so the later fields
  // still line up. A block of three bytes sets quality and progressive and leaves the rest.
  TakeIfWithin(reader.ReadShort(), jpeg::kLowestQuality, jpeg::kHighestQuality, quality);
  if (reader.Remaining() > 0) progressive = reader.ReadBoolean();
  if (reader.Remaining() > 0) optimised = reader.ReadBoolean();
  if (reader.Remaining() >= 2) TakeIfWithin(reader.ReadShort(), 1, kJPEGScanScripts, scanScript);
}

std::vector<uint8_t> JPEGOptions::ToBlock() const {
  std::vector<uint8_t> block;
  TByteWriter writer(block);
  writer.WriteShort(static_cast<uint16_t>(quality));
  writer.WriteBoolean(progressive);
  writer.WriteBoolean(optimised);
  writer.WriteShort(static_cast<uint16_t>(scanScript));
  writer.WriteByte(1);
  return block;
}

const JPEGOptions& LastJPEGOptions() {
  return GetFeatures().Shared<JPEGOptions>();
}

void RememberJPEGOptions(JPEGOptions options) {
  options.keepFlag = true;
  GetFeatures().Shared<JPEGOptions>() = options;
}

void InstallJPEGOptions(Features& features) {
  features.Section<TJPEGSection>();
}
