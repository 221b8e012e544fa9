/*
 * Converts between the bytes of a preferences file and the sections. Reading checks the header and
 * the whole directory first, then gives each section a reader bounded by its own body. Writing
 * reserves the directory, appends the bodies and fills in each entry once its offset and length
 * are known. The directory keeps the caller's order, while the bodies follow InOrderOfBodies.
 */
#include "foundation/preferences/preferences_file.h"

#include <algorithm>
#include <array>
#include <iterator>
#include <utility>

#include "codes/foundation.h"
#include "core/failure.h"
#include "foundation/preferences/preference_section.h"
#include "foundation/streams/byte_reader.h"
#include "foundation/streams/byte_writer.h"

namespace {

constexpr FourCharCode kSignature = "winL"_code;
constexpr int16_t kFormatVersion = 24;
// Code 4, version 2, order byte 1 and the number of sections 2. WriteHeader writes the first seven
// bytes, its caller the rest.
constexpr int64_t kHeaderSize = 9;
// Code 4, version 2, offset 4, length 4.
constexpr int64_t kEntrySize = 14;
constexpr int kBodyAlignment = 4;

// Either of the two marks is enough. Other versions of the format have no byte for the order.
ByteOrder ReadHeader(TByteReader& reader) {
  const FourCharCode signature = reader.ReadCode();
  const int16_t version = reader.ReadShort();
  if (signature != kSignature && version != kFormatVersion) RaiseFailure(kErrDamagedData);
  // The order byte is consumed only for kFormatVersion; in other versions the next byte already
  // belongs to the count.
  return version != kFormatVersion || reader.ReadBoolean() ? ByteOrder::kLittleEndian : ByteOrder::kBigEndian;
}

void WriteHeader(TByteWriter& writer) {
  writer.SetByteOrder(ByteOrder::kBigEndian);
  writer.WriteCode(kSignature);
  writer.WriteShort(kFormatVersion);
  writer.WriteBoolean(true);
  writer.SetByteOrder(ByteOrder::kLittleEndian);
}

}  // namespace

PreferencesFile::PreferencesFile(std::vector<uint8_t> bytes) : bytes_(std::move(bytes)) {
  TByteReader reader(bytes_);
  order_ = ReadHeader(reader);
  reader.SetByteOrder(order_);
  for (int count = reader.ReadShort(); count > 0; --count) {
    // Braces make the four reads run from left to right, which the layout depends on.
    const Entry entry{reader.ReadCode(), reader.ReadShort(), reader.ReadUnsignedLong(),
                      reader.ReadUnsignedLong()};
    // Added in 64 bits, since a 32-bit sum could wrap: offset 0xFFFFFFFF with length 2 would pass
    // as 1.
    if (uint64_t{entry.offset} + entry.length > bytes_.size()) RaiseFailure(kErrEndOfFile);
    directory_.push_back(entry);
  }
}

void PreferencesFile::ReadSection(TPreferenceSection& section) const {
  const auto entry = std::ranges::find(directory_, section.Code(), &Entry::code);
  // The end test must come before `entry->version`. If a code occurs twice, the first entry
  // counts.
  if (!section.IsStored() || entry == directory_.end() || !section.CanRead(entry->version)) {
    return section.ReadFrom(nullptr);
  }
  // Positions count from the start of the file, as they did for the writer.
  const auto upToEndOfBody = std::span(bytes_).first(size_t{entry->offset} + entry->length);
  // For offset 40 and length 5 the reader sees bytes 0 to 44 and starts at 40, so it can't run
  // into the next body.
  TByteReader reader(upToEndOfBody, order_);
  reader.Seek(entry->offset);
  section.ReadFrom(&reader, entry->version);
}

std::vector<uint8_t> WritePreferences(std::span<TPreferenceSection* const> sections) {
  std::vector<TPreferenceSection*> stored;
  std::ranges::copy_if(sections, std::back_inserter(stored), &TPreferenceSection::IsStored);

  std::vector<uint8_t> bytes;
  TByteWriter writer(bytes);
  WriteHeader(writer);
  writer.WriteShort(static_cast<uint16_t>(stored.size()));
  writer.WriteZeros(kEntrySize * std::ssize(stored));

  for (TPreferenceSection* section : InOrderOfBodies(stored)) {
    // Filling in the previous entry left the position inside the directory.
    writer.Seek(writer.GetLength());
    writer.PadToMultipleOf(kBodyAlignment);
    const int64_t offset = writer.GetPosition();
    section->Write(writer);

    // The section may have changed the byte order, and both the entry and the next body need
    // little-endian.
    writer.SetByteOrder(ByteOrder::kLittleEndian);
    // The entry's place is the section's index in `stored`, not its turn in this loop. With two
    // sections, the second one's entry is at 9 + 14 = 23.
    writer.Seek(kHeaderSize + kEntrySize * (std::ranges::find(stored, section) - stored.begin()));
    writer.WriteCode(section->Code());
    writer.WriteShort(section->Version());
    writer.WriteLong(static_cast<uint32_t>(offset));
    writer.WriteLong(static_cast<uint32_t>(writer.GetLength() - offset));
  }
  return bytes;
}

std::vector<TPreferenceSection*> InOrderOfBodies(std::span<TPreferenceSection* const> sections) {
  static constexpr std::array kLeading = {"pref"_code, "moni"_code, "inks"_code, "sepa"_code, "tool"_code};
  std::vector<TPreferenceSection*> ordered(sections.begin(), sections.end());
  // The key is the position in kLeading, or 5 for a code not listed there. A stable sort keeps
  // those others in the order given.
  std::ranges::stable_sort(ordered, {}, [](const TPreferenceSection* section) {
    return std::ranges::find(kLeading, section->Code()) - kLeading.begin();
  });
  return ordered;
}
