#pragma once

#include <cstdint>
#include <optional>

#include "core/geometry.h"
#include "foundation/preferences/preference_section.h"

class TWindow;

// Where the user left a dialog. It opens there again for the rest of the run, and centred in the next:
// the screens may have changed by then. A subclass adds what else the dialog remembers.
class TSettingsRecord : public TPreferenceSection {
public:
  explicit TSettingsRecord(FourCharCode code, int16_t version = 1) : TPreferenceSection(code, version) {}

  // Answers as PoseModally does.
  FourCharCode PoseAtSavedPosition(TWindow& dialog);

  void Read(TByteReader* reader) override;
  void Write(TByteWriter& writer) override;

private:
  std::optional<LongPoint> position_;
};

// Poses the dialog; any answer but kOkItem cancels the caller's work silently.
void RunDialogWithSettings(TSettingsRecord& settings, TWindow& dialog);
