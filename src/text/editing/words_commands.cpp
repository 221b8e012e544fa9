/*
 * Changes a photo's list of shapes by building an altered copy and dispatching it as a command.
 * The PathsWith functions leave the document as it is; the photo changes once the command's Do
 * exchanges its list with the one in `other_`. Items are found by IsVersionOf, so an older version
 * of some words still leads to their present place.
 */
#include "text/editing/words_commands.h"

#include <algorithm>
#include <memory>
#include <utility>

#include "document/image/image_document.h"
#include "framework/application/application_base.h"

TPathListCommand::TPathListCommand(CommandNumber number, TImageDocument& document, TPathList paths)
    : TPathListCommand(number, document, document, SharePathList(std::move(paths))) {}

TPathListCommand::TPathListCommand(CommandNumber number, TUndoTarget& context, TImageDocument& document,
                                   TPathListRef paths)
    : TImageCommand(number, context, document), other_(std::move(paths)) {}

std::optional<int> PlaceOfItem(const TImageDocument& document, const TRealTextItem& item) {
  const TPathList& paths = PathsOf(document);
  const auto found = std::ranges::find_if(paths, [&](const TPathRef& path) {
    const auto* other = dynamic_cast<const TRealTextItem*>(path.get());
    return other && other->IsVersionOf(item);
  });
  return found == paths.end() ? std::nullopt : std::optional(static_cast<int>(found - paths.begin()));
}

TPathList PathsWithAdded(const TImageDocument& document, const TextItemRef& item) {
  TPathList paths = PathsOf(document);
  paths.push_back(item);
  return paths;
}

TPathList PathsWithVersion(const TImageDocument& document, const TextItemRef& item) {
  TPathList paths = PathsOf(document);
  // value() throws if no version of the item is in the list, so callers that can't be sure ask
  // PlaceOfItem first.
  paths[PlaceOfItem(document, *item).value()] = item;
  return paths;
}

TPathList PathsWithout(const TImageDocument& document, const TRealTextItem& item) {
  TPathList paths = PathsOf(document);
  paths.erase(paths.begin() + PlaceOfItem(document, item).value());
  return paths;
}

TPathList PathsWithRaised(const TImageDocument& document, const TRealTextItem& item, int steps) {
  const int place = PlaceOfItem(document, item).value();
  TPathList paths = PathsWithout(document, item);
  // `place` was taken before the removal. With four shapes and the item at 1, one step inserts it
  // at 2 of the remaining three, just above its former neighbour; ten steps are clamped to 3, the
  // top.
  paths.insert(paths.begin() + std::clamp<ptrdiff_t>(ptrdiff_t{place} + steps, 0, std::ssize(paths)),
               PathsOf(document)[place]);
  return paths;
}

void ChangePaths(CommandNumber number, TImageDocument& document, TPathList paths) {
  DispatchEvent(std::make_unique<TPathListCommand>(number, document, std::move(paths)));
}
