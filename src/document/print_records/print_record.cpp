/*
 * Converts the print record to and from its 124 stored bytes, with little-endian numbers.
 * FromBytes and ToBytes go through the fields in the same order, which is the stored layout, so a
 * change to one needs the same change in the other. Bytes without a field travel along in two
 * private arrays.
 */
#include "document/print_records/print_record.h"

#include "foundation/streams/byte_reader.h"
#include "foundation/streams/byte_writer.h"

PrintRecord PrintRecord::FromBytes(std::span<const uint8_t> bytes) {
  if (bytes.size() < kStoredSize) return {};

  TByteReader reader(bytes, ByteOrder::kLittleEndian);
  PrintRecord record;
  record.driverVersion = reader.ReadShort();
  record.device = reader.ReadShort();
  record.vertRes = reader.ReadShort();
  record.horzRes = reader.ReadShort();
  record.pageRect = reader.ReadShortRect();
  record.paperRect = reader.ReadShortRect();
  record.deviceKind = reader.ReadShort();
  record.pageHeight120 = reader.ReadShort();
  record.pageWidth120 = reader.ReadShort();
  // The fields so far take 30 bytes and this block 34, so firstPage is at 64 and copies at 68. The
  // last block fills 70 to 123.
  reader.ReadBytes(record.betweenPageAndJob_);
  record.firstPage = reader.ReadShort();
  record.lastPage = reader.ReadShort();
  record.copies = reader.ReadShort();
  reader.ReadBytes(record.afterJob_);
  // One bad measure discards the whole record, copies and page range included.
  return record.DescribesPage() ? record : PrintRecord();
}

std::vector<uint8_t> PrintRecord::ToBytes() const {
  std::vector<uint8_t> bytes;
  TByteWriter writer(bytes, ByteOrder::kLittleEndian);
  writer.WriteShortArray(std::array{driverVersion, device, vertRes, horzRes});
  writer.WriteShortRect(pageRect);
  writer.WriteShortRect(paperRect);
  writer.WriteShortArray(std::array{deviceKind, pageHeight120, pageWidth120});
  writer.WriteBytes(betweenPageAndJob_);
  writer.WriteShortArray(std::array{firstPage, lastPage, copies});
  writer.WriteBytes(afterJob_);
  return bytes;
}

bool PrintRecord::DescribesPage() const {
  return vertRes > 0 && horzRes > 0 && !pageRect.IsEmpty() && !paperRect.IsEmpty() && pageHeight120 > 0 &&
         pageWidth120 > 0;
}
