/*
 * Poses a file chooser and returns the user's choice, or raises a silent failure if there is none.
 * FileDialog gathers texts, places, start folder and callbacks into one request for the chooser,
 * then runs the event loop until it is answered. A choice is first examined, which resolves its
 * paths and asks the disk about them, and then confirmed, which may show alerts and turn it down.
 * The callbacks refer to the dialog and to the caller's request, so both must last until the
 * answer. The last folder, and the size and order for photos, are kept in the settings.
 */
#include "framework/files/file_dialog.h"

#include <algorithm>
#include <chrono>
#include <optional>
#include <system_error>
#include <utility>

#include "codes/file_chooser.h"
#include "codes/foundation/files.h"
#include "codes/framework/windows.h"
#include "core/run_detached.h"
#include "foundation/failure_report.h"
#include "foundation/files/disk_file.h"
#include "foundation/files/paths.h"
#include "foundation/files/volumes.h"
#include "foundation/resources/resources.h"
#include "foundation/settings/settings.h"
#include "foundation/text/text.h"
#include "framework/controls/edit_text.h"
#include "framework/events/event_loop.h"
#include "framework/features/features.h"
#include "framework/windows/alert.h"
#include "framework/windows/input_routing.h"
#include "framework/windows/window.h"
#include "graphics/drawing/pictures.h"
#include "platform/file_chooser/file_chooser.h"
#include "platform/folders.h"
#include "platform/locale.h"

