/*
 * Takes apart the three kinds of PNG text chunks and packs, unpacks and converts the data they
 * carry. Unpack turns a chunk into keyword and plain bytes, with Inflate for the packed kinds.
 * Inflate and Deflate also serve colour profiles, while the raw profile functions change between
 * bytes and hexadecimal text.
 */
#include "formats/png/texts.h"

#define ZLIB_CONST
#include <zlib.h>

#include <algorithm>
#include <memory>

#include "codes/foundation.h"
#include "core/failure.h"
#include "foundation/streams/byte_reader.h"
#include "foundation/text/text.h"

namespace png {
namespace {

// Up to a zero or the end.
std::string ReadWords(TByteReader& reader) {
  std::string words;
  // Takes the zero from the reader without adding it, so the next field starts right behind.
  for (char next; reader.Remaining() > 0 && (next = static_cast<char>(reader.ReadByte())) != 0;)
    words += next;
  return words;
}

}  // namespace

// A tEXt chunk needs no more than its keyword cut off. A failure anywhere inside, also in Inflate,
// gives nothing instead of half a text.
std::optional<KeyedText> Unpack(const PNGText& chunk) {
  KeyedText keyed;
  const auto failure = Protect([&] {
    TByteReader reader(chunk.data);
    keyed.keyword = ReadWords(reader);
    bool isPacked = false;
    if (chunk.type == "iTXt"_code) {
      keyed.isUtf8 = true;
      isPacked = reader.ReadBoolean();
      reader.Skip(1);     // the only way to pack
      ReadWords(reader);  // the language
      ReadWords(reader);  // the keyword in that language
    } else if (chunk.type == "zTXt"_code) {
      isPacked = true;
      reader.Skip(1);
    }
    keyed.text = reader.ReadBytes(reader.Remaining());
    if (isPacked) keyed.text = Inflate(keyed.text);
  });
  return failure ? std::nullopt : std::optional(std::move(keyed));
}

std::vector<uint8_t> Inflate(std::span<const uint8_t> packed) {
  constexpr size_t kMostBytes = 1 << 26;
  constexpr size_t kBytesAtOnce = 1 << 16;
  z_stream stream = {};
  if (inflateInit(&stream) != Z_OK) RaiseFailure(kErrOutOfMemory);
  // Frees zlib's memory also when a failure leaves the function.
  const std::unique_ptr<z_stream, decltype(&inflateEnd)> closing(&stream, inflateEnd);
  stream.next_in = packed.data();
  stream.avail_in = static_cast<uInt>(packed.size());
  std::vector<uint8_t> bytes;
  for (int result = Z_OK; result != Z_STREAM_END;) {
    const size_t size = bytes.size();
    bytes.resize(size + kBytesAtOnce);
    // Set anew in each round, because resize may have moved the bytes.
    stream.next_out = &bytes[size];
    stream.avail_out = kBytesAtOnce;
    result = inflate(&stream, Z_NO_FLUSH);
    bytes.resize(bytes.size() - stream.avail_out);
    // Packed data that stops before its end gives Z_BUF_ERROR and counts as damage too. The limit
    // keeps a small chunk from filling the memory.
    if ((result != Z_OK && result != Z_STREAM_END) || bytes.size() > kMostBytes)
      RaiseFailure(kErrDamagedData);
  }
  return bytes;
}

std::vector<uint8_t> Deflate(std::span<const uint8_t> bytes) {
  // Room for the worst case, so compress can't run out of it; it then sets `size` to what was
  // used.
  uLongf size = compressBound(bytes.size());
  std::vector<uint8_t> packed(size);
  if (compress(packed.data(), &size, bytes.data(), bytes.size()) != Z_OK) RaiseFailure(kErrOutOfMemory);
  packed.resize(size);
  return packed;
}

// A line with the name, one with the length in bytes, and then only digits.
std::vector<uint8_t> FromRawProfile(std::span<const uint8_t> text) {
  // Cuts the next line off `text`; without a line end it takes all that is left.
  const auto nextLine = [&] {
    const auto end = std::ranges::find(text, '\n');
    const std::string line(text.begin(), end);
    text = end == text.end() ? std::span<const uint8_t>() : text.subspan(end - text.begin() + 1);
    return line;
  };
  // Skips the empty first line and the name, neither of which is checked.
  nextLine();
  nextLine();
  const int64_t length = ParseLong(TrimSpaces(nextLine()));
  // Each byte needs two digits, so a length of 3 needs at least 6 characters. This also stops a
  // wrong length before memory is taken for it.
  if (length < 0 || length > std::ssize(text) / 2) RaiseFailure(kErrDamagedData);
  std::vector<uint8_t> data(length);
  TByteReader(text).ReadHexBytes(data);
  return data;
}

std::string ToRawProfile(std::string_view name, std::span<const uint8_t> data) {
  constexpr size_t kBytesInLine = 36;
  constexpr char kDigits[] = "0123456789abcdef";
  std::string text = "\n" + std::string(name) + "\n" + std::to_string(data.size());
  for (size_t i = 0; i < data.size(); ++i) {
    // Starts a line before every 36th byte, the first included, which also ends the line with the
    // length.
    if (i % kBytesInLine == 0) text += '\n';
    text += {kDigits[data[i] >> 4], kDigits[data[i] & 15]};
  }
  return text + "\n";
}

}  // namespace png
