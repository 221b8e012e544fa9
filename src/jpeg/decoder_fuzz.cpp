// The target "decoder" of scripts/fuzz. A failure of codes/jpeg.h is a fine outcome; anything else is a
// finding.

#include <tbb/task_arena.h>

#include <cstdlib>
#include <optional>
#include <span>
#include <utility>

#include "codes/jpeg.h"
#include "core/failure.h"
#include "jpeg/ascii85.h"
#include "jpeg/decoder.h"
#include "jpeg/image_resources.h"
#include "jpeg/quality.h"
#include "jpeg/testing/picture.h"

namespace {

enum class Preparation { kNone, kFirst };

struct Outcome {
  FailureCode failure = 0;
  std::optional<jpeg::Picture> picture;

  friend bool operator==(const Outcome&, const Outcome&) = default;
};

Outcome DecodeAfter(Preparation preparation, std::span<const uint8_t> file, jpeg::Scale scale) {
  Outcome outcome;
  const std::optional<Failure> failure = Protect([&] {
    jpeg::Decoder decoder(file, scale);
    if (preparation == Preparation::kFirst) decoder.Prepare();
    jpeg::Picture picture(decoder.Columns(), decoder.Rows(), decoder.GetHeader().info.components);
    // Bands and tiles that cut through MCUs.
    jpeg::DecodeInto(decoder, picture, {100, 38});
    outcome.picture = std::move(picture);
  });
  if (failure) outcome.failure = failure->code;
  return outcome;
}

void DecodeAll(std::span<const uint8_t> file, jpeg::Scale scale) {
  const std::optional<Failure> failure = Protect([&] {
    const jpeg::Header header = jpeg::ReadHeader(file);
    jpeg::FindEmbeddedResources(header.segments);
    jpeg::QualityMatching(header);
    const Outcome outcome = DecodeAfter(Preparation::kNone, file, scale);
    if (DecodeAfter(Preparation::kFirst, file, scale) != outcome) std::abort();
    if (outcome.failure) RaiseFailure(outcome.failure);
  });
  if (failure && (failure->code < kErrJpegZeroQuantiser || failure->code > kErrJpegUnreadable)) std::abort();
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  // Coverage must depend on the input alone. One core also streams what was not prepared.
  static tbb::task_arena oneCore(1);
  oneCore.execute([=] {
    DecodeAll({data, size}, jpeg::Scale::kFull);
    DecodeAll({data, size}, jpeg::Scale::kEighth);
  });
  jpeg::DecodeAscii85({data, size});
  return 0;
}