namespace {

namespace fs = std::filesystem;
using platform::ChooserMode;
using platform::FileChoice;

platform::Image Icon(IconNumber number) {
  // A missing icon gives an empty image and does not keep the dialog from opening.
  return GetIconResource(number).value_or(platform::Image());
}

platform::ChooserTexts TextsFor(const FileDialogRequest& request) {
  const bool saves = request.mode == ChooserMode::kSave;
  // The accept button follows the mode, but a folder is opened even in a dialog that saves.
  return {.title = request.title,
          .accept = GetIndexedString(saves ? kTextChooserSave : kTextChooserOpen),
          .cancel = GetString(kStringCancel),
          .enterFolder = GetIndexedString(kTextChooserOpen),
          .places = GetIndexedString(kTextChooserPlaces),
          .order = GetIndexedString(kTextChooserOrder),
          .files = GetIndexedString(kTextChooserFiles),
          .folder = GetIndexedString(saves ? kTextChooserSaveFolder : kTextChooserFolder),
          .up = GetIndexedString(kTextChooserUp),
          .newFolder = GetIndexedString(kTextChooserNewFolder),
          .byName = GetIndexedString(kTextChooserByName),
          .newestFirst = GetIndexedString(kTextChooserNewestFirst),
          .name = GetIndexedString(kTextChooserName),
          .type = GetIndexedString(kTextChooserType),
          .emptyFolder = GetIndexedString(kTextChooserNoFiles),
          .unreadableFolder = GetIndexedString(kTextChooserUnreadable),
          .silentFolder = GetIndexedString(kTextChooserSilent),
          .nothingToPreview = GetIndexedString(kTextChooserNothingToPreview),
          .noPreview = GetIndexedString(kTextChooserNoPreview)};
}

// A network folder that has not answered yet may well be there.
bool IsKnownToBeMissing(const fs::path& folder) {
  constexpr std::chrono::milliseconds kPatience{150};
  // Only a clear no within the time makes a folder missing. The path is copied into the question,
  // which may still be waiting when this function has returned.
  return !AskWithin(kPatience, [folder] { return FolderExists(folder); }).value_or(true);
}

std::vector<platform::ChooserPlace> Places() {
  std::vector<platform::ChooserPlace> places;
  const auto add = [&](std::string name, const fs::path& folder, IconNumber icon) {
    // The first to name a folder wins, so a volume that is mounted at one of the places above is
    // not listed again.
    const bool isListed = std::ranges::count(places, folder, &platform::ChooserPlace::folder) > 0;
    if (!isListed) places.push_back({std::move(name), folder, Icon(icon)});
  };
  const fs::path home = platform::HomeFolder();
  // If the pictures folder is the home folder itself, it is left for the entry below, which gives
  // it the right name and icon.
  if (const fs::path pictures = platform::PicturesFolder();
      pictures != home && !IsKnownToBeMissing(pictures)) {
    add(GetIndexedString(kTextChooserPictures), pictures, kIconPhoto);
  }
  add(GetIndexedString(kTextChooserHome), home, kIconHome);
  add(GetIndexedString(kTextChooserComputer), "/", kIconComputer);
  for (const Volume& volume : ListVolumes())
    add(ReduceToFileName(volume.mountPoint), volume.mountPoint, kIconDisk);
  return places;
}

fs::path StartFolder(const fs::path& wanted) {
  const fs::path last = GetAppSettingString(GetString(kStringLastFolderKey));
  // The order is that of preference. An empty path is not absolute, so a request without a folder
  // falls through to the next. A folder that does not answer in time is accepted.
  for (const fs::path& folder : {wanted, last, platform::PicturesFolder(), platform::HomeFolder()}) {
    if (folder.is_absolute() && !IsKnownToBeMissing(folder)) return folder;
  }
  return "/";
}

// How the user left the last dialog for photos. Its place lasts as long as the program runs: the screens may
// change.
struct DialogForPhotos {
  std::optional<LongPoint> place;
};

constexpr std::string_view kOrderKey = "FileDialogNewestFirst";
constexpr std::string_view kHeightKey = "FileDialogHeight";
constexpr std::string_view kWidthKey = "FileDialogWidth";

// Height comes before width.
constexpr LongPoint kUsualSize = {520, 860};

LongPoint LastSizeForPhotos() {
  constexpr LongPoint kUsualSizeForPhotos = {660, 1030};
  return {GetAppSettingInt(kHeightKey, kUsualSizeForPhotos.v),
          GetAppSettingInt(kWidthKey, kUsualSizeForPhotos.h)};
}

// Answers the folder to go to, or nothing if the user cancels, leaves the name blank or picks one
// that is taken.
std::optional<fs::path> AskAndMakeFolder(const fs::path& parent) {
  const auto dialog = CreateWindowFromResource(kViewNewFolder);
  if (dialog->PoseModally() != kOkItem) return std::nullopt;
  const std::string name = TrimSpaces(dialog->RequireSubView<TEditText>("name"_code).GetText());
  if (name.empty()) return std::nullopt;
  // With a slash the joined path would lie elsewhere: "a/b" is inside another folder, and "/b"
  // drops the parent altogether.
  if (name.find('/') != std::string::npos) RaiseFailure(kErrBadFileName, kTextChooserMakingFolder, name);

  constexpr std::chrono::seconds kPatience{1};
  const auto error = AskWithin(kPatience, [folder = parent / name] {
    std::error_code trouble;
    const bool isNew = fs::create_directory(folder, trouble);
    // create_directory answers false without an error when the folder is there already, so that
    // case gets an error of its own.
    return isNew || trouble ? trouble : std::make_error_code(std::errc::file_exists);
  });
  if (!error) return parent;  // where the user sees what is waited for
  if (*error == std::errc::file_exists) {
    AlertNotice(kAlertNameIsTaken, {name});
    return std::nullopt;
  }
  if (*error) RaiseFailure(TranslateSystemError(error->value()), kTextChooserMakingFolder, name);
  return parent / name;
}

// An extension that only came from another type goes; any other may be a part of the name.
fs::path NameForType(const FileDialogRequest& request, fs::path name, size_t type) {
  const auto includesName = [&](const FileTypeItem& item) { return item.Includes(name); };
  const FileTypeItem& chosen = request.types.at(type);
  // If the chosen type does not include photo.jpg but another in the list does, .jpg goes. In
  // plan.v2 the ending stays as long as no type includes it.
  if (!includesName(chosen) && std::ranges::any_of(request.types, includesName)) name.replace_extension();
  return ForceExtension(name, chosen);
}

// The answer is false in every case, so a check can show its alert and refuse in one return.
bool Refuse(AlertNumber alert, std::string name) {
  AlertNotice(alert, {std::move(name)});
  return false;
}

// Also "*.jpg", as other programs have it for all files of a type.
bool HasName(const fs::path& path) {
  // ".jpg" counts as having no extension, and the stem of "*.jpg" is "*" alone, so neither has a
  // name; "a.jpg" has one.
  return path.has_extension() && path.stem().native().find_first_not_of("*.") != std::string::npos;
}

// What a name without its extension stands for. Of several, it is the one whose type comes first: the
// program's own format holds the most.
std::optional<fs::path> FindWithExtension(const fs::path& typed, const FileTypeItem& type) {
  // A file with exactly the typed name is what the user means, and nothing is looked up.
  if (FileExistsAsFile(typed)) return std::nullopt;
  std::vector<fs::path> found = ListFolder(typed.parent_path());
  std::erase_if(found, [&](const fs::path& file) {
    // Case does not matter in the name: "sunset" also finds "Sunset.jpg". The disk is asked last,
    // only about files that have passed the other tests.
    return !EqualIgnoringCase(file.stem().native(), typed.filename().native()) || !type.Includes(file) ||
           !FileExistsAsFile(file);
  });
  const auto rank = [&](const fs::path& file) {
    // The place in the type's own list of extensions; one that is not listed gets the list's
    // length and so comes last.
    return std::ranges::find(type.extensions, ExtensionCode::OfFileName(file)) - type.extensions.begin();
  };
  const auto best = std::ranges::min_element(found, {}, rank);
  return best == found.end() ? std::nullopt : std::optional(*best);
}

// What the user means by a path, and what the disk says of it.
struct Target {
  explicit Target(fs::path meant)
      : path(std::move(meant)),
        isFile(FileExistsAsFile(path)),
        isFolder(FolderExists(path)),
        hasFolder(FolderExists(path.parent_path())),
        mayBeWritten(IsWritable(path.parent_path())) {}

