/*
 * Builds a zlib stream from pieces that are packed independently: a header, raw deflate blocks,
 * and an Adler-32 sum of the plain bytes. Each piece gets its own sum on its worker thread, and
 * the sums are combined in order afterwards. DeflateInParallel knows its last piece in advance;
 * TDeflateStream does not, so Finish must close the stream after the last Add.
 */
#include "pixels/coding/deflate.h"

#define ZLIB_CONST
#include <zlib.h>

#include <algorithm>

#include "core/failure.h"
#include "core/scope_guard.h"
#include "foundation/streams/byte_writer.h"

namespace {

// On photos the higher levels take three times as long and save one byte in fifty.
constexpr int kLevel = 4;
constexpr int kMemoryLevel = 8;
// Written by hand, because the raw blocks of AppendBlocks come without a header.
constexpr uint16_t kStreamHeader = 0x785E;
constexpr size_t kRoomForFlush = 16;

enum class Place { kInside, kLast };

// Blocks that end on a whole byte, so that those of the next piece can follow.
void AppendBlocks(std::span<const uint8_t> bytes, Place place, int strategy, std::vector<uint8_t>& packed) {
  z_stream stream = {};
  // Negative window bits ask zlib for raw blocks, without the header and checksum that would stop
  // pieces from being joined.
  if (deflateInit2(&stream, kLevel, Z_DEFLATED, -MAX_WBITS, kMemoryLevel, strategy) != Z_OK)
    RaiseFailure(kErrOutOfMemory);
  const ScopeExit end([&] { deflateEnd(&stream); });

  const size_t start = packed.size();
  packed.resize(start + deflateBound(&stream, bytes.size()) + kRoomForFlush);
  stream.next_in = bytes.data();
  stream.avail_in = static_cast<uInt>(bytes.size());
  stream.next_out = packed.data() + start;
  stream.avail_out = static_cast<uInt>(packed.size() - start);
  // Z_FINISH marks the final block of the stream, so only one piece may be kLast. A sync flush
  // ends on a whole byte and leaves the stream open.
  deflate(&stream, place == Place::kLast ? Z_FINISH : Z_SYNC_FLUSH);
  // With no room left over, the output could have been cut short, so a full buffer counts as a
  // failure too.
  if (stream.avail_in != 0 || stream.avail_out == 0) FailProgramError();
  packed.resize(start + stream.total_out);
}

// For the grain of a photo, looking for runs alone is four times as fast and packs no worse. Drawings, words
// and patterns repeat from further back. A sample tells which it is.
int StrategyFor(std::span<const uint8_t> bytes) {
  constexpr size_t kSampleSize = 1 << 15;
  const size_t size = std::min(bytes.size(), kSampleSize);
  const auto sample = bytes.subspan((bytes.size() - size) / 2, size);
  std::vector<uint8_t> inRuns, inMatches;
  AppendBlocks(sample, Place::kLast, Z_RLE, inRuns);
  AppendBlocks(sample, Place::kLast, Z_FILTERED, inMatches);
  const bool isNearlyEmpty = inRuns.size() < size / 16;  // it says nothing, and either way is quick
  // If runs give 20000 bytes, matches must come below 18000 to be chosen. For a full sample of
  // 32768 bytes, nearly empty means under 2048.
  return isNearlyEmpty || inMatches.size() < inRuns.size() * 0.9 ? Z_FILTERED : Z_RLE;
}

struct Checksum {
  uLong sum = 1;
  size_t length = 0;
};

}  // namespace

void DeflateInParallel(int count, const PieceMaker& make,
                       const std::function<void(std::span<const uint8_t> packed)>& write, Progress progress) {
  // Without any pieces, one empty piece still gives a complete stream, and `make` is not called.
  const int pieces = std::max(count, 1);
  std::vector<Checksum> checksums(pieces);
  const auto pack = [&](int index) {
    const std::vector<uint8_t> bytes = count > 0 ? make(index) : std::vector<uint8_t>();
    // Each call writes only its own element of a vector that already has its full size, so the
    // threads need no lock.
    checksums[index] = {adler32_z(1, bytes.data(), bytes.size()), bytes.size()};
    std::vector<uint8_t> packed;
    if (index == 0) TByteWriter(packed).WriteShort(kStreamHeader);
    AppendBlocks(bytes, index == pieces - 1 ? Place::kLast : Place::kInside, StrategyFor(bytes), packed);
    return packed;
  };
  MakePiecesInParallel(pieces, progress, pack, [&](int, std::span<const uint8_t> packed) { write(packed); });

  uLong sum = 1;
  for (const Checksum& piece : checksums) sum = adler32_combine(sum, piece.sum, z_off_t(piece.length));
  std::vector<uint8_t> trailer;
  TByteWriter(trailer).WriteLong(static_cast<uint32_t>(sum));
  write(trailer);
}

TDeflateStream::TDeflateStream(Writer write) : write_(std::move(write)) {
  std::vector<uint8_t> header;
  TByteWriter(header).WriteShort(kStreamHeader);
  write_(header);
}

void TDeflateStream::Add(std::span<const uint8_t> bytes) {
  constexpr size_t kPiece = kBytesInPiece / 4;
  // 600000 bytes make three pieces: two of 262144 and one of 75712. No bytes make no pieces, and
  // nothing is written.
  std::vector<Checksum> checksums((bytes.size() + kPiece - 1) / kPiece);
  const auto pack = [&](int index) {
    const auto rest = bytes.subspan(index * kPiece);
    const auto piece = rest.first(std::min(kPiece, rest.size()));
    checksums[index] = {adler32_z(1, piece.data(), piece.size()), piece.size()};
    std::vector<uint8_t> packed;
    AppendBlocks(piece, Place::kInside, Z_RLE, packed);
    return packed;
  };
  MakePiecesInParallel(static_cast<int>(checksums.size()), Progress::kSilent, pack,
                       [this](int, std::span<const uint8_t> packed) { write_(packed); });
  for (const Checksum& piece : checksums)
    sum_ = static_cast<uint32_t>(adler32_combine(sum_, piece.sum, z_off_t(piece.length)));
}

void TDeflateStream::Finish() {
  std::vector<uint8_t> end;
  // Add marks no block as final, so an empty final block ends the stream here.
  AppendBlocks({}, Place::kLast, Z_RLE, end);
  write_(end);
  std::vector<uint8_t> trailer;
  TByteWriter(trailer).WriteLong(sum_);
  write_(trailer);
}
