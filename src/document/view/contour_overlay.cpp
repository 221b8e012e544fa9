/*
 * Keeps the visible part of a figure's lines as a raster of bits, one to a device pixel, placed
 * relative to the corner of the magnified image. Update renders it afresh and invalidates the
 * blocks that differ; Draw reuses it while the seen area is the same, and renders again after a
 * scroll. A zoom discards it.
 */
#include "document/view/contour_overlay.h"

#include <algorithm>
#include <utility>

#include "document/view/image_view.h"
#include "document/view/rows/view_rows.h"
#include "foundation/coordinates.h"
#include "graphics/ports/port.h"

namespace {

constexpr int32_t kBitsPerWord = 32;

}  // namespace

BitPlane TContourOverlay::Raster::Bits() {
  return {reinterpret_cast<uint8_t*>(words.data()), area.Width() / 8};
}

// Compares blocks of 32 by 32 bits, one word to a row. A bit changed at row 40, column 70 gives
// the block from row 32 to 64 and from column 64 to 96, with the bottom cut off at the raster's
// height.
Region TContourOverlay::Raster::Difference(const Raster& other) const {
  const int32_t columns = area.Width() / kBitsPerWord;
  std::vector<LongRect> blocks;
  for (int32_t top = 0; top < area.Height(); top += kBitsPerWord) {
    const int32_t bottom = std::min(top + kBitsPerWord, area.Height());
    for (int32_t column = 0; column < columns; ++column) {
      uint32_t differs = 0;
      for (int32_t index = top * columns + column; index < bottom * columns; index += columns) {
        differs |= words[index] ^ (other.words.empty() ? 0 : other.words[index]);
      }
      if (differs) blocks.push_back({top, column * kBitsPerWord, bottom, (column + 1) * kBitsPerWord});
    }
  }
  return Region(blocks).MovedBy(area.TopLeft());
}

TContourOverlay::TContourOverlay(TImageView& view)
    : view_(&view),
      drawing_(view.drawOverImage_.Connect([this](GraphicsPort& port, const LongRect&) { Draw(port); })),
      zooming_(view.zoomChanged.Connect([this] { raster_ = {}; })) {}

TContourOverlay::~TContourOverlay() {
  Hide();
}

void TContourOverlay::Show(Renderer renderer) {
  renderer_ = std::move(renderer);
  Update();
}

void TContourOverlay::Update() {
  if (!view_) return;
  const Raster old = std::exchange(raster_, Render());
  // Words at the same index stand for the same place only if the areas agree. Otherwise whatever
  // either raster has set is repainted.
  view_->InvalidateMagnified(old.area == raster_.area ? raster_.Difference(old)
                                                      : raster_.Difference({}) | old.Difference({}));
}

LongRect TContourOverlay::SeenArea() const {
  const LongRect inWindow = view_->LocalToWindowRect(view_->VisibleRectWithPasteboard());
  const LongRect seen =
      platform::DeviceGrid(view_->GetZoom().ratio).ToDevice(inWindow) - view_->ImageRectOnDevice().TopLeft();
  if (seen.IsEmpty()) return {};
  // Widened to whole words: 70 to 130 becomes 64 to 160. Bits and Difference rely on it.
  return {seen.top, AlignDown(seen.left, 0, kBitsPerWord), seen.bottom, AlignUp(seen.right, 0, kBitsPerWord)};
}

TContourOverlay::Raster TContourOverlay::Render() const {
  if (!renderer_) return {};
  Raster raster = {SeenArea()};
  // New words are zero, so the renderer starts with clear bits.
  raster.words.resize(size_t(raster.area.Height()) * (raster.area.Width() / kBitsPerWord));
  if (!raster.area.IsEmpty()) renderer_(raster.Bits(), raster.area, view_->Magnification());
  return raster;
}

void TContourOverlay::Draw(GraphicsPort& port) {
  if (!renderer_) return;
  if (raster_.area != SeenArea()) raster_ = Render();
  const LongPoint corner = raster_.area.TopLeft() + view_->ImageRectOnDevice().TopLeft();
  port.Paint(LongRect::At(corner, raster_.area.Size()),
             [&](platform::Image& pixels, const Region& part, LongPoint offset) {
               for (const LongRect& rect : part.Rects()) {
                 // `offset` takes the rectangle from the pixels at hand to the port's device
                 // coordinates; less `corner`, that is the place in the raster.
                 rows::DrawInContrast(raster_.Bits().From(rect.TopLeft() + offset - corner),
                                      {pixels.Row(rect.top) + rect.left, pixels.DeviceSize().h}, rect.Size());
               }
             });
}
