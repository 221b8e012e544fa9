#pragma once

#include <memory>
#include <optional>

#include "commands/selection/selection_commands.h"
#include "platform/input.h"

// Where every selection tool ends.

// Shift adds, Ctrl takes away, both intersect; but only where something is selected.
SelectionMode SelectionModeFromModifiers(const TImageDocument& document, platform::Modifiers keys);
// While it has a value, the keys do not count.
std::optional<SelectionMode>& ForcedSelectionMode();
// For a mouse-down. Refuses a photo of 16 bits.
SelectionMode GetSelectionModeForEvent(const platform::MouseEvent& event, const TImageView& view);

// What becomes of the part of a floating image that is no longer selected.
enum class CutOffPart { kDiscard, kDeposit };

struct SelectionChange {
  SelectionMode mode = SelectionMode::kNew;
  MaskSourceRef source;
  CutOffPart cutOff = CutOffPart::kDiscard;
};

// Taking away and intersecting cut a floating image itself; one that is missed cancels silently.
std::unique_ptr<TImageCommand> NewSelectionChangeCommand(CommandNumber number, TImageView& view,
                                                         const SelectionChange& change);
void PostSelectionChange(CommandNumber number, TImageView& view, const SelectionChange& change,
                         std::unique_ptr<TImageCommand> subCommand = nullptr);
