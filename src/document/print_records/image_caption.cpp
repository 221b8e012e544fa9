/*
 * Translates a caption between UTF-8 strings and a run of datasets, which are a marker, a record,
 * a number, a two-byte length and the value. Read walks the run and hands what belongs to the
 * application record to TakeDataset, which sorts it by number. Write goes through the same table,
 * so one row in kTextFields serves both directions. Read switches the coding when the UTF-8 mark
 * passes, while Write settles it for the whole caption before the first byte. Datasets without a
 * field stay encoded in otherDatasets and are written last.
 */
#include "document/print_records/image_caption.h"

#include <algorithm>
#include <array>
#include <span>

#include "foundation/streams/byte_reader.h"
#include "foundation/streams/byte_writer.h"
#include "foundation/text/text.h"

namespace {

constexpr uint8_t kDatasetMarker = 0x1C;
constexpr uint8_t kApplicationRecord = 2;
// Marker, record, number and two bytes of length. In kUtf8Mark it is also where the value begins,
// which is its last 3 bytes.
constexpr int kHeadSize = 5;
// The top bit of a length announces another form of length.
constexpr size_t kLongestValue = 32767;

struct Dataset {
  uint8_t number;
  size_t longest;  // in characters
};

constexpr uint8_t kVersionDataset = 0;
constexpr uint8_t kUrgencyDataset = 10;
constexpr Dataset kSupplementalCategory = {20, 32};
constexpr Dataset kKeyword = {25, 31};

struct TextField {
  Dataset dataset;
  std::string TImageCaption::*member;
};

// In the order in which they are written.
constexpr TextField kTextFields[] = {
    {{120, kLongestValue}, &TImageCaption::text},
    {{122, 32}, &TImageCaption::writer},
    {{105, 255}, &TImageCaption::headline},
    {{40, 255}, &TImageCaption::specialInstructions},
    {{80, 32}, &TImageCaption::byLine},
    {{85, 32}, &TImageCaption::byLineTitle},
    {{110, 32}, &TImageCaption::credit},
    {{115, 32}, &TImageCaption::source},
    {{5, 64}, &TImageCaption::objectName},
    {{55, 8}, &TImageCaption::dateCreated},
    {{90, 32}, &TImageCaption::city},
    {{95, 32}, &TImageCaption::provinceOrState},
    {{101, 64}, &TImageCaption::countryName},
    {{103, 32}, &TImageCaption::transmissionReference},
    {{15, 3}, &TImageCaption::category},
};

enum class Coding { kWindows1252, kUtf8 };

// The whole dataset that announces UTF-8. It also leads the other datasets of a caption that came so.
constexpr std::array<uint8_t, 8> kUtf8Mark = {kDatasetMarker, 1, 90, 0, 3, 0x1B, '%', 'G'};

bool StartsWithUtf8Mark(std::span<const uint8_t> datasets) {
  return std::ranges::equal(datasets.first(std::min(datasets.size(), kUtf8Mark.size())), kUtf8Mark);
}

// Older programs know only the code page, so it is used wherever it has all the letters.
Coding CodingOf(const TImageCaption& caption) {
  // A text fits when the way to the code page and back leaves it unchanged.
  const auto fits = [](const std::string& text) { return FromWindows1252(ToWindows1252(text)) == text; };
  const bool allFit =
      std::ranges::all_of(kTextFields, [&](const TextField& field) { return fits(caption.*field.member); }) &&
      std::ranges::all_of(caption.supplementalCategories, fits) &&
      std::ranges::all_of(caption.keywords, fits);
  // Kept datasets that begin with the mark hold UTF-8 bytes, so they force UTF-8 even where the
  // fields would fit the code page.
  return allFit && !StartsWithUtf8Mark(caption.otherDatasets) ? Coding::kWindows1252 : Coding::kUtf8;
}

std::string Decode(std::span<const uint8_t> value, Dataset dataset, Coding coding) {
  const std::string text = coding == Coding::kUtf8 ? MakeValidUtf8(std::string(value.begin(), value.end()))
                                                   : FromWindows1252(value);
  // The cut comes after decoding because the limit counts characters, not bytes.
  return FirstCharacters(text, dataset.longest);
}

std::vector<uint8_t> Encode(const std::string& text, Dataset dataset, Coding coding) {
  const std::string kept = FirstCharacters(text, dataset.longest);
  if (coding == Coding::kWindows1252) return ToWindows1252(kept);
  const auto continuesCharacter = [](char byte) { return (byte & 0xC0) == 0x80; };
  // A limit in characters does not bound the bytes: 20000 two-byte letters pass it with 40000
  // bytes. The cut at 32767 would split a letter, so it steps back to 32766. At the full size,
  // kept[size] is the terminating zero, which ends the loop at once.
  size_t size = std::min(kept.size(), kLongestValue);
  while (size > 0 && continuesCharacter(kept[size])) --size;
  return {kept.data(), kept.data() + size};
}

void WriteDataset(TByteWriter& writer, uint8_t number, std::span<const uint8_t> value) {
  writer.WriteBytes(std::array{kDatasetMarker, kApplicationRecord, number});
  writer.WriteShort(static_cast<uint16_t>(value.size()));
  writer.WriteBytes(value);
}

void TakeDataset(TImageCaption& caption, uint8_t number, std::span<const uint8_t> value, Coding coding) {
  // A text field that comes twice keeps the later value, while categories and keywords add up.
  const auto field = std::ranges::find(kTextFields, number, [](auto& known) { return known.dataset.number; });
  if (field != std::end(kTextFields)) {
    caption.*field->member = Decode(value, field->dataset, coding);
  } else if (number == kSupplementalCategory.number) {
    caption.supplementalCategories.push_back(Decode(value, kSupplementalCategory, coding));
  } else if (number == kKeyword.number) {
    caption.keywords.push_back(Decode(value, kKeyword, coding));
  } else if (number == kUrgencyDataset) {
    // Urgency is one ASCII digit, so "5" gives 5. Other values leave what was there before.
    if (value.size() == 1 && value[0] >= '0' && value[0] <= '9') caption.urgency = value[0] - '0';
  } else if (number != kVersionDataset) {
    TByteWriter writer(caption.otherDatasets);
    writer.Seek(writer.GetLength());
    // The coding is forgotten when Read returns, so the mark goes in front of the first kept
    // dataset, where CodingOf finds it again.
    if (coding == Coding::kUtf8 && caption.otherDatasets.empty()) writer.WriteBytes(kUtf8Mark);
    WriteDataset(writer, number, value);
  }
}

}  // namespace

