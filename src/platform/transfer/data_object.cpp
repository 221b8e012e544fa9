/*
 * Wraps text or a file's address as typed bytes to offer in a transfer, and turns a received
 * address list back into paths on this machine. Lines that give no such path are dropped without
 * an error.
 */
#include "platform/transfer/data_object.h"

#include <utility>

#include <QByteArray>
#include <QList>
#include <QString>
#include <QSysInfo>

#include "platform/desktop/file_address.h"

namespace platform {
namespace {

constexpr char kFileScheme[] = "file:";

OfferedFormat OfferBytes(std::string type, std::string bytes) {
  // The function owns the bytes and copies them at each call, so it can be asked repeatedly.
  return {std::move(type), [bytes = std::move(bytes)] { return TransferBytes(bytes.begin(), bytes.end()); }};
}

// Empty for any other address. QUrl would spoil a name that is not UTF-8.
QByteArray PathOfAddress(QByteArray address) {
  if (!address.startsWith(kFileScheme)) return {};
  address.remove(0, qstrlen(kFileScheme));
  if (address.startsWith("//")) {
    // In "//localhost/tmp/x" the host ends at 11, which leaves "/tmp/x". "///tmp/x" has an empty
    // host and "/tmp/x" none.
    const qsizetype end = address.indexOf('/', 2);
    if (end < 0) return {};
    const QByteArray host = address.mid(2, end - 2);
    if (!host.isEmpty() && host != "localhost" && host != QSysInfo::machineHostName().toUtf8()) return {};
    address.remove(0, end);
  }
  const QByteArray path = QByteArray::fromPercentEncoding(address);
  // Checked after decoding, since "%00" becomes a null only then.
  return path.startsWith('/') && !path.contains('\0') ? path : QByteArray();
}

}  // namespace

OfferedFormat OfferText(std::string text) {
  return OfferBytes("text/plain", std::move(text));
}

OfferedFormat OfferFile(const std::filesystem::path& file) {
  return OfferBytes(kAddressListType, AddressOfFile(file) + "\r\n");
}

std::vector<std::filesystem::path> FilesInAddressList(std::string_view list) {
  if (list.ends_with('\0')) list.remove_suffix(1);
  std::vector<std::filesystem::path> files;
  // Trimming removes the "\r" of each line ending.
  for (const QByteArray& line : QByteArray(list.data(), qsizetype(list.size())).split('\n')) {
    const QByteArray path = PathOfAddress(line.trimmed());
    if (!path.isEmpty()) files.emplace_back(path.toStdString());
  }
  return files;
}

}  // namespace platform
