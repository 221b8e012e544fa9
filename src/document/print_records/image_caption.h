#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

class TByteReader;
class TByteWriter;

// What is known about an image, in the fields of the IPTC application record.
struct TImageCaption {
  std::string text;
  std::string writer;
  std::string headline;
  std::string specialInstructions;
  std::string byLine;
  std::string byLineTitle;
  std::string credit;
  std::string source;
  std::string objectName;
  std::string dateCreated;
  std::string city;
  std::string provinceOrState;
  std::string countryName;
  std::string transmissionReference;
  std::string category;
  std::vector<std::string> supplementalCategories;
  std::optional<int> urgency;  // 0 to 9
  std::vector<std::string> keywords;
  std::vector<uint8_t> otherDatasets;  // whole, as they were read

  // Takes the datasets up to the first damaged one. Both cut texts to the lengths that files allow.
  void Read(TByteReader& from);
  void Write(TByteWriter& to) const;

  friend bool operator==(const TImageCaption&, const TImageCaption&) = default;
};
