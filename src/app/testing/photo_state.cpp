/*
 * Describes photos as text in two ways. Sketches give one letter for each square, for pictures in
 * plain colours. StateOf gives lines for the size and mode, the alpha channels and each layer with
 * its channels and mask, where pixels are reduced to a hash. Two such lists can be compared line
 * by line, and a line that differs tells which part has changed.
 */
#include "app/testing/photo_state.h"

#include <algorithm>
#include <array>
#include <sstream>
#include <stdexcept>

#include "pixels/flat_buffer.h"

namespace {

using SketchColor = std::array<uint8_t, 3>;

struct SketchLetter {
  char letter;
  SketchColor color;
};

// Searched by letter and by colour, so neither may occur twice: the first match wins.
constexpr SketchLetter kSketchLetters[] = {
    {'r', {255, 0, 0}},   {'g', {0, 255, 0}},     {'b', {0, 0, 255}},
    {'c', {0, 255, 255}}, {'m', {255, 0, 255}},   {'y', {255, 255, 0}},
    {'k', {0, 0, 0}},     {'.', {255, 255, 255}}, {'+', {128, 128, 128}}};

SketchColor ColorOfLetter(char letter) {
  const auto* found = std::ranges::find(kSketchLetters, letter, &SketchLetter::letter);
  if (found == std::end(kSketchLetters))
    throw std::invalid_argument(std::string("no colour has the letter ") + letter);
  return found->color;
}

char LetterOfColor(const SketchColor& color) {
  const auto* found = std::ranges::find(kSketchLetters, color, &SketchLetter::color);
  return found == std::end(kSketchLetters) ? '?' : found->letter;
}

// Every word is followed by a blank, the last one too: LineOf("mask", 7) gives "mask 7 ".
template <typename... Words>
std::string LineOf(const Words&... words) {
  std::ostringstream line;
  ((line << words << ' '), ...);
  return line.str();
}

// Hashes the samples alone, not the position or shape of the buffer. std::hash promises equal
// results only within one run, so the number is for comparing and not for keeping.
size_t FingerprintOf(const TPixelBuffer& buffer) {
  const LongRect& bounds = buffer.Bounds();
  const ptrdiff_t sampleBytes = buffer.Depth() == 16 ? 2 : 1;
  // Rows are packed without gaps, so that no stray bytes enter the hash. At 16 bits, 3 by 2 pixels
  // take 12 bytes.
  std::string bytes(size_t(bounds.Height() * sampleBytes * bounds.Width()), '\0');
  LoadPlaneFromPixelBuffer(
      buffer, bounds,
      Plane{reinterpret_cast<uint8_t*>(bytes.data()), bounds.Width() * sampleBytes, sampleBytes});
  return std::hash<std::string>()(bytes);
}

void AddChannelLines(const std::string& owner, const ChannelSet& channels, std::vector<std::string>& lines) {
  // A channel that is absent gets no line, and its slot is not dereferenced.
  for (const int slot : SlotsInMask(channels.PresenceMask())) {
    lines.push_back(LineOf(owner, "channel", slot, FingerprintOf(*channels[slot])));
  }
}

void AddLayerLines(const TImageData& image, int index, std::vector<std::string>& lines) {
  const TLayer& layer = *image.GetLayerRef(index);
  const std::string owner = "layer " + std::to_string(index);
  lines.push_back(LineOf(owner, layer.info.name, "mode", int(layer.info.blendMode), "opacity",
                         int(layer.info.opacity), "visible", layer.visible, "grouped",
                         image.IsLayerGrouped(index)));
  AddChannelLines(owner, layer.channels, lines);
  if (layer.mask)
    lines.push_back(LineOf(owner, "mask", FingerprintOf(*layer.mask), "off", layer.maskDisabled));
}

}  // namespace

ImageDataRef ImageOf(const Sketch& sketch, int scale) {
  const LongPoint cells{int32_t(sketch.size()), int32_t(sketch.at(0).size())};
  const LongRect bounds = LongRect::OfSize({cells.v * scale, cells.h * scale});
  ImageDataRef image = MakeCounted<TImageData>(bounds, ChannelLayout{ImageMode::kRGB, 8, 3});
  for (int slot = 0; slot < 3; ++slot) {
    PixelBufferRef channel = NewConstantPixelBuffer(bounds, 8, 255);
    for (int32_t v = 0; v < cells.v; ++v) {
      for (int32_t h = 0; h < cells.h; ++h) {
        // A "y" fills its square with 255 in slots 0 and 1 and with 0 in slot 2.
        channel->FillRect(LongRect::At({v * scale, h * scale}, {scale, scale}),
                          ColorOfLetter(sketch[v].at(h))[slot]);
      }
    }
    image->SetChannelRef(slot, channel);
  }
  return image;
}

Sketch SketchOf(const TImageDocument& photo, int scale) {
  const ChannelSet channels = photo.GetFlattenedChannels();
  Sketch sketch;
  for (LongPoint at{scale / 2, 0}; at.v < photo.GetBounds().bottom; at.v += scale) {
    std::string& row = sketch.emplace_back();
    // The column starts afresh in each row. Half a scale inwards keeps the point away from the
    // edges of the square.
    for (at.h = scale / 2; at.h < photo.GetBounds().right; at.h += scale) {
      row += LetterOfColor({channels[0]->GetPixel(at), channels[1]->GetPixel(at), channels[2]->GetPixel(at)});
    }
  }
  return sketch;
}

std::vector<std::string> StateOf(const TImageDocument& photo) {
  const TImageData& image = *photo.ImageData();
  std::vector<std::string> lines = {LineOf(image.Bounds().Width(), "x", image.Bounds().Height(), "mode",
                                           int(photo.Mode()), "depth", photo.Depth(), "resolution",
                                           photo.Resolution())};
  AddChannelLines("image", image.GetAlphaChannels(), lines);
  // HasNoLayers is asked first, so that layers are not counted in an image without any.
  for (int index = 0; !image.HasNoLayers() && index < image.CountLayers(); ++index)
    AddLayerLines(image, index, lines);
  return lines;
}
