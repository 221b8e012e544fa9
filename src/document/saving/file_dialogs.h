#pragma once

// The dialogs in which photos are chosen and named. Both preview the file that is pointed at.

#include <filesystem>
#include <optional>
#include <vector>

#include "core/scope_guard.h"
#include "document/saving/save_dialog.h"

// One file or more. Cancelling is a silent failure.
std::vector<std::filesystem::path> AskOpenDocuments();

// While the answer lives, that dialog starts with this type of file; afterwards, with the one from before.
// Null changes nothing.
[[nodiscard]] ScopedValue<std::optional<size_t>> ProposeTypeToOpen(const TFileFormat* format);

struct OpenAsChoice {
  std::vector<std::filesystem::path> paths;
  const TFileFormat& format;
};
// Shows files of any name, and lets the user say which format they are.
OpenAsChoice AskOpenDocumentsAs();

// For SaveHooks.
std::optional<SaveChoice> RunSaveDialog(const TImageDocument& document, SaveKind kind,
                                        const SaveChoice& proposal);
