/*
 * Answers questions about a document and passes changes on to it. Nothing is stored here, so each
 * answer comes from the document at the time of the call. Most functions forward directly, while a
 * few reach one level deeper, into the image data or the properties. Changing data, invalidating
 * what is shown and counting the change are separate calls that the caller has to combine.
 */
#include "document/accessors.h"

#include <algorithm>

#include "document/image_document.h"

const LongRect& GetDocumentBounds(const TImageDocument& document) {
  return document.GetBounds();
}

ImageMode GetDocumentMode(const TImageDocument& document) {
  return document.Mode();
}

int GetDocumentDepth(const TImageDocument& document) {
  return document.Depth();
}

Fixed GetDocumentResolution(const TImageDocument& document) {
  return document.Resolution();
}

bool IsDocumentFlat(const TImageDocument& document) {
  return document.IsFlat();
}

// A const document still gives out image data that can be changed. The pointer is dereferenced
// unchecked, so the document must have its image data by then.
TImageData& GetDocumentImageData(const TImageDocument& document) {
  return *document.ImageData();
}

int GetDocumentChannelCount(const TImageDocument& document) {
  return document.ImageData()->Layout().channelCount;
}

int CountDocumentColorChannels(const TImageDocument& document) {
  return document.CountColorChannels();
}

ChannelCode GetDocumentCompositeChannel(const TImageDocument& document) {
  return document.CompositeChannel();
}

bool IsDocumentExtraChannel(const TImageDocument& document, int slot) {
  return document.IsExtraChannel(slot);
}

PixelBufferRef GetDocumentChannelRef(const TImageDocument& document, int slot) {
  return document.GetChannelRef(slot);
}

ChannelSet GetDocumentChannels(const TImageDocument& document) {
  return document.GetChannels();
}

ChannelSet GetDocumentMergedChannels(const TImageDocument& document) {
  return document.GetMergedChannels();
}

const ChannelInfo& GetDocumentChannelInfo(const TImageDocument& document, int slot) {
  // at() throws for a slot without a record, and a negative slot becomes a huge index and throws
  // as well.
  return document.Properties().channelInfos.at(slot);
}

uint8_t GetDocumentChannelFillValue(const TImageDocument& document, int slot) {
  return document.ChannelFillValue(slot);
}

const IndexedColorTable& GetDocumentColorTable(const TImageDocument& document) {
  return document.Properties().colorTable;
}

void SetDocumentColorTable(TImageDocument& document, const IndexedColorTable& table) {
  document.Properties().colorTable = table;
}

void InvalidateDocumentArea(TImageDocument& document, ChannelMask channels, const LongRect& rect) {
  document.InvalidateRect(channels, rect);
}

void InvalidateDocument(TImageDocument& document, ChannelMask channels) {
  document.InvalidateAll(channels);
}

void MarkDocumentChanged(TImageDocument& document) {
  // The result is at least 1, so the document counts as changed even from a negative count: -3
  // gives 1, 0 gives 1 and 4 gives 5.
  document.SetChangeCount(std::max(document.GetChangeCount() + 1, 1));
}

TCommand* GetDocumentLastCommand(const TImageDocument& document) {
  return document.GetLastCommand();
}
