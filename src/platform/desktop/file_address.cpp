/*
 * Makes a path absolute and percent-encodes its bytes, but keeps the slashes between the folders.
 */
#include "platform/desktop/file_address.h"

#include <QByteArray>

namespace platform {

std::string AddressOfFile(const std::filesystem::path& file) {
  const QByteArray path = QByteArray::fromStdString(std::filesystem::absolute(file).native());
  return "file://" + path.toPercentEncoding("/").toStdString();
}

}  // namespace platform
