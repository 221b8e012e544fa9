/*
 * Holds the behaviour that tools share: which tool answers under the keys held, which cursor is
 * shown, and how settings reach the preferences. Changes are announced through the signals of the
 * tool box. Read and Write both run ExchangeSettings, so a subclass lists its fields once for both
 * directions.
 */
#include "tools/base/tool.h"

#include <utility>

#include "graphics/drawing/pictures.h"
#include "platform/input.h"
#include "shell/preferences_record.h"
#include "tools/base/tool_box.h"

TTool::TTool(const ToolDescription& description)
    : TPreferenceSection(description.code, description.version, description.oldestVersion),
      description_(description) {}

bool TTool::IsCurrent() const {
  return &Tools().Current() == this;
}

void TTool::SetEnabled(bool enabled) {
  // Emits only on a real change, not when the same state is set again.
  if (std::exchange(enabled_, enabled) != enabled) Tools().toolChanged.Emit(*this);
}

// The order decides between keys: space comes before the pen's eraser, and that before Command.
// With space held, Option beats Command. The hand tool acts as if space were held.
TTool& TTool::GetEffectiveTool(const ModifierState& keys) {
  if (keys.space || Id() == ToolId::kHand) {
    return OrElseThis(keys.option ? ToolId::kZoomOut : keys.command ? ToolId::kZoomIn : ToolId::kHand);
  }
  if (keys.penTip == platform::PenTip::kEraser && Tools().Find(ToolId::kEraser)) {
    return OrElseThis(ToolId::kEraser);
  }
  return keys.command && description_.controlGivesPointer ? OrElseThis(ToolId::kDefault) : *this;
}

TTool& TTool::GetToolForView(TImageView&, LongPoint, const ModifierState&) {
  return *this;
}

TTool& TTool::OrElseThis(ToolId id) {
  TTool* tool = Tools().Find(id);
  return tool ? *tool : *this;
}

void TTool::SetCursor(TImageView&, LongPoint) {
  const bool precise = GetPreferences().otherToolsCursor == ToolCursor::kPrecise || platform::IsCapsLockOn();
  // Without a precise cursor of its own a tool keeps the normal one, whatever the preference or
  // Caps Lock says.
  SetCursorById(precise && description_.preciseCursor != 0 ? description_.preciseCursor
                                                           : description_.cursor);
}

void TTool::ShowOptions() {
  Tools().optionsRequested.Emit();
}

void TTool::UpdateOptionsView() {
  Tools().toolChanged.Emit(*this);
}

void TTool::Read(TByteReader* reader) {
  // Comes first so that defaults stand when there is no stored section.
  ResetStoredSettings();
  // This flag is the first thing that Write stores, so it has to be read before the settings.
  wasCurrent_ = reader && reader->ReadBoolean();
  if (!reader) return;
  FieldExchange fields(*reader);
  ExchangeSettings(fields);
}

void TTool::Write(TByteWriter& writer) {
  writer.WriteBoolean(IsCurrent());
  FieldExchange fields(writer);
  ExchangeSettings(fields);
}
