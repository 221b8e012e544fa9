/*
 * Reads and writes a set of screens as a settings file that starts with a short for the version,
 * followed by what HalftoneScreenSet itself reads or writes.
 */
#include "print/screens/screen_files.h"

#include "codes/foundation.h"
#include "foundation/resources/resources.h"
#include "foundation/streams/byte_reader.h"
#include "foundation/streams/byte_writer.h"
#include "framework/files/settings_files.h"

namespace {

constexpr FourCharCode kScreenFileType = "7QHS"_code;
constexpr int kOldestScreenFileVersion = 2;

}  // namespace

std::optional<HalftoneScreenSet> ReadScreenFile(FailureMessage message) {
  HalftoneScreenSet screens(HalftoneScreenSet::Inks::kProcess);
  const auto read = [&](TByteReader& reader, const ChosenSettingsFile&) {
    const int version = reader.ReadUnsignedShort();
    // Version 1, or one later than the current, is refused before Read gets bytes it may not know.
    if (version < kOldestScreenFileVersion || version > kScreenFormatVersion) RaiseFailure(kErrDamagedData);
    screens.Read(reader, version);
  };
  // A read that stops half-way may have filled part of the set, so that is not returned.
  if (!ChooseAndReadFile({kScreenFileType}, message, read)) return std::nullopt;
  return screens;
}

void WriteScreenFile(const HalftoneScreenSet& screens, StringNumber defaultName, FailureMessage message) {
  ChooseAndWriteFile(GetString(defaultName), kScreenFileType, message, [&](TByteWriter& writer) {
    writer.WriteShort(kScreenFormatVersion);
    screens.Write(writer);
  });
}
