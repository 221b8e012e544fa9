/*
 * Fits the EPS choices to an image mode, and turns them into a six-byte block and a preferences
 * section. ForMode drops what a mode can't have, and TakeChoices compares against its result, so
 * that a setting hidden for one picture survives for the next. ReadBlock hands its bytes to
 * TakeChoices, while the preferences section works directly on the shared object behind
 * LastEPSOptions.
 */
#include "formats/eps/eps_options.h"

#include "foundation/streams/byte_reader.h"
#include "foundation/streams/byte_writer.h"
#include "framework/features/features.h"

namespace {

// The order is the layout of the block, and kBlockSize comes out as 6. ToBlock lists its bytes by
// hand in this order, so both must change together.
enum BlockByte { kPlatformByte, kDepthByte, kScreensByte, kTransferByte, kWhitesByte, kDCSByte, kBlockSize };
constexpr uint8_t kTiffPlatform = 1;

// A stored 9 with a last value of 3 gives the enumerator 0. Just the upper end is checked, so the
// enumerators must run from 0 without gaps.
template <typename Enum>
Enum KnownOrFirst(uint8_t stored, Enum last) {
  return stored <= static_cast<uint8_t>(last) ? static_cast<Enum>(stored) : Enum();
}

class TEPSSection final : public TPreferenceSection {
public:
  TEPSSection() : TPreferenceSection("epsf"_code, 9) {}

  void Read(TByteReader* reader) override {
    // The reset comes before the check: without a reader the defaults stay, and the preview, which
    // isn't stored, goes back to one bit.
    EPSOptions& options = LastEPSOptions() = {};
    if (!reader) return;
    options.encoding = KnownOrFirst(reader->ReadByte(), PostScriptEncoding::kJpegBest);
    options.includeTransfer = reader->ReadBoolean();
    options.includeScreens = reader->ReadBoolean();
    options.transparentWhites = reader->ReadBoolean();
    options.dcs = KnownOrFirst(reader->ReadByte(), DCSKind::kColorComposite);
  }

  void Write(TByteWriter& writer) override {
    const EPSOptions& options = LastEPSOptions();
    writer.WriteByte(static_cast<uint8_t>(options.encoding));
    writer.WriteBoolean(options.includeTransfer);
    writer.WriteBoolean(options.includeScreens);
    writer.WriteBoolean(options.transparentWhites);
    writer.WriteByte(static_cast<uint8_t>(options.dcs));
  }
};

}  // namespace

EPSOptions EPSOptions::ForMode(ImageMode mode) const {
  EPSOptions options = *this;
  if (mode == ImageMode::kBitmap) {
    if (preview == EPSPreviewKind::kEightBits) options.preview = EPSPreviewKind::kOneBit;
    options.includeTransfer = options.includeScreens = false;
  } else {
    options.transparentWhites = false;
  }
  if (mode != ImageMode::kCMYK) options.dcs = DCSKind::kSingleFile;
  if (IsJpeg(encoding) && !CanEncodeAsJpeg(mode)) options.encoding = PostScriptEncoding::kHex;
  return options;
}

void EPSOptions::TakeChoices(const EPSOptions& chosen, ImageMode mode) {
  // A choice equal to what was shown counts as untouched. If eight bits are kept and the image is
  // a bitmap, one bit is shown: choosing one bit keeps the eight, choosing none stores none.
  const EPSOptions shown = ForMode(mode);
  if (chosen.preview != shown.preview) preview = chosen.preview;
  if (chosen.encoding != shown.encoding) encoding = chosen.encoding;
  if (mode == ImageMode::kCMYK) dcs = chosen.dcs;
  if (mode == ImageMode::kBitmap) {
    transparentWhites = chosen.transparentWhites;
  } else {
    includeTransfer = chosen.includeTransfer;
    includeScreens = chosen.includeScreens;
  }
}

// A preview for another platform becomes the one-bit TIFF.
void EPSOptions::ReadBlock(std::span<const uint8_t> block, ImageMode mode) {
  if (block.size() < kBlockSize) return;
  using enum EPSPreviewKind;
  const bool hasEightBits = block[kPlatformByte] == kTiffPlatform && block[kDepthByte] != 0;
  // Platform 1 with depth 1 gives eight bits, but platform 2 gives one bit whatever the depth. The
  // block has no encoding, so the present one is passed and stays.
  TakeChoices({.preview = block[kPlatformByte] == 0 ? kNone
                          : hasEightBits            ? kEightBits
                                                    : kOneBit,
               .dcs = KnownOrFirst(block[kDCSByte], DCSKind::kColorComposite),
               .encoding = encoding,
               .includeTransfer = block[kTransferByte] != 0,
               .includeScreens = block[kScreensByte] != 0,
               .transparentWhites = block[kWhitesByte] != 0},
              mode);
}

std::vector<uint8_t> EPSOptions::ToBlock() const {
  return {preview == EPSPreviewKind::kNone ? uint8_t{0} : kTiffPlatform,
          preview == EPSPreviewKind::kEightBits,
          includeScreens,
          includeTransfer,
          transparentWhites,
          static_cast<uint8_t>(dcs)};
}

EPSOptions& LastEPSOptions() {
  return GetFeatures().Shared<EPSOptions>();
}

void InstallEPSOptions(Features& features) {
  features.Section<TEPSSection>();
}
