#pragma once

#include <optional>

#include "commands/base/image_command.h"
#include "text/items/real_text_item.h"

// Gives the photo another list of shapes.
class TPathListCommand : public TImageCommand {
public:
  TPathListCommand(CommandNumber number, TImageDocument& document, TPathList paths);
  // For another context, which must commit the command before the document goes.
  TPathListCommand(CommandNumber number, TUndoTarget& context, TImageDocument& document, TPathListRef paths);

protected:
  void Do() override { ExchangePaths(Document(), other_); }

  TPathListRef other_;
};

// Where the photo has this item, or another version of it.
std::optional<int> PlaceOfItem(const TImageDocument& document, const TRealTextItem& item);

// The photo's list after one change. Except for the first, a version of the item must be in it.
TPathList PathsWithAdded(const TImageDocument& document, const TextItemRef& item);
TPathList PathsWithVersion(const TImageDocument& document, const TextItemRef& item);
TPathList PathsWithout(const TImageDocument& document, const TRealTextItem& item);
// So many places toward the top, as far as there are any.
TPathList PathsWithRaised(const TImageDocument& document, const TRealTextItem& item, int steps);

// Performs it at once.
void ChangePaths(CommandNumber number, TImageDocument& document, TPathList paths);
