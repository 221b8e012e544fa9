#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "print/postscript/postscript_image.h"

class Features;

// The coarse TIFF picture that programs show which can't draw PostScript.
enum class EPSPreviewKind : uint8_t { kNone, kOneBit, kEightBits };

// A CMYK image may be saved as a file for each ink, and a main file that names them. Files store these
// numbers.
enum class DCSKind : uint8_t { kSingleFile, kNoComposite, kGreyComposite, kColorComposite };

struct EPSOptions {
  EPSPreviewKind preview = EPSPreviewKind::kOneBit;
  DCSKind dcs = DCSKind::kSingleFile;
  PostScriptEncoding encoding = PostScriptEncoding::kHex;
  bool includeTransfer = false;
  bool includeScreens = false;
  bool transparentWhites = false;

  // Without what such an image can't have.
  EPSOptions ForMode(ImageMode mode) const;
  // Takes over what was chosen for such an image, and keeps what could not be chosen.
  void TakeChoices(const EPSOptions& chosen, ImageMode mode);

  // As the image-resource block has them, which is without the encoding. A damaged one changes nothing.
  void ReadBlock(std::span<const uint8_t> block, ImageMode mode);
  std::vector<uint8_t> ToBlock() const;

  friend bool operator==(const EPSOptions&, const EPSOptions&) = default;
};

inline constexpr uint16_t kEPSOptionsResource = 1021;

// Those of a photo that did not come from an EPS file.
EPSOptions& LastEPSOptions();
// The section "epsf", which keeps them between runs, all but the preview.
void InstallEPSOptions(Features& features);
