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
  const auto code = SkipPrefixes(SkipCodedData(data));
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

BitReader::Place BitReader::PlaceOf(const BitCursor& cursor) {
  MoveMark(cursor.next - (cursor.count + 7) / 8);
  return {fromMark_, -cursor.count % 8};
}

BitCursor BitReader::GoTo(const Place& place) {
  unread_ = place.data;
  BitCursor cursor = Start();
  cursor.Drop(place.usedBits);
  return cursor;
}

BitCursor BitReader::Start() {
  mark_ = window_.data();
  fromMark_ = unread_;
  Fill(0);
  BitCursor cursor{.next = window_.data()};
  cursor.Refill();
  return cursor;
}

BitCursor BitReader::Restart() {
  TakeMarker(unread_);
  return Start();
}

const uint8_t* BitReader::Slide(const uint8_t* next, unsigned bitsInHand) {
  if (exhausted_) {
    if ((next - end_) * 8 <= bitsInHand) return next;
    RaiseFailure(SkipPrefixes(unread_).empty() ? kErrJpegCutShort : kErrJpegBadMarker);
  }
  const uint8_t* first = next - (bitsInHand + 7) / 8;
  MoveMark(first);
  mark_ = window_.data();
  const size_t kept = end_ - first;
  std::memmove(window_.data(), first, kept);
  Fill(kept);
  return window_.data() + (next - first);
}

void BitReader::MoveMark(const uint8_t* inWindow) {
  for (;;) {
    const size_t left = inWindow - mark_;
    const size_t plain = BytesBeforePrefix(fromMark_.first(std::min(fromMark_.size(), left)));
    fromMark_ = fromMark_.subspan(plain);
    mark_ += plain;
    if (mark_ == inWindow) return;
    fromMark_ = SkipPrefixes(fromMark_).subspan(1);
    ++mark_;
  }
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
