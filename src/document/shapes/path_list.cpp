/*
 * Handles lists of paths as shared, constant values in which null stands for empty, so a change
 * means building another list and swapping it in.
 */
#include "document/shapes/path_list.h"

#include <utility>

#include "document/image/image_document.h"

TPathListRef SharePathList(TPathList list) {
  return list.empty() ? nullptr : std::make_shared<const TPathList>(std::move(list));
}

TPathListRef MappedPaths(const TPathListRef& list, const AffineMatrix& matrix) {
  if (!list) return nullptr;
  TPathList mapped;
  for (const TPathRef& path : *list) mapped.push_back(path->Mapped(matrix));
  return SharePathList(std::move(mapped));
}

const TPathList& PathsOf(const TImageDocument& document) {
  static const TPathList none;
  return document.Properties().paths ? *document.Properties().paths : none;
}

// The caller gets the former list back in `other`, so a second call undoes the first. Lists are
// compared by pointer, not by content.
void ExchangePaths(TImageDocument& document, TPathListRef& other) {
  if (document.Properties().paths == other) return;
  std::swap(document.Properties().paths, other);
  document.Signals().pathsChanged.Emit();
}
