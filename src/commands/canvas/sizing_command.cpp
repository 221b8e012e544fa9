/*
 * Trades the photo's resolution for the one kept in the command, ahead of the pixels, on doing,
 * undoing and redoing alike.
 */
#include "commands/canvas/sizing_command.h"

#include <utility>

#include "core/scope_guard.h"
#include "document/image/image_document.h"
#include "shell/preferences_record.h"

Interpolation TSizingCommand::InterpolationFor(ChannelPlace place) const {
  // Indexes can't be mixed: halfway between colours 10 and 20 lies 15, an unrelated one.
  const bool holdsIndexes = Document().Mode() == ImageMode::kIndexed && place.slot == 0;
  return holdsIndexes ? Interpolation::kNearest : GetPreferences().interpolation;
}

// The resolution goes first, so that whoever hears of the new image finds it there.
void TSizingCommand::Do() {
  SwapResolution();
  // A failure while the pixels are rebuilt swaps the old resolution back in.
  ScopeExit putBack([this] { SwapResolution(); });
  TWholeImageCommand::Do();
  putBack.Dismiss();
}

void TSizingCommand::Undo() {
  SwapResolution();
  TWholeImageCommand::Undo();
}

void TSizingCommand::Redo() {
  SwapResolution();
  TWholeImageCommand::Redo();
}

// The pixels of other_ stay, as NewBounds reads them. After the first swap its resolution is the
// old one, which OldResolution hands to the base.
void TSizingCommand::SwapResolution() {
  auto& settings = Document().Properties().printSettings;
  std::swap(settings.resolution, other_.resolution);
  std::swap(settings.resolutionUnit, other_.resolutionUnit);
}
