/*
 * Paints buffers from a rule and checks them against one, so that no test needs a second copy of
 * its image. Both directions cut the buffer into pieces of one tile each and lock them in
 * parallel, so a rule is called from several threads at once and must not change shared state.
 */
#include "pixels/testing/test_pixels.h"

#include <mutex>

#include "pixels/tile_iterator.h"
#include "pixels/tile_lock.h"

PixelRule Noise(uint32_t seed) {
  return [seed](LongPoint at) {
    uint32_t bits = static_cast<uint32_t>(at.v) * 0x9E3779B1u + static_cast<uint32_t>(at.h) * 0x85EBCA77u +
                    seed * 0xC2B2AE3Du;
    bits = (bits ^ bits >> 15) * 0x2C1B3C6Du;
    // The multiplication comes before the shift, so the result is the top byte of a product that
    // wraps at 32 bits.
    return static_cast<uint8_t>((bits ^ bits >> 13) * 0x297A2D39u >> 24);
  };
}

PixelBufferRef NewBufferOf(const LongRect& bounds, const PixelRule& rule, int depth) {
  PixelBufferRef buffer = NewPixelBuffer(bounds, depth);
  Paint(*buffer, rule);
  return buffer;
}

void Paint(TPixelBuffer& buffer, const PixelRule& rule) {
  ForEachPieceInParallel(TTileIterator(buffer, buffer.Bounds()), Progress::kSilent,
                         [&](const LongRect& piece) {
                           const TTileWriteLock lock = TTileWriteLock::Replacing(buffer, piece);
                           const int depth = buffer.Depth();
                           for (int v = 0; v < piece.Height(); ++v) {
                             for (int h = 0; h < piece.Width(); ++h) {
                               const uint8_t value = rule(piece.TopLeft() + LongPoint{v, h});
                               // A set bit stands for a dark pixel: 127 sets it and 128 clears it.
                               // The byte loop below then runs zero times, since 1 / 8 is 0.
                               if (depth == 1) lock.Bits().Put({v, h}, value < 128);
                               for (int byte = 0; byte < depth / 8; ++byte)
                                 lock.Pixels().Shifted(byte)[{v, h}] = value;
                             }
                           }
                         });
}

testing::AssertionResult Shows(const TPixelBuffer& buffer, const PixelRule& rule) {
  std::mutex mutex;
  testing::AssertionResult result = testing::AssertionSuccess();
  ForEachPieceInParallel(
      TTileIterator(buffer, buffer.Bounds()), Progress::kSilent, [&](const LongRect& piece) {
        const TTileReadLock lock(buffer, piece.TopLeft());
        const int depth = buffer.Depth();
        for (int v = 0; v < piece.Height(); ++v) {
          for (int h = 0; h < piece.Width(); ++h) {
            const LongPoint point = piece.TopLeft() + LongPoint{v, h};
            int wanted = rule(point);
            int found = 0;
            if (depth == 1) {
              wanted = wanted < 128 ? 0 : 255;
              found = lock.Bits().IsSet({v, h}) ? 0 : 255;
            } else {
              found = lock.Pixels()[{v, h}];
              // The second byte is looked at only if the first is right, so the message names the
              // first that differs.
              if (depth == 16 && found == wanted) found = lock.Pixels().Shifted(1)[{v, h}];
            }
            if (found == wanted) continue;
            // Several pieces may differ at the same time, and the last one to get here is
            // reported. The return ends only this piece.
            const std::lock_guard onlyOne(mutex);
            result = testing::AssertionFailure()
                     << found << " instead of " << wanted << " at v " << point.v << ", h " << point.h;
            return;
          }
        }
      });
  return result;
}
