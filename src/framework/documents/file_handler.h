#pragma once

#include <filesystem>
#include <functional>
#include <optional>
#include <vector>

#include "core/failure.h"
#include "framework/documents/save_kind.h"

class TDiskFile;
class TDocument;

// Knows the file of one document, and is the only way to read and write it.
class TFileHandler {
public:
  TFileHandler(const TFileHandler&) = delete;
  TFileHandler& operator=(const TFileHandler&) = delete;
  virtual ~TFileHandler() = default;

  // The document was read from a file or saved to one.
  bool HasFile() const { return !path_.empty(); }
  // Absolute; symbolic links are left in it. Empty without a file.
  const std::filesystem::path& Path() const { return path_; }
  bool IsForFile(const std::filesystem::path& path) const;
  // Makes it a document without a file, so that Save asks for a name; `origin`, if any, is the one it offers.
  void DetachFromFile(std::filesystem::path origin = {});
  // Its file, or else the one that it was detached from. May be empty.
  const std::filesystem::path& Origin() const { return HasFile() ? path_ : origin_; }
  // Somebody else has written the file that the document was last read from or saved to. False when it is
  // gone.
  bool IsModifiedOnDisk() const;
  // If so, tells the user what going on would do, and fails silently unless they agree.
  void ConfirmIfChangedOnDisk(ListItem consequence, ListItem goOnButton) const;

  // Replaces the document's contents, all or nothing. The file becomes its own and gives it its title.
  void ReadDocument(const std::filesystem::path& path);
  // The same from the file that it was last read from or saved to. A document without one of its own stays
  // so.
  void Revert();
  // Fails if the file belongs to another open document, be it detached from it or not.
  void CheckSaveTarget(const std::filesystem::path& path) const;
  // With the dialogs that it takes.
  virtual void Save(SaveKind kind) = 0;

protected:
  explicit TFileHandler(TDocument& document) : document_(document) {}

  // Must leave the document as it is if it fails.
  virtual void DoRead(TDiskFile& file) = 0;
  virtual void DoRevert(TDiskFile& file) { DoRead(file); }

  // Lets `write` fill a new file, which takes the place of `path` when it is whole. Unless it is a copy, it
  // is then the document's file. The file of another open document is refused. `missing` is what the file
  // leaves out, or nothing if it can't be opened again.
  void WriteSafely(const std::filesystem::path& path, SaveKind kind,
                   const std::optional<std::vector<ListItem>>& missing,
                   const std::function<void(TDiskFile&)>& write);

private:
  void AdoptFile(const std::filesystem::path& path);

  TDocument& document_;
  std::filesystem::path path_;
  std::filesystem::path origin_;
};

// What the alert says could not be done.
FailureMessage SaveOperationOf(SaveKind kind);
