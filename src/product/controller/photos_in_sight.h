#pragma once

class Features;

// When the frame shrinks, photos move from under the palettes and get smaller if they must. One that the user
// has pushed over the edge stays there. When there is room again, all are back in their places.
void KeepPhotosInSight(Features& features);
