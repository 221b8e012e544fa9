#pragma once

#include <cstdint>
#include <filesystem>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "framework/documents/save_kind.h"
#include "framework/windows/window.h"

// What a copy that the user has saved holds of the document.
enum class CopyHolds { kAll, kLess };

// What the user opens, changes and saves. It stands between its windows and the application in the target
// chain, and it needs neither of them. Questions are asked through foundation's services.
class TDocument : public TWindowOwner {
public:
  ~TDocument() override;

  const std::string& GetTitle() const { return title_; }
  virtual void SetTitle(std::string title);

  // A command that names the document as its objectToNotify counts 1, and undoing it -1.
  int32_t GetChangeCount() const { return changeCount_; }
  void SetChangeCount(int32_t count);
  // Whether closing would lose something.
  virtual bool NeedsSaving() const { return changeCount_ != 0 && !HasCopyThatHolds(CopyHolds::kAll); }
  // Whether its file, if it has one, differs from it. A copy makes no difference to that.
  bool IsChanged() const { return changeCount_ != 0 || NeedsSaving(); }
  // Closing need not ask then, or else says what the copy lacks. It counts until the next change, and while
  // nobody deletes or replaces its file.
  void NoteCopy(CopyHolds holds, const std::filesystem::path& file = {});
  // That of the last copy, if it was noted.
  std::filesystem::path FileOfCopy() const { return copy_ ? copy_->file : std::filesystem::path(); }

  virtual bool IsForFile(const std::filesystem::path& /*path*/) const { return false; }

  // The window must have been made with this document as its owner.
  TWindow& AddWindow(std::unique_ptr<TWindow> window);
  // Oldest first.
  std::vector<TWindow*> Windows() const;
  void ShowWindows();
  // Closing the last one closes the document.
  void WindowWantsToClose(TWindow& window) override;

  // When one of these is cancelled it fails silently. Any other failure names the operation and the file
  // or the document. Either way the document and its file are as they were.
  virtual void SaveDocument(SaveKind kind) = 0;
  virtual void Revert() = 0;
  // Offers to save, closes the windows and leaves the application's list, which frees the document when the
  // running handlers have returned. Dependents hear kChangeClosing.
  void Close();

protected:
  TDocument();

  // For a derived destructor, so that views and commands go while all that they refer to is still there.
  void FreeWindowsAndCommands();

  void Changed(ChangeNumber change, TRootObject& sender, TCommand* cause) override;
  void DoCommand(CommandNumber number) override;
  void DoSetupMenus() override;

private:
  struct SavedCopy {
    CopyHolds holds;
    std::filesystem::path file;
    std::optional<std::filesystem::file_time_type> written;
  };

  bool HasCopyThatHolds(CopyHolds holds) const;
  int AskSaveChanges() const;
  void OfferToSave();
  void AskAndRevert();

  std::string title_;
  int32_t changeCount_ = 0;
  std::optional<SavedCopy> copy_;
  int32_t changesSinceCopy_ = 0;
  std::vector<std::unique_ptr<TWindow>> windows_;
};
