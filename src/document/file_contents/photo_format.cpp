/*
 * Holds the steps of saving and loading that are the same for each format, and asks the format
 * itself through virtual methods such as HoldsLayers, HoldsWords and CanWriteDocument. When
 * reading, the format's Read fills the document and answers its blocks, which are then applied.
 * When writing, a copy is made if the format can't take the document as it is, and the blocks are
 * collected from that same copy. The questions about losses are answered without changing the
 * document.
 */
#include "document/file_contents/photo_format.h"

#include <algorithm>
#include <cmath>

#include "codes/document/formats.h"
#include "document/file_contents/document_resources.h"
#include "document/image/image_document.h"
#include "document/image/project_pages.h"
#include "document/shapes/draw_words.h"
#include "foundation/files/disk_file.h"
#include "foundation/files/paths.h"
#include "foundation/progress/abort.h"
#include "foundation/progress/progress.h"
#include "foundation/resources/resources.h"

bool TPhotoFormat::CanSaveDocument(const TImageDocument& document, SaveKind kind) const {
  const bool keepsWords = HoldsWords() || !HasTextItems(document);
  const bool keepsSides = HoldsLayers() || !HasProjectPages(document);
  const bool keepsFloating = HoldsLayers() || !document.ImageData()->FloatingOverhangs();
  // A copy may lose words, sides and floating pixels and need not be reopened, but
  // CanWriteDocument has to agree for either kind.
  return (kind == SaveKind::kCopy || (keepsWords && keepsSides && keepsFloating && CanReopen(document))) &&
         CanWriteDocument(document, kind);
}

// Other files in inks or Lab are for printers.
bool TPhotoFormat::CanReopen(const TImageDocument& document) const {
  const bool isForPrinters = document.Mode() == ImageMode::kCMYK || document.Mode() == ImageMode::kLab;
  // CMYK and Lab documents count as reopenable only in a format with layers, even if the format
  // can read.
  return CanRead() && (HoldsLayers() || !isForPrinters);
}

std::vector<ListItem> TPhotoFormat::LeavesOut(const TImageDocument& document) const {
  const bool holdsAllPixels = CanWriteDocument(document, SaveKind::kSave);
  // Layers are named as the loss if floating pixels overhang, or if the format refuses a document
  // that isn't flat.
  const bool needsLayers =
      document.ImageData()->FloatingOverhangs() || (!holdsAllPixels && !document.IsFlat());
  const bool holdsChannels = CountChannelsToSave(document) == document.CountChannels();
  const std::optional<TImageCaption>& caption = document.Properties().caption;
  std::vector<ListItem> missing;
  const auto add = [&](bool isMissing, ListItem thing) {
    if (isMissing) missing.push_back(thing);
  };
  add(HasProjectPages(document) && !HoldsLayers(), kTextLostSides);
  add(needsLayers && !HoldsLayers(), kTextLostLayers);
  add(!HoldsWords() && HasTextItems(document), kTextLostWords);
  add(!holdsAllPixels && !holdsChannels, kTextLostSelections);
  // Shades are what remains to explain a refusal when the document is flat and no channel is lost.
  // If the format saves 4 of 5 channels, the line above reports the selections instead.
  add(!holdsAllPixels && document.IsFlat() && holdsChannels, kTextLostShades);
  add(caption && !HoldsCaption(*caption), kTextLostCaption);
  add(IsQualityReduced(), kTextLostQuality);
  return missing;
}

std::vector<ListItem> TPhotoFormat::NotesLeftOut(const TImageDocument& document) const {
  const ImageProperties& properties = document.Properties();
  const PhotoDetails& details = properties.foreign.details;
  std::vector<ListItem> missing;
  if (properties.caption && !HoldsCaption(*properties.caption)) missing.push_back(kTextLostCaption);
  // The caption is judged on its own, before this return, because HoldsDetails speaks only for the
  // profile and the details below.
  if (HoldsDetails()) return missing;
  if (!details.colorProfile.empty()) missing.push_back(kTextLostProfile);
  if (!details.exif.empty() || !details.xmp.empty()) missing.push_back(kTextLostDetails);
  return missing;
}

int TPhotoFormat::CountChannelsToSave(const TImageDocument& document) const {
  // An override changes both the losses reported by LeavesOut and the channels that the written
  // blocks describe.
  return document.CountChannels();
}

