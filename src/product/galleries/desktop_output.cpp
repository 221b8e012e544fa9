/*
 * Writes photos out as pictures for the desktop. SaveDocumentAsBMP is the common step:
 * SetAsWallpaper saves to one fixed file and passes it to the platform, and AddToSlideGallery
 * saves a slide and then lists it in the gallery. MakeScreenSaver works from that gallery later
 * and copies the listed files through CopySlide, which compares contents under the names already
 * taken.
 */
#include "product/galleries/desktop_output.h"

#include <algorithm>

#include "codes/product/galleries.h"
#include "document/formats/format_list.h"
#include "document/image/image_document.h"
#include "foundation/files/file_replacement.h"
#include "foundation/files/paths.h"
#include "foundation/progress/abort.h"
#include "foundation/progress/progress.h"
#include "foundation/resources/resources.h"
#include "foundation/settings/user_folders.h"
#include "foundation/text/text.h"
#include "framework/windows/alert.h"
#include "platform/desktop/wallpaper.h"
#include "platform/folders.h"
#include "product/galleries/gallery_places.h"
#include "product/galleries/photo_gallery.h"

namespace {

constexpr int kAnswerKeepPicture = 1;
constexpr char kBitmapExtension[] = ".bmp";
constexpr auto kForOwnerOnly = std::filesystem::perms::owner_read | std::filesystem::perms::owner_write;

// Stops when `take` answers false, and answers whether it got to the end.
bool ForEachBlockOfFile(const TDiskFile& file,
                        const std::function<bool(int64_t position, std::span<const uint8_t>)>& take) {
  constexpr size_t kBlockSize = 1 << 20;
  std::vector<uint8_t> block(kBlockSize);
  // A count of 0 is the end of the file. The last block may be short, so the callback must go by
  // the size of its span and not by kBlockSize.
  for (int64_t position = 0; const size_t count = file.ReadUpTo(position, block); position += count) {
    CheckForAbort();
    if (!take(position, {block.data(), count})) return false;
  }
  return true;
}

bool HoldsSameBytes(const std::filesystem::path& path, const TDiskFile& original) {
  // Unequal sizes settle it without reading, and equal ones keep the reads from the other file
  // within its end.
  if (GetFileSizeByPath(path) != original.GetDataSize()) return false;
  const TDiskFile other(path);
  return ForEachBlockOfFile(original, [&](int64_t position, std::span<const uint8_t> block) {
    std::vector<uint8_t> bytes(block.size());
    other.ReadData(position, bytes);
    return std::ranges::equal(block, bytes);
  });
}

void CopySlide(const std::filesystem::path& slide, const std::filesystem::path& folder) {
  const TDiskFile original(slide);
  const std::filesystem::path wanted = folder / slide.filename();
  int number = 1;
  // Walks the numbered names up to the first free one. If 1 holds other bytes and 2 the same, it
  // stops at 2 and copies nothing; if 2 is free, the copy goes there.
  for (; IsNameTaken(NumberedFile(wanted, number)); ++number) {
    if (HoldsSameBytes(NumberedFile(wanted, number), original)) return;
  }
  TFileReplacement copy(NumberedFile(wanted, number));
  ForEachBlockOfFile(original, [&](int64_t position, std::span<const uint8_t> block) {
    copy.File().WriteData(position, block);
    return true;
  });
  // An abort between the blocks leaves before this, so a half copy is not committed.
  copy.Commit();
}

}  // namespace

bool SaveDocumentAsBMP(TImageDocument& document, const std::filesystem::path& file) {
  if (FileExistsAsFile(file)) {
    const int answer = AlertWithAnswer(kAlertReplacePicture, {GetDisplayName(file)});
    // Cancel raises a failure, so false means that the old picture was kept. Other answers go on
    // to replace it.
    if (answer == kAnswerCancel) RaiseFailure(kErrSilent);
    if (answer == kAnswerKeepPicture) return false;
  }
  WithFailureMessage(SaveOperationOf(SaveKind::kCopy), [&] { MakeFolders(file.parent_path()); });
  // The extension picks the format, so a caller has to pass a .bmp name to get a bitmap.
  document.GetFileHandler().SaveTo(file, FileFormatForName(file)->CloneFormat(), SaveKind::kCopy);
  return true;
}

void SetAsWallpaper(TImageDocument& document) {
  const std::filesystem::path file =
      UserDataFolder() / (GetIndexedString(kTextWallpaperFile) + kBitmapExtension);
  // When the user keeps the old picture, that one is still set as the background, but without the
  // closing notice.
  const bool isNew = SaveDocumentAsBMP(document, file);
  std::error_code ignored;  // a disk may know no permissions
  std::filesystem::permissions(file, kForOwnerOnly, ignored);
  document.Safety().ForgetFile(file);  // the next background replaces it
  if (!platform::SetDesktopWallpaper(file, [] { CheckForAbort(); })) {
    AlertNotice(kAlertWallpaperNotSet, {MakeValidUtf8(file.native())});
  } else if (isNew) {
    AlertNotice(kAlertWallpaperSet);
  }
}

bool AddToSlideGallery(TImageDocument& document) {
  const std::filesystem::path file =
      SlidesFolder() / (FileStemOfTitle(document.GetTitle()) + kBitmapExtension);
  if (!SaveDocumentAsBMP(document, file)) return false;
  AddToPhotoGallery(file, GetIndexedString(kTextSlideGallery), GetDisplayName(file));
  return true;
}

void MakeScreenSaver() {
  const std::filesystem::path folder = platform::PicturesFolder() / GetIndexedString(kTextSlideShowFolder);
  std::vector<ThumbEntry> slides;
  bool lacksSome = false;
  WithFailureMessage(kTextFillSlideFolder, [&] {
    slides = UserGalleries().ListPhotos(GetIndexedString(kTextSlideGallery));
    // Slides whose file is gone are dropped and not treated as a failure; the final notice
    // mentions them.
    lacksSome =
        std::erase_if(slides, [](const ThumbEntry& slide) { return !FileExistsAsFile(slide.file); }) > 0;
    if (!slides.empty()) MakeFolders(folder);
    const TProgressTask task(kCmdSlideShowFolder);
    for (int64_t done = 0; const ThumbEntry& slide : slides) {
      const auto step = BeginProgressStep(done++, std::ssize(slides));
      CopySlide(slide.file, folder);
    }
  });
  // Stands outside WithFailureMessage, so that this refusal is not reported as a failure to fill
  // the folder. Without slides the folder has not been made either.
  if (slides.empty()) RefuseWithNotice(kAlertNoSlides);
  AlertNotice(kAlertSlideFolderReady,
              {MakeValidUtf8(folder.native()), lacksSome ? GetIndexedString(kTextSlidesMissing) : ""});
}
