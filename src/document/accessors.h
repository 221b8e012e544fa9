#pragma once

// The document for those who only pass it on or ask it simple things: this header needs none of the
// framework's. Each function is the operation of TImageDocument that its name tells.

#include <cstdint>

#include "foundation/core/fixed_point.h"
#include "pixels/channel_set.h"

class TCommand;
class TImageData;
class TImageDocument;
struct ChannelInfo;
struct IndexedColorTable;

const LongRect& GetDocumentBounds(const TImageDocument& document);
ImageMode GetDocumentMode(const TImageDocument& document);
int GetDocumentDepth(const TImageDocument& document);
Fixed GetDocumentResolution(const TImageDocument& document);
bool IsDocumentFlat(const TImageDocument& document);
TImageData& GetDocumentImageData(const TImageDocument& document);

int GetDocumentChannelCount(const TImageDocument& document);
int CountDocumentColorChannels(const TImageDocument& document);
ChannelCode GetDocumentCompositeChannel(const TImageDocument& document);
bool IsDocumentExtraChannel(const TImageDocument& document, int slot);
PixelBufferRef GetDocumentChannelRef(const TImageDocument& document, int slot);
ChannelSet GetDocumentChannels(const TImageDocument& document);
ChannelSet GetDocumentMergedChannels(const TImageDocument& document);
const ChannelInfo& GetDocumentChannelInfo(const TImageDocument& document, int slot);
uint8_t GetDocumentChannelFillValue(const TImageDocument& document, int slot);
const IndexedColorTable& GetDocumentColorTable(const TImageDocument& document);
void SetDocumentColorTable(TImageDocument& document, const IndexedColorTable& table);

void InvalidateDocumentArea(TImageDocument& document, ChannelMask channels, const LongRect& rect);
void InvalidateDocument(TImageDocument& document, ChannelMask channels);
// For a change that no command counts.
void MarkDocumentChanged(TImageDocument& document);
TCommand* GetDocumentLastCommand(const TImageDocument& document);
