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
constexpr int kHeadSize = 5;
// The top bit of a length announces another form of length.
constexpr size_t kLongestValue = 32767;

struct Dataset {
  uint8_t number;
  size_t longest;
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

std::span<const uint8_t> Cut(std::span<const uint8_t> value, Dataset dataset) {
  return value.first(std::min(value.size(), dataset.longest));
}

void WriteDataset(TByteWriter& writer, uint8_t number, std::span<const uint8_t> value) {
  writer.WriteBytes(std::array{kDatasetMarker, kApplicationRecord, number});
  writer.WriteShort(static_cast<uint16_t>(value.size()));
  writer.WriteBytes(value);
}

void WriteText(TByteWriter& writer, Dataset dataset, const std::string& text) {
  WriteDataset(writer, dataset.number, Cut(ToWindows1252(text), dataset));
}

void TakeDataset(TImageCaption& caption, uint8_t number, std::span<const uint8_t> value) {
  const auto field = std::ranges::find(kTextFields, number, [](auto& known) { return known.dataset.number; });
  if (field != std::end(kTextFields)) {
    caption.*field->member = FromWindows1252(Cut(value, field->dataset));
  } else if (number == kSupplementalCategory.number) {
    caption.supplementalCategories.push_back(FromWindows1252(Cut(value, kSupplementalCategory)));
  } else if (number == kKeyword.number) {
    caption.keywords.push_back(FromWindows1252(Cut(value, kKeyword)));
  } else if (number == kUrgencyDataset) {
    if (value.size() == 1 && value[0] >= '0' && value[0] <= '9') caption.urgency = value[0] - '0';
  } else if (number != kVersionDataset) {
    TByteWriter writer(caption.otherDatasets);
    writer.Seek(writer.GetLength());
    WriteDataset(writer, number, value);
  }
}

}  // namespace

void TImageCaption::Read(TByteReader& from) {
  while (from.Remaining() >= kHeadSize && from.ReadByte() == kDatasetMarker) {
    const uint8_t record = from.ReadByte();
    const uint8_t number = from.ReadByte();
    const uint16_t length = from.ReadUnsignedShort();
    if (length > kLongestValue || length > from.Remaining()) return;
    const std::vector<uint8_t> value = from.ReadBytes(length);
    if (record == kApplicationRecord) TakeDataset(*this, number, value);
  }
}

void TImageCaption::Write(TByteWriter& to) const {
  WriteDataset(to, kVersionDataset, std::array<uint8_t, 2>{0, 2});
  for (const auto& [dataset, member] : kTextFields) {
    if (!(this->*member).empty()) WriteText(to, dataset, this->*member);
  }
  for (const std::string& entry : supplementalCategories) WriteText(to, kSupplementalCategory, entry);
  if (urgency) WriteDataset(to, kUrgencyDataset, std::array{uint8_t('0' + *urgency)});
  for (const std::string& keyword : keywords) WriteText(to, kKeyword, keyword);
  to.WriteBytes(otherDatasets);
}
