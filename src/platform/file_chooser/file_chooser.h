#pragma once

#include <filesystem>
#include <memory>
#include <optional>
#include <vector>

#include "platform/controls/buttons.h"
#include "platform/controls/label.h"
#include "platform/controls/lists.h"
#include "platform/controls/text_fields.h"
#include "platform/file_chooser/album_pane.h"
#include "platform/file_chooser/awaited.h"
#include "platform/file_chooser/folder_browser.h"
#include "platform/file_chooser/preview_pane.h"
#include "platform/file_chooser/request.h"
#include "platform/window.h"

namespace platform {

// Keeps input from all other windows while it is shown. Whoever shows it runs the loop:
//
//   FileChooser chooser(request);
//   chooser.Show();
//   RunUntil([&] { return chooser.IsAnswered(); });
class FileChooser : public Window {
public:
  explicit FileChooser(ChooserRequest request);

  bool IsAnswered() const { return answered_; }
  // Nothing unless the user has chosen.
  const std::optional<FileChoice>& Choice() const { return choice_; }
  FolderOrder Order() const { return browser_.Order(); }

  void OnPaint(const Region& update) override;
  void OnResize() override;
  void OnCloseRequest() override { answered_ = true; }

private:
  void MoveTo(LongPoint place);
  void AddControls();
  void LayOutBottom(LongRect& area);

  size_t ChosenType() const { return types_.Chosen().value_or(0); }
  void TypeChanged();
  void FitNameToType();
  std::optional<size_t> FindTypeOf(const std::filesystem::path& name) const;
  void FollowTypedEnding();
  void ShowOptions();
  void ShowHint();

  void SelectionChanged();
  void NameEdited();
  void SetNames(std::vector<std::filesystem::path> names);
  void ProposeName();
  void SelectName();
  void ShowState();
  std::vector<std::filesystem::path> NamedPaths() const;
  std::optional<std::filesystem::path> SelectedFolder() const;

  // What the disk says of a choice.
  struct Finding {
    bool isFolder = false;  // which is then entered
    ConfirmChoice confirm;
  };

  void Accept();
  void Offer(std::vector<std::filesystem::path> paths);
  void TakeFinding(const Finding& finding);

  ChooserRequest request_;
  // What the name field stands for. Its text may not be able to say: several files, a name that is not UTF-8.
  std::vector<std::filesystem::path> names_;
  bool isTyped_ = false;
  size_t previewed_ = 0;  // which of them
  FileChoice offered_;
  std::filesystem::path offeredFrom_;  // the folder that was open
  chooser::Awaited<Finding> finding_;
  bool answered_ = false;
  std::optional<FileChoice> choice_;

  FolderBrowser browser_;
  std::optional<PreviewPane> preview_;
  Label nameLabel_;
  TextField name_;
  Label typeLabel_;
  DropDownList types_;
  Label hint_;
  std::vector<std::unique_ptr<CheckBox>> options_;
  std::optional<AlbumPane> albums_;
  PushButton cancel_;
  PushButton accept_;
};

}  // namespace platform
