#pragma once

class Features;
class TImageDocument;
class TImageView;

// A copy of a channel becomes an alpha channel of a photo of the same size, or a new photo. A colour is taken
// as the photo looks on white.

bool CanDuplicateChannel(const TImageDocument& source, int slot);
bool CanTakeChannelOf(const TImageDocument& target, const TImageDocument& source);

// Without a dialog.
void PostCopyChannelTo(const TImageDocument& source, int slot, TImageView& target);
// Cancel fails silently.
void DuplicateChannelWithDialog(TImageView& view, int slot);

void InstallDuplicateChannel(Features& features);
