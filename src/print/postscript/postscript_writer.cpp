/*
 * Writes one image as PostScript: the prologue, then the pixels as binary, hex or JPEG text.
 * `WriteImageData` puts the pixels into a counted section and leaves them to `WriteJpegAsText` or
 * `WritePlainData`, which sends one `PlainBand` after the other. Both ways start from
 * `ChannelsToSend`, and both invert composite CMYK. The writer must be able to seek back, because
 * the byte count is entered after the data.
 */
#include "print/postscript/postscript_writer.h"

#include <algorithm>

#include "document/formats/jpeg_streams.h"
#include "document/image/image_document.h"
#include "foundation/streams/byte_writer.h"
#include "pixels/rows/byte_rows.h"
#include "pixels/tile_iterator.h"
#include "print/postscript/prologue.h"
#include "print/postscript/rows/postscript_rows.h"

namespace {

// From slot 0 on.
ChannelSet ChannelsToSend(const PostScriptImage& image) {
  const ChannelSet flattened = image.document.GetFlattenedChannels();
  ChannelSet channels;
  int to = 0;
  // Channel 2 sent alone lands in slot 0, so that planes can be counted from 0.
  for (const int slot : SlotsInMask(ChannelMaskBit(image.channel))) channels[to++] = flattened[slot];
  return channels;
}

// Rows as they are sent: within each, one plane after the other. For PostScript, no ink and a black bit are
// 0.
class PlainBand {
public:
  PlainBand(const PostScriptImage& image, const ChannelSet& channels, const LongRect& band)
      : image_(image),
        size_(band.Size()),
        rowStep_(image.RowBytes() * image.CountPlanes()),
        memory_(int64_t{rowStep_} * size_.v) {
    // The order matters, as the grey row is made from colours already inverted or looked up. The
    // spare bits of a bitmap row are loaded as 0 and inverted to 1, which is white.
    Load(channels, band);
    if (image.document.Depth() == 1 || image.channel == kCMYKComposite) {
      rows::InvertRows(PlaneOf(0), {size_.v, image.RowBytes() * image.CountComponents()});
    }
    if (image.IsColour() && image.document.Mode() == ImageMode::kIndexed) LookUpColors();
    if (image.HasGreyRow()) AddGreyRow();
  }

  std::span<uint8_t> Bytes() const { return memory_.Bytes(); }

private:
  Plane PlaneOf(int index) const { return {Bytes().data() + index * image_.RowBytes(), rowStep_}; }

  void Load(const ChannelSet& channels, const LongRect& band) {
    if (image_.document.Depth() == 1) {
      std::ranges::fill(Bytes(), 0);  // for the bits after the end of a row
      return LoadPlaneFromPixelBuffer(*channels[0], band, BitPlane{Bytes().data(), rowStep_});
    }
    for (const int slot : SlotsInMask(channels.PresenceMask())) {
      LoadPlaneFromPixelBuffer(*channels[slot], band, PlaneOf(slot));
    }
  }

  void LookUpColors() {
    const IndexedColorTable& table = image_.document.Properties().colorTable;
    // Plane 0 still holds the indices, so red, which overwrites them, comes last.
    rows::MapRows(PlaneOf(0), PlaneOf(2), size_, table.blue);
    rows::MapRows(PlaneOf(0), PlaneOf(1), size_, table.green);
    rows::MapRows(PlaneOf(0), PlaneOf(0), size_, table.red);
  }

  void AddGreyRow() {
    const rows::ConstColorPlanes colors = {PlaneOf(0), PlaneOf(1), PlaneOf(2)};
    // Grey takes the plane after the colours: 4 for CMYK, 3 for RGB.
    if (image_.channel == kCMYKComposite) return rows::CMYKGrayRows(colors, PlaneOf(3), PlaneOf(4), size_);
    rows::PlanesToGray(colors, PlaneOf(3), size_);
  }

  const PostScriptImage& image_;
  LongPoint size_;
  int rowStep_;
  TTempBuffer memory_;
};

void WritePlainData(TPostScriptOutput& output, const PostScriptImage& image) {
  constexpr int kBandRows = 64;
  const ChannelSet channels = ChannelsToSend(image);
  ForEachPieceInOrder(BandsOf(*channels[0], kBandRows), [&](const LongRect& rect) {
    const PlainBand band(image, channels, rect);
    if (image.options.encoding == PostScriptEncoding::kHex) return output.Hex(band.Bytes());
    // A printer would take it for a part of the line end before it.
    if (rect.top == 0 && band.Bytes().front() == '\n') ++band.Bytes().front();
    output.Writer().WriteBytes(band.Bytes());
  });
}

// The count of the bytes comes before them, and is filled in afterwards.
void WriteImageData(TPostScriptOutput& output, const PostScriptImage& image) {
  constexpr size_t kCountWidth = 11;
  constexpr int kLineEndSize = 2;
  TByteWriter& writer = output.Writer();
  output.Lines("%%BeginBinary:" + std::string(kCountWidth, ' '));
  const int64_t start = writer.GetPosition();

  // Binary data begin right after a single CR. Hex and JPEG text may follow a CR LF, since white
  // space does not count in them.
  writer.WriteText(image.options.encoding == PostScriptEncoding::kBinary ? "beginimage\r" : "beginimage\r\n");
  image.IsJpeg() ? WriteJpegAsText(writer, image) : WritePlainData(output, image);
  // The count takes in the `beginimage` line, but not the line end written before `%%EndBinary`.
  const std::string count = std::to_string(writer.GetPosition() - start);
  output.Lines("\n%%EndBinary");

  const int64_t end = writer.GetPosition();
  // If the section starts at 1000 and takes 5012 bytes, the four digits go to 994, just before the
  // CR LF at 998. The other seven blanks stay.
  writer.Seek(start - kLineEndSize - std::ssize(count));
  writer.WriteText(count);
  // What is written next must go on after the section, not over it.
  writer.Seek(end);
}

}  // namespace

void WritePostScriptImage(TPostScriptOutput& output, const PostScriptImage& image, SizeInPoints size) {
  output.Lines("gsave");
  WritePrologue(output, image, size);
  WriteImageData(output, image);
  output.Lines("grestore end\ngrestore");
}

void WriteJpegAsText(TByteWriter& writer, const PostScriptImage& image) {
  const LongRect& bounds = image.document.GetBounds();
  ChannelSet channels = ChannelsToSend(image);
  if (image.channel == kCMYKComposite) {
    for (int ink = 0; ink < image.CountComponents(); ++ink) {
      // The inverted copy replaces the entry in this local set, so the document's own channel is
      // not altered.
      channels[ink] = channels[ink]->CloneRect(bounds, Invert::kYes);
    }
  }
  // From low to best the steps are 0 to 3 and the qualities 0, 2, 4 and 6. The encoding must be
  // one of the JPEG ones, or the step turns negative.
  const int step = static_cast<int>(image.options.encoding) - static_cast<int>(PostScriptEncoding::kJpegLow);
  TJPEGOutputStream stream(writer,
                           {.quality = 2 * step,
                            .columns = bounds.Width(),
                            .rows = bounds.Height(),
                            .components = image.CountComponents(),
                            .segments = {}},
                           JPEGWrapping::kAscii85);
  stream.WriteImage(channels);
}
