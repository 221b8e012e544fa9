#pragma once

#include <string>
#include <variant>
#include <vector>

#include "document/image/project_pages.h"
#include "formats/artwork/drawing/recorded_artwork.h"

// What the tags and the words of a drawing ask for.

struct TPhotoPlaceholderItem {
  std::string layerName = {};
  LongRect rect;         // in 16.16 points, before it is turned
  int16_t rotation = 0;  // degrees, anticlockwise
  uint8_t opacity = 255;
  bool hasMask = false;
  std::string prompt = {};
};

struct TArtworkLayerItem {
  std::string layerName = {};
  uint8_t opacity = 255;
  bool keepsDrawing = true;
};

struct TemplateItems {
  std::vector<std::variant<TPhotoPlaceholderItem, TArtworkLayerItem>> layers;  // the lowest first
  std::vector<ArtworkRun> words;
  TProjectPageList project;
  bool hasTags = false;
};

// A tag that says nothing known is passed over. A name that is too long fails with kErrDamagedTemplate.
TemplateItems ReadTemplateItems(const TRecordedArtwork& artwork);

// Anticlockwise on the screen.
RealPoint RotateRealPointAbout(RealPoint point, RealPoint centre, double degrees);
