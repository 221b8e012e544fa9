#pragma once

#include <optional>
#include <vector>

#include "commands/transform/piece.h"
#include "commands/transform/quad.h"
#include "document/image/reduced_copy.h"
#include "document/view/stand_in.h"

// Shows a piece at another place or in another shape, among the layers where it belongs, and hides the
// selection's edges meanwhile. It works at the view's reduction and only on what is painted, so a step costs
// by the screen's pixels.
class TPiecePreview : public TImageStandIn {
public:
  TPiecePreview(TImageView& view, Piece piece);
  ~TPiecePreview() override;

  // Of the piece, where it came from.
  const LongRect& Bounds() const { return piece_.bounds; }
  void ShowMoved(LongPoint offset) { ShowOn(RoundQuad(QuadFromRect(Bounds() + offset))); }
  // The corners are convex. Only a piece of 8 bits can change its shape.
  void ShowOn(const Quad& corners);

  std::vector<ImagePart> PartsFor(const LongRect& imageRect, int reduction) override;

private:
  void ReduceFor(const LongRect& imageRect, int reduction);
  void ReduceSource(Reduction::Method method);
  bool IsOnlyMoved() const;
  // Draws each channel into its twin, inside `area`. All of it counts reduced pixels.
  void Place(const std::vector<Piece::Channel>& channels, const std::vector<PixelBufferRef>& twins,
             const LongRect& area) const;
  // Pixels that are reduced by a factor of their own.
  struct Grid {
    LongRect bounds;  // before that
    int reduction;
  };
  void LayOn(const RealQuad& corners, const Grid& grid, const std::vector<Piece::Channel>& channels,
             const std::vector<PixelBufferRef>& twins, const LongRect& area) const;
  void PlaceChannels(TImageData& image, const LongRect& area) const;
  void PlaceFloating(TImageData& image, const LongRect& area) const;

  Piece piece_;
  Quad corners_;
  bool edgesWereShown_;

  int reduction_ = 0;
  int pieceReduction_ = 0;  // more than that while it is made smaller, and less while it is enlarged
  Piece reduced_;
  std::optional<RealQuad> sourceCorners_;  // nothing while the piece's own pixels do
  int sourceReduction_ = 0;
  ChannelSet reducedSource_;
  LongRect restArea_;  // the part of the document that the reduced rest stands for
};