  // Must stay the first member: the others are initialised from it, in the order of their
  // declaration.
  fs::path path;
  bool isFile;
  bool isFolder;
  bool hasFolder;  // the one that it lies in
  bool mayBeWritten;
};

std::vector<Target> FindTargets(std::vector<fs::path> paths, ChooserMode mode, const FileTypeItem& type) {
  if (mode == ChooserMode::kSave) {
    // Saving needs one path at least, and only the first gets the extension.
    paths[0] = ForceExtension(paths[0], type);
  } else if (paths.size() == 1) {
    // Only a single path may be a name typed without its extension; of several, each is taken as
    // it is.
    paths[0] = FindWithExtension(paths[0], type).value_or(paths[0]);
  }
  // Each path becomes a Target here, and that is when the disk is asked.
  return {paths.begin(), paths.end()};
}

bool RefuseFolder(const fs::path& folder) {
  return Refuse(kAlertNoSuchFolder, MakeValidUtf8(folder.native()));
}

bool ConfirmSaving(const Target& target, const FileTypeItem& type, const FileDialogRequest& request) {
  const fs::path& path = target.path;
  const fs::path folder = path.parent_path();
  if (!target.hasFolder) return RefuseFolder(folder);
  if (!HasName(path)) return Refuse(kAlertNameIsMissing, "." + type.extensions.front().LowerCaseText());
  if (!target.mayBeWritten) return Refuse(kAlertFolderIsProtected, MakeValidUtf8(folder.native()));
  if (target.isFolder) return Refuse(kAlertNameIsTaken, ReduceToFileName(path));
  // The caller's check comes before the question about replacing, so nobody agrees to replace a
  // file that is then refused. A failure in the check is reported and keeps the choice from being
  // accepted.
  return (!request.check || ReportFailures([&] { request.check(path); })) && ConfirmReplaceFile(path);
}

bool ConfirmOpening(const Target& target) {
  if (!target.hasFolder) return RefuseFolder(target.path.parent_path());
  return target.isFile || Refuse(kAlertNoSuchFile, ReduceToFileName(target.path));
}

int32_t HelpTopicFor(ChooserMode mode) {
  return mode == ChooserMode::kSave ? kHelpOnSavingFiles : kHelpOnOpeningFiles;
}

class ChooserWithHelp : public platform::FileChooser {
public:
  explicit ChooserWithHelp(const platform::ChooserRequest& request)
      : FileChooser(request), topic_(HelpTopicFor(request.mode)) {}

