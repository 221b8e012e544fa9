#pragma once

#include <gtest/gtest.h>

#include <cstdint>
#include <memory>

#include "document/testing/test_documents.h"

// Puts a layer of noise on top and makes it the target. A flat image first becomes the background.
TLayer& AddNoiseLayer(TImageDocument& document, uint32_t seed, Grouping grouping = Grouping::kAlone);
// The same, of one value in all colour channels, and opaque only inside `rect`.
TLayer& AddSolidLayer(TImageDocument& document, uint8_t value, const LongRect& rect,
                      Grouping grouping = Grouping::kAlone);

// The layers of NewLayeredDocument.
enum TestLayer { kBackgroundLayer, kMaskedLayer, kClippedLayer, kHiddenLayer, kOverhangingLayer };

// Some of everything: a background; the target, with a mask and less opacity; a multiplying layer grouped
// with it; a hidden one; one with blend ranges that reaches beyond the canvas; and, by default, a named alpha
// channel.
std::unique_ptr<TImageDocument> NewLayeredDocument(LongPoint size = {20, 30}, uint32_t seed = 1,
                                                   const ChannelLayout& layout = {ImageMode::kRGB, 8, 4});

// Unlike Duplicate it keeps the selection and the floating image: the "before" of a test of Undo.
std::unique_ptr<TImageDocument> CopyOfDocument(const TImageDocument& document);

// Both name the first difference. Either both channels are null, or they have the same bounds, depth and
// pixels.
testing::AssertionResult AreChannelsEqual(const PixelBufferRef& a, const PixelBufferRef& b);
testing::AssertionResult AreChannelsEqual(const ChannelSet& a, const ChannelSet& b);
// In every pixel, also the hidden ones, in layers, target, channel records, colour table, print settings,
// selection and floating image. Not in title, file and change count.
testing::AssertionResult AreDocumentsEqual(const TImageDocument& a, const TImageDocument& b);

// Whether the merged image that the document has kept equals one that is merged from scratch.
testing::AssertionResult IsMergedImageFresh(const TImageDocument& document);
