#pragma once

// The copies of a photo that are made to print it.

#include <functional>
#include <memory>
#include <optional>

#include "core/geometry.h"
#include "document/print_records/halftone_screen.h"

class TImageDocument;

// Called between the steps of a job. It cancels by failing.
using PrintPoll = std::function<void()>;

// It shares the pixels. The empty places of a page are hidden in it.
std::unique_ptr<TImageDocument> CopyForPrinting(const TImageDocument& document);

// Without channels yet, with the source's settings, and in a mode that can be resampled.
std::unique_ptr<TImageDocument> MakePrintDocumentLike(const TImageDocument& source, LongPoint size);
// Fills all of `print` with that rectangle of the source. Artwork is drawn afresh, and photos beside it come
// from the pixels of their files where those show more; all else is resampled.
void FlattenAtResolution(const TImageDocument& source, const LongRect& sourceRect, TImageDocument& print,
                         const PrintPoll& poll);

bool HasVisibleArtwork(const TImageDocument& document);
// The screen that decides how its greys look. Nothing where that is left to the printer, and for a bitmap.
std::optional<HalftoneScreen> ChosenScreen(const TImageDocument& document);
