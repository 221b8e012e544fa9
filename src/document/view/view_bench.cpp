// What the hand waits for in a view that shows 24 megapixels whole, at 1:5. The last line divides each time
// by that of painting a flat photo, so less is better.

#include <cstdio>
#include <vector>

#include "document/image/reduced_copy.h"
#include "document/testing/test_documents.h"
#include "document/view/image_painter.h"
#include "document/view/mask_outline.h"
#include "foundation/coordinates.h"
#include "framework/features/features.h"
#include "pixels/store/virtual_memory.h"
#include "pixels/testing/test_pixels.h"
#include "testing/best_times.h"

namespace {

constexpr LongRect kPhoto = {0, 0, 4000, 6000};
constexpr int kReduction = 5;
// 800 by 1200 screen pixels.
constexpr LongRect kScreen = ZoomLongRect(kPhoto, -kReduction);
constexpr ChannelMask kColors = ChannelMaskBit(kRGBComposite);

}  // namespace

int main(int argc, char** argv) {
  benchmark::Initialize(&argc, argv);
  const Features features;
  VirtualMemorySettings roomy = ConfiguredVirtualMemory();
  roomy.budget = int64_t{1} << 30;
  // Set up before the first document is made. One channel of the photo has 24 million samples, and
  // the layered document holds about a dozen.
  InitVirtualMemory(roomy);

  const auto flat = NewNoiseDocument(kPhoto.Size());
  const auto layered = NewNoiseDocument(kPhoto.Size());
  TImageData& image = *layered->ImageData();
  for (int index = 0; index < 3; ++index) image.AddLayer(index, NewNoiseLayer(image, 10 * index));
  // The bottom layer goes without transparency; the top one keeps its own, which the drag below
  // fills and copies.
  image.GetLayerRef(0)->channels[kTransparencySlot] = nullptr;
  TLayer& top = *image.GetLayerRef(2);

  platform::Image screen(kScreen.Size());
  ImagePainter painter;
  const auto paint = [&](const TImageDocument& document, const LongRect& area,
                         std::vector<ImagePart> parts = {}) {
    painter.Paint({document, kColors, -kReduction, std::move(parts)}, area, screen, {});
  };
  RegisterJob("flat", Cores::kAll, [&] { paint(*flat, kScreen); });
  RegisterJob("opacity", Cores::kAll, [&] {
    // Switching between 200 and 201 makes each picture differ from the last at the same cost.
    top.info.opacity = top.info.opacity == 200 ? 201 : 200;
    paint(*layered, kScreen);
  });
  RegisterJob("dab", Cores::kAll, [&] {
    // A square of 64 pixels, about 13 on the screen at 1:5. Only that part is painted again, and
    // inverting it a second time restores it.
    constexpr LongRect kDab = {2000, 3000, 2064, 3064};
    top.channels[0]->InvertRect(kDab);
    paint(*layered, ReducedRect(kDab, kReduction));
  });

  const ImageDataRef draft = MakeReducedCopy(image, kPhoto, {kReduction});
  // An untouched copy to move from. Shifting the moved pixels again would lose those already
  // pushed over the border.
  const ChannelSet lifted = draft->GetLayerRef(2)->channels.Clone();
  int offset = 0;
  RegisterJob("drag", Cores::kAll, [&] {
    ++offset;
    ChannelSet& moved = draft->GetLayerRef(2)->channels;
    // Clears what the shifted layer no longer covers. Colours need no clearing where the
    // transparency is 0.
    moved[kTransparencySlot]->Fill(0);
    for (const int slot : SlotsInMask(lifted.PresenceMask())) {
      lifted[slot]->CopyOffsetTo({offset, offset}, *moved[slot], kScreen);
    }
    // The draft is reduced by the same 5 as the view, so its part is not passed over.
    paint(*layered, kScreen, {{draft, kReduction, kPhoto}});
  });

  const PixelBufferRef speckles = NewBufferOf(kPhoto, Noise(7));
  // One bit per pixel: 1200 / 8 = 150 bytes a row, which needs a width divisible by 8.
  std::vector<uint8_t> bits(kScreen.Height() * kScreen.Width() / 8);
  RegisterJob("edges", Cores::kAll, [&] {
    DrawMaskOutlineZoomed({bits.data(), kScreen.Width() / 8}, kScreen, *speckles, kPhoto,
                          MaskInside::kFromHalf, -kReduction);
  });

  BestTimes times;
  benchmark::RunSpecifiedBenchmarks(&times);
  // These names must match the registered jobs; "flat" is the divisor.
  for (const char* job : {"opacity", "dab", "drag", "edges"}) {
    std::printf("%s %.2f ", job, times.Milliseconds(job) / times.Milliseconds("flat"));
  }
  std::printf("\n");
}
