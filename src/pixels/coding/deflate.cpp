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
constexpr uint16_t kStreamHeader = 0x785E;
constexpr size_t kRoomForFlush = 16;

enum class Place { kInside, kLast };

// Blocks that end on a whole byte, so that those of the next piece can follow.
void AppendBlocks(std::span<const uint8_t> bytes, Place place, std::vector<uint8_t>& packed) {
  z_stream stream = {};
  if (deflateInit2(&stream, kLevel, Z_DEFLATED, -MAX_WBITS, kMemoryLevel, Z_FILTERED) != Z_OK)
    RaiseFailure(kErrOutOfMemory);
  const ScopeExit end([&] { deflateEnd(&stream); });

  const size_t start = packed.size();
  packed.resize(start + deflateBound(&stream, bytes.size()) + kRoomForFlush);
  stream.next_in = bytes.data();
  stream.avail_in = static_cast<uInt>(bytes.size());
  stream.next_out = packed.data() + start;
  stream.avail_out = static_cast<uInt>(packed.size() - start);
  deflate(&stream, place == Place::kLast ? Z_FINISH : Z_SYNC_FLUSH);
  if (stream.avail_in != 0 || stream.avail_out == 0) FailProgramError();
  packed.resize(start + stream.total_out);
}

struct Checksum {
  uLong sum = 1;
  size_t length = 0;
};

}  // namespace

void DeflateInParallel(int count, const PieceMaker& make,
                       const std::function<void(std::span<const uint8_t> packed)>& write, Progress progress) {
  const int pieces = std::max(count, 1);
  std::vector<Checksum> checksums(pieces);
  const auto pack = [&](int index) {
    const std::vector<uint8_t> bytes = count > 0 ? make(index) : std::vector<uint8_t>();
    checksums[index] = {adler32_z(1, bytes.data(), bytes.size()), bytes.size()};
    std::vector<uint8_t> packed;
    if (index == 0) TByteWriter(packed).WriteShort(kStreamHeader);
    AppendBlocks(bytes, index == pieces - 1 ? Place::kLast : Place::kInside, packed);
    return packed;
  };
  MakePiecesInParallel(pieces, progress, pack, [&](int, std::span<const uint8_t> packed) { write(packed); });

  uLong sum = 1;
  for (const Checksum& piece : checksums) sum = adler32_combine(sum, piece.sum, z_off_t(piece.length));
  std::vector<uint8_t> trailer;
  TByteWriter(trailer).WriteLong(static_cast<uint32_t>(sum));
  write(trailer);
}
