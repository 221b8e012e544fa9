/*
 * Holds the settings that one document hands on to the next and stores them as a preference
 * section. Reading replaces the whole shared object, either from the stored bytes or, with a null
 * reader, from the defaults. The fields carry no tags, so Write and ReadPreferences must keep the
 * same order and the same widths.
 */
#include "document/image/document_preferences.h"

#include <string>

#include "document/formats/format_list.h"
#include "foundation/streams/byte_reader.h"
#include "foundation/streams/byte_writer.h"
#include "framework/features/features.h"
#include "platform/locale.h"

namespace {

DocumentPreferences DefaultPreferences() {
  constexpr int16_t kPixelsPerCentimeter = 2;
  DocumentPreferences preferences;
  // Only the unit shown depends on the locale; the resolution itself stays in pixels per inch.
  if (platform::IsMetricMeasure()) preferences.newImage.resolutionUnit = kPixelsPerCentimeter;
  return preferences;
}

NewImageSettings ReadNewImageSettings(TByteReader& reader) {
  // Braced initialisers are evaluated from left to right, so the order of these fields is the
  // order of the bytes.
  return {.width = reader.ReadLong(),
          .widthUnit = reader.ReadShort(),
          .height = reader.ReadLong(),
          .heightUnit = reader.ReadShort(),
          .resolution = reader.ReadLong(),
          .resolutionUnit = reader.ReadShort(),
          .mode = static_cast<ImageMode>(reader.ReadShort()),
          .contents = reader.ReadShort()};
}

void WriteNewImageSettings(TByteWriter& writer, const NewImageSettings& settings) {
  writer.WriteLong(settings.width);
  writer.WriteShort(settings.widthUnit);
  writer.WriteLong(settings.height);
  writer.WriteShort(settings.heightUnit);
  writer.WriteLong(settings.resolution);
  writer.WriteShort(settings.resolutionUnit);
  writer.WriteShort(static_cast<uint16_t>(settings.mode));
  writer.WriteShort(settings.contents);
}

// The names of the two formats are passed over: every run starts with the usual one.
DocumentPreferences ReadPreferences(TByteReader& reader) {
  DocumentPreferences preferences;
  preferences.newImage = ReadNewImageSettings(reader);
  // The result is dropped, but the read is needed to bring the reader to the options that follow.
  reader.ReadCountedString();
  for (bool& option : preferences.saveOptions) option = reader.ReadBoolean();
  reader.ReadCountedString();
  preferences.flattenCopy = reader.ReadBoolean();
  // The stored flag means "excluded", so true leaves the alpha channels out.
  preferences.alphaChannelsOfCopy =
      reader.ReadBoolean() ? AlphaChannels::kExcluded : AlphaChannels::kIncluded;
  return preferences;
}

// Without an id the format at 0 is meant. An unknown one gives an empty name, which still takes
// its place in the section.
std::string NameOfFormat(std::optional<int> formatId) {
  const TFileFormat* format = GetFileFormatAt(formatId.value_or(0));
  return format ? format->GetName() : std::string();
}

class TDocumentPreferencesSection final : public TPreferenceSection {
public:
  TDocumentPreferencesSection() : TPreferenceSection("imgd"_code, 11) {}

  void Read(TByteReader* reader) override {
    GetDocumentPreferences() = reader ? ReadPreferences(*reader) : DefaultPreferences();
  }

  void Write(TByteWriter& writer) override {
    const DocumentPreferences& preferences = GetDocumentPreferences();
    WriteNewImageSettings(writer, preferences.newImage);
    // No last format is kept for ordinary saving, so the usual one is written.
    writer.WriteCountedString(NameOfFormat(std::nullopt));
    for (const bool option : preferences.saveOptions) writer.WriteBoolean(option);
    writer.WriteCountedString(NameOfFormat(preferences.copyFormatId));
    writer.WriteBoolean(preferences.flattenCopy);
    writer.WriteBoolean(preferences.alphaChannelsOfCopy == AlphaChannels::kExcluded);
  }
};

}  // namespace

// A reference to the live object: changes count at once, and the section writes whatever it holds
// at that time.
DocumentPreferences& GetDocumentPreferences() {
  return GetFeatures().Shared<DocumentPreferences>();
}

void InstallDocumentPreferences(Features& features) {
  features.Section<TDocumentPreferencesSection>();
}
