#pragma once

#include "document/file_contents/photo_format.h"

// The program's own format, which holds any document whole. This class is its Marrowick entry in the list.
class TLayeredDocFormat : public TPhotoFormat {
public:
  TLayeredDocFormat();

  std::unique_ptr<TFileFormat> CloneFormat() const override;
  std::vector<ExtensionCode> GetExtensions() const override;
  bool ConfirmByContent(const TDiskFile& file) const override;

  bool CanWrite() const override { return true; }
  bool ListInSaveDialog(SaveKind kind) const override { return kind == SaveKind::kCopy; }
  bool CanWriteDocument(const TImageDocument& /*document*/, SaveKind /*kind*/) const override { return true; }
  bool HoldsLayers() const override { return true; }
  bool HoldsThumbnail() const override { return true; }
  bool HoldsDetails() const override { return true; }

protected:
  explicit TLayeredDocFormat(ListItem name) : TPhotoFormat(name) {}

private:
  bool WritesDotRange() const override { return true; }
  bool FirstAlphaIsTransparency(const TImageDocument& document) const override;
  ImageResourceBlocks Read(TImageDocument& document, TDiskFile& file) override;
  FilePreview ReadPreview(TDiskFile& file, LongPoint largestSize) const override;
  void Write(TImageDocument& document, ImageResourceBlocks blocks, TDiskFile& file) override;
};

// The same files under the program's own extensions.
class TNativeDocFormat final : public TLayeredDocFormat {
public:
  enum class Dialog { kOpen, kSave };
  TNativeDocFormat(ListItem name, Dialog dialog) : TLayeredDocFormat(name), dialog_(dialog) {}

  std::unique_ptr<TFileFormat> CloneFormat() const override;
  std::vector<ExtensionCode> GetExtensions() const override;
  bool ListInOpenDialog() const override { return dialog_ == Dialog::kOpen; }
  bool ListInSaveDialog(SaveKind /*kind*/) const override { return dialog_ == Dialog::kSave; }
  bool HoldsWords() const override { return true; }

private:
  Dialog dialog_;
};

// For the fixed places of the format list, in their order.
FileFormats NewLayeredFormats();
