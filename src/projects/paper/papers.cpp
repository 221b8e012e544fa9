/*
 * Keeps the table of label sheets, which is read when first asked for, and the paper that is
 * current. Reload drops both, and the next call of Table reads the file again.
 */
#include "projects/paper/papers.h"

#include "core/failure.h"
#include "document/image/project_pages.h"
#include "foundation/files/disk_file.h"
#include "framework/features/features.h"
#include "platform/folders.h"
#include "platform/printing/paper.h"

bool UsesLetterPaper() {
  return platform::LocalPaperSize() == platform::kLetterSize;
}

const PaperTable& Papers::Table() {
  if (table_) return *table_;
  std::vector<uint8_t> bytes;
  // A file that cannot be read gives an empty table, which is kept, so that the reading is not
  // tried again until Reload.
  if (Protect([&] { bytes = ReadFileContents(platform::ProgramFolder() / kPaperFileName); }))
    return table_.emplace();
  return table_.emplace(ReadPaperTable(std::string(bytes.begin(), bytes.end()),
                                       UsesLetterPaper() ? PaperRegion::kLetter : PaperRegion::kA4));
}

void Papers::Reload() {
  // Ends the life of all rows that Table has handed out, so no pointer to them may be kept across
  // this call.
  table_.reset();
  current_.reset();
}

void Papers::SetCurrentPaper(std::string_view group, std::string_view name, std::string_view description) {
  const PaperRow* row = Table().Find(group, name, description);
  // A copy, which does not depend on the table. A paper that is not found leaves none current.
  current_ = row ? std::optional(*row) : std::nullopt;
}

void Papers::SelectPaperOf(const TImageDocument& document) {
  const ProjectSettings& settings = ProjectOf(document).settings;
  // Without both a vendor and a sku, the current paper stays as it was.
  if (!settings.vendor.empty() && !settings.sku.empty()) SetCurrentPaper(settings.vendor, settings.sku);
}

Papers& GetPapers() {
  return GetFeatures().Shared<Papers>();
}
