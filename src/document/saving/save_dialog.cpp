/*
 * Keeps one replaceable dialog callback, which answers nothing until another is assigned.
 */
#include "document/saving/save_dialog.h"

SaveDialog& AskSaveDocument() {
  static SaveDialog dialog = [](const TImageDocument&, SaveKind, const SaveChoice&) { return std::nullopt; };
  return dialog;
}
