#pragma once

// Closing photos to make room for an activity. No change is lost unless the user says so; when they cancel,
// these fail silently and leave that photo open.

class TImageDocument;

enum class OthersClosed { kNone, kUnchanged, kAfterAsking };

// `kept` may be null.
OthersClosed PutAwayOtherPhotos(const TImageDocument* kept);
// A single photo that has changes goes into the tray without a question.
void PutAwayAllPhotos();
