/*
 * Copies what a TIFF directory says of a photo, either out of a TIFF into Exif bytes or out of
 * Exif bytes into a directory that is being written. Both ways run through CopyTagsOfPhoto, which
 * takes a fixed list of tags and then the camera and place directories. There, each value is
 * copied under a Protect of its own, so that one that fails costs only itself.
 */
#include "formats/tiff/photo_tags.h"

#include <algorithm>

#include "core/failure.h"
#include "formats/tiff/directory.h"
#include "formats/tiff/directory_writer.h"
#include "foundation/streams/byte_reader.h"

namespace tif {
namespace {

// The others describe the pixels, or are private to a program.
constexpr Tag kTagsOfPhoto[] = {Tag::kDocumentName,
                                Tag::kMake,
                                Tag::kModel,
                                Tag::kSoftware,
                                Tag::kDateTime,
                                Tag::kArtist,
                                Tag::kHostComputer,
                                Tag::kRating,
                                Tag::kRatingPercent,
                                Tag::kCopyright,
                                Tag::kTitleForDesktop,
                                Tag::kCommentForDesktop,
                                Tag::kAuthorForDesktop,
                                Tag::kKeywordsForDesktop,
                                Tag::kSubjectForDesktop};

constexpr int64_t kLongestValue = 48 * 1024;  // all of them must fit into a JPEG

// A rational is two longs.
int NumberSizeOf(Type type) {
  return type == Type::kRational || type == Type::kSignedRational ? 4 : SizeOf(type);
}

// The tag must be among the entries of the source, since at() throws otherwise.
void CopyValue(const Directory& from, Tag tag, DirectoryWriter& to) {
  const Directory::Entry& entry = from.Entries().at(tag);
  // Measured before the bytes are read. Exactly 49152 bytes still pass, such as 12288 longs.
  if (entry.count * SizeOf(entry.type) > kLongestValue || entry.type > Type::kDirectory) return;
  std::vector<uint8_t> bytes = from.Bytes(tag);
  if (from.Order() != to.Order()) {
    // A rational turns as two groups of four, which keeps the numerator in front: 00 00 00 01 00
    // 00 00 02 becomes 01 00 00 00 02 00 00 00.
    const int size = NumberSizeOf(entry.type);
    for (auto number = bytes.begin(); number != bytes.end(); number += size)
      std::reverse(number, number + size);
  }
  if (tag == Tag::kMakerNote) {
    // Relative to the base of the source, so that it doesn't depend on where in a larger file the
    // directories lie.
    to.SetBytesAt(entry.position - from.Base(), tag, entry.type, std::move(bytes));
  } else {
    to.SetBytes(tag, entry.type, std::move(bytes));
  }
}

// Goes through all entries of the first directory behind the tag, not just the listed ones. Calls
// itself for the interoperability directory, because an offset copied as a plain value would point
// nowhere in the new file.
void CopySubdirectory(const Directory& from, Tag tag, DirectoryWriter& to) {
  const std::vector<Directory> directories = from.Subdirectories(tag);
  if (directories.empty()) return;
  DirectoryWriter copy(to.Order());
  for (const auto& [each, entry] : directories[0].Entries()) {
    std::ignore = Protect([&] {
      each == Tag::kInteroperability ? CopySubdirectory(directories[0], each, copy)
                                     : CopyValue(directories[0], each, copy);
    });
  }
  if (!copy.IsEmpty()) to.SetSubdirectory(tag, std::move(copy));
}

void CopyTagsOfPhoto(const Directory& from, DirectoryWriter& to) {
  for (const Tag tag : kTagsOfPhoto) {
    if (from.Has(tag)) std::ignore = Protect([&] { CopyValue(from, tag, to); });
  }
  for (const Tag tag : {Tag::kCameraDirectory, Tag::kPlaceDirectory}) {
    std::ignore = Protect([&] { CopySubdirectory(from, tag, to); });
  }
}

}  // namespace

std::vector<uint8_t> ExifFromTags(const Directory& directory) {
  // With the order of the source, no number has to be turned on this way.
  DirectoryWriter exif(directory.Order());
  CopyTagsOfPhoto(directory, exif);
  return exif.IsEmpty() ? std::vector<uint8_t>() : exif.ToBytes();
}

void AddTagsOfExif(const std::vector<uint8_t>& exif, DirectoryWriter& directory) {
  // Covers the parsing too: if that fails, nothing has been added yet.
  std::ignore = Protect([&] {
    TByteReader reader(exif);
    const Directory tags(reader);
    CopyTagsOfPhoto(tags, directory);
    // A file's own becomes the caption.
    if (tags.Has(Tag::kImageDescription) && !directory.Has(Tag::kImageDescription))
      CopyValue(tags, Tag::kImageDescription, directory);
  });
}

}  // namespace tif
