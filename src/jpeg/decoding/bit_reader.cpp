#include "jpeg/decoding/bit_reader.h"

#include <algorithm>
#include <cstring>

#include "codes/jpeg.h"
#include "core/failure.h"
#include "jpeg/common/markers.h"

namespace jpeg {
namespace {

size_t BytesBeforePrefix(std::span<const uint8_t> data) {
  const void* found = data.empty() ? nullptr : std::memchr(data.data(), kMarkerPrefix, data.size());
  return found ? static_cast<const uint8_t*>(found) - data.data() : data.size();
}

// A prefix may be repeated to fill space.
std::span<const uint8_t> SkipPrefixes(std::span<const uint8_t> data) {
  return {std::find_if(data.begin(), data.end(), [](uint8_t byte) { return byte != kMarkerPrefix; }),
          data.end()};
}

}  // namespace

uint8_t TakeMarker(std::span<const uint8_t>& data) {
  const auto code = SkipPrefixes(data.subspan(BytesBeforePrefix(data)));
  if (code.empty()) RaiseFailure(kErrJpegCutShort);
  data = code.subspan(1);
  return code.front();
}

std::span<const uint8_t> SkipCodedData(std::span<const uint8_t> data) {
  for (;;) {
    data = data.subspan(BytesBeforePrefix(data));
    const auto code = SkipPrefixes(data);
    if (code.empty()) return {};
    if (code.front() != 0) return data;
    data = code;
  }
}

BitReader::Place BitReader::PlaceOf(const BitCursor& cursor) const {
  return {cursor.bits, cursor.count, {cursor.next, std::max(cursor.next, end_)}, unread_};
}

BitCursor BitReader::GoTo(const Place& place) {
  std::ranges::copy(place.window, window_.begin());
  unread_ = place.unread;
  Fill(place.window.size());
  return {place.bits, place.count, window_.data()};
}

BitCursor BitReader::Start() {
  Fill(0);
  BitCursor cursor{.next = window_.data()};
  cursor.Refill();
  return cursor;
}

BitCursor BitReader::Restart() {
  unread_ = SkipCodedData(unread_);
  TakeMarker(unread_);
  return Start();
}

const uint8_t* BitReader::Slide(const uint8_t* next, unsigned bitsInHand) {
  if (exhausted_) {
    if ((next - end_) * 8 <= bitsInHand) return next;
    RaiseFailure(SkipPrefixes(unread_).empty() ? kErrJpegCutShort : kErrJpegBadMarker);
  }
  const size_t kept = end_ - next;
  std::memmove(window_.data(), next, kept);
  Fill(kept);
  return window_.data();
}

void BitReader::Fill(size_t kept) {
  size_t size = kept;
  exhausted_ = false;
  while (!exhausted_) {
    const size_t plain = BytesBeforePrefix(unread_.first(std::min(unread_.size(), kWindowSize - size)));
    std::copy_n(unread_.begin(), plain, window_.begin() + size);
    unread_ = unread_.subspan(plain);
    size += plain;
    if (size == kWindowSize) break;

    const auto code = SkipPrefixes(unread_);
    exhausted_ = code.empty() || code.front() != 0;
    if (!exhausted_) {
      window_[size++] = kMarkerPrefix;
      unread_ = code.subspan(1);
    }
  }
  std::fill_n(window_.begin() + size, kBlockReserve, 0);
  end_ = window_.data() + size;
  limit_ = exhausted_ ? end_ : end_ - kBlockReserve;
}

}  // namespace jpeg
