#pragma once

#include <cstdint>
#include <filesystem>
#include <optional>
#include <string>
#include <vector>

#include "codes/types.h"
#include "core/weak_ref.h"
#include "foundation/files/file_trace.h"
#include "framework/events/command.h"

// "layers, words and description".
std::string InWords(const std::vector<ListItem>& things);

// What a document holds at one time. No two changes, of whatever documents, lead to the same state, so that
// equal states mean equal contents.
enum class DocumentState : uint64_t {};

// Answers whether a document is safe: whether some file holds all that it holds now.
//
//   - Each change gives the document a new state, and Undo goes back to the earlier one.
//   - Each file that is read or written for the document, be it its own, a copy or one in the tray, notes
//     which state it holds, what it leaves out, and how it was left.
//   - The document is safe while one of them, still as it was left, holds the present state whole. A file
//     on a disk that is gone, such as a stick that was pulled out, counts as if it were there.
//
// So whoever saves, deletes, undoes or closes has nothing to keep up to date, and nobody can say that a
// document is safe when it is not.
class DocumentSafety {
public:
  // A new document holds work that no file has.
  DocumentSafety();

  DocumentState State() const { return state_; }

  // The question
  bool IsSafe() const { return IsSafe(state_); }
  bool IsSafe(DocumentState state) const;
  // The same for one of its files alone. Without a path: whether the document needs none.
  bool IsWholeIn(const std::filesystem::path& file) const;
  // Whether the document has changed since that file was read or written. True for any other file.
  bool IsNewerThan(const std::filesystem::path& file) const;
  // Whether another program has written that file since then.
  bool IsReplaced(const std::filesystem::path& file) const;
  // As that file is now. Nothing if it is gone.
  std::optional<int64_t> SizeOf(const std::filesystem::path& file) const;
  // The file that it was last read from or saved to, other than as a copy. It stays so when the document is
  // detached from it. Empty if there is none.
  const std::filesystem::path& Home() const { return home_; }
  // Whether the path leads there. It never waits for the disk that the home lies on.
  bool IsHome(const std::filesystem::path& file) const;
  // What the user would lose, for a question. `what` goes after "save": it is either the photo or the
  // changes.
  struct Loss {
    std::string what;
    std::string why;
  };
  Loss DescribeLoss(const std::string& title) const;

  // Changes
  // Commands tell of theirs by notifying the document. Whatever else changes it calls this by itself.
  void Change(ChangeNumber change = {}, const TCommand* cause = nullptr);
  // What the program did to the document since `earlier` was for its own purposes, and nothing to miss: a
  // file that holds that state is as good as one that holds this. It merges layers, for instance.
  void CountAs(DocumentState earlier);

  // While the document shows less than it stands for, as a small picture of a large photo does, its files
  // lack that too, and none of them becomes its own.
  void SetMissing(std::vector<ListItem> missing) { missingHere_ = std::move(missing); }
  bool IsStandIn() const { return !missingHere_.empty(); }

  // Files
  enum class Role { kHome, kCopy };
  // It holds the present state but for its `missing`, such as "layers".
  void NoteFile(const FileTrace& trace, Role role, std::vector<ListItem> missing = {});
  // It was replaced by something that can't be opened again, or will not stay.
  void ForgetFile(const std::filesystem::path& file);
  // The present state needs none: it is empty, or another program keeps it.
  void NeedsNoFile();

private:
  struct File {
    FileTrace trace;
    DocumentState state;
    std::vector<ListItem> missing;
  };
  // A command that may still be undone and redone.
  struct Step {
    TWeakRef<const TCommand> command;
    DocumentState before;
    DocumentState after;
  };

  const File* FindFile(const std::filesystem::path& file) const;
  std::vector<const File*> FilesOf(DocumentState state) const;

  DocumentState state_;
  DocumentState keptElsewhere_{};
  std::vector<ListItem> missingHere_;
  std::vector<Step> steps_;
  std::vector<File> files_;
  std::filesystem::path home_;
};
