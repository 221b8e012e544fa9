// The target "decoder" of scripts/fuzz. A failure of codes/jpeg.h is a fine outcome; anything else is a
// finding.

#include <tbb/global_control.h>

#include <cstdlib>
#include <optional>
#include <span>

#include "codes/jpeg.h"
#include "core/failure.h"
#include "jpeg/ascii85.h"
#include "jpeg/decoder.h"
#include "jpeg/image_resources.h"
#include "jpeg/quality.h"
#include "jpeg/testing/picture.h"

namespace {

void DecodeAll(std::span<const uint8_t> file, jpeg::Scale scale) {
  // Bands and tiles that cut through MCUs.
  constexpr jpeg::Cut kCut = {100, 38};
  const std::optional<Failure> failure = Protect([&] {
    const jpeg::Header header = jpeg::ReadHeader(file);
    jpeg::FindEmbeddedResources(header.segments);
    jpeg::QualityMatching(header);
    const jpeg::Picture picture = jpeg::Decode(file, scale, kCut);

    jpeg::Decoder prepared(file, scale);
    prepared.Prepare();
    jpeg::Picture again(picture.columns, picture.rows, picture.components);
    jpeg::DecodeInto(prepared, again, kCut);
    if (again != picture) std::abort();
  });
  if (failure && (failure->code < kErrJpegZeroQuantiser || failure->code > kErrJpegUnreadable)) std::abort();
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  // Coverage must depend on the input alone.
  static const tbb::global_control oneCore(tbb::global_control::max_allowed_parallelism, 1);
  DecodeAll({data, size}, jpeg::Scale::kFull);
  DecodeAll({data, size}, jpeg::Scale::kEighth);
  jpeg::DecodeAscii85({data, size});
  return 0;
}
