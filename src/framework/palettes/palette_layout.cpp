/*
 * Turns the state of a panel into bytes and back. Read and Write must keep the same order of
 * fields, with the leading boolean telling whether a palette's layout follows the panel's own
 * frame and size.
 */
#include "framework/palettes/palette_layout.h"

#include "codes/foundation/preferences.h"
#include "core/failure.h"
#include "foundation/streams/byte_reader.h"
#include "foundation/streams/byte_writer.h"
#include "framework/palettes/float_palette.h"

PanelState PanelState::Read(TByteReader& reader) {
  PanelState state;
  const bool isActive = reader.ReadBoolean();
  state.frame = ToLongRect(reader.ReadShortRect());
  state.userSize = ToLongPoint(reader.ReadShortPoint());
  // The record of a page that isn't in front ends here.
  if (!isActive) return state;

  PaletteLayout& layout = state.palette.emplace();
  layout.activePanel = reader.ReadCode();
  const size_t count = reader.ReadUnsignedShort();
  // Checked before the loop, since a damaged count could ask for up to 65535 codes.
  if (count > TFloatPalette::kMostPages) RaiseFailure(kErrPreferencesDamaged);
  while (layout.pages.size() < count) layout.pages.push_back(reader.ReadCode());
  layout.shown = reader.ReadBoolean();
  layout.frame = ToLongRect(reader.ReadShortRect());
  return state;
}

void PanelState::Write(TByteWriter& writer) const {
  writer.WriteBoolean(palette.has_value());
  writer.WriteShortRect(ToShortRect(frame));
  writer.WriteShortPoint(ToShortPoint(userSize));
  // Matches the early return in Read; nothing may be written for a missing palette.
  if (!palette) return;

  writer.WriteCode(palette->activePanel);
  writer.WriteShort(static_cast<uint16_t>(palette->pages.size()));
  for (const FourCharCode page : palette->pages) writer.WriteCode(page);
  writer.WriteBoolean(palette->shown);
  writer.WriteShortRect(ToShortRect(palette->frame));
}
