#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "document/formats/file_format.h"
#include "document/formats/resource_blocks.h"

struct TImageCaption;

// What all file formats do alike: progress, the blocks, and words and sides for those that can't hold them.
class TPhotoFormat : public TFileFormat {
public:
  bool CanSaveDocument(const TImageDocument& document, SaveKind kind) const final;
  bool CanReopen(const TImageDocument& document) const override;
  std::vector<ListItem> LeavesOut(const TImageDocument& document) const final;
  std::vector<ListItem> NotesLeftOut(const TImageDocument& document) const final;
  int CountChannelsToSave(const TImageDocument& document) const override;

  void ReadDocument(TImageDocument& document, TDiskFile& file) final;
  void WriteDocument(TImageDocument& document, TDiskFile& file, WithThumbnail thumbnail) final;
  std::optional<FilePreview> ReadDocumentPreview(TDiskFile& file, LongPoint largestSize) const final;

protected:
  using TFileFormat::TFileFormat;

  // CanSaveDocument without a thought for words.
  virtual bool CanWriteDocument(const TImageDocument& /*document*/, SaveKind /*kind*/) const { return false; }

  virtual bool HoldsCaption(const TImageCaption& /*caption*/) const { return true; }
  // The user has chosen less than was proposed.
  virtual bool IsQualityReduced() const { return false; }

  // These two decide which blocks Write gets.
  virtual bool WritesDotRange() const { return false; }
  // The file holds the merged transparency before the alpha channels.
  virtual bool FirstAlphaIsTransparency(const TImageDocument& /*document*/) const { return false; }

  // Answers the blocks of the file, without those that are the format's own.
  virtual ImageResourceBlocks Read(TImageDocument& document, TDiskFile& file) = 0;
  // What Write gets of a document that the format can't take as it is, or null.
  virtual std::unique_ptr<TImageDocument> CopyToWrite(const TImageDocument& document) const;
  // Fails where there is nothing to show, as the default does.
  virtual FilePreview ReadPreview(TDiskFile& file, LongPoint largestSize) const;
  virtual void Write(TImageDocument& document, ImageResourceBlocks blocks, TDiskFile& file) = 0;
};

// For a format that is placed on a page, and carries a coarse picture for the screen.
struct PreviewSize {
  LongPoint points;  // of the image
  LongPoint pixels;  // of that picture
};
PreviewSize ComputePreviewSize(const TImageDocument& document);
