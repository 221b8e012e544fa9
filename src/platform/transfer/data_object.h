#pragma once

#include <cstdint>
#include <filesystem>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

namespace platform {

using TransferBytes = std::vector<uint8_t>;

// One form in which other programs can have something.
struct OfferedFormat {
  std::string type;  // "image/png"
  // Called when somebody asks, on any thread, and perhaps after the application has gone: it owns all that it
  // needs, shows nothing and looks at no input. A failure gives no bytes.
  std::function<TransferBytes()> render;
  // For other programs that look at the data of a drag before it is dropped, if `render` is too much for
  // that.
  std::function<TransferBytes()> preview = {};
};

// What goes onto the clipboard or into a drag, the best format first.
using TDataObject = std::vector<OfferedFormat>;

OfferedFormat OfferText(std::string text);
// As its address.
OfferedFormat OfferFile(const std::filesystem::path& file);

inline constexpr char kAddressListType[] = "text/uri-list";
// Those of its lines that name a file of this computer.
std::vector<std::filesystem::path> FilesInAddressList(std::string_view list);

}  // namespace platform
