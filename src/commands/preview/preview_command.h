#pragma once

#include "commands/base/image_command.h"

class Form;
class TSettingsRecord;

// A change that costs so little that its dialog shows it by really making it: a layer's opacity, say. For a
// change of pixels see filter_dialog.h.
class TPreviewCommand : public TImageCommand {
public:
  using TImageCommand::TImageCommand;

  // Runs the dialog, whose fields are bound to the command's values, and keeps the photo in step while its
  // box 'prev' is checked. Afterwards the photo is as it was, and the caller posts the command. Cancel fails
  // silently.
  void PoseWithParameters(Form& form, TSettingsRecord& position, bool& preview);

protected:
  // Both may be called twice in a row.
  virtual void ApplyEffect() = 0;
  virtual void RemoveEffect() = 0;

  void Do() override { ApplyEffect(); }
  void Undo() override { RemoveEffect(); }
};
