/*
 * Turns letter sketches into RGB images and photos back into sketches, through one table of
 * letters and colours. ImageOf paints a square for each letter, and SketchOf reads one pixel from
 * the middle of each square, so both must be given the same scale.
 */
#include "app/testing/photo_sketch.h"

#include <algorithm>
#include <array>
#include <stdexcept>

#include "pixels/testing/test_pixels.h"

namespace {

using SketchColor = std::array<uint8_t, 3>;

struct SketchLetter {
  char letter;
  SketchColor color;
};

constexpr SketchLetter kSketchLetters[] = {
    {'r', {255, 0, 0}},   {'g', {0, 255, 0}},     {'b', {0, 0, 255}},
    {'c', {0, 255, 255}}, {'m', {255, 0, 255}},   {'y', {255, 255, 0}},
    {'k', {0, 0, 0}},     {'.', {255, 255, 255}}, {'+', {128, 128, 128}}};

// Throws for an unknown letter, so that a slip in a sketch does not pass as some colour.
SketchColor ColorOfLetter(char letter) {
  const auto* found = std::ranges::find(kSketchLetters, letter, &SketchLetter::letter);
  if (found == std::end(kSketchLetters))
    throw std::invalid_argument(std::string("no colour has the letter ") + letter);
  return found->color;
}

// Only an exact match counts: {254, 0, 0} is "?" and not "r".
char LetterOfColor(const SketchColor& color) {
  const auto* found = std::ranges::find(kSketchLetters, color, &SketchLetter::color);
  return found == std::end(kSketchLetters) ? '?' : found->letter;
}

}  // namespace

ImageDataRef ImageOf(const Sketch& sketch, int scale) {
  // The first row sets the width. {"r.", ".."} at scale 10 gives 20 by 20 pixels; an empty sketch
  // or a shorter later row throws through at().
  const LongPoint cells{int32_t(sketch.size()), int32_t(sketch.at(0).size())};
  const LongRect bounds = LongRect::OfSize({cells.v * scale, cells.h * scale});
  ImageDataRef image = MakeCounted<TImageData>(bounds, ChannelLayout{ImageMode::kRGB, 8, 3});
  for (int slot = 0; slot < 3; ++slot) {
    PixelBufferRef channel = NewConstantPixelBuffer(bounds, 8, 255);
    for (int32_t v = 0; v < cells.v; ++v) {
      for (int32_t h = 0; h < cells.h; ++h) {
        channel->FillRect(LongRect::At({v * scale, h * scale}, {scale, scale}),
                          ColorOfLetter(sketch[v].at(h))[slot]);
      }
    }
    image->SetChannelRef(slot, channel);
  }
  return image;
}

ImageDataRef FadedPhoto(LongPoint size) {
  ImageDataRef image = ImageOf({"."}, 1)->CloneEmpty(LongRect::OfSize(size));
  for (const int slot : {0, 1, 2}) {
    const PixelRule noise = Noise(slot);
    // A noise value of 0 gives 70 and one of 255 gives 155.
    Paint(*image->GetChannelRef(slot), [=](LongPoint at) { return uint8_t(70 + noise(at) / 3); });
  }
  return image;
}

Sketch SketchOf(const TImageDocument& photo, int scale) {
  const ChannelSet channels = photo.GetFlattenedChannels();
  Sketch sketch;
  // At scale 10 it reads at 5, 15, 25 and so on. A photo 25 wide gives two letters a row, since 25
  // is already outside.
  for (LongPoint at{scale / 2, 0}; at.v < photo.GetBounds().bottom; at.v += scale) {
    std::string& row = sketch.emplace_back();
    for (at.h = scale / 2; at.h < photo.GetBounds().right; at.h += scale) {
      row += LetterOfColor({channels[0]->GetPixel(at), channels[1]->GetPixel(at), channels[2]->GetPixel(at)});
    }
  }
  return sketch;
}
