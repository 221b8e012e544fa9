#pragma once

#include "commands/transform/piece.h"
#include "framework/events/modifier_state.h"
#include "platform/input.h"

// Alt moves a copy of a selection, Ctrl with Alt only its outline.
MoveKind MoveKindFor(const TImageView& view, const ModifierState& keys);

// Posts the tracker of a drag that moves what PostMove would. Many desktops keep a press with Alt for
// themselves, so the keys also count when they go down on the way.
void StartMoveTracker(TImageView& view, const platform::MouseEvent& press, MoveKind kind);
