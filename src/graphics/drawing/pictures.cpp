/*
 * Decodes pictures and cursors from resources and draws pictures on a port, stretched or as tiles.
 * The loaders look a resource up by type and number and read it from front to back: frame, header,
 * then pixels. A resource that is not there gives an empty result or, for cursors, the arrow,
 * while contents that contradict themselves raise a failure. Tiling first renders one tile at the
 * port's resolution and then repeats its device pixels. Cursors are kept in a map after their
 * first use.
 */
#include "graphics/drawing/pictures.h"

#include <map>
#include <span>

#include "codes/foundation/resources.h"
#include "codes/graphics.h"
#include "core/failure.h"
#include "foundation/resources/records.h"
#include "foundation/resources/resource_reader.h"
#include "foundation/resources/resources.h"
#include "graphics/drawing/drawing.h"
#include "graphics/drawing/transfer.h"
#include "graphics/ports/offscreen_port.h"
#include "graphics/ports/port.h"
#include "platform/cursor.h"

using platform::Image;
using platform::Pixel;

namespace {

constexpr uint32_t kPictureHeaderSize = 40;
constexpr uint16_t kPictureDepth = 32;
constexpr size_t kBytesBeforeHotSpot = 64;
constexpr int32_t kLargestAnchoredTile = 8;

// The picture's size in device pixels.
LongPoint ReadPictureHeader(ResourceReader& reader) {
  // The header gets a reader of its own, so the outer one stands at the first pixel however few of
  // the 40 bytes are read here.
  ResourceReader header(reader.ReadBytes(kPictureHeaderSize));
  const uint32_t headerSize = header.ReadUint32();
  const int32_t width = header.ReadInt32();
  const int32_t height = header.ReadInt32();
  header.Skip(sizeof(uint16_t));
  // Both sides must be known to be positive before the casts, as a negative one would become huge.
  // Comparing with the bytes that remain stops a false size before an image is allocated: 100 x
  // 100 pixels need 40,000 bytes.
  const bool sound = headerSize == kPictureHeaderSize && header.ReadUint16() == kPictureDepth && width > 0 &&
                     height > 0 && size_t(width) * size_t(height) <= reader.Remaining() / sizeof(Pixel);
  if (!sound) RaiseFailure(kErrResourceDamaged);
  return {height, width};
}

Image ReadPicture(ResourceReader& reader) {
  reader.Skip(sizeof(uint16_t));
  const LongRect frame = reader.ReadRect();
  const LongPoint deviceSize = ReadPictureHeader(reader);
  // Must come before the division by the frame's width.
  if (frame.IsEmpty()) RaiseFailure(kErrResourceDamaged);
  const platform::DeviceGrid grid(double(deviceSize.h) / frame.Width());
  // The ratio comes from the widths alone, so the height has to agree. A frame of 32 x 32 with 64
  // x 64 pixels has ratio 2, but with 48 rows it is refused.
  if (grid.ToDevice(frame.Size()) != deviceSize) RaiseFailure(kErrResourceDamaged);

  Image picture(frame.Size(), grid.Ratio());
  // The rows are stored from the bottom up.
  for (int32_t v = deviceSize.v - 1; v >= 0; --v) {
    for (Pixel& pixel : std::span(picture.Row(v), size_t(deviceSize.h))) pixel = reader.ReadUint32();
  }
  return picture;
}

std::optional<Image> LoadPicture(FourCharCode type, ResourceNumber number) {
  const auto resource = GetResourceHandle(type, number);
  if (!resource) return std::nullopt;
  ResourceReader reader(resource->content);
  return ReadPicture(reader);
}

platform::Cursor GetCursorResource(CursorNumber number) {
  if (number == kCursorArrow) return platform::StandardCursor::kArrow;
  if (number == kCursorWait) return platform::StandardCursor::kWait;
  const auto resource = GetResourceHandle(kCursorResource, number);
  if (!resource) return platform::StandardCursor::kArrow;

  ResourceReader reader(resource->content);
  reader.Skip(kBytesBeforeHotSpot);
  const LongPoint hotSpot = reader.ReadPoint();
  reader.Skip(sizeof(CursorNumber));
  return {ReadPicture(reader), hotSpot};
}

// From 0 up to `period`, also for negative values.
int32_t Wrapped(int32_t value, int32_t period) {
  // The remainder takes the sign of the value, hence the second step: for -1 and a period of 8, -1
  // + 8 gives 7, while 5 becomes 13 and then 5 again. The period must not be 0.
  return (value % period + period) % period;
}

}  // namespace

std::optional<Image> GetPictureResource(PictureNumber number) {
  return LoadPicture(kPictureResource, number);
}

std::optional<Image> GetIconResource(IconNumber number) {
  return LoadPicture(kIconResource, number);
}

std::optional<Image> GetPixPatternResource(PatternNumber number) {
  return LoadPicture(kPixelPatternResource, number);
}

void DrawPicture(GraphicsPort& port, const Image& picture, const LongRect& rect) {
  CopyPixelsBetweenMaps(port, ToPixelMap(picture), picture.Bounds(), rect,
                        {.mode = TransferMode::kOver, .stretch = Stretch::kHalftone});
}

void FillRectWithPixPattern(GraphicsPort& port, const LongRect& rect, const Image& tile) {
  OffscreenPort tilePort(tile.Bounds(), port.Grid());
  const Image& deviceTile = tilePort.Content();
  // Without pixels the period would be 0, and the remainders below would divide by it.
  if (deviceTile.IsEmpty()) return;
  // Goes under the tile, so that the back colour shows where the picture does not cover it.
  FillRectSolid(tilePort, tile.Bounds(), port.State().backColor);
  DrawPicture(tilePort, tile, tile.Bounds());

  // Both sides count: a tile of 16 x 8 starts at the rectangle.
  const bool anchored = tile.Size().v <= kLargestAnchoredTile && tile.Size().h <= kLargestAnchoredTile;
  const LongPoint anchor = port.ToDevice(anchored ? LongPoint{} : rect.TopLeft());
  // In device pixels, so an 8 x 8 tile repeats every 12 pixels at a ratio of 1.5.
  const LongPoint period = deviceTile.DeviceSize();
  port.PaintRows(port.ToDevice(Region(rect)), [&](LongPoint start, std::span<Pixel> pixels) {
    const Pixel* row = deviceTile.Row(Wrapped(start.v - anchor.v, period.v));
    int32_t h = Wrapped(start.h - anchor.h, period.h);
    for (Pixel& pixel : pixels) pixel = row[h++ % period.h];
  });
}

void SetCursorById(CursorNumber number) {
  // Never destroyed: by the end of the program, the toolkit that the cursors belong to is gone.
  static auto& cursors = *new std::map<CursorNumber, platform::Cursor>;
  auto found = cursors.find(number);
  // Later calls do not look at the resource again, not even for a number that had none and got the
  // arrow. If reading fails, nothing is stored and the next call tries again.
  if (found == cursors.end()) found = cursors.emplace(number, GetCursorResource(number)).first;
  platform::SetCursor(found->second);
}
