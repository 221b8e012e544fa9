#include "jpeg/testing/reference_tools.h"

#include <cstdlib>
#include <sstream>
#include <stdexcept>

#include "testing/temporary_folder.h"

namespace jpeg {
namespace {

std::vector<uint8_t> Filter(const std::string& command, std::span<const uint8_t> input) {
  const TemporaryFolder folder;
  PutFile(folder / "in", input);
  const std::string line = "cd '" + folder.Path().string() + "' && exec " + command + " -outfile out in";
  if (std::system(line.c_str()) != 0) throw std::runtime_error(command + " failed");
  return BytesOfFile(folder / "out");
}

}  // namespace

std::vector<uint8_t> Cjpeg(const Picture& picture, const std::string& options) {
  std::ostringstream header;
  header << (picture.components == 1 ? "P5 " : "P6 ") << picture.columns << ' ' << picture.rows << " 255\n";
  const std::string text = header.str();
  std::vector<uint8_t> portableMap = picture.Interleaved();
  portableMap.insert(portableMap.begin(), text.begin(), text.end());
  return Filter("cjpeg " + options, portableMap);
}

std::vector<uint8_t> Jpegtran(std::span<const uint8_t> file, const std::string& options) {
  return Filter("jpegtran -strict " + options, file);
}

Picture Djpeg(std::span<const uint8_t> file, const std::string& options) {
  const std::vector<uint8_t> portableMap = Filter("djpeg -strict -nosmooth -pnm " + options, file);
  std::istringstream header(std::string(portableMap.begin(), portableMap.end()));
  std::string kind;
  int columns = 0, rows = 0, white = 0;
  header >> kind >> columns >> rows >> white;
  const auto pixels = std::span(portableMap).subspan(static_cast<size_t>(header.tellg()) + 1);
  return Picture::FromInterleaved(columns, rows, kind == "P5" ? 1 : 3, pixels);
}

}  // namespace jpeg
