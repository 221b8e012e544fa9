#pragma once

#include <cstdint>
#include <functional>

#include "document/formats/file_format.h"

// The preview of a file that holds no thumbnail and can't be decoded small. `read` fills the document, or
// fails when it would have more pixels than it is told: those take longer than anybody waits for a preview.
FilePreview PreviewByDecoding(LongPoint largestSize,
                              const std::function<void(TImageDocument&, int64_t mostPixels)>& read);
