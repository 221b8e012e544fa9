// The last line gives three quotients of wall times:
//   merge  five layers of 24 megapixels, ours over libvips' composite in memory;
//   patch  repainting after a change of 64 x 64 pixels, in a layered photo of 100 megapixels over one of 1;
//   save   the five layers in the native format, with its thumbnail, over libtiff writing the same planes
//   with
//          PackBits. Both wait until their file is on the disk.

#include <tiffio.h>
#include <unistd.h>

#include <cstdio>
#include <memory>
#include <random>
#include <vector>
#include <vips/vips8>

#include "document/formats/format_list.h"
#include "document/image/image_document.h"
#include "document/image/new_layers.h"
#include "document/view/screen_compositor.h"
#include "formats/native/native_format.h"
#include "framework/features/features.h"
#include "pixels/flat_buffer.h"
#include "testing/best_times.h"
#include "testing/temporary_folder.h"

namespace {

// Rows come first: 4000 rows of 6000 pixels are 24 megapixels. WriteWithLibtiff writes whole
// strips of 32 rows, so the height has to be a multiple of that; here it makes 125 strips.
constexpr LongPoint kPhotoSize = {4000, 6000};

// The same way of blending as each of the two programs names it, so that both do the same work.
struct LayerKind {
  BlendMode ours;
  VipsBlendMode theirs;
};
constexpr LayerKind kLayers[] = {{BlendMode::kNormal, VIPS_BLEND_MODE_OVER},
                                 {BlendMode::kNormal, VIPS_BLEND_MODE_OVER},
                                 {BlendMode::kMultiply, VIPS_BLEND_MODE_MULTIPLY},
                                 {BlendMode::kScreen, VIPS_BLEND_MODE_SCREEN},
                                 {BlendMode::kNormal, VIPS_BLEND_MODE_OVER}};

// Each row begins a little further on in one run of noise.
void FillWithNoise(TPixelBuffer& channel, std::mt19937& random) {
  constexpr int kRowStep = 61;
  // The last row begins 61 bytes before the end of the first term, so a full row always fits
  // behind its start. For 4000 rows of 6000 pixels this takes 250,000 random bytes instead of 24
  // million.
  std::vector<uint8_t> noise(channel.Bounds().Height() * kRowStep + channel.Bounds().Width());
  for (uint8_t& value : noise) value = static_cast<uint8_t>(random());
  StorePlaneInPixelBuffer(channel, channel.Bounds(), ConstPlane{noise.data(), kRowStep});
}

// All but the bottom layer are partly transparent everywhere, so that no tile can be passed over.
std::unique_ptr<TImageDocument> NewPhotoOfLayers(LongPoint size, int layerCount) {
  // The kinds are taken from the front of kLayers, so there can be no more layers than it has
  // entries.
  auto photo = std::make_unique<TImageDocument>();
  photo->SetFormat(size, {ImageMode::kRGB, 8, 3}, kErrGeneral);
  // Its default seed is fixed, so each run of the program works on the same pixels.
  std::mt19937 random;
  for (int index = 0; index < layerCount; ++index) {
    const LayerRef layer =
        NewLayerForDocument(*photo, {.blendMode = kLayers[index].ours}, {.transparency = index > 0});
    for (const int slot : SlotsInMask(layer->channels.PresenceMask()))
      FillWithNoise(*layer->channels[slot], random);
    photo->ImageData()->AddLayer(index, layer);
  }
  return photo;
}

vips::VImage ToVips(const TLayer& layer) {
  const LongRect bounds = layer.channels.Bounds();
  const int bands = layer.channels.CountPresent();
  std::vector<uint8_t> bytes(size_t(bounds.Height()) * bounds.Width() * bands);
  for (int band = 0; const TPixelBuffer* channel : layer.channels.PresentBuffers()) {
    // Interleaves the channels: each starts one byte further on and then steps over the others.
    // With four bands, the second fills bytes 1, 5, 9 and so on.
    LoadPlaneFromPixelBuffer(*channel, bounds, Plane{bytes.data() + band++, bounds.Width() * bands, bands});
  }
  // The image gets a copy of its own, as the vector is gone when this function returns.
  const vips::VImage image(vips_image_new_from_memory_copy(bytes.data(), bytes.size(), bounds.Width(),
                                                           bounds.Height(), bands, VIPS_FORMAT_UCHAR));
  // Changes the description, not the pixels: it says which colour space the bands are in.
  return image.copy(vips::VImage::option()->set("interpretation", VIPS_INTERPRETATION_sRGB));
}

void RegisterMerging(TImageDocument& photo) {
  std::vector<vips::VImage> images;
  std::vector<int> modes;
  for (const LayerEntry& entry : photo.ImageData()->Layers()) {
    // Libvips wants one mode fewer than images, as the bottom one is blended with nothing. The
    // number of images so far is the index of this layer.
    if (!images.empty()) modes.push_back(kLayers[images.size()].theirs);
    images.push_back(ToVips(*entry.layer));
  }
  // Libvips computes lazily; without the copy to memory the job would build a pipeline and blend
  // nothing. The images were converted above and are captured by value, so the conversion is not
  // timed.
  RegisterJob("merge/libvips", Cores::kAll, [=] { vips::VImage::composite(images, modes).copy_memory(); });
  // A clone has merged nothing yet.
  RegisterJob("merge/ours", Cores::kAll, [&] { photo.ImageData()->Clone()->GetMergedChannels(); });
}

// At full size, into a screen as wide as `window`.
void Repaint(const TImageDocument& photo, const LongRect& area, const LongRect& window,
             std::vector<uint32_t>& screen) {
  const ChannelSet merged = photo.GetMergedChannels(area);
  DisplaySetup setup;
  setup.bounds = photo.GetBounds();
  setup.colors = DisplaySetup::Colors::kRGB;
  for (const int slot : SlotsInMask(ChannelMaskBit(kRGBComposite)))
    setup.components.push_back({merged[slot]});
  // The screen's first pixel is the photo's top left one, so the plane is moved on to where the
  // area starts. The area must lie inside the window.
  CompositeForScreen(setup, 1, area, PixelPlane{screen.data(), window.Width()}.From(area.TopLeft()));
}

// A stroke of patches across what a window shows of the photo at full size.
void RegisterPatching(const std::string& name, TImageDocument& photo) {
  // The value is shared between runs, so that a run does not simply begin again with the colours
  // of the one before. After 255 it goes on with 0.
  RegisterJob(name, Cores::kAll, [&photo, value = std::make_shared<uint8_t>()] {
    constexpr LongRect kWindow = {0, 0, 1000, 1000};
    constexpr LongPoint kPatch = {64, 64};
    constexpr ChannelMask kColors = ChannelMaskBit(kRGBComposite);
    std::vector<uint32_t> screen(kWindow.Height() * kWindow.Width());
    // Declared after the screen, so the connection ends before the memory that it paints into is
    // freed.
    const Connection repaint = photo.Signals().areaChanged.Connect(
        [&](const AreaChange& change) { Repaint(photo, change.area, kWindow, screen); });

    // The patch moves 3 rows down and 5 columns right until it would leave the window. That makes
    // 188 patches, the last of them ending at row 625 and column 999.
    for (LongRect patch = LongRect::OfSize(kPatch); kWindow.ContainsRect(patch); patch += {3, 5}) {
      for (const int slot : SlotsInMask(kColors)) photo.GetChannelRef(slot)->FillRect(patch, ++*value);
      // Announces the change, upon which the connected function above merges and repaints this
      // area.
      photo.InvalidateRect(kColors, patch);
    }
  });
}

// The planes are not const because libtiff takes the data of a strip through a pointer that is not
// const.
void WriteWithLibtiff(std::vector<std::vector<uint8_t>>& planes, const std::filesystem::path& path) {
  constexpr int kRowsInStrip = 32;
  constexpr int kStripSize = kRowsInStrip * kPhotoSize.h;
  TIFF* file = TIFFOpen(path.c_str(), "w");
  for (std::vector<uint8_t>& plane : planes) {
    // Each plane becomes a directory of its own, and a new directory starts without the tags of
    // the last, so they are set every time.
    TIFFSetField(file, TIFFTAG_IMAGEWIDTH, kPhotoSize.h);
    TIFFSetField(file, TIFFTAG_IMAGELENGTH, kPhotoSize.v);
    TIFFSetField(file, TIFFTAG_BITSPERSAMPLE, 8);
    TIFFSetField(file, TIFFTAG_PHOTOMETRIC, PHOTOMETRIC_MINISBLACK);
    TIFFSetField(file, TIFFTAG_COMPRESSION, COMPRESSION_PACKBITS);
    TIFFSetField(file, TIFFTAG_ROWSPERSTRIP, kRowsInStrip);
    for (int strip = 0; strip < kPhotoSize.v / kRowsInStrip; ++strip) {
      if (TIFFWriteEncodedStrip(file, strip, &plane[strip * kStripSize], kStripSize) < 0)
        RaiseFailure(kErrGeneral);
    }
    TIFFWriteDirectory(file);
  }
  // Comes after the last directory is written, so that the wait for the disk covers the whole file
  // and is part of the measured time.
  fsync(TIFFFileno(file));
  TIFFClose(file);
}

void RegisterSaving(TImageDocument& photo, const TemporaryFolder& folder) {
  // The planes are copied out of the tiles here, outside the job, so that libtiff is timed for
  // writing alone. The pointer lets copies of the job share them.
  const auto planes = std::make_shared<std::vector<std::vector<uint8_t>>>();
  for (const LayerEntry& entry : photo.ImageData()->Layers()) {
    for (const TPixelBuffer* channel : entry.layer->channels.PresentBuffers()) {
      std::vector<uint8_t>& plane = planes->emplace_back(kPhotoSize.v * kPhotoSize.h);
      LoadPlaneFromPixelBuffer(*channel, photo.GetBounds(), Plane{plane.data(), kPhotoSize.h});
    }
  }
  RegisterJob("save/libtiff", Cores::kAll,
              [planes, &folder] { WriteWithLibtiff(*planes, folder / "photo.tif"); });
  RegisterJob("save/ours", Cores::kAll, [&] {
    photo.GetFileHandler().SaveTo(folder / "photo.kqd", std::move(NewLayeredFormats()[kNativeFormatId]),
                                  SaveKind::kCopy);
  });
}

}  // namespace

