#pragma once

#include <filesystem>
#include <memory>
#include <string>
#include <vector>

#include "framework/documents/document_safety.h"
#include "framework/documents/save_kind.h"
#include "framework/windows/window.h"

// What the user opens, changes and saves. It stands between its windows and the application in the target
// chain, and it needs neither of them. Questions are asked through foundation's services.
class TDocument : public TWindowOwner {
public:
  ~TDocument() override;

  const std::string& GetTitle() const { return title_; }
  virtual void SetTitle(std::string title);

  DocumentSafety& Safety() { return safety_; }
  const DocumentSafety& Safety() const { return safety_; }
  // Whether closing would lose something.
  virtual bool NeedsSaving() const { return !safety_.IsSafe(); }
  // Whether Save has something to do: a copy elsewhere makes no difference to that.
  virtual bool IsChanged() const { return NeedsSaving(); }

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
  // For whoever has put the question already, or used up the document.
  void CloseUnasked();

protected:
  TDocument();

  // For a derived destructor, so that views and commands go while all that they refer to is still there.
  void FreeWindowsAndCommands();

  void Changed(ChangeNumber change, TRootObject& sender, TCommand* cause) override;
  void DoCommand(CommandNumber number) override;
  void DoSetupMenus() override;

private:
  int AskSaveChanges() const;
  void OfferToSave();
  void AskAndRevert();

  std::string title_;
  DocumentSafety safety_;
  std::vector<std::unique_ptr<TWindow>> windows_;
};
