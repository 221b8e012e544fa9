#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "codes/types.h"
#include "core/geometry.h"
#include "document/formats/resource_blocks.h"
#include "foundation/files/file_types.h"
#include "framework/documents/save_kind.h"
#include "platform/image.h"

class TDiskFile;
class TImageDocument;

struct FilePreview {
  platform::Image thumbnail;  // upright; no larger than was asked for
  LongPoint imageSize;        // of the photo as it would open
};

// A kind of file. The format list holds one object of each; a document owns a clone, which carries the
// options of its file from one save to the next.
class TFileFormat {
public:
  TFileFormat& operator=(const TFileFormat&) = delete;
  virtual ~TFileFormat() = default;

  virtual std::unique_ptr<TFileFormat> CloneFormat() const = 0;
  // The place in the format list, also of a clone.
  int GetFormatId() const { return formatId_; }
  std::string GetName() const;

  // The first is the one for new files.
  virtual std::vector<ExtensionCode> GetExtensions() const = 0;
  bool HasExtension(ExtensionCode extension) const;
  // Looks at the first few bytes only. A failure counts as "no".
  virtual bool ConfirmByContent(const TDiskFile& file) const = 0;

  // False for a format that is only exported to: such a file never becomes the document's own.
  virtual bool CanRead() const { return true; }
  virtual bool CanWrite() const { return false; }
  // Unless it is a copy, the file must hold all of the document.
  virtual bool CanWriteDocument(const TImageDocument& /*document*/, SaveKind /*kind*/) const { return false; }
  // Fewer than the document has means that alpha channels would be lost.
  virtual int CountChannelsToSave(const TImageDocument& document) const;

  virtual bool HasOptions() const { return false; }
  // Asks the user before Save As and Save a Copy. Cancelling is a silent failure.
  virtual void OptionsDialog(const TImageDocument& /*document*/) {}

  // These two show progress, can be cancelled, and name the file in their failures.
  // The document is a new one, and of no use after a failure.
  void ReadDocument(TImageDocument& document, TDiskFile& file);
  // The file is empty. A full disk shows as kErrDiskFull.
  void WriteDocument(TImageDocument& document, TDiskFile& file);

  // Nothing for a file that can't be read. It never shows an alert or looks at input.
  std::optional<FilePreview> ReadDocumentPreview(TDiskFile& file, LongPoint largestSize) const;

protected:
  explicit TFileFormat(ListItem name) : name_(name) {}
  TFileFormat(const TFileFormat&) = default;

  // Answers the blocks of the file, without those that are the format's own.
  virtual ImageResourceBlocks Read(TImageDocument& document, TDiskFile& file) = 0;
  virtual FilePreview ReadPreview(TDiskFile& file, LongPoint largestSize) const = 0;
  virtual void Write(TImageDocument& document, ImageResourceBlocks blocks, TDiskFile& file) = 0;

private:
  friend void BuildFileFormatList(std::vector<std::unique_ptr<TFileFormat>> formats);

  ListItem name_;
  int formatId_ = -1;
};
