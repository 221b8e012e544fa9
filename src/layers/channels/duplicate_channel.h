#pragma once

class Features;
class TImageDocument;
class TImageView;

// A copy of a channel becomes an alpha channel of a photo, or a new photo. A colour is taken as
// the photo looks on white.

bool CanDuplicateChannel(const TImageDocument& source, int slot);

// Without a dialog. In a photo of another size it comes to lie in the middle.
void PostCopyChannelTo(const TImageDocument& source, int slot, TImageView& target);
// Offers the photos of the same size. Cancel fails silently.
void DuplicateChannelWithDialog(TImageView& view, int slot);

void InstallDuplicateChannel(Features& features);
