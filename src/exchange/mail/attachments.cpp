/*
 * Turns a photo into a JPEG for a mail program, and clears such files away later. WriteAttachment
 * makes a new folder, derives a plain name from the title, and then copies the photo's own JPEG or
 * codes a new one, from a flattened copy where the format or the color mode demands it.
 * RemoveOldAttachments knows its folders by the prefix that NewAttachmentFolder gives them, so the
 * two must agree on it.
 */
#include "exchange/mail/attachments.h"

#include <cerrno>
#include <cstdlib>
#include <memory>
#include <system_error>

#include "codes/exchange/mail.h"
#include "commands/convert/convert_channels.h"
#include "document/formats/format_list.h"
#include "document/image/image_document.h"
#include "document/image/project_pages.h"
#include "document/shapes/draw_words.h"
#include "formats/jpeg/jpeg_format.h"
#include "formats/raster/raster.h"
#include "foundation/files/disk_file.h"
#include "foundation/files/paths.h"
#include "foundation/resources/resources.h"
#include "foundation/text/text.h"
#include "platform/folders.h"

namespace {

namespace fs = std::filesystem;

constexpr int kQualityOfAttachments = 4;
constexpr size_t kLongestAttachmentStem = 50;
constexpr std::chrono::days kLifeOfAttachments{7};
constexpr char32_t kFirstAccentedLetter = U'À';
constexpr char kAttachmentFolderPrefix[] = "photo-";
constexpr char kAttachmentExtension[] = ".jpg";

fs::path AttachmentsFolder() {
  return platform::CacheFolder() / "brevanto" / "mail";
}

// Closed to other users.
fs::path NewAttachmentFolder() {
  std::error_code error;
  fs::create_directories(AttachmentsFolder(), error);
  std::string folder = AttachmentsFolder() / (std::string(kAttachmentFolderPrefix) + "XXXXXX");
  // mkdtemp replaces the six X in place and creates the folder with access for its owner alone. An
  // earlier error from create_directories takes precedence, since errno would show only its
  // consequence.
  if (!mkdtemp(folder.data())) RaiseFailure(TranslateSystemError(error ? error.value() : errno));
  return folder;
}

bool IsPlainLetter(char32_t letter) {
  // Everything from À (U+00C0) up passes, so é and ж stay, while « and the no-break space, which
  // lie below it, don't.
  return (letter >= '0' && letter <= '9') || (letter >= 'A' && letter <= 'Z') ||
         (letter >= 'a' && letter <= 'z') || letter >= kFirstAccentedLetter;
}

// The file of a JPEG that nobody has worked on. Coding it anew would only cost quality and what else is in
// it.
std::optional<fs::path> UntouchedJPEG(const TImageDocument& photo) {
  const fs::path& file = photo.Safety().Home();
  const bool isJPEG = dynamic_cast<const TJPEGFileFormat*>(photo.FileFormat());
  const bool isUntouched = FileExistsAsFile(file) && photo.Safety().IsWholeIn(file);
  return isJPEG && isUntouched ? std::optional(file) : std::nullopt;
}

std::unique_ptr<TImageDocument> CopyInPlainColors(const TImageDocument& original) {
  const auto withWords = CopyWithWordsAsPixels(original);
  // A null pointer means that no copy was made, and the step before is used as it is. `photo`
  // merely refers to one of the three, so both copies must live until the raster is filled.
  const auto side = HasProjectPages(original) ? CopyOfShownSide(withWords ? *withWords : original) : nullptr;
  const TImageDocument& photo = side ? *side : withWords ? *withWords : original;
  Raster raster;
  raster.channels =
      ConvertChannelSetMode(photo.GetFlattenedChannels(), ColorModel::Of(photo), {}, Progress::kSilent);
  for (int slot = 0; slot < raster.CountColors(); ++slot)
    raster.channels[slot] = ChannelAtDepth(*raster.channels[slot], 8);
  raster.resolution = photo.Resolution();
  auto copy = std::make_unique<TImageDocument>();
  raster.GiveTo(*copy);
  return copy;
}

}  // namespace

std::string AttachmentNameFor(std::string_view title) {
  // An ending is cut off only if it belongs to a known format, so "Mr. Smith" stays whole.
  const std::string_view stem = FileFormatForName(title) ? title.substr(0, title.rfind('.')) : title;
  std::u32string name;
  // A run of other characters gives one underscore, and none at the start. "(Tom & Ann!)" becomes
  // "Tom_Ann_", and the last underscore is then dropped.
  for (const char32_t letter : DecodeUtf8(FirstCharacters(stem, kLongestAttachmentStem))) {
    if (IsPlainLetter(letter)) {
      name += letter;
    } else if (!name.empty() && name.back() != '_') {
      name += '_';
    }
  }
  if (name.ends_with('_')) name.pop_back();
  // A title such as "?!" leaves nothing, so the name comes from the resources.
  return (name.empty() ? GetIndexedString(kTextNamelessAttachment) : EncodeUtf8(name)) + kAttachmentExtension;
}

fs::path WriteAttachment(TImageDocument& photo) {
  const fs::path path = NewAttachmentFolder() / AttachmentNameFor(photo.GetTitle());
  if (const auto file = UntouchedJPEG(photo)) {
    std::error_code error;
    if (fs::copy_file(*file, path, error)) return path;
    RaiseFailure(TranslateSystemError(error.value()));
  }

  auto format = std::make_unique<TJPEGFileFormat>();
  format->SetOptions({.quality = kQualityOfAttachments});
  // Not every mail program shows a JPEG of printing inks.
  const bool goesAsItIs = format->CanSaveDocument(photo, SaveKind::kCopy) && photo.Mode() != ImageMode::kCMYK;
  const auto copy = goesAsItIs ? nullptr : CopyInPlainColors(photo);
  (copy ? *copy : photo).GetFileHandler().SaveTo(path, std::move(format), SaveKind::kCopy);
  photo.Safety().ForgetFile(path);  // it doesn't stay long
  return path;
}

void RemoveOldAttachments() {
  const auto limit = fs::file_time_type::clock::now() - kLifeOfAttachments;
  for (const fs::path& folder : ListFolder(AttachmentsFolder())) {
    std::error_code ignored;
    // symlink_status doesn't follow links, so a link with our prefix isn't taken for a folder.
    const bool isOurs = folder.filename().native().starts_with(kAttachmentFolderPrefix) &&
                        fs::is_directory(fs::symlink_status(folder, ignored));
    // A folder changed six days ago stays, one of eight days ago goes. If the time can't be read,
    // `limit` stands in for it and the folder is spared.
    if (!isOurs || GetFileModTime(folder).value_or(limit) >= limit) continue;
    const std::vector<fs::path> files = ListFolder(folder);
    // Two files, or one of another type, are left alone. An empty folder, as a cancelled
    // attachment leaves it, still goes below.
    if (files.size() == 1 && files[0].extension() == kAttachmentExtension) fs::remove(files[0], ignored);
    fs::remove(folder, ignored);  // fails when something else lies in it
  }
}