  // The help alone gives the verdict; the base class is not asked.
  platform::Verdict OnKey(const platform::KeyEvent& key) override { return OfferKeyToHelp(key, topic_); }

private:
  int32_t topic_;
};

// One chooser from its opening to its answer.
class FileDialog {
public:
  explicit FileDialog(const FileDialogRequest& request) : request_(request), chooser_(ChooserRequest()) {}

  std::optional<FileChoice> Pose() {
    // Lasts until Pose returns, so the program counts as modal for as long as the chooser is up.
    const ModalState::Scope level(ModalKind::kBusy);
    // Taken before the user can resize anything, for the comparison in RememberForPhotos.
    const LongPoint size = chooser_.Size();
    chooser_.Show();
    EventLoop().RunLoopUntil([this] { return chooser_.IsAnswered(); });
    // Happens after a cancel too, so the place and the order are kept even if nothing was chosen.
    if (request_.pictures) RememberForPhotos(size);
    return chooser_.Choice();
  }

private:
  void RememberForPhotos(LongPoint sizeAtFirst) const {
    GetFeatures().Shared<DialogForPhotos>().place = chooser_.Bounds().TopLeft();
    // Read back as newest first for anything but 0, so kByName has to be 0 for the order to
    // survive.
    WriteAppSettingInt(kOrderKey, static_cast<int>(chooser_.Order()));
    // Otherwise a small screen would have the last word.
    if (chooser_.Size() == sizeAtFirst) return;
    WriteAppSettingInt(kHeightKey, chooser_.Size().v);
    WriteAppSettingInt(kWidthKey, chooser_.Size().h);
  }

  // Runs while chooser_ is still being constructed, so it may read request_ but must not touch the
  // chooser.
  platform::ChooserRequest ChooserRequest() {
    platform::ChooserRequest result{
        .mode = request_.mode,
        .texts = TextsFor(request_),
        .folderIcon = Icon(request_.pictures ? kIconLargeFolder : kIconFolder),
        .fileIcon = Icon(request_.pictures ? kIconLargePhoto : kIconFile),
        .places = Places(),
        .folder = StartFolder(request_.path.parent_path()),
        .name = request_.path.filename(),
        .type = request_.type,
        .hint = request_.hint,
        .options = request_.options,
        .albums = request_.albums,
        .pictures = request_.pictures,
        .order = GetAppSettingInt(kOrderKey, 0) != 0 ? platform::FolderOrder::kNewestFirst
                                                     : platform::FolderOrder::kByName,
        .size = request_.pictures ? LastSizeForPhotos() : kUsualSize,
        .place = request_.pictures ? GetFeatures().Shared<DialogForPhotos>().place : std::nullopt,
        .examine = [this, mode = request_.mode, types = request_.types](const FileChoice& choice) {
          // Uses its own copies of the mode and the types, and asks the disk without showing
          // anything. What needs the dialog and its alerts waits for the function returned below.
          const std::vector<Target> targets = FindTargets(choice.paths, mode, types.at(choice.type));
          return [this, targets](FileChoice& confirmed) { return Confirm(confirmed, targets); };
        }};
    for (const FileTypeItem& type : request_.types) {
      // `type` refers to the element in the caller's request, not to a copy, so that list must not
      // change while the chooser is up.
      result.types.push_back({type.text, [this, &type](const fs::path& file) { return Offers(type, file); }});
    }
    if (request_.mode == ChooserMode::kSave) {
      result.makeFolder = AskAndMakeFolder;
      // Bound by reference: the request is not copied and has to outlive the chooser.
      result.nameForType = std::bind_front(NameForType, std::cref(request_));
    }
    return result;
  }

