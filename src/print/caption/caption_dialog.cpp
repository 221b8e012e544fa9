/*
 * Edits the description in a photo's record and turns the change into a command. EditCaption
 * copies the caption, lets AskForDescription change the copy in a form, and posts
 * TChangeCaptionCommand if the copy then differs from the document. To the command a blank caption
 * and a missing one are the same: either leaves the photo without a caption.
 */
#include "print/caption/caption_dialog.h"

#include <algorithm>
#include <optional>
#include <utility>

#include "codes/print/caption.h"
#include "commands/base/image_command.h"
#include "document/image/image_document.h"
#include "document/view/photo_commands.h"
#include "framework/dialogs/form.h"

namespace {

constexpr FourCharCode kCaptionPosition = "cptn"_code;

// A title is proposed as the name of the file, and must not lead into a folder.
std::string TitleFromObjectName(std::string name) {
  std::replace(name.begin(), name.end() - 1, ':', '-');
  std::ranges::replace(name, '/', '-');
  return name;
}

// A photo without a file also takes its title from the record.
class TChangeCaptionCommand final : public TImageCommand {
public:
  TChangeCaptionCommand(TImageDocument& document, const TImageCaption& caption)
      : TImageCommand(kCmdCaption, document) {
    // Stays empty for a blank caption, so that Do removes the caption from the record instead of
    // storing a blank one.
    if (caption != TImageCaption()) otherCaption_ = caption;
    if (document.GetFileHandler().Origin().empty() && !caption.objectName.empty()) {
      otherTitle_ = TitleFromObjectName(caption.objectName);
    }
  }

private:
  void Do() override {
    // The swap leaves the old value in the command, so a second Do brings it back. The title below
    // is exchanged to the same end.
    std::swap(Document().Properties().caption, otherCaption_);
    if (otherTitle_) Document().SetTitle(std::exchange(*otherTitle_, Document().GetTitle()));
  }

  std::optional<TImageCaption> otherCaption_;
  std::optional<std::string> otherTitle_;
};

}  // namespace

void AskForDescription(std::optional<TImageCaption>& caption) {
  TImageCaption edited = caption.value_or(TImageCaption());
  Form form(kViewCaption);
  form.Text("tevw"_code, edited.text);
  form.Run(GetFeatures().SectionWithCode<TSettingsRecord>(kCaptionPosition));
  if (edited == caption.value_or(TImageCaption())) return;
  // If clearing the text leaves nothing else in the caption, the caption itself goes; one with
  // other fields stays, with its text empty.
  caption = edited == TImageCaption() ? std::nullopt : std::optional(edited);
}

void EditCaption(TImageDocument& document) {
  std::optional<TImageCaption> caption = document.Properties().caption;
  AskForDescription(caption);
  if (caption != document.Properties().caption)
    PostEvent(std::make_unique<TChangeCaptionCommand>(document, caption.value_or(TImageCaption())));
}

void InstallCaptionDialog(Features& features) {
  features.Section<TSettingsRecord>(kCaptionPosition);
  PhotoCommandsOf(features).Add(kCmdCaption, kAlways,
                                [](const ViewMenuState& state) { EditCaption(state.document); });
}
