/*
 * Works out the folders of the galleries and builds file names from titles. To store a copy, a
 * caller turns a title into a stem with FileStemOfTitle, adds an extension, and counts up with
 * NumberedFile until IsNameTaken says no. MakeFolders has to come before the first write, as the
 * folder functions only give paths.
 */
#include "product/galleries/gallery_places.h"

#include <algorithm>

#include "codes/product/galleries.h"
#include "core/failure.h"
#include "document/formats/format_list.h"
#include "foundation/files/disk_file.h"
#include "foundation/files/paths.h"
#include "foundation/resources/resources.h"
#include "foundation/settings/settings.h"
#include "foundation/settings/user_folders.h"
#include "foundation/text/names.h"
#include "foundation/text/text.h"

std::filesystem::path PhotoGalleryFolder() {
  const std::string chosen = GetAppSettingString("GalleryDir");
  // An absolute path in the setting replaces the user's folder altogether; a relative one lies
  // inside it.
  return UserDataFolder() / (chosen.empty() ? "Galleries" : chosen);
}

std::filesystem::path KeptPhotosFolder() {
  return UserDataFolder() / "Photos";
}

std::filesystem::path SlidesFolder() {
  return UserDataFolder() / "Slides";
}

std::filesystem::path SamplesFolder() {
  return InstalledDataFolder("Samples");
}

std::filesystem::path DecorationsFolder() {
  return InstalledDataFolder("Decorations");
}

void MakeFolders(const std::filesystem::path& folder) {
  std::error_code error;
  // A folder that already exists is no error.
  std::filesystem::create_directories(folder, error);
  if (error) RaiseFailure(TranslateSystemError(error.value()), {}, ReduceToFileName(folder));
}

std::string FileStemOfTitle(std::string title) {
  // At four bytes each, they leave room for a number and an extension.
  constexpr size_t kMostCharacters = 60;
  title = AsFileName(std::move(title));
  // Only the extension of a known format is dropped. "Beach.jpg" becomes "Beach", but "Trip 1.5"
  // keeps its ".5" if no format uses that.
  if (FileFormatForName(title)) title = std::filesystem::path(title).stem();
  // A leading dot would hide the file. If the title is nothing but dots and spaces, this erases
  // all of it and the text for nameless photos is used.
  title.erase(0, title.find_first_not_of(". "));
  // Trimming comes after the cut, which may leave a space at the end.
  title = TrimSpaces(FirstCharacters(title, kMostCharacters));
  return title.empty() ? GetIndexedString(kTextNamelessPhoto) : title;
}

std::filesystem::path NumberedFile(const std::filesystem::path& file, int number) {
  if (number == 1) return file;
  return file.parent_path() / (file.stem().native() + std::to_string(number) + file.extension().native());
}

bool IsNameTaken(const std::filesystem::path& file) {
  std::error_code ignored;
  // symlink_status looks at the link itself. exists(file) would follow it and call the name of a
  // broken link free.
  return std::filesystem::exists(std::filesystem::symlink_status(file, ignored));
}
