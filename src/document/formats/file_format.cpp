/*
 * Wraps reading, writing and previewing of one kind of file in what these share. Reading and
 * writing run inside a failure message that names the file, under a progress task that names the
 * format, while a preview swallows its failures. Image resources go their own way: they are
 * applied once Read has filled the document, and collected before Write starts.
 */
#include "document/formats/file_format.h"

#include <algorithm>

#include "codes/document/formats.h"
#include "document/formats/document_resources.h"
#include "document/image/image_document.h"
#include "foundation/files/disk_file.h"
#include "foundation/files/paths.h"
#include "foundation/progress/abort.h"
#include "foundation/progress/progress.h"
#include "foundation/resources/resources.h"

std::string TFileFormat::GetName() const {
  return GetIndexedString(name_);
}

bool TFileFormat::HasExtension(ExtensionCode extension) const {
  return std::ranges::count(GetExtensions(), extension) > 0;
}

int TFileFormat::CountChannelsToSave(const TImageDocument& document) const {
  return document.CountChannels();
}

void TFileFormat::ReadDocument(TImageDocument& document, TDiskFile& file) {
  WithFailureMessage({}, ReduceToFileName(file.Path()), [&] {
    const TProgressTask task(GetIndexedString(kTextBeforeReadFormat) + GetName() +
                             GetIndexedString(kTextAfterReadFormat));
    ApplyImageResources(Read(document, file), document);
  });
}

void TFileFormat::WriteDocument(TImageDocument& document, TDiskFile& file) {
  WithFailureMessage({}, ReduceToFileName(file.Path()), [&] {
    CheckForAbort();
    const TProgressTask task(GetIndexedString(kTextBeforeWrittenFormat) + GetName() +
                             GetIndexedString(kTextAfterWrittenFormat));
    // The count comes from the virtual method, so resources are collected for the number of
    // channels that this format saves.
    Write(document, CollectImageResources(document, CountChannelsToSave(document)), file);
  });
}

std::optional<FilePreview> TFileFormat::ReadDocumentPreview(TDiskFile& file, LongPoint largestSize) const {
  std::optional<FilePreview> preview;
  // Protect answers the failure, if there was one. Without one the preview can still be empty,
  // when ReadPreview had none to give.
  if (Protect([&] { preview = ReadPreview(file, largestSize); })) return std::nullopt;
  return preview;
}
