#pragma once

#include <filesystem>
#include <memory>
#include <string>
#include <vector>

#include "document/image/image_document.h"
#include "jpeg/testing/picture.h"

// As the editor opens it, without a window. The formats must be registered.
std::unique_ptr<TImageDocument> OpenPhoto(const std::filesystem::path& path);
// With the document's own format and options.
void SavePhotoAs(TImageDocument& document, const std::filesystem::path& path);
// The colour channels.
jpeg::Picture PictureOf(const TImageDocument& document);

// Of RGB colours: a header and one tag.
std::vector<uint8_t> LeastColorProfile();

struct ToolResult {
  int exitCode = 0;
  std::string output;  // standard output and error
};
ToolResult RunTool(const std::string& shellCommand);
std::string Quoted(const std::filesystem::path& path);

// A second opinion on metadata, and a way to give a file some. Throws when the tool fails.
std::string Exiftool(const std::string& options, const std::filesystem::path& file);
