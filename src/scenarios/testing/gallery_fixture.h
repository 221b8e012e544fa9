/*
 * Helpers for tests of the gallery: they write evenly coloured photos as JPEG files into the
 * test's home, list the names in a gallery, and read a thumbnail's colour off the screen.
 */
#pragma once

#include "app/testing/editor_fixture.h"
#include "jpeg/testing/picture.h"
#include "product/galleries/photo_gallery.h"

class GalleryFixture : public EditorFixture {
protected:
  static platform::ItemPath InGalleryMenu(const std::string& item) {
    return {"File", "Gallery and Tray", item};
  }

  // Grey all over, 120 by 80.
  std::filesystem::path PutPhoto(const std::string& name, uint8_t grey = 100) const {
    jpeg::Picture picture(120, 80, 3);
    std::ranges::fill(picture.samples, grey);
    PutFile(home.Path() / name, jpeg::Encode(picture));
    return home.Path() / name;
  }

  static std::vector<std::string> NamesIn(const std::string& gallery) {
    std::vector<std::string> names;
    for (const ThumbEntry& photo : UserGalleries().ListPhotos(gallery)) names.push_back(photo.name);
    return names;
  }

  // True only once no picture is awaited any more; before that, a thumbnail's colour on the screen
  // may not be the photo's.
  static bool ArePicturesThere() { return PhotoGallery().List().CountAwaitedPictures() == 0; }
  static uint32_t ColorOfThumbnail(const std::string& name) {
    return platform::ScreenColorAt(platform::Named(name).OnScreen());
  }
};
