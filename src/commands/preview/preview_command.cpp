/*
 * Keeps the change in step with the dialog and takes it back however that ends: a failure, such as
 * Cancel, waits until RemoveEffect has run.
 */
#include "commands/preview/preview_command.h"

#include "core/failure.h"
#include "framework/dialogs/form.h"

void TPreviewCommand::PoseWithParameters(Form& form, TSettingsRecord& position, bool& preview) {
  const auto follow = [&] { preview ? ApplyEffect() : RemoveEffect(); };
  form.Check("prev"_code, preview);
  form.OnChange(follow).AllowReset();

  const std::optional<Failure> failure = Protect([&] {
    follow();
    form.Run(position);
  });
  RemoveEffect();
  if (failure) throw *failure;
}
