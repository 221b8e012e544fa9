#pragma once

// The dialogs in which photos are chosen and named. Both preview the file that is pointed at.

#include <filesystem>
#include <optional>
#include <vector>

#include "document/saving/save_dialog.h"

// One file or more. Cancelling is a silent failure.
std::vector<std::filesystem::path> AskOpenDocuments();

struct OpenAsChoice {
  std::vector<std::filesystem::path> paths;
  const TFileFormat& format;
};
// Shows files of any name, and lets the user say which format they are.
OpenAsChoice AskOpenDocumentsAs();

// What the application makes its AskSaveDocument.
std::optional<SaveChoice> RunSaveDialog(const TImageDocument& document, SaveKind kind,
                                        const SaveChoice& proposal);
