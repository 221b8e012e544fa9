/*
 * Answers where the program and the user's folders are. The program's own file comes from Linux's
 * /proc, and the rest from QStandardPaths by way of StandardFolder; nothing is created or cached
 * here.
 */
#include "platform/folders.h"

#include <system_error>

#include <QFile>
#include <QStandardPaths>

namespace platform {
namespace {

std::filesystem::path StandardFolder(QStandardPaths::StandardLocation location) {
  // encodeName turns Qt's text into the bytes that the file system uses. Where Qt knows no such
  // location, the path is empty.
  return QFile::encodeName(QStandardPaths::writableLocation(location)).toStdString();
}

}  // namespace

std::filesystem::path ProgramFile() {
  // Qt would tell only once its application object exists.
  std::error_code ignored;
  // The link leads to the running executable. If it can't be read the result is an empty path, and
  // ProgramFolder() is then empty too.
  return std::filesystem::read_symlink("/proc/self/exe", ignored);
}

std::filesystem::path ProgramFolder() {
  return ProgramFile().parent_path();
}

std::filesystem::path HomeFolder() {
  return StandardFolder(QStandardPaths::HomeLocation);
}

std::filesystem::path PicturesFolder() {
  return StandardFolder(QStandardPaths::PicturesLocation);
}

std::filesystem::path ConfigurationFolder() {
  return StandardFolder(QStandardPaths::GenericConfigLocation);
}

std::filesystem::path DataFolder() {
  return StandardFolder(QStandardPaths::GenericDataLocation);
}

std::filesystem::path CacheFolder() {
  return StandardFolder(QStandardPaths::GenericCacheLocation);
}

std::filesystem::path TemporaryFilesFolder() {
  return StandardFolder(QStandardPaths::TempLocation);
}

std::filesystem::path RuntimeFolder() {
  return StandardFolder(QStandardPaths::RuntimeLocation);
}

}  // namespace platform
