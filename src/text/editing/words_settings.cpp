#include "text/editing/words_settings.h"

#include "framework/features/features.h"

namespace {

constexpr uint8_t kSettingsVersion = 2;  // the first with scales

struct StoredByte {
  uint8_t& value;

  void Read(TByteReader& reader) { value = reader.ReadByte(); }
  void Write(TByteWriter& writer) const { writer.WriteByte(value); }
};

void ExchangeByte(FieldExchange& fields, uint8_t& value) {
  StoredByte stored{value};
  fields.Record(stored);
}

// The section of the settings has room for only one letter of the face's name, and a position shifts
// whenever a font is installed.
class TFaceNameSection final : public TPreferenceSection {
public:
  explicit TFaceNameSection(std::string& name) : TPreferenceSection("qlrf"_code, 1), name_(name) {}

  void Read(TByteReader* reader) override {
    name_ = reader ? reader->ReadCountedString() : std::string(kDefaultFaceName);
  }
  void Write(TByteWriter& writer) override { writer.WriteCountedString(name_); }

private:
  std::string& name_;
};

}  // namespace

// New words always start upright, unstretched and at the usual size, so those fields are only written.
void TRealTextSettings::Exchange(FieldExchange& fields) {
  uint8_t version = kSettingsVersion;
  bool flags[2] = {};
  TextFields written = last;
  int16_t widthPercent = PercentOfScale(last.widthScale);
  int16_t heightPercent = PercentOfScale(last.heightScale);

  ExchangeByte(fields, version);
  for (bool& flag : flags) fields.Boolean(flag);
  fields.CountedString(written.wording.face, 1);
  fields.Short(last.wording.alignment, TextAlignment::kRight, TextAlignment::kBottom);
  fields.Short(fontPosition);
  fields.Short(widthPercent);
  fields.Short(written.rotation);
  fields.Short(written.size);
  fields.Short(heightPercent);
  for (uint8_t& part : last.color) ExchangeByte(fields, part);
  if (version < kSettingsVersion) return;
  fields.Long(written.widthScale);
  fields.Long(written.heightScale);
}

void InstallWordsSettings(Features& features) {
  auto& settings = features.Remember<TRealTextSettings>("qlrt"_code, 1);
  features.Section<TFaceNameSection>(settings.last.wording.face);
}
