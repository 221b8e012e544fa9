#pragma once

#include <algorithm>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "codes/foundation/files.h"
#include "codes/types.h"
#include "core/geometry.h"
#include "foundation/files/file_types.h"
#include "foundation/resources/resources.h"
#include "framework/documents/save_kind.h"
#include "platform/image.h"

class TDiskFile;
class TFileFormat;
class TImageDocument;

using FileFormats = std::vector<std::unique_ptr<TFileFormat>>;

struct FilePreview {
  platform::Image thumbnail;  // upright; no larger than was asked for
  LongPoint imageSize;        // of the photo as it would open
};

enum class WithThumbnail { kNo, kYes };

// A kind of file, as a document and the dialogs know it. The format list holds one object of each; a document
// owns a clone, which carries the options of its file from one save to the next. A new one derives from
// TPhotoFormat.
class TFileFormat {
public:
  TFileFormat& operator=(const TFileFormat&) = delete;
  virtual ~TFileFormat() = default;

  virtual std::unique_ptr<TFileFormat> CloneFormat() const = 0;
  // The place in the format list, also of a clone.
  int GetFormatId() const { return formatId_; }
  std::string GetName() const { return GetIndexedString(name_); }
  // These order the list: of two with the same sort name, the one of higher priority comes first.
  std::string GetSortName() const { return GetIndexedString(sortName_); }
  virtual int GetSortPriority() const { return 0; }

  // The first is the one for new files.
  virtual std::vector<ExtensionCode> GetExtensions() const = 0;
  bool HasExtension(ExtensionCode extension) const {
    return std::ranges::count(GetExtensions(), extension) > 0;
  }
  // Looks at the first few bytes only. A failure counts as "no".
  virtual bool ConfirmByContent(const TDiskFile& file) const = 0;

  // Whether a file of this format holds something of value that is never read, and so lost when it is
  // replaced.
  virtual bool HoldsMoreThanPhoto(const TDiskFile& /*file*/) const { return false; }

  // False for a format that is only exported to: such a file never becomes the document's own.
  virtual bool CanRead() const { return true; }
  virtual bool CanWrite() const { return false; }
  virtual bool ListInOpenDialog() const { return CanRead(); }
  virtual bool ListInSaveDialog(SaveKind /*kind*/) const { return CanWrite(); }

  // Unless it is a copy, the file must hold all layers, channels and words of the document.
  virtual bool CanSaveDocument(const TImageDocument& document, SaveKind kind) const = 0;
  // Whether this program opens what it writes of this document.
  virtual bool CanReopen(const TImageDocument& document) const = 0;
  // What a file of this format has not kept of the document, such as "layers".
  virtual std::vector<ListItem> LeavesOut(const TImageDocument& document) const = 0;
  // Of what was noted about the photo. Only its description is work of the user's, and so in both lists.
  virtual std::vector<ListItem> NotesLeftOut(const TImageDocument& document) const = 0;
  // Fewer than the document has means that alpha channels would be lost.
  virtual int CountChannelsToSave(const TImageDocument& document) const = 0;
  // A format without layers writes a copy of a layered image as it looks; of a card, the side that is seen.
  virtual bool HoldsLayers() const { return false; }
  // Any other gets them as pixels.
  virtual bool HoldsWords() const { return false; }
  virtual bool HoldsThumbnail() const { return false; }
  // Date and place, captions, colour profile: see PhotoDetails.
  virtual bool HoldsDetails() const { return false; }

  // Whether its file holds something that the document could not take from it, such as 16 bits or an unknown
  // kind of layer. That would be lost if the document replaced the file. A new file ends this.
  bool HasLeftBehind() const { return hasLeftBehind_; }
  void NoteLeftBehind() { hasLeftBehind_ = true; }

  // Turns a plain Save into Save As.
  virtual bool SaveNeedsDialog(const TImageDocument& /*document*/) const { return false; }
  // Asks the user before Save As and Save a Copy. Cancelling is a silent failure.
  virtual void OptionsDialog(const TImageDocument& /*document*/) {}

  // These two show progress, can be cancelled, and name the file in their failures. Bytes that belong to no
  // file of their own go through a scratch file.
  // The document is a new one, and of no use after a failure.
  virtual void ReadDocument(TImageDocument& document, TDiskFile& file) = 0;
  // The file is empty. A full disk shows as kErrDiskFull.
  virtual void WriteDocument(TImageDocument& document, TDiskFile& file,
                             WithThumbnail thumbnail = WithThumbnail::kNo) = 0;

  // Nothing for a file that can't be read. It never shows an alert or looks at input.
  virtual std::optional<FilePreview> ReadDocumentPreview(TDiskFile& file, LongPoint largestSize) const = 0;

protected:
  explicit TFileFormat(ListItem name) : TFileFormat(name, name) {}
  TFileFormat(ListItem name, ListItem sortName) : name_(name), sortName_(sortName) {}
  TFileFormat(const TFileFormat&) = default;

  void ForgetLeftBehind() { hasLeftBehind_ = false; }

private:
  friend void BuildFileFormatList(FileFormats formats, FileFormats fixed);

  ListItem name_;
  ListItem sortName_;
  int formatId_ = -1;
  bool hasLeftBehind_ = false;
};
