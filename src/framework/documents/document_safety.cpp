/*
 * Numbers what a document holds and remembers which files hold the same number. Change moves the
 * state on, or back and forth when a remembered command is undone and redone; NoteFile ties a
 * file's trace to the state of that moment. The questions compare the two and look at the disk
 * through the trace each time. No verdict is stored, so an answer can differ between two calls
 * when a file has changed in between.
 */
#include "framework/documents/document_safety.h"

#include <algorithm>
#include <atomic>
#include <utility>

#include "codes/framework/documents.h"
#include "foundation/files/paths.h"
#include "foundation/resources/resources.h"
#include "foundation/text/param_text.h"
#include "foundation/text/text.h"
#include "framework/menus/menu_commands.h"

namespace {

// One counter serves all documents and hands out 1 first. The 0 of a default DocumentState is thus
// no document's state, and keptElsewhere_, which begins with it, matches nothing until NeedsNoFile
// is called.
DocumentState NewState() {
  static std::atomic<uint64_t> last = 0;
  return DocumentState{++last};
}

bool IsThere(const FileTrace& trace) {
  const FileFate fate = trace.Look();
  return fate == FileFate::kAsLeft || fate == FileFate::kDiskIsGone;
}

}  // namespace

std::string InWords(const std::vector<ListItem>& things) {
  std::string words;
  for (size_t index = 0; index < things.size(); ++index) {
    // The last gap takes kTextAnd, the others a comma: of three things, index 1 gets the comma and
    // index 2 the word. No spaces are added around the word, so the text must bring its own.
    if (index > 0) words += index + 1 == things.size() ? GetIndexedString(kTextAnd) : ", ";
    words += GetIndexedString(things[index]);
  }
  return words;
}

DocumentSafety::DocumentSafety() : state_(NewState()) {}

// The pointer leads into files_ and holds only until NoteFile or ForgetFile changes that list.
const DocumentSafety::File* DocumentSafety::FindFile(const std::filesystem::path& file) const {
  const auto found = std::ranges::find(files_, file, [](const File& known) { return known.trace.Path(); });
  return found == files_.end() ? nullptr : &*found;
}

std::vector<const DocumentSafety::File*> DocumentSafety::FilesOf(DocumentState state) const {
  std::vector<const File*> files;
  for (const File& file : files_) {
    if (file.state == state) files.push_back(&file);
  }
  return files;
}

bool DocumentSafety::IsSafe(DocumentState state) const {
  return state == keptElsewhere_ || std::ranges::any_of(FilesOf(state), [](const File* file) {
           return file->missing.empty() && IsThere(file->trace);
         });
}

bool DocumentSafety::IsWholeIn(const std::filesystem::path& file) const {
  if (file.empty()) return state_ == keptElsewhere_;
  const File* known = FindFile(file);
  return known && known->state == state_ && known->missing.empty() && IsThere(known->trace);
}

bool DocumentSafety::IsHome(const std::filesystem::path& file) const {
  const File* home = home_.empty() ? nullptr : FindFile(home_);
  // The trace decides while the home has a record. After ForgetFile only the bare paths are
  // compared, and an empty home matches nothing, not even an empty path.
  return home ? home->trace.IsOf(file) : !home_.empty() && home_ == file;
}

bool DocumentSafety::IsNewerThan(const std::filesystem::path& file) const {
  const File* known = FindFile(file);
  return !known || known->state != state_;
}

bool DocumentSafety::IsReplaced(const std::filesystem::path& file) const {
  const File* known = FindFile(file);
  return known && known->trace.Look() == FileFate::kChanged;
}

std::optional<int64_t> DocumentSafety::SizeOf(const std::filesystem::path& file) const {
  const File* known = FindFile(file);
  return known ? known->trace.SizeNow() : std::nullopt;
}

DocumentSafety::Loss DocumentSafety::DescribeLoss(const std::string& title) const {
  const Loss photo = {ExpandParamText(GetIndexedString(kTextWholeDocument), {title})};
  const auto because = [&](ListItem why, const File& file) {
    return Loss{photo.what, ExpandParamText(GetIndexedString(why),
                                            {ReduceToFileName(file.trace.Path()), InWords(file.missing)})};
  };
  const std::vector<const File*> files = FilesOf(state_);
  for (const File* file : files) {
    // For a document that is not safe, a file that is still there with the present state must lack
    // something, which InWords then names.
    if (IsThere(file->trace)) return because(kTextCopyHoldsLess, *file);
  }
  for (const File* file : files) {
    const bool isDeleted = file->trace.Look() == FileFate::kDeleted;
    // None of them is there any more, so the one noted earliest gives the reason.
    return because(isDeleted ? kTextFileIsDeleted : kTextFileIsReplaced, *file);
  }
  // No recorded file has this state, so it is the changes that would be lost.
  return {ExpandParamText(GetIndexedString(kTextChangesToDocument), {title}),
          GetIndexedString(kTextChangesAreLost)};
}

void DocumentSafety::Change(ChangeNumber change, const TCommand* cause) {
  // Must come first: the weak reference of a freed command is null and would match a change
  // without a cause below.
  std::erase_if(steps_, [](const Step& step) { return !step.command; });
  const bool isUndo = change == kCmdUndo;
  const auto known = std::ranges::find_if(steps_, [&](const Step& step) { return step.command == cause; });
  // If a command led from 1 to 2, its Undo at 2 returns to 1 and its Redo at 1 returns to 2. If
  // another change has made it 3 meanwhile, neither fits, and a new state is taken.
  if (known != steps_.end() && state_ == (isUndo ? known->after : known->before)) {
    state_ = isUndo ? known->before : known->after;
    return;
  }
  // Also after an Undo that finds other changes than its own.
  if (known != steps_.end()) steps_.erase(known);
  const DocumentState before = std::exchange(state_, NewState());
  if (cause) steps_.push_back({cause, before, state_});
}

void DocumentSafety::CountAs(DocumentState earlier) {
  for (Step& step : steps_) {
    // Otherwise Undo would not recognize the state that its command led to. If a command went from
    // 5 to 6, CountAs(5) makes its step one from 5 to 5.
    if (step.after == state_) step.after = earlier;
  }
  state_ = earlier;
}

void DocumentSafety::NoteFile(const FileTrace& trace, Role role, std::vector<ListItem> missing) {
  // Keeps one record for a path, so that FindFile can't come upon an outdated one.
  ForgetFile(trace.Path());
  missing.insert(missing.end(), missingHere_.begin(), missingHere_.end());
  files_.push_back({trace, state_, std::move(missing)});
  if (role == Role::kHome) home_ = trace.Path();
}

// Leaves home_ alone, so Home and IsHome still answer for a file that has no record any more.
void DocumentSafety::ForgetFile(const std::filesystem::path& file) {
  std::erase_if(files_, [&](const File& known) { return known.trace.Path() == file; });
}

void DocumentSafety::NeedsNoFile() {
  // Holds for this one state: the next change leaves it behind, and an Undo may come back to it.
  keptElsewhere_ = state_;
}
