// The build tool that turns the drawings of the sample photos and decorations into files that can be opened.

#include <cstdlib>
#include <iostream>

#include "core/failure.h"
#include "formats/png/png_codec.h"
#include "foundation/files/file_replacement.h"
#include "foundation/files/paths.h"
#include "foundation/streams/byte_writer.h"
#include "jpeg/encoder.h"
#include "jpeg/quality.h"
#include "pixels/flat_buffer.h"
#include "platform/font.h"
#include "platform/svg.h"

namespace {

namespace fs = std::filesystem;

// Both writers record this density in the picture. It doesn't scale the drawing, so one drawn 1500
// pixels wide is marked as 5 inches wide.
constexpr int kPixelsPerInch = 300;
// The index of alpha in Planes::samples. It has to match the place of shift 24 in the list in
// DrawPlanes.
constexpr int kAlphaPlane = 3;

// Red, green, blue and alpha, not premultiplied.
struct Planes {
  // h counts columns and v counts rows. The rows lie one after another without padding, so both
  // writers use size.h as the step from row to row.
  LongPoint size;
  std::array<std::vector<uint8_t>, 4> samples = {};
};

// The renderer's pixels carry colours multiplied by alpha, and this divides them out again while
// it sorts the bytes into planes. With alpha 128, a stored red of 64 becomes 64 * 255 / 128 = 127.
Planes DrawPlanes(const fs::path& drawing) {
  const std::vector<uint8_t> bytes = ReadFileContents(drawing);
  const std::string svg(bytes.begin(), bytes.end());
  // The picture gets the size that the drawing itself asks for. Without one, value() throws.
  const platform::Image image = platform::RenderSvg(svg, platform::SvgSize(svg).value());
  const std::span<const platform::Pixel> pixels = image.Pixels();
  Planes planes{image.Size()};
  // A pixel is one 32-bit number with alpha in the top byte, then red, green and blue. The order
  // of these shifts sets the order of the planes.
  for (int plane = 0; const int shift : {16, 8, 0, 24}) {
    planes.samples[plane].resize(pixels.size());
    uint8_t* sample = planes.samples[plane].data();
    for (const platform::Pixel *pixel = pixels.data(), *end = pixel + pixels.size(); pixel != end; ++pixel) {
      // Alpha is stored as it is. Where it is 0 there is nothing to divide by, so the colour is
      // kept unchanged too.
      const uint32_t value = *pixel >> shift & 255, alpha = *pixel >> 24;
      *sample++ = static_cast<uint8_t>(plane == kAlphaPlane || alpha == 0 ? value : value * 255 / alpha);
    }
    ++plane;
  }
  return planes;
}

// Takes only the three colour planes; the alpha plane is left out.
void WriteAsJpeg(const Planes& planes, TByteWriter& writer) {
  const auto& [size, samples] = planes;
  jpeg::Encoder encoder({.quality = jpeg::kHighestQuality,
                         .densityH = kPixelsPerInch,
                         .densityV = kPixelsPerInch,
                         .columns = size.h,
                         .rows = size.v},
                        [&](std::span<const uint8_t> bytes) { writer.WriteBytes(bytes); });
  const jpeg::ConstTile tile = {{samples[0].data(), samples[1].data(), samples[2].data()}, size.h, size.h};
  // The whole picture goes in as a single band of full height, so one tile that points into the
  // planes is enough.
  encoder.WriteBand({&tile, 1}, size.v);
  encoder.Finish();
}

void WriteAsPng(const Planes& planes, TByteWriter& writer) {
  Raster raster = Raster::Allocate(planes.size.v, planes.size.h, ImageMode::kRGB, 8, kAnyPixelCount);
  raster.resolution = IntToFixed(kPixelsPerInch);
  // The loop below writes through the pointer in each slot, so the transparency channel needs its
  // buffer first.
  raster.channels[kTransparencySlot] = NewPixelBuffer(raster.Bounds());
  for (int plane = 0; const int slot : {0, 1, 2, int{kTransparencySlot}}) {
    StorePlaneInPixelBuffer(*raster.channels[slot], raster.Bounds(),
                            ConstPlane{planes.samples[plane++].data(), planes.size.h});
  }
  WritePNG(raster, writer, Progress::kSilent);
}

// "hot-air-balloons.svg" becomes "Hot air balloons".
std::string TitleOf(const fs::path& drawing) {
  std::string title = drawing.stem();
  std::ranges::replace(title, '-', ' ');
  // front() needs a character, and there is one: a file called just ".svg" has no extension for
  // std::filesystem, so DrawFolder skips it.
  title.front() = static_cast<char>(std::toupper(title.front()));
  return title;
}

void DrawFolder(const fs::path& drawings, const fs::path& folder, const std::string& extension) {
  fs::create_directories(folder);
  for (const fs::path& drawing : ListFolder(drawings)) {
    if (drawing.extension() != ".svg") continue;
    TFileReplacement file(folder / (TitleOf(drawing) + "." + extension));
    TByteWriter writer(file.File());
    (extension == "png" ? WriteAsPng : WriteAsJpeg)(DrawPlanes(drawing), writer);
    // Bytes that the writer still holds must reach the file before Commit puts it in place.
    writer.Flush();
    file.Commit();
  }
}

}  // namespace

int main(int argc, char** argv) {
  if (argc != 4) {
    std::cerr << "usage: draw_pictures <folder of drawings> <folder for the pictures> jpg|png\n";
    return EXIT_FAILURE;
  }
  const platform::FontsWithoutDisplay fonts;
  // The first drawing that fails ends the run with a message. Pictures committed before it stay.
  if (const auto failure = Protect([&] { DrawFolder(argv[1], argv[2], argv[3]); })) {
    std::cerr << "draw_pictures: " << failure->what() << " " << failure->detail << "\n";
    return EXIT_FAILURE;
  }
}
