#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "core/signal.h"
#include "pixels/image_mode.h"
#include "print/job/printer_page.h"

class TImageDocument;
class TLayer;

// Where on the page an image goes. Files store these numbers.
enum class PagePlacement {
  kTopLeft = 1,
  kTop,
  kTopRight,
  kLeft,
  kCenter,
  kRight,
  kBottomLeft,
  kBottom,
  kBottomRight
};

// One face of a folded card.
struct PrintPanel {
  int page = 1;
  LongRect rect;  // in the image
  bool isUpsideDown = false;
};

// What printing needs to know of a card, calendar or label.
struct ProjectLayout {
  std::optional<PageOrientation> orientation = {};
  PagePlacement placement = PagePlacement::kCenter;
  std::vector<LongRect> pages = {};  // in the image; none: it is one page
  std::vector<PrintPanel> panels = {};
};

// Filled in by the folders that know of projects. Without them every document is a plain photo.
struct PrintHooks {
  std::function<std::optional<ProjectLayout>(const TImageDocument&)> describeProject =
      [](const TImageDocument&) { return std::nullopt; };
  // Whether the layer keeps a drawing from which it can be made at any size.
  std::function<bool(const TLayer&)> hasArtwork = [](const TLayer&) { return false; };
  // Fills the colours and the transparency of `print`, on which the whole image would cover `scaledBounds`.
  // After a failure the pixels of `source` are resampled instead.
  std::function<void(const TLayer& source, TLayer& print, const LongRect& scaledBounds, ImageMode)>
      drawArtwork;
  // Before each page but the first. False ends the job.
  std::function<bool()> askToTurnPage = [] { return true; };

  // The document is about to be printed once on the sheet, not as labels.
  Signal<const TImageDocument&> printingSingly;
  // A preview shows only the first of several pages.
  Signal<> previewOmitsPages;
};

// Those of the running program.
PrintHooks& GetPrintHooks();
