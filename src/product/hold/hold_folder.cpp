/*
 * Keeps the files of the tray in one folder: finds it, writes copies into it under names not yet
 * taken, and deletes them. System errors become failures through FailIfError, and the two calls
 * that change files wrap theirs in a message naming the photo.
 */
#include "product/hold/hold_folder.h"

#include <algorithm>
#include <system_error>
#include <vector>

#include "codes/product/hold.h"
#include "document/formats/format_list.h"
#include "document/image/image_document.h"
#include "foundation/files/disk_file.h"
#include "foundation/files/paths.h"
#include "foundation/resources/resources.h"
#include "foundation/settings/user_folders.h"
#include "foundation/text/text.h"
#include "framework/application/application_base.h"
#include "product/galleries/gallery_places.h"
#include "product/galleries/thumbnails/thumb_entry.h"

namespace {

// Free in any case of letters and with any extension, since the tray shows neither difference.
std::string FreeHeldName(const std::string& name) {
  const std::vector<std::filesystem::path> files = ListFolder(HoldFolder());
  // The bare name is tried first, then numbers from 2: if "beach" and "Beach 2" are held, "Beach"
  // becomes "Beach 3".
  for (int number = 1;; ++number) {
    const std::string numbered = number == 1 ? name : name + " " + std::to_string(number);
    const auto hasIt = [&](const auto& file) { return EqualIgnoringCase(GetDisplayName(file), numbered); };
    if (std::ranges::none_of(files, hasIt)) return numbered;
  }
}

void FailIfError(std::error_code error) {
  if (error) RaiseFailure(TranslateSystemError(error.value()));
}

// A folder that can't be listed would make every name seem free.
void EnsureHoldFolder() {
  std::error_code error;
  std::filesystem::create_directories(HoldFolder(), error);
  // The iterator is opened only to see whether the folder can be read. A folder that exists
  // already is no error for create_directories.
  if (!error) std::filesystem::directory_iterator(HoldFolder(), error);
  FailIfError(error);
}

}  // namespace

std::filesystem::path HoldFolder() {
  return UserDataFolder() / GetIndexedString(kTextHoldFolder);
}

bool IsInHoldFolder(const std::filesystem::path& file) {
  // Only files directly in the folder count, not those in folders below it.
  return !file.empty() && SameFileLocation(file.parent_path(), HoldFolder());
}

std::filesystem::path WriteHeldCopy(TImageDocument& document, const std::string& name) {
  return WithFailureMessage(kTextHolding, document.GetTitle(), [&] {
    // This must come before FreeHeldName, which trusts the listing it gets.
    EnsureHoldFolder();
    const TFileFormat& format = *GetFileFormatAt(kNativeFormatId);
    const std::string extension = format.GetExtensions().front().LowerCaseText();
    const std::filesystem::path file = HoldFolder() / (FreeHeldName(FileStemOfTitle(name)) + "." + extension);
    document.GetFileHandler().SaveTo(file, format.CloneFormat(), SaveKind::kCopy);
    return file;
  });
}

void DeleteHeldPhoto(const std::filesystem::path& file) {
  WithFailureMessage(kTextDeletingHeld, GetDisplayName(file), [&] {
    if (Application().Documents().FindDocumentFrom(file)) RaiseFailure(kErrHeldPhotoIsOpen);
    std::error_code error;
    // A file that is already gone sets no error, so deleting it counts as done.
    std::filesystem::remove(file, error);
    FailIfError(error);
  });
}
