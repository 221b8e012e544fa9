/*
 * Runs the libjpeg tools as child processes, with files in memory for their input and output.
 * Cjpeg and Djpeg translate between a Picture and the portable map format, while Jpegtran passes
 * files through as they are. Filter does the common work and throws unless the tool exits with
 * status zero.
 */
#include "jpeg/testing/reference_tools.h"

#include <spawn.h>
#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

#include <iomanip>
#include <sstream>
#include <stdexcept>

#include "testing/temporary_folder.h"

namespace jpeg {
namespace {

// Owns one descriptor and closes it at the end, hence no copies. The path works as long as the
// object lives.
class FileInMemory {
public:
  FileInMemory() = default;
  FileInMemory(const FileInMemory&) = delete;
  ~FileInMemory() { close(descriptor_); }

  std::filesystem::path Path() const { return "/dev/fd/" + std::to_string(descriptor_); }

private:
  // Without a close-on-exec flag the child inherits the descriptor, so the same path opens there
  // too.
  int descriptor_ = memfd_create("picture", 0);
};

// This runs thousands of times, so it does without a shell and a disk. A word may stand in 'quotes'.
std::vector<uint8_t> Filter(const std::string& command, std::span<const uint8_t> input) {
  const FileInMemory in, out;
  PutFile(in.Path(), input);
  std::istringstream line(command + " -outfile " + out.Path().string() + " " + in.Path().string());
  std::vector<std::string> words;
  for (std::string word; line >> std::quoted(word, '\'');) words.push_back(word);
  std::vector<char*> arguments;
  // The pointers lead into `words`, which must not grow from here on.
  for (std::string& word : words) arguments.push_back(word.data());
  arguments.push_back(nullptr);

  pid_t tool = 0;
  // Starting from -1 makes a tool that can't be started count as failed.
  int status = -1;
  if (posix_spawnp(&tool, arguments[0], nullptr, nullptr, arguments.data(), environ) == 0)
    waitpid(tool, &status, 0);
  if (status != 0) throw std::runtime_error(command + " failed");
  return BytesOfFile(out.Path());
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
  // Reading stops right behind 255. Exactly one whitespace byte follows, and the next may be a
  // pixel that looks like whitespace.
  const auto pixels = std::span(portableMap).subspan(static_cast<size_t>(header.tellg()) + 1);
  return Picture::FromInterleaved(columns, rows, kind == "P5" ? 1 : 3, pixels);
}

}  // namespace jpeg
