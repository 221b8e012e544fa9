/*
 * Finds the print in a photo, then levels and trims it with a single crop. FindPrintIn gives four
 * corners, and NewStraightenAndCropCommand pulls them inside the photo and makes them the frame of
 * a crop. Corners are complex numbers, with the real part to the right and the imaginary part
 * downwards; they run from the start of the top edge to its end and on around the print.
 */
#include "product/sources/scanning/straighten.h"

#include "codes/product/sources.h"
#include "commands/canvas/crop_command.h"
#include "commands/preview/filter_target.h"
#include "document/image/image_document.h"
#include "document/view/photo_commands.h"
#include "framework/application/application_base.h"
#include "framework/windows/alert.h"

namespace {

// In hundredths of a degree, so this is half a degree.
constexpr Angle kLeastTurnOfStraighten = 50;
constexpr double kSmallestPrintSide = 4;

// The corners count from the edge of the first pixel. As the print is turned by 45 degrees at most, each of
// its sides can only cross the photo's edge that it faces.
void PullPrintInside(PrintCorners& corners, LongPoint size) {
  const Place across = (corners[1] - corners[0]) / std::abs(corners[1] - corners[0]);
  const double limits[] = {0, double(size.h), double(size.v), 0};
  Place outwards = {0, -1};
  for (size_t side = 0; side < corners.size(); ++side, outwards *= Place(0, 1)) {
    Place &from = corners[side], &to = corners[(side + 1) % corners.size()];
    const double beyond = std::max((from / outwards).real(), (to / outwards).real()) - limits[side];
    // The side moves at right angles to itself, so the print stays a rectangle. It must go further
    // than `beyond`: at a turn of 30 degrees, 10 pixels beyond need a move of about 11.5. Up to 45
    // degrees the divisor is at least 0.7.
    const Place move = outwards * across * std::max(beyond, 0.0) / across.real();
    from -= move;
    to -= move;
  }
}

bool CanStraighten(const ViewMenuState& state) {
  const ImageMode mode = state.document.Mode();
  return state.depth == 8 && (mode == ImageMode::kRGB || mode == ImageMode::kGreyscale);
}

void Straighten(const ViewMenuState& state) {
  const std::optional<PrintCorners> corners = FindPrintIn(state.document);
  if (!corners) return AlertNotice(kAlertNoPrintFound);
  auto crop = NewStraightenAndCropCommand(state.document, *corners, kLeastTurnOfStraighten);
  if (!crop) return AlertNotice(kAlertPrintIsLevel);
  auto named = std::make_unique<TImageCommand>(kCmdStraighten, state.document);
  // The crop does the work, while the outer command gives it the number of Straighten.
  named->ChainCommand(std::move(crop));
  PostEvent(std::move(named));
}

}  // namespace

std::optional<PrintCorners> FindPrintIn(const TImageDocument& photo) {
  FilterTarget target = {.channels = photo.GetFlattenedChannels(),
                         .groups = {photo.Mode() == ImageMode::kRGB ? std::vector{0, 1, 2} : std::vector{0}},
                         .area = photo.GetBounds(),
                         .canvas = photo.GetBounds()};
  // Channels outside the composite, such as masks, must not take part in the search.
  target.channels.KeepMasked(CompositeMaskForMode(photo.Mode()));
  std::optional<SceneSample> sample;
  return FindPhotoEdges(target.SceneAt(1, sample));
}

std::unique_ptr<TImageCommand> NewStraightenAndCropCommand(TImageDocument& photo, const PrintCorners& corners,
                                                           Angle tolerance) {
  const double turn = std::arg(corners[1] - corners[0]);
  // Equal corners give an angle of 0, which a tolerance of 0 would let through, and
  // PullPrintInside would then divide by zero.
  if (std::abs(turn) < RadiansOf(tolerance / 100.0) || corners[0] == corners[1]) return nullptr;
  PrintCorners print = corners;
  // The corners found count from the middle of the first pixel, but PullPrintInside counts from
  // its edge.
  for (Place& corner : print) corner += Place(0.5, 0.5);
  PullPrintInside(print, photo.GetBounds().Size());
  // Turned back to level, the diagonal holds the print's width and height: a print of 400 by 300
  // gives 400 and 300 at whatever turn. The test is negated so that a value that is not a number
  // fails as well.
  const Place diagonal = (print[2] - print[0]) / std::polar(1.0, turn);
  if (!(diagonal.real() >= kSmallestPrintSide && diagonal.imag() >= kSmallestPrintSide)) return nullptr;

  Quad frame;
  for (size_t corner = 0; corner < frame.size(); ++corner)
    frame[corner] = PixelAtOrBefore(print[corner] + Place(0.5, 0.5));
  ImageSize size = ImageSize::Of(photo);
  size.pixels = PixelAtOrBefore(diagonal);
  return NewCropCommand(photo, frame, size);
}

void InstallStraighten(Features& features) {
  PhotoCommandsOf(features).Add(kCmdStraighten, CanStraighten, Straighten);
}