void TImageCaption::Read(TByteReader& from) {
  Coding coding = Coding::kWindows1252;
  // The size is asked first, so that a whole head can be read. A byte other than the marker ends
  // the caption.
  while (from.Remaining() >= kHeadSize && from.ReadByte() == kDatasetMarker) {
    const uint8_t record = from.ReadByte();
    const uint8_t number = from.ReadByte();
    const uint16_t length = from.ReadUnsignedShort();
    // Returning keeps the datasets taken so far. The length has to be checked before the value is
    // read.
    if (length > kLongestValue || length > from.Remaining()) return;
    const std::vector<uint8_t> value = from.ReadBytes(length);
    // The mark counts for the datasets after it; those already taken stay as they were decoded.
    if (record == kUtf8Mark[1] && number == kUtf8Mark[2] &&
        std::ranges::equal(value, std::span(kUtf8Mark).subspan(kHeadSize)))
      coding = Coding::kUtf8;
    if (record == kApplicationRecord) TakeDataset(*this, number, value, coding);
  }
}

void TImageCaption::Write(TByteWriter& to) const {
  // One coding holds for the whole caption, because the mark has to come before the texts.
  const Coding coding = CodingOf(*this);
  const auto writeText = [&](Dataset dataset, const std::string& words) {
    WriteDataset(to, dataset.number, Encode(words, dataset, coding));
  };
  if (coding == Coding::kUtf8) to.WriteBytes(kUtf8Mark);
  WriteDataset(to, kVersionDataset, std::array<uint8_t, 2>{0, 2});
  for (const auto& [dataset, member] : kTextFields) {
    if (!(this->*member).empty()) writeText(dataset, this->*member);
  }
  for (const std::string& entry : supplementalCategories) writeText(kSupplementalCategory, entry);
  // Gives a single digit for 0 to 9, the range that TakeDataset produces.
  if (urgency) WriteDataset(to, kUrgencyDataset, std::array{uint8_t('0' + *urgency)});
  for (const std::string& keyword : keywords) writeText(kKeyword, keyword);
  // Where these begin with the mark, CodingOf has chosen UTF-8 and the mark is already written, so
  // its 8 bytes are skipped.
  to.WriteBytes(std::span(otherDatasets).subspan(StartsWithUtf8Mark(otherDatasets) ? kUtf8Mark.size() : 0));
}
