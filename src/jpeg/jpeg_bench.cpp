// Decodes and encodes a 24-megapixel photo with our codec and with libjpeg-turbo, each from and to the layout
// that suits it, in memory. The last line gives our wall time over theirs, on all cores and on one.

#include <benchmark/benchmark.h>

#include <cstdio>
#include <cstdlib>
#include <functional>
#include <string>
#include <vector>

// It takes FILE and size_t for granted.
#include <jpeglib.h>

#include "jpeg/common/block.h"
#include "jpeg/quality.h"
#include "jpeg/testing/picture.h"
#include "testing/best_times.h"

namespace {

constexpr int kColumns = 6000;
constexpr int kRows = 4000;
constexpr int kCameraQuality = 92;  // on libjpeg's scale
constexpr jpeg::Cut kTiles = {256, 256};

// The pointers lead into `pixels`, which must neither move nor be resized while they are in use.
std::vector<JSAMPROW> RowsOf(std::vector<uint8_t>& pixels) {
  std::vector<JSAMPROW> rows;
  for (size_t row = 0; row < kRows; ++row) rows.push_back(&pixels[row * kColumns * 3]);
  return rows;
}

// `configure` runs after jpeg_set_defaults, which would overwrite its settings, and before
// jpeg_start_compress, which fixes them.
std::vector<uint8_t> TurboEncode(std::vector<uint8_t>& pixels,
                                 const std::function<void(jpeg_compress_struct&)>& configure) {
  jpeg_error_mgr errors;
  jpeg_compress_struct encoder{.err = jpeg_std_error(&errors)};
  jpeg_create_compress(&encoder);
  // With a null buffer, jpeg_mem_dest allocates one itself and leaves it to the caller to free.
  // Both variables are up to date only after jpeg_finish_compress.
  unsigned char* bytes = nullptr;
  unsigned long size = 0;
  jpeg_mem_dest(&encoder, &bytes, &size);
  encoder.image_width = kColumns;
  encoder.image_height = kRows;
  encoder.input_components = 3;
  encoder.in_color_space = JCS_RGB;
  jpeg_set_defaults(&encoder);
  configure(encoder);
  jpeg_start_compress(&encoder, TRUE);
  jpeg_write_scanlines(&encoder, RowsOf(pixels).data(), kRows);
  jpeg_finish_compress(&encoder);
  jpeg_destroy_compress(&encoder);
  std::vector<uint8_t> file(bytes, bytes + size);
  std::free(bytes);
  return file;
}

// The same sampling as ours, and quantisers that leave as many coefficients to code.
void MatchQuality(int quality, jpeg_compress_struct& encoder) {
  for (const auto kind : {jpeg::TableKind::kLuminance, jpeg::TableKind::kChroma}) {
    const auto steps = jpeg::QuantisersFor(quality, kind, kColumns, kRows).deadZone;
    unsigned table[jpeg::kBlockSize];
    // Our steps are in zigzag order, while jpeg_add_quant_table wants them in natural order.
    for (int k = 0; k < jpeg::kBlockSize; ++k) table[jpeg::kNaturalIndex[k]] = steps[k];
    // 100 is a percentage, so the steps go in unscaled; TRUE limits them to the 255 that baseline
    // allows.
    jpeg_add_quant_table(&encoder, static_cast<int>(kind), table, 100, TRUE);
  }
  const int factor = jpeg::LevelOfQuality(quality).subsample ? 2 : 1;
  // The defaults leave chroma at factor 1, so 2 for luminance halves chroma both ways and 1 keeps
  // it whole.
  encoder.comp_info[0].h_samp_factor = encoder.comp_info[0].v_samp_factor = factor;
}

void TurboDecode(const std::vector<uint8_t>& file, std::vector<uint8_t>& pixels) {
  jpeg_error_mgr errors;
  jpeg_decompress_struct decoder{.err = jpeg_std_error(&errors)};
  jpeg_create_decompress(&decoder);
  jpeg_mem_src(&decoder, file.data(), file.size());
  jpeg_read_header(&decoder, TRUE);
  decoder.do_fancy_upsampling = FALSE;  // like ours, and its quicker way
  jpeg_start_decompress(&decoder);
  std::vector<JSAMPROW> rows = RowsOf(pixels);
  // libjpeg may return fewer rows than it was asked for, so this goes on from the rows already
  // done.
  for (JDIMENSION done = 0; done < kRows;) done += jpeg_read_scanlines(&decoder, &rows[done], kRows - done);
  jpeg_destroy_decompress(&decoder);
}

// The names matter: `ratio` in main puts together the same task and contestant to look up the
// times.
void RegisterRace(const std::string& task, const std::function<void()>& ours,
                  const std::function<void()>& theirs) {
  RegisterJob(task + "/libjpeg-turbo", Cores::kOne, theirs);
  RegisterJob(task + "/ours", Cores::kAll, ours);
  RegisterJob(task + "/ours-one-core", Cores::kOne, ours);
}

}  // namespace

