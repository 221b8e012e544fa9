// The last line gives two quotients of wall times, ours over libtiff's, for an RGB photo of 24 megapixels as
// a TIFF with LZW and a strip for each row:
//   read   the file that libtiff wrote, into a photo and into one block of memory;
//   write  from there into a file. Neither waits for the disk.
// Writing the same photo as PNG into memory, as the clipboard does, is shown beside them.

#include <tiffio.h>

#include <cmath>
#include <cstdio>
#include <memory>
#include <random>

#include "document/image/image_document.h"
#include "formats/png/png_codec.h"
#include "formats/tiff/tiff_format.h"
#include "foundation/files/disk_file.h"
#include "foundation/streams/byte_writer.h"
#include "framework/features/features.h"
#include "testing/best_times.h"
#include "testing/temporary_folder.h"

namespace {

constexpr LongPoint kPhotoSize = {4000, 6000};
constexpr int kColors = 3;
constexpr int kRowBytes = kPhotoSize.h * kColors;

// Soft shapes under a sensor's grain, which pack about as well as a photo.
std::vector<uint8_t> MakePixels() {
  std::vector<uint8_t> pixels(size_t{kRowBytes} * kPhotoSize.v);
  std::minstd_rand random;
  auto next = pixels.begin();
  for (int v = 0; v < kPhotoSize.v; ++v) {
    for (int h = 0; h < kPhotoSize.h; ++h) {
      const double light = 110 + 80 * std::sin(h / 170.0 + 3 * std::sin(v / 230.0));
      for (int color = 0; color < kColors; ++color)
        *next++ = static_cast<uint8_t>(light + 12 * color + random() % 7);
    }
  }
  return pixels;
}

void WriteWithLibtiff(const std::vector<uint8_t>& pixels, const std::filesystem::path& path) {
  TIFF* file = TIFFOpen(path.c_str(), "w");
  TIFFSetField(file, TIFFTAG_IMAGEWIDTH, kPhotoSize.h);
  TIFFSetField(file, TIFFTAG_IMAGELENGTH, kPhotoSize.v);
  TIFFSetField(file, TIFFTAG_BITSPERSAMPLE, 8);
  TIFFSetField(file, TIFFTAG_SAMPLESPERPIXEL, kColors);
  TIFFSetField(file, TIFFTAG_PHOTOMETRIC, PHOTOMETRIC_RGB);
  TIFFSetField(file, TIFFTAG_COMPRESSION, COMPRESSION_LZW);
  TIFFSetField(file, TIFFTAG_PREDICTOR, PREDICTOR_HORIZONTAL);
  TIFFSetField(file, TIFFTAG_ROWSPERSTRIP, 1);
  std::vector<uint8_t> row(kRowBytes);  // the predictor may change what it is given
  for (int strip = 0; strip < kPhotoSize.v; ++strip) {
    std::copy_n(&pixels[strip * kRowBytes], kRowBytes, row.begin());
    if (TIFFWriteEncodedStrip(file, strip, row.data(), kRowBytes) < 0) RaiseFailure(kErrGeneral);
  }
  TIFFClose(file);
}

void ReadWithLibtiff(const std::filesystem::path& path) {
  TIFF* file = TIFFOpen(path.c_str(), "r");
  const auto pixels = std::make_unique_for_overwrite<uint8_t[]>(size_t{kRowBytes} * kPhotoSize.v);
  for (int strip = 0; strip < kPhotoSize.v; ++strip) {
    if (TIFFReadEncodedStrip(file, strip, &pixels[strip * kRowBytes], kRowBytes) < 0)
      RaiseFailure(kErrGeneral);
  }
  TIFFClose(file);
}

std::unique_ptr<TImageDocument> ReadOurs(const std::filesystem::path& path) {
  auto photo = std::make_unique<TImageDocument>(std::make_unique<TTIFFFormat>());
  photo->ReadDocument(path);
  return photo;
}

}  // namespace

int main(int argc, char** argv) {
  benchmark::Initialize(&argc, argv);
  const Features features;
  const TemporaryFolder folder;
  const std::vector<uint8_t> pixels = MakePixels();
  WriteWithLibtiff(pixels, folder / "photo.tif");
  const auto photo = ReadOurs(folder / "photo.tif");

  RegisterJob("read/libtiff", Cores::kAll, [&] { ReadWithLibtiff(folder / "photo.tif"); });
  RegisterJob("read/ours", Cores::kAll, [&] { ReadOurs(folder / "photo.tif"); });
  RegisterJob("write/libtiff", Cores::kAll, [&] {
    WriteWithLibtiff(pixels, folder / "copy.tif");
    std::filesystem::remove(folder / "copy.tif");
  });
  RegisterJob("write/ours", Cores::kAll, [&] {
    TDiskFile file = TDiskFile::NewScratchFile(folder.Path());
    photo->FileFormat()->WriteDocument(*photo, file);
  });
  RegisterJob("png/ours", Cores::kAll, [&] {
    std::vector<uint8_t> bytes;
    TByteWriter writer(bytes);
    WritePNG(Raster::Merged(*photo), writer);
  });

  BestTimes times;
  benchmark::RunSpecifiedBenchmarks(&times);
  const auto ratio = [&](const std::string& job) {
    return times.Milliseconds(job + "/ours") / times.Milliseconds(job + "/libtiff");
  };
  std::printf("read %.2f write %.2f\n", ratio("read"), ratio("write"));
}
