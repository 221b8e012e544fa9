#pragma once

#include <cstdint>

#include "pixels/channel_mask.h"

class TImageDocument;

// The preferences store these numbers.
enum class PostScriptEncoding : uint8_t { kHex, kBinary, kJpegLow, kJpegMedium, kJpegHigh, kJpegBest };

constexpr bool IsJpeg(PostScriptEncoding encoding) {
  return encoding >= PostScriptEncoding::kJpegLow;
}

constexpr bool CanEncodeAsJpeg(ImageMode mode) {
  return mode == ImageMode::kGreyscale || mode == ImageMode::kRGB || mode == ImageMode::kCMYK;
}

struct PostScriptOptions {
  PostScriptEncoding encoding = PostScriptEncoding::kBinary;  // JPEG only where the mode allows it
  bool includeTransfer = false;  // of a CMYK image that has a dot range of its own
  bool includeScreens = false;
  bool imageMask = false;  // the white of a bitmap paints nothing

  friend bool operator==(const PostScriptOptions&, const PostScriptOptions&) = default;
};

// What is to be drawn: the colours of a document as it looks on white, or one channel of it as a grey image.
struct PostScriptImage {
  enum class Colors { kGrey, kDuotone, kRGB, kCMYK, kLab };

  const TImageDocument& document;
  ChannelCode channel = 0;
  PostScriptOptions options = {};

  // An indexed image is sent as RGB.
  Colors GetColors() const;
  bool IsColour() const { return GetColors() != Colors::kGrey && GetColors() != Colors::kDuotone; }
  bool IsJpeg() const { return ::IsJpeg(options.encoding); }
  int CountComponents() const;
  // Plain RGB and CMYK data have a grey row after the colours of each row, for printers without colour.
  bool HasGreyRow() const;
  int CountPlanes() const { return CountComponents() + HasGreyRow(); }
  // Of one plane.
  int RowBytes() const;
};

struct SizeInPoints {
  double width = 0;
  double height = 0;
};

SizeInPoints PrintedSizeOf(const TImageDocument& document);