// Registering only stores the jobs; they run in RunSpecifiedBenchmarks. The pictures, files and
// buffers that they capture by reference must therefore live in main until then.
int main(int argc, char** argv) {
  benchmark::Initialize(&argc, argv);

  const jpeg::Picture photo = jpeg::MakePhoto(kColumns, kRows);
  std::vector<uint8_t> pixels = photo.Interleaved();
  // Without restart markers, so that the coded data can only be read in one go.
  const auto baseline =
      TurboEncode(pixels, [](auto& encoder) { jpeg_set_quality(&encoder, kCameraQuality, TRUE); });
  // The same pixels and quality as the baseline file, so the two decoding races differ in the
  // coding mode alone.
  const auto progressive = TurboEncode(pixels, [](auto& encoder) {
    jpeg_set_quality(&encoder, kCameraQuality, TRUE);
    jpeg_simple_progression(&encoder);
  });
  std::printf("%d x %d pixels, %zu bytes as a file\n", kColumns, kRows, baseline.size());

  // The targets of both decoders are made once, outside the timed jobs, and every run overwrites
  // them.
  jpeg::Picture decoded(kColumns, kRows, 3);
  std::vector<uint8_t> decodedPixels(pixels.size());
  // `file` refers to a vector in main, so the jobs may keep a reference to it after this call has
  // returned.
  const auto raceDecoding = [&](const std::string& task, const std::vector<uint8_t>& file) {
    const auto ours = [&] {
      jpeg::Decoder decoder(file);
      jpeg::DecodeInto(decoder, decoded, kTiles);
    };
    RegisterRace(task, ours, [&] { TurboDecode(file, decodedPixels); });
  };
  const auto raceEncoding = [&](const std::string& task, int quality) {
    // `quality` is captured by value, because the parameter is gone by the time the jobs run.
    RegisterRace(
        task, [&, quality] { jpeg::Encode(photo, {.quality = quality}, kTiles); },
        [&, quality] { TurboEncode(pixels, [quality](auto& encoder) { MatchQuality(quality, encoder); }); });
  };
  raceDecoding("decode", baseline);
  raceDecoding("decode-progressive", progressive);
  raceEncoding("encode", jpeg::JPEGCompressParams().quality);
  raceEncoding("encode-fine", 6);
  // Has no rival, so it is timed but takes no part in a ratio.
  RegisterJob("preview/ours", Cores::kAll, [&] { jpeg::Decode(baseline, jpeg::Scale::kEighth); });

  BestTimes times;
  benchmark::RunSpecifiedBenchmarks(&times);
  // Below 1 ours is the faster one. Their time is measured on one core even where ours had all of
  // them.
  const auto ratio = [&](const std::string& task, const std::string& contestant) {
    return times.Milliseconds(task + "/" + contestant) / times.Milliseconds(task + "/libjpeg-turbo");
  };
  // Only the plain decoding and encoding races get into this line; the progressive and fine ones
  // do not.
  std::printf("decode %.2f encode %.2f decode1 %.2f encode1 %.2f\n", ratio("decode", "ours"),
              ratio("encode", "ours"), ratio("decode", "ours-one-core"), ratio("encode", "ours-one-core"));
}