  bool Offers(const FileTypeItem& type, const fs::path& file) const {
    return type.Includes(file) && (!request_.offers || request_.offers(file));
  }

  bool Confirm(FileChoice& choice, const std::vector<Target>& targets) {
    // The examined paths replace the chosen ones, since an extension may have been added: "sunset"
    // may have become "sunset.jpg".
    choice.paths.clear();
    for (const Target& target : targets) choice.paths.push_back(target.path);
    switch (request_.mode) {
      case ChooserMode::kSave: return ConfirmSaving(targets[0], request_.types.at(choice.type), request_);
      // The type set in the chooser is not binding here; the file decides.
      case ChooserMode::kOpenOne: return ConfirmOpening(targets[0]) && FindTypeForFile(choice);
      // Stops at the first file that is refused, so there is one alert and not one for each.
      case ChooserMode::kOpenSeveral: return std::ranges::all_of(targets, ConfirmOpening);
    }
    return false;
  }

  bool FindTypeForFile(FileChoice& choice) {
    const fs::path& path = choice.paths.front();
    const auto found =
        std::ranges::find_if(request_.types, [&](const auto& type) { return Offers(type, path); });
    // The first type that offers the file wins. If none does, the index is one past the last type,
    // so the choice must not be accepted.
    choice.type = found - request_.types.begin();
    if (found != request_.types.end()) return true;
    // Yes leaves the chooser open for another try, any other answer asks it to close. The file is
    // refused in both cases.
    if (AlertWithAnswer(kAlertWrongFileType, {ReduceToFileName(path)}) != kAnswerYes)
      chooser_.OnCloseRequest();
    return false;
  }

  // Declared before chooser_, whose initialiser already reads it. It is only a reference, so the
  // caller keeps the request alive.
  const FileDialogRequest& request_;
  ChooserWithHelp chooser_;
};

}  // namespace

FileChoice RunFileDialog(const FileDialogRequest& request) {
  std::optional<FileChoice> choice = FileDialog(request).Pose();
  // Callers go on only with a real choice; a cancel leaves them by way of the failure, without an
  // alert.
  if (!choice) RaiseFailure(kErrSilent);
  // StartFolder reads it the next time, as its second candidate. Of several files, the first gives
  // the folder.
  WriteAppSettingString(GetString(kStringLastFolderKey), choice->paths.front().parent_path().native());
  return std::move(*choice);
}

std::string FileSizeText(int64_t bytes) {
  constexpr int64_t kKilobyte = 1024;
  constexpr int64_t kKilobytesInATenth = 104;  // so that there are never ten
  const int64_t kilobytes = bytes / kKilobyte;
  if (kilobytes >= kKilobyte) {
    // 1,600,000 bytes are 1562 whole kilobytes: 1 megabyte and 538 left over, which makes 5
    // tenths, so 1.5. The tenths are cut off, not rounded.
    return ExpandParamText(GetIndexedString(kTextChooserMegabytes),
                           {std::to_string(kilobytes / kKilobyte),
                            {platform::GetNumberSeparators().decimal},
                            std::to_string(kilobytes % kKilobyte / kKilobytesInATenth)});
  }
  // Below 1024 bytes the exact number is shown, so a small file never reads as 0 kilobytes.
  if (kilobytes == 0) return ExpandParamText(GetIndexedString(kTextChooserBytes), {std::to_string(bytes)});
  // Rounded to the nearest: 1535 bytes give 1 and 1536 give 2.
  return ExpandParamText(GetIndexedString(kTextChooserKilobytes),
                         {std::to_string((bytes + kKilobyte / 2) / kKilobyte)});
}
