/*
 * Makes a preview by decoding the whole file into a temporary document and scaling it down, with a
 * higher pixel limit for background work than for work somebody waits for.
 */
#include "formats/raster/decoded_preview.h"

#include <algorithm>

#include "document/image/image_document.h"
#include "document/image/thumbnail.h"
#include "foundation/progress/abort.h"
#include "foundation/progress/background_work.h"
#include "foundation/progress/progress.h"

FilePreview PreviewByDecoding(LongPoint largestSize,
                              const std::function<void(TImageDocument&, int64_t mostPixels)>& read) {
  constexpr int64_t kMostPixels = 13'000'000;
  constexpr int64_t kMostPixelsInBackground = 50'000'000;
  const TNoAbortSection undisturbed;
  const TNoProgressSection quiet;
  TImageDocument document;
  read(document, IsBackgroundWork() ? kMostPixelsInBackground : kMostPixels);

  const LongPoint imageSize = document.GetBounds().Size();
  // Limits the room to the picture's own size, so a small one isn't enlarged: 40 by 30 pixels stay
  // that size in a room of 256 by 256.
  const LongPoint room{std::min(imageSize.v, largestSize.v), std::min(imageSize.h, largestSize.h)};
  TThumbnail thumbnail;
  thumbnail.Build(document, {.channel = document.CompositeChannel()}, ThumbnailSizeFor(imageSize, room));
  FilePreview preview{platform::Image(thumbnail.Size()), imageSize};
  std::ranges::copy(thumbnail.Pixels(), preview.thumbnail.Pixels().begin());
  return preview;
}
