#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <vector>

#include "core/geometry.h"

// The printer's page and the last job. It starts as letter paper on no printer in particular.
class PrintRecord {
public:
  static constexpr size_t kStoredSize = 124;

  // Bytes that are too few, or describe no page, give the default record.
  static PrintRecord FromBytes(std::span<const uint8_t> bytes);
  // Those that no field stands for are as they were read.
  std::vector<uint8_t> ToBytes() const;

  int16_t driverVersion = 0;
  int16_t device = 0;
  int16_t vertRes = 72;  // dots per inch
  int16_t horzRes = 72;
  ShortRect pageRect = {0, 0, 576, 576};       // what can be printed on, in dots
  ShortRect paperRect = {-18, -18, 774, 594};  // the whole sheet, seen from pageRect
  int16_t deviceKind = 0;
  int16_t pageHeight120 = 1320;  // 120ths of an inch
  int16_t pageWidth120 = 1020;
  int16_t firstPage = 1;
  int16_t lastPage = 32767;
  int16_t copies = 1;

  friend bool operator==(const PrintRecord&, const PrintRecord&) = default;

private:
  bool DescribesPage() const;

  std::array<uint8_t, 34> betweenPageAndJob_{};
  std::array<uint8_t, 54> afterJob_{0, 1};  // not spooled, asked for by the user
};
