/*
 * Loads a container of resources and indexes it by type and id. The constructor verifies signature
 * and checksum before it relies on a count or size, then ReadResource cuts out one resource after
 * the other. The handles only point into the bytes, which `owner_` keeps alive whether they come
 * from a vector or a mapped file.
 */
#include "foundation/resources/resource_library.h"

#include <array>
#include <utility>

#include "codes/foundation/resources.h"
#include "core/failure.h"
#include "foundation/files/mapped_file.h"
#include "foundation/resources/resource_reader.h"

namespace {

// Every start checks both libraries, so the CRC takes eight bytes at a time. Table n holds the CRC of a byte
// that n zeros follow.
constexpr size_t kCrcStep = 8;
constexpr auto kCrcTables = [] {
  constexpr uint32_t kPolynomial = 0xEDB88320;
  std::array<std::array<uint32_t, 256>, kCrcStep> tables{};
  for (uint32_t byte = 0; byte < 256; ++byte) {
    uint32_t crc = byte;
    // `crc` runs on from one table to the next, so each table adds the eight shifts of one more
    // zero byte.
    for (auto& table : tables) {
      for (int bit = 0; bit < 8; ++bit) crc = crc & 1 ? crc >> 1 ^ kPolynomial : crc >> 1;
      table[byte] = crc;
    }
  }
  return tables;
}();

ResourceHandle ReadResource(ResourceReader& library) {
  ResourceHandle resource{.type = library.ReadCode(), .id = library.ReadInt32()};
  // A reader of its own confines name and content to the stated size, so a name without its zero
  // fails instead of running into the next resource.
  ResourceReader data(library.ReadBytes(library.ReadUint32()));
  if (data.ReadUint16() & ResourceLibrary::kHasName) resource.name = data.ReadTerminatedText();
  resource.content = data.ReadBytes(data.Remaining());
  return resource;
}

}  // namespace

uint32_t ResourceLibrary::Checksum(std::span<const uint8_t> bytes) {
  uint32_t crc = ~0u;
  for (; bytes.size() >= kCrcStep; bytes = bytes.subspan(kCrcStep)) {
    // 64 bits let the shift below reach 56: the old CRC mixes with the first four bytes, and zeros
    // with the other four. Byte i has 7 - i bytes after it in the step, which picks its table.
    const uint64_t carried = std::exchange(crc, 0);
#pragma GCC unroll 8
    for (size_t i = 0; i < kCrcStep; ++i)
      crc ^= kCrcTables[kCrcStep - 1 - i][(carried >> 8 * i ^ bytes[i]) & 0xFF];
  }
  for (const uint8_t byte : bytes) crc = kCrcTables[0][(crc ^ byte) & 0xFF] ^ crc >> 8;
  return ~crc;
}

ResourceLibrary::ResourceLibrary(std::vector<uint8_t> bytes)
    : ResourceLibrary(std::make_shared<const std::vector<uint8_t>>(std::move(bytes))) {}

ResourceLibrary::ResourceLibrary(std::shared_ptr<const void> owner, std::span<const uint8_t> bytes)
    : owner_(std::move(owner)) {
  ResourceReader reader(bytes);
  if (reader.ReadCode() != kSignature) RaiseFailure(kErrResourceDamaged);
  const uint32_t checksum = reader.ReadUint32();
  if (checksum != Checksum(bytes.last(reader.Remaining()))) RaiseFailure(kErrResourceDamaged);

  for (uint32_t count = reader.ReadUint32(); count > 0; --count) {
    const ResourceHandle resource = ReadResource(reader);
    // Of two resources with the same type and id, emplace keeps the first.
    resources_.emplace(std::pair(resource.type, resource.id), resource);
  }
}

ResourceLibrary ResourceLibrary::Open(const std::filesystem::path& file) {
  try {
    const auto mapped = std::make_shared<const MappedFile>(file);
    return ResourceLibrary(mapped, mapped->Bytes());
  } catch (const Failure& failure) {
    RaiseFailure(failure.code, {}, file.filename());
  }
}

std::optional<ResourceHandle> ResourceLibrary::Find(FourCharCode type, int32_t id) const {
  const auto found = resources_.find({type, id});
  if (found == resources_.end()) return std::nullopt;
  // The copy's content still points into the library's bytes and must not be used after they are
  // gone.
  return found->second;
}

std::vector<int32_t> ResourceLibrary::Ids(FourCharCode type) const {
  std::vector<int32_t> ids;
  // The map is sorted by type and then by id, which is what puts the ids in order.
  for (const auto& [key, resource] : resources_) {
    if (resource.type == type) ids.push_back(resource.id);
  }
  return ids;
}
