#pragma once

#include <cstdint>
#include <vector>

namespace tif {

class Directory;
class DirectoryWriter;

// When, where and with what a photo was taken stands among the tags of a TIFF file, and in two directories
// that they point at. Exif data in any other file is a TIFF file without pixels that has the same.

std::vector<uint8_t> ExifFromTags(const Directory& directory);
// Leaves out what can't be read, and the description if the directory has one.
void AddTagsOfExif(const std::vector<uint8_t>& exif, DirectoryWriter& directory);

}  // namespace tif
