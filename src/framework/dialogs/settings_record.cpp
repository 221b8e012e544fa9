/*
 * Poses a dialog where it was last left and notes where it ends up, whatever the answer.
 */
#include "framework/dialogs/settings_record.h"

#include "core/failure.h"
#include "foundation/streams/byte_reader.h"
#include "foundation/streams/byte_writer.h"
#include "framework/windows/window.h"

FourCharCode TSettingsRecord::PoseAtSavedPosition(TWindow& dialog) {
  if (position_) dialog.SetLocation(*position_);
  const FourCharCode answer = dialog.PoseModally();
  position_ = dialog.GetFrame().TopLeft();
  return answer;
}

void TSettingsRecord::Read(TByteReader* reader) {
  // Read only to move past it, so that a subclass finds its own data next. Write always puts a
  // point there, zero if none is known.
  if (reader) reader->ReadShortPoint();
  position_.reset();
}

void TSettingsRecord::Write(TByteWriter& writer) {
  writer.WriteShortPoint(ToShortPoint(position_.value_or(LongPoint{})));
}

void RunDialogWithSettings(TSettingsRecord& settings, TWindow& dialog) {
  if (settings.PoseAtSavedPosition(dialog) != kOkItem) RaiseFailure(kErrSilent);
}
