#pragma once

#include <memory>
#include <span>
#include <vector>

#include "foundation/geometry/real_geometry.h"
#include "graphics/colors/color_spec.h"
#include "platform/outline.h"

class TImageDocument;
class TPath;

using TPathRef = std::shared_ptr<const TPath>;

// A shape of one colour over a photo. It never changes. For the main thread.
class TPath {
public:
  virtual ~TPath() = default;

  // In points; filled by winding.
  virtual const platform::Outline& GetOutline() const = 0;
  virtual RGB8 GetColor() const = 0;
  // As near as its kind can come to what the matrix makes of it.
  virtual TPathRef Mapped(const AffineMatrix& matrix) const = 0;
};

// The bottom one first.
class TPathList : public std::vector<TPathRef> {
public:
  using vector::vector;
};

using TPathListRef = std::shared_ptr<const TPathList>;

// Null for an empty one.
TPathListRef SharePathList(TPathList list);
TPathListRef MappedPaths(const TPathListRef& list, const AffineMatrix& matrix);

// Good until the document gets other ones.
const TPathList& PathsOf(const TImageDocument& document);
// Tells whoever shows the document.
void ExchangePaths(TImageDocument& document, TPathListRef& other);
