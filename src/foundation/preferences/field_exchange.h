#pragma once

#include <cstdint>
#include <string>
#include <type_traits>

#include "foundation/preferences/preference_section.h"
#include "foundation/streams/byte_reader.h"
#include "foundation/streams/byte_writer.h"

// Reads fields or writes them, so that the layout of a section is written down once. Numbers may be
// enumerations; one that is read is pinned to its range.
class FieldExchange {
public:
  explicit FieldExchange(TByteReader& reader) : reader_(&reader) {}
  explicit FieldExchange(TByteWriter& writer) : writer_(&writer) {}

  bool IsReading() const { return reader_ != nullptr; }

  template <typename Number>
  void Short(Number& value, std::type_identity_t<Number> least, std::type_identity_t<Number> most) {
    if (writer_) return writer_->WriteShort(static_cast<uint16_t>(value));
    value = static_cast<Number>(
        reader_->ReadPinnedShort(static_cast<int16_t>(least), static_cast<int16_t>(most)));
  }

  template <typename Number>
  void Long(Number& value, std::type_identity_t<Number> least, std::type_identity_t<Number> most) {
    if (writer_) return writer_->WriteLong(static_cast<uint32_t>(value));
    value =
        static_cast<Number>(reader_->ReadPinnedLong(static_cast<int32_t>(least), static_cast<int32_t>(most)));
  }

  void Short(int16_t& value) { Short(value, INT16_MIN, INT16_MAX); }
  void Long(int32_t& value) { Long(value, INT32_MIN, INT32_MAX); }

  void Boolean(bool& value) {
    if (writer_) return writer_->WriteBoolean(value);
    value = reader_->ReadBoolean();
  }

  // `width` as in TByteWriter.
  void CountedString(std::string& value, size_t width = 0) {
    if (writer_) return writer_->WriteCountedString(value, width);
    value = reader_->ReadCountedString(width);
  }

  // For what has a Read(TByteReader&) and a Write(TByteWriter&) of its own.
  void Record(auto& record) {
    if (writer_) return record.Write(*writer_);
    record.Read(*reader_);
  }

private:
  TByteReader* reader_ = nullptr;
  TByteWriter* writer_ = nullptr;
};

// Keeps a struct that has an Exchange(FieldExchange&). The defaults are those of the struct.
template <typename Values>
class TValuesSection final : public TPreferenceSection {
public:
  TValuesSection(FourCharCode code, int16_t version, Values& values)
      : TPreferenceSection(code, version), values_(values) {}

  void Read(TByteReader* reader) override {
    values_ = Values();
    if (reader) ExchangeWith(FieldExchange(*reader));
  }
  void Write(TByteWriter& writer) override { ExchangeWith(FieldExchange(writer)); }

private:
  void ExchangeWith(FieldExchange fields) { values_.Exchange(fields); }

  Values& values_;
};
