/*
 * Moves photos between files, documents and plain pictures, and runs outside programs for the
 * tests. RunTool collects what a command prints and its exit code without judging them; Exiftool
 * builds on it and throws on failure.
 */
#include "formats/testing/photo_files.h"

#include <sys/wait.h>

#include <cstdio>
#include <stdexcept>

#include "document/formats/format_list.h"
#include "foundation/streams/byte_writer.h"
#include "pixels/flat_buffer.h"

std::unique_ptr<TImageDocument> OpenPhoto(const std::filesystem::path& path) {
  auto document = std::make_unique<TImageDocument>(CheckAndDetectFile(path).CloneFormat());
  document->ReadDocument(path);
  return document;
}

void SavePhotoAs(TImageDocument& document, const std::filesystem::path& path) {
  document.GetFileHandler().SaveTo(path, document.FileFormat()->CloneFormat(), SaveKind::kSaveAs);
}

jpeg::Picture PictureOf(const TImageDocument& document) {
  const LongRect& bounds = document.GetBounds();
  jpeg::Picture picture(bounds.Width(), bounds.Height(), document.CountColorChannels());
  for (int slot = 0; slot < picture.components; ++slot) {
    // Each component fills a plane of its own, whose rows lie `columns` bytes apart.
    LoadPlaneFromPixelBuffer(*document.GetChannelRef(slot), bounds,
                             Plane{&picture.At(slot, 0, 0), picture.columns});
  }
  return picture;
}

std::vector<uint8_t> LeastColorProfile() {
  std::vector<uint8_t> profile;
  TByteWriter writer(profile);
  // The first number is the whole size: 128 bytes of header, 4 of tag count, 12 of tag entry and
  // 12 of text make 156. The text thus starts at 144, as its entry says.
  writer.WriteLongArray(std::array{156, 0, 0x02000000});
  writer.WriteText("mntrRGB XYZ             acsp");
  writer.Seek(128);
  writer.WriteLong(1);
  writer.WriteText("cprt");
  writer.WriteLongArray(std::array{144, 12});
  // The length is given because the text would otherwise end at its first zero byte.
  writer.WriteText(std::string_view("text\0\0\0\0Own\0", 12));
  return profile;
}

ToolResult RunTool(const std::string& shellCommand) {
  FILE* const pipe = popen((shellCommand + " 2>&1").c_str(), "r");
  if (!pipe) throw std::runtime_error("could not start " + shellCommand);
  ToolResult result;
  // An int, since a char could not tell the byte 0xFF from EOF.
  for (int character; (character = std::fgetc(pipe)) != EOF;) result.output += static_cast<char>(character);
  const int status = pclose(pipe);
  // A shell ended by a signal has no exit code; -1 keeps that from looking like success.
  result.exitCode = WIFEXITED(status) ? WEXITSTATUS(status) : -1;
  return result;
}

std::string Quoted(const std::filesystem::path& path) {
  return "'" + path.string() + "'";
}

std::string Exiftool(const std::string& options, const std::filesystem::path& file) {
  const ToolResult result = RunTool("exiftool -q " + options + " " + Quoted(file));
  if (result.exitCode != 0) throw std::runtime_error("exiftool " + options + ": " + result.output);
  return result.output;
}