void TPhotoFormat::ReadDocument(TImageDocument& document, TDiskFile& file) {
  WithFailureMessage({}, ReduceToFileName(file.Path()), [&] {
    const TProgressTask task(GetIndexedString(kTextBeforeReadFormat) + GetName() +
                             GetIndexedString(kTextAfterReadFormat));
    // Read runs first, as the argument, so the document has its image by the time the blocks are
    // applied.
    ApplyImageResources(Read(document, file), document);
    ImageProperties& properties = document.Properties();
    // Taken after the blocks, since these can still bring a caption. Without one the description
    // is empty.
    properties.foreign.details.resolution = document.Resolution();
    properties.foreign.details.description = properties.caption.value_or(TImageCaption()).text;
  });
}

void TPhotoFormat::WriteDocument(TImageDocument& document, TDiskFile& file, WithThumbnail thumbnail) {
  WithFailureMessage({}, ReduceToFileName(file.Path()), [&] {
    CheckForAbort();
    // The copy, if there is one, has to live until Write is done, because written refers to it.
    const auto copy = CopyToWrite(document);
    TImageDocument& written = copy ? *copy : document;
    const TProgressTask task(GetIndexedString(kTextBeforeWrittenFormat) + GetName() +
                             GetIndexedString(kTextAfterWrittenFormat));
    // Asked of the document that is really written, as a copy may differ from the original in its
    // channels.
    const ResourceScope scope{.channelCount = CountChannelsToSave(written),
                              .firstAlphaIsTransparency = FirstAlphaIsTransparency(written),
                              .layers = HoldsLayers(),
                              .dotRange = WritesDotRange(),
                              .thumbnail = HoldsThumbnail() && thumbnail == WithThumbnail::kYes};
    Write(written, CollectImageResources(written, scope), file);
    // Reached only if Write didn't fail.
    ForgetLeftBehind();
  });
}

std::unique_ptr<TImageDocument> TPhotoFormat::CopyToWrite(const TImageDocument& document) const {
  // Even a format with layers gets a copy while floating pixels overhang.
  if (HoldsLayers() && document.ImageData()->FloatingOverhangs())
    return document.Duplicate(TImageDocument::Duplication::kKeepLayers);
  // Words are painted before the shown side is taken, so that the side is cut from a document that
  // already has them as pixels. If neither step applies, null is returned and the original is
  // written.
  auto painted = HoldsWords() ? nullptr : CopyWithWordsAsPixels(document);
  if (HoldsLayers() || !HasProjectPages(document)) return painted;
  return CopyOfShownSide(painted ? *painted : document);
}

std::optional<FilePreview> TPhotoFormat::ReadDocumentPreview(TDiskFile& file, LongPoint largestSize) const {
  std::optional<FilePreview> preview;
  // Any failure while reading the preview becomes an empty answer, including the one that the
  // default ReadPreview raises.
  if (Protect([&] { preview = ReadPreview(file, largestSize); })) return std::nullopt;
  return preview;
}

FilePreview TPhotoFormat::ReadPreview(TDiskFile& /*file*/, LongPoint /*largestSize*/) const {
  RaiseFailure(kErrSilent);
}

PreviewSize ComputePreviewSize(const TImageDocument& document) {
  constexpr double kPointsPerInch = 72;
  constexpr double kLongestSide = 512;
  const LongPoint size = document.GetBounds().Size();
  const auto scaled = [&](double pixelsPerInch, double longest) {
    const auto side = [&](int32_t length) {
      // Rounded, and at least 1, so a tiny image doesn't vanish. The upper limit also keeps the
      // value within 32 bits.
      return static_cast<int32_t>(
          std::clamp(std::round(length / pixelsPerInch * kPointsPerInch), 1.0, longest));
    };
    return LongPoint{side(size.v), side(size.h)};
  };
  const double resolution = document.Resolution() / double{IntToFixed(1)};
  // The greater value gives the smaller picture. At 300 pixels per inch, a side of 3000 asks for
  // 421.875 and gets 512 pixels; a side of 600 asks for only 84.375, so 300 counts and it gets 144
  // pixels, as many as its points.
  const double coarse = std::max(std::max(size.v, size.h) / kLongestSide * kPointsPerInch, resolution);
  return {scaled(resolution, INT32_MAX), scaled(coarse, kLongestSide)};
}
