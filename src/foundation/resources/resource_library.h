#pragma once

#include <cstdint>
#include <filesystem>
#include <map>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <utility>
#include <vector>

#include "codes/foundation/resources.h"
#include "core/four_char_code.h"

// One resource. Its content stays in the library.
struct ResourceHandle {
  FourCharCode type = 0;
  int32_t id = 0;
  std::string name;  // most have none
  std::span<const uint8_t> content;
};

// A container of resources. Its file holds, in 32-bit numbers:
//
//   the signature, the checksum of all that follows it, the number of resources, and for each of them
//   its type, id and size, then that many bytes: 16 bits of flags, a name that ends with a zero if
//   the flags say so, and the content.
class ResourceLibrary {
public:
  static constexpr FourCharCode kSignature = "KQR1"_code;
  static constexpr uint16_t kHasName = 1 << 1;
  static uint32_t Checksum(std::span<const uint8_t> bytes);

  // Fails with kErrResourceDamaged unless every byte is as it was written.
  explicit ResourceLibrary(std::vector<uint8_t> bytes);
  // The same; a failure has the file's name as its detail.
  static ResourceLibrary Open(const std::filesystem::path& file);

  ResourceLibrary(ResourceLibrary&&) = default;
  ResourceLibrary& operator=(ResourceLibrary&&) = default;

  std::optional<ResourceHandle> Find(FourCharCode type, int32_t id) const;
  // In ascending order.
  std::vector<int32_t> Ids(FourCharCode type) const;

private:
  ResourceLibrary(std::shared_ptr<const void> owner, std::span<const uint8_t> bytes);
  explicit ResourceLibrary(const std::shared_ptr<const std::vector<uint8_t>>& bytes)
      : ResourceLibrary(bytes, *bytes) {}

  std::shared_ptr<const void> owner_;  // of the bytes
  std::map<std::pair<FourCharCode, int32_t>, ResourceHandle> resources_;
};