int main(int argc, char** argv) {
  benchmark::Initialize(&argc, argv);
  const Features features;
  if (VIPS_INIT(argv[0]) != 0) return 1;
  // With its cache of operations on, libvips could answer a repeated composite with the result of
  // the first run.
  vips_cache_set_max(0);
  VirtualMemorySettings roomy = ConfiguredVirtualMemory();
  // Widened before the shift, as 4 GiB does not fit into 32 bits. The pixels of the large photo's
  // layers alone take over a billion bytes.
  roomy.budget = int64_t{4} << 30;
  InitVirtualMemory(roomy);

  const auto photo = NewPhotoOfLayers(kPhotoSize, std::size(kLayers));
  const auto small = NewPhotoOfLayers({1000, 1000}, 3);
  const auto large = NewPhotoOfLayers({10000, 10000}, 3);
  RegisterMerging(*photo);
  RegisterPatching("patch/small", *small);
  RegisterPatching("patch/large", *large);

  // The jobs hold references to the folder and to the photos, so these have to live until the
  // benchmarks have run.
  const TemporaryFolder folder;
  RegisterSaving(*photo, folder);

  BestTimes times;
  benchmark::RunSpecifiedBenchmarks(&times);
  // Below 1 the first job is the faster one. For patches, a value near 1 means that the cost of a
  // change does not grow with the size of the photo.
  const auto ratio = [&](const char* a, const char* b) {
    return times.Milliseconds(a) / times.Milliseconds(b);
  };
  std::printf("merge %.2f patch %.2f save %.2f\n", ratio("merge/ours", "merge/libvips"),
              ratio("patch/large", "patch/small"), ratio("save/ours", "save/libtiff"));
}
