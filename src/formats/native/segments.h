#pragma once

#include "formats/native/stored_image.h"

namespace native {

// An older layout, which is only read: one flat image whose rows go on in further files, once one to a disk.
// The user is asked for each of them; where there is no user, it is looked for beside the first.
// The reader stands behind the header of the first file. False if rows were damaged.
bool LoadSegmentedImage(const TDiskFile& file, TByteReader& reader, StoredImage& image,
                        TImageDocument& document);

}  // namespace native
