#pragma once

#include <cstdint>
#include <memory>
#include <optional>

#include "pixels/pixel_buffer.h"
#include "pixels/rows/plane.h"
#include "pixels/tile_lock.h"

// The value of the tile under an area, when it has only one. An undefined tile is all zeros.
std::optional<uint8_t> UniformValueAt(const TPixelBuffer& channel, const LongRect& area);

// How strongly a source shows in each pixel of one area: all masks and the opacity multiplied together. It
// starts as 255 everywhere, and gets rows of its own only when an operand forces it to.
//
// The area lies on one tile of every channel that is passed in, and the channels outlive the mask.
class TAreaMask {
public:
  explicit TAreaMask(const LongRect& area) : area_(area) {}
  TAreaMask Copy() const;

  const LongRect& Area() const { return area_; }
  bool IsUniform() const { return !buffer_ && !channel_; }
  bool IsFull() const { return IsUniform() && factor_ == 255; }
  // False says nothing about the pixels.
  bool IsEmpty() const { return factor_ == 0; }

  // These answer false when the mask has become empty. A null channel changes nothing.
  bool MultiplyByValue(uint8_t value);
  bool MultiplyByChannel(const TPixelBuffer* channel, Invert invert = Invert::kNo);
  // Makes each pixel 0 or 255, the more often 255 the stronger it was. The pattern is fixed to the image,
  // moved by `offset`.
  void Dissolve(LongPoint offset = {});
  // The whole mask as rows that the caller may change.
  Plane Materialize();
  void Reset();

  // The mask is `factor` times `pixels`, or the factor alone when the plane has no data.
  struct Rows {
    std::optional<TTileReadLock> lock;
    ConstPlane pixels;
    uint8_t factor = 255;
  };
  Rows GetMaskRows();

  void WriteInto(TPixelBuffer& channel);
  // Sets the pixels to 255 wherever the mask is 0.
  void SetWhereEmpty(Plane pixels);

  // Each of these changes the destination's transparency as painting through the mask does, and turns the
  // mask into the share that the paint has in the new colour. False: the colours stay as they are.
  bool ApplyNormal(TPixelBuffer& transparency);
  bool ApplyBehind(TPixelBuffer& transparency);
  bool ApplyClear(TPixelBuffer& transparency);
  bool ApplyRevert(const TPixelBuffer& sourceTransparency, TPixelBuffer& transparency);
  // This one leaves the mask alone.
  void ApplyUnion(TPixelBuffer& transparency);

private:
  Plane Buffer() const { return {buffer_.get(), area_.Width()}; }
  // Leaves the factor as it is.
  void MoveIntoBuffer();
  // Calls change(mask, transparency, size) on all pixels, or on a single one when both are uniform.
  template <typename Change>
  void ChangeWith(TPixelBuffer& transparency, Change change);
  void TakePlaceOf(TPixelBuffer& transparency);

  LongRect area_;
  // At most one of the two; the factor is multiplied onto it.
  std::unique_ptr<uint8_t[]> buffer_;
  const TPixelBuffer* channel_ = nullptr;
  uint8_t factor_ = 255;
};
