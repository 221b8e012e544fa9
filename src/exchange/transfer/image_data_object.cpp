/*
 * Pictures leave and enter the program here as encoded bytes. OfferImage gathers what rendering
 * needs into an OfferedPicture and hands out one function for each type, which builds a Raster and
 * encodes it when called. ReadOfferedImage goes the other way and finds the format from the
 * opening bytes, not from the type that was announced.
 */
#include "exchange/transfer/image_data_object.h"

#include "codes/exchange.h"
#include "codes/foundation.h"
#include "commands/convert/convert_channels.h"
#include "formats/bmp/bmp_codec.h"
#include "formats/png/png_codec.h"
#include "foundation/streams/byte_reader.h"
#include "foundation/streams/byte_writer.h"

namespace {

constexpr char kPNGType[] = "image/png";
constexpr char kBMPType[] = "image/bmp";

// All that rendering needs. It may outlive the application, which a document should not.
struct OfferedPicture {
  ColorModel model;
  ChannelSet colors;
  PixelBufferRef mask;
  Fixed resolution;
};

Raster RasterOf(const OfferedPicture& picture) {
  Raster raster;
  raster.mode = IsRasterMode(picture.model.mode) ? picture.model.mode : ImageMode::kRGB;
  // A mode that a raster cannot have is converted to RGB; all others keep their channels as they
  // are.
  raster.channels = raster.mode == picture.model.mode
                        ? picture.colors
                        : ConvertChannelSetMode(picture.colors, picture.model, {}, Progress::kSilent);
  raster.colorTable = picture.model.table;
  raster.resolution = picture.resolution;
  raster.SetTransparency(picture.mask);
  return raster;
}

Raster LaidOnWhite(Raster raster) {
  if (!raster.Transparency()) return raster;
  TFloatingImage floating(raster.channels);
  // The transparency moves out of the channels to become the shape of the floating image. This
  // copy must exist before the raster's own channels are cleared and refilled with 255 to receive
  // it.
  floating.shapeMask = std::exchange(floating.channels[kTransparencySlot], nullptr);
  raster.channels.Clear();
  for (int slot = 0; slot < raster.CountColors(); ++slot)
    raster.channels[slot] = NewConstantPixelBuffer(floating.Bounds(), 8, 255);
  floating.CompositeInto(raster.channels, raster.mode, floating.Bounds());
  return raster;
}

platform::TransferBytes Encoded(const Raster& raster, void (*write)(const Raster&, TByteWriter&, Progress)) {
  platform::TransferBytes bytes;
  TByteWriter writer(bytes);
  write(raster, writer, Progress::kSilent);
  return bytes;
}

Raster Decoded(const platform::TransferBytes& bytes) {
  TByteReader reader(bytes);
  const bool isPNG = StartsAsPNG(reader);
  // Looking at the opening bytes may move the reader, so each test is followed by a return to the
  // start.
  reader.Seek(0);
  if (isPNG) return ReadPNG(reader);
  if (!StartsAsBMP(reader)) RaiseFailure(kErrUnknownFormat);
  reader.Seek(0);
  return ReadBMP(reader);
}

bool IsAboutDamage(const Failure& failure) {
  return failure.code == kErrUnknownFormat || failure.code == kErrDamagedData ||
         failure.code == kErrEndOfFile;
}

}  // namespace

std::vector<std::string> ExchangedImageTypes() {
  return {kPNGType, kBMPType};
}

platform::TDataObject OfferImage(const TClipboardImageView& image) {
  const TImageDocument& document = image.Document();
  OfferedPicture picture = {ColorModel::Of(document), document.GetChannels(), image.Mask().Clone(),
                            document.Resolution()};
  // Channels beyond those of the colour model are not offered.
  picture.colors.KeepMasked(ChannelMaskOfFirst(picture.model.CountChannels()));
  // Each function holds its own OfferedPicture, so neither refers back to the document.
  return {{kPNGType, [picture] { return Encoded(RasterOf(picture), WritePNG); }},
          {kBMPType, [picture] { return Encoded(LaidOnWhite(RasterOf(picture)), WriteBMP); }}};
}

std::unique_ptr<TImageDocument> ReadOfferedImage(const platform::TransferBytes& bytes) {
  auto photo = std::make_unique<TImageDocument>();
  const auto failure = Protect([&] { Decoded(bytes).GiveTo(*photo); });
  if (!failure) return photo;
  // The usual texts speak of a file.
  RaiseFailure(IsAboutDamage(*failure) ? kErrUnreadablePicture : failure->code);
}
