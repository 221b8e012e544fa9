/*
 * Runs the dialog in which files to open, or a name to save under, are chosen. Selecting in the
 * browser and typing in the name field both end in names_, from which ShowState() derives buttons,
 * hint, album name and preview. Accept() enters a selected folder or passes the names to Offer(),
 * which has the disk examined without blocking the loop for long. TakeFinding() then enters a
 * folder, returns to the name, or stores choice_ and sets answered_. Cancelling sets only
 * answered_, so the caller tells the two apart by choice_.
 */
#include "platform/file_chooser/file_chooser.h"

#include <algorithm>
#include <set>
#include <system_error>
#include <utility>

#include <QList>

#include "core/run_detached.h"
#include "platform/desktop.h"
#include "platform/file_chooser/parts.h"
#include "platform/folders.h"
#include "platform/qt/qt_text.h"

namespace platform {
namespace {

namespace fs = std::filesystem;
using namespace chooser;

constexpr int kPlacesWidth = 170;
// Height before width, as in all points: at least 300 high and 620 wide.
constexpr LongPoint kSmallestSize = {300, 620};
constexpr LongPoint kLargestSize = {10000, 10000};

// A path that is missing or can't be examined counts as no folder, and nothing is thrown.
bool IsFolder(const fs::path& path) {
  std::error_code ignored;
  return fs::is_directory(path, ignored);
}

// "~" and "~/a" become the home folder and "a" in it. "~a" stays as it is, being an ordinary file
// name.
fs::path WithHomeFilledIn(const fs::path& name) {
  const std::string& text = name.native();
  return text == "~" || text.starts_with("~/") ? fs::path(HomeFolder().native() + text.substr(1)) : name;
}

}  // namespace

// The callbacks given to finding_ and browser_ use members that are built later, such as types_,
// so neither may be called before the body runs. At least one type is needed, as ChosenType()
// falls back to index 0.
FileChooser::FileChooser(ChooserRequest request)
    : Window({.kind = WindowKind::kAlert, .resizable = true}),
      request_(std::move(request)),
      finding_([this](const Finding& finding) { TakeFinding(finding); }),
      browser_(*this, request_,
               [this](const fs::path& file) { return request_.types[ChosenType()].includes(file); }),
      cancel_(request_.texts.cancel),
      accept_(request_.texts.accept) {
  if (request_.pictures) preview_.emplace(*this, request_);
  AddControls();

  browser_.onSelect = [this] { SelectionChanged(); };
  browser_.onOpenFiles = [this] { Accept(); };
  name_.onEdit = [this] { NameEdited(); };
  name_.onKey = [this](const KeyEvent& key) {
    if (key.key == Key::kDown) browser_.FocusList();
    return key.key == Key::kDown;
  };
  types_.onChoose = [this] { TypeChanged(); };
  cancel_.onClick = [this] { OnCloseRequest(); };
  accept_.onClick = [this] { Accept(); };

  SetTitle(request_.texts.title);
  SetBackground(look::kFace);
  SetSize(LongRect::FromPoints(kSmallestSize, request_.size).Pin(LargestDialogSize()));
  SetSizeLimits(kSmallestSize, kLargestSize);
  if (request_.place) MoveTo(*request_.place);
  OnResize();

  // Entering a folder calls onSelect, so the handlers must be set by now. The name comes last
  // because, when opening, a selection without files empties the name field.
  browser_.Enter(request_.folder);
  ShowOptions();
  ProposeName();
}

// The screen may be smaller than it was.
void FileChooser::MoveTo(LongPoint place) {
  const LongRect usable = ScreenOf(LongRect::At(place, Size())).usable;
  // The corners at which the whole dialog fits. With a usable height from 0 to 1000 and a dialog
  // 400 high, the top is pinned to between 0 and 600.
  const LongRect places{usable.top, usable.left, usable.bottom - Size().v, usable.right - Size().h};
  SetBounds(LongRect::At(places.Pin(place), Size()));
}

void FileChooser::AddControls() {
  nameLabel_.SetCaption(request_.texts.name);
  typeLabel_.SetCaption(request_.texts.type);
  for (Label* label : {&nameLabel_, &typeLabel_}) label->SetAlignment(Alignment::kRight);

  std::vector<DropDownList::Item> items;
  for (const ChooserType& type : request_.types) items.push_back({type.name});
  types_.SetItems(items);
  types_.Choose(static_cast<int>(request_.type));
  hint_.SetColor(look::kSoft);
  hint_.SetShown(false);
  cancel_.SetCancel(true);
  accept_.SetDefault(true);

  std::vector<Control*> controls = {&nameLabel_, &name_, &typeLabel_, &types_, &hint_};
  for (ChooserOption& option : request_.options) {
    CheckBox& box = *options_.emplace_back(std::make_unique<CheckBox>(option.caption));
    // Holds references to the option and its box. The options in request_ must therefore not be
    // added to or moved from here on; the boxes are allocated singly, so they stay put while
    // options_ grows.
    box.onClick = [&option, &box] { option.checked = box.IsChecked(); };
    controls.push_back(&box);
  }
  for (Control* control : controls) control->SetWindow(this);
  if (request_.albums) {
    albums_.emplace(*this, request_);
    albums_->onResize = [this] { OnResize(); };
  }
  cancel_.SetWindow(this);
  accept_.SetWindow(this);
}

// Each Take call cuts its piece off the area, so the order of the calls is the layout. The folder
// row is taken before the preview and so runs above both preview and list. The preview gets at
// most two fifths of what is left: 160 of 400.
void FileChooser::OnResize() {
  constexpr int kMargin = look::kDialogMargin;
  LongRect area{kMargin, kMargin, Size().v - kMargin, Size().h - kMargin};
  LongRect buttons = TakeBottom(area, look::kButtonHeight, look::kGroupGap);
  accept_.SetBounds(TakeRight(buttons, WidthOf(accept_)));
  cancel_.SetBounds(TakeRight(buttons, WidthOf(cancel_)));

  const LongRect places = TakeLeft(area, kPlacesWidth, look::kGroupGap);
  LayOutBottom(area);
  const LongRect folderRow = TakeTop(area, look::kButtonHeight);
  if (preview_)
    preview_->SetBounds(
        TakeRight(area, std::min(PreviewPane::kWidth, area.Width() * 2 / 5), look::kGroupGap));
  browser_.SetBounds(places, folderRow, area);
}

// Fills the area from the bottom up: album, options, hint, type, name. The options are walked
// backwards so that the first ends up on top. On return, area is what remains for the rows above.
void FileChooser::LayOutBottom(LongRect& area) {
  const int labelWidth = std::max(WidthOf(nameLabel_), WidthOf(typeLabel_));
  const auto addRow = [&](Control* label, Control& control, int height) {
    LongRect row = TakeBottom(area, height);
    const LongRect labelPlace = TakeLeft(row, labelWidth);
    if (label) label->SetBounds(labelPlace);
    control.SetBounds(row);
  };
  if (albums_) {
    LongRect row = TakeBottom(area, albums_->Height());
    TakeLeft(row, labelWidth);
    albums_->SetBounds(row);
  }
  for (auto box = options_.rbegin(); box != options_.rend(); ++box) addRow(nullptr, **box, look::kRowHeight);
  if (hint_.IsShown()) addRow(nullptr, hint_, look::kRowHeight);
  addRow(&typeLabel_, types_, look::kFieldHeight);
  addRow(&nameLabel_, name_, look::kFieldHeight);
  area.bottom -= look::kGroupGap - look::kGap;
}

void FileChooser::OnPaint(const Region& /*update*/) {
  Content().Fill(kBlackPixel | look::kFace);
  if (preview_) preview_->Paint();
}

void FileChooser::TypeChanged() {
  // A choice still being examined was made for the former type and must not be taken now.
  finding_.Forget();
  FitNameToType();
  browser_.Refresh();
  ShowOptions();
  ShowState();
}

// Several names are left alone. SetNames() also marks the name as no longer typed.
void FileChooser::FitNameToType() {
  if (request_.nameForType && names_.size() == 1) SetNames({request_.nameForType(names_[0], ChosenType())});
}

std::optional<size_t> FileChooser::FindTypeOf(const fs::path& name) const {
  const auto includesName = [&](const ChooserType& type) { return type.includes(name); };
  // The chosen type goes first, so a name that fits several types doesn't switch away from it.
  if (includesName(request_.types[ChosenType()])) return ChosenType();
  const auto found = std::ranges::find_if(request_.types, includesName);
  if (found == request_.types.end()) return std::nullopt;
  return found - request_.types.begin();
}

// A typed ending chooses its type, also in front of the ending that the field keeps.
void FileChooser::FollowTypedEnding() {
  constexpr size_t kLongestEnding = 5;  // ".jpeg"; anything longer is a part of the name
  if (request_.mode != ChooserMode::kSave || !isTyped_ || names_.empty()) return;
  // With types for ".png" and ".jpg", "a.png.jpg" is first tried as "a.png", which chooses the
  // first type and becomes the name. "a.png" is first tried as "a", which fits neither, and then
  // as it stands.
  for (const fs::path& name : {fs::path(names_[0]).replace_extension(), names_[0]}) {
    const std::optional<size_t> type = FindTypeOf(name);
    if (!type || name.extension().native().size() > kLongestEnding) continue;
    if (type == ChosenType() && name == names_[0]) return;
    types_.Choose(static_cast<int>(*type));
    names_ = {name};
    return TypeChanged();
  }
}

// A type that rules an option out wins over one that forces it. option.checked isn't written here,
// so the user's own tick can return with the next type.
void FileChooser::ShowOptions() {
  if (albums_) albums_->TypeChanged(ChosenType());
  for (size_t i = 0; i < options_.size(); ++i) {
    const ChooserOption& option = request_.options[i];
    const bool isForced = option.isForcedBy && option.isForcedBy(ChosenType());
    const bool isRuledOut = option.isRuledOutBy && option.isRuledOutBy(ChosenType());
    options_[i]->SetChecked((option.checked || isForced) && !isRuledOut);
    options_[i]->SetEnabled(!isForced && !isRuledOut);
  }
}

void FileChooser::ShowHint() {
  std::string hint = request_.hint ? request_.hint(ChosenType()) : std::string();
  if (finding_.IsWaiting()) hint = request_.texts.silentFolder;
  hint_.SetText(hint);
  // The hint takes up a row only while it is shown, so the layout is redone just when it appears
  // or goes.
  if (hint_.IsShown() == !hint.empty()) return;
  hint_.SetShown(!hint.empty());
  OnResize();
}

// Also runs whenever the browser fills its list. Folders never become names; when opening, a
// selection without files therefore clears the field.
void FileChooser::SelectionChanged() {
  const std::vector<FolderEntry> selection = browser_.Selection();
  std::vector<fs::path> files;
  for (const FolderEntry& entry : selection) {
    if (!entry.isFolder) files.push_back(entry.name);
  }
  // Whoever goes on choosing no longer waits for the last choice.
  if (!selection.empty() || browser_.Folder() != offeredFrom_) finding_.Forget();
  // A name to save under goes with the user from folder to folder.
  if (files.empty() && request_.mode == ChooserMode::kSave) return ShowState();
  SetNames(std::move(files));
}

void FileChooser::NameEdited() {
  const std::string text = name_.Text();
  finding_.Forget();
  isTyped_ = true;
  names_.clear();
  previewed_ = 0;
  // The text is one name, even with commas in it. Blanks alone are none, which leaves nothing to
  // accept.
  if (text.find_first_not_of(' ') != std::string::npos) names_.push_back(WithHomeFilledIn(text));
  // A folder that stayed selected would be entered by Accept() in place of the typed name.
  browser_.ClearSelection();
  ShowState();
}

void FileChooser::SetNames(std::vector<fs::path> names) {
  // Of several, the one that was just added is previewed.
  const std::set<fs::path> before(names_.begin(), names_.end());
  names_ = std::move(names);
  isTyped_ = false;
  const auto isNew = [&](const fs::path& name) { return !before.contains(name); };
  const auto added = std::find_if(names_.rbegin(), names_.rend(), isNew);
  // Turns the reverse iterator into an index. If c joins a and b, it is found at once and gives 3
  // - 0 - 1 = 2. With nothing new, or no names at all, the index is 0.
  previewed_ = added == names_.rend() ? 0 : names_.rend() - added - 1;

  std::string text;
  for (const fs::path& name : names_) text += (text.empty() ? "" : ", ") + ShownName(name);
  name_.SetText(text);
  ShowState();
}

void FileChooser::ProposeName() {
  SetNames(request_.name.empty() ? std::vector<fs::path>() : std::vector{request_.name});
  FitNameToType();
  SelectName();
}

// Typing replaces the name; when saving, it leaves the extension.
void FileChooser::SelectName() {
  name_.TakeFocus();
  name_.SelectAll();
  if (request_.mode != ChooserMode::kSave || names_.empty()) return;
  const fs::path stem = fs::path(name_.Text()).replace_extension();
  // The field counts characters and not bytes: the stem of "é.jpg" is one character, though UTF-8
  // needs two bytes for it.
  name_.Select(0, static_cast<int>(ToQString(stem.native()).toUcs4().size()));
}

void FileChooser::ShowState() {
  const bool entersFolder = SelectedFolder().has_value();
  accept_.SetCaption(entersFolder ? request_.texts.enterFolder : request_.texts.accept);
  // While a choice is being examined the button is off, so the same choice isn't offered twice.
  accept_.SetEnabled((entersFolder || !names_.empty()) && !finding_.IsWaiting());
  ShowHint();

  if (albums_) albums_->FollowName(name_.Text());
  const std::vector<fs::path> paths = NamedPaths();
  // NamedPaths() gives one path for each name, in the same order, so previewed_ fits both lists.
  if (preview_) preview_->ShowFile(paths.empty() ? fs::path() : paths[previewed_]);
}

std::vector<fs::path> FileChooser::NamedPaths() const {
  std::vector<fs::path> paths;
  // A name that is an absolute path replaces the folder altogether, and ".." is resolved by text
  // alone, without asking the disk.
  for (const fs::path& name : names_) paths.push_back((browser_.Folder() / name).lexically_normal());
  return paths;
}

std::optional<fs::path> FileChooser::SelectedFolder() const {
  const std::vector<FolderEntry> selection = browser_.Selection();
  if (selection.size() != 1 || !selection[0].isFolder) return std::nullopt;
  return browser_.Folder() / selection[0].name;
}

void FileChooser::Accept() {
  if (const auto folder = SelectedFolder()) return browser_.Enter(*folder);
  // May change both the type and the names, so the paths are put together only afterwards.
  FollowTypedEnding();
  if (!names_.empty()) Offer(NamedPaths());
}

void FileChooser::Offer(std::vector<fs::path> paths) {
  offered_ = {std::move(paths), ChosenType(), {}};
  for (const auto& box : options_) offered_.options.push_back(box->IsChecked());
  if (albums_) offered_.album = albums_->Entry();
  offeredFrom_ = browser_.Folder();

  // The work gets copies and no pointer to the dialog, as a slow disk may answer after the dialog
  // has gone. examine must be able to run outside the event loop's thread.
  const bool isTaken = finding_.Take(RunDetached([choice = offered_, examine = request_.examine] {
    if (choice.paths.size() == 1 && IsFolder(choice.paths[0])) return Finding{.isFolder = true};
    return Finding{.confirm = examine(choice)};
  }));
  // If the answer came in time, TakeFinding() has already run and updated everything. Otherwise
  // this shows that the folder is silent and turns the button off.
  if (!isTaken) ShowState();
}

void FileChooser::TakeFinding(const Finding& finding) {
  FileChoice choice = std::move(offered_);
  // The answer has left finding_ by now, so this takes the waiting hint away and lets the user
  // accept again.
  ShowState();
  if (finding.isFolder) {
    browser_.Enter(choice.paths[0]);
    return ProposeName();
  }
  // A refusal keeps the dialog open, with the name selected for another try.
  if (!finding.confirm(choice)) return SelectName();
  choice_ = std::move(choice);
  answered_ = true;
}

}  // namespace platform
