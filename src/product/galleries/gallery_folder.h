#pragma once

#include <filesystem>
#include <span>
#include <string>
#include <utility>
#include <vector>

#include "product/galleries/thumbnails/thumb_entry.h"

// The galleries of one folder. Each is a text file "<name>.gal" with a line for each photo: its path, which
// may start in that folder, a tab, and its name. In all three, "%" and two hex digits stand for a byte.
//
// A gallery only lists photos: nothing here ever touches a photo's file. Every call goes to the disk, and
// what can't be read or written is a failure.
class GalleryFolder {
public:
  explicit GalleryFolder(std::filesystem::path folder) : folder_(std::move(folder)) {}

  // Sorted.
  std::vector<std::string> ListGalleryNames() const;
  bool HasGallery(const std::string& gallery) const;
  // Leaves one that is there as it is.
  void NewGallery(const std::string& gallery) const;
  // Refuses the last one.
  bool DeleteGallery(const std::string& gallery) const;

  // None if there is no such gallery.
  std::vector<ThumbEntry> ListPhotos(const std::string& gallery) const;
  // Makes the gallery if need be. A file that it lists already keeps its place, and gets the new name.
  void AddPhotos(const std::string& gallery, std::span<const ThumbEntry> photos) const;
  void DeletePhoto(const std::string& gallery, const std::filesystem::path& file) const;

private:
  std::filesystem::path FileOf(const std::string& gallery) const;
  void SaveGallery(const std::string& gallery, std::span<const ThumbEntry> photos) const;

  std::filesystem::path folder_;
};
