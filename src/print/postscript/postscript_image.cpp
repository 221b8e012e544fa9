/*
 * Derives the form of the sent data from the channel and the document's mode: `GetColors` settles
 * the colour model, and the counts of components and planes follow from it.
 */
#include "print/postscript/postscript_image.h"

#include "document/image/image_document.h"

PostScriptImage::Colors PostScriptImage::GetColors() const {
  if (channel == kCMYKComposite) return Colors::kCMYK;
  if (channel == kLabComposite) return Colors::kLab;
  if (channel == kRGBComposite || (channel == 0 && document.Mode() == ImageMode::kIndexed))
    return Colors::kRGB;
  return channel == 0 && document.Mode() == ImageMode::kDuotone ? Colors::kDuotone : Colors::kGrey;
}

int PostScriptImage::CountComponents() const {
  if (!IsColour()) return 1;
  return GetColors() == Colors::kCMYK ? 4 : 3;
}

bool PostScriptImage::HasGreyRow() const {
  return !IsJpeg() && (GetColors() == Colors::kRGB || GetColors() == Colors::kCMYK);
}

int PostScriptImage::RowBytes() const {
  // Rows are filled up to whole bytes: 10 pixels of 1 bit take 17 / 8 = 2 bytes.
  return (document.GetBounds().Width() * document.Depth() + 7) / 8;
}

SizeInPoints PrintedSizeOf(const TImageDocument& document) {
  constexpr double kPointsPerInch = 72;
  // 600 pixels at 300 per inch measure 144 points.
  const double pointsPerPixel = kPointsPerInch / FixedToReal(document.Resolution());
  return {document.GetBounds().Width() * pointsPerPixel, document.GetBounds().Height() * pointsPerPixel};
}
