#pragma once

#include <optional>

#include "commands/base/image_command.h"
#include "document/image/image_data.h"
#include "document/image/project_pages.h"
#include "document/shapes/path_list.h"

struct ChannelPlace {
  static constexpr int kNoLayer = -1;

  int layer = kNoLayer;
  int slot = 0;  // a layer's mask has the one after the document's last channel
};

// The base of commands that move the pixels of the whole image, usually to another size. It drops the
// selection as a rule, builds new image data beside the old and then exchanges the two, so a failure changes
// nothing and Undo takes no time.
class TWholeImageCommand : public TImageCommand {
protected:
  enum class Rebuild { kIfBoundsChange, kAlways };

  // What becomes of a layer's pixels beyond the canvas.
  enum class Overhang {
    kLost,
    // RebuildChannel gets them with the rest, so that `from` has bounds of its own. What it does not put on
    // the new canvas is lost.
    kRead,
    // For resizing. Only a layer with a source has them, since it is made anew from that.
    kFromSource,
    // For turns and flips. Such a layer is rebuilt on a larger canvas with the same middle, and keeps them.
    kKept,
  };

  struct Method {
    Rebuild rebuild = Rebuild::kIfBoundsChange;
    Overhang overhang = Overhang::kLost;
    // For whoever interpolates: in a see-through layer, each colour then counts by its coverage.
    bool mixesPixels = false;
  };

  TWholeImageCommand(CommandNumber number, TImageDocument& document, const Method& method);

  // Asked when the command runs, after its sub-commands: until then the image may still change.
  virtual LongRect NewBounds(const LongRect& oldBounds) const { return oldBounds; }
  // Where a place of the old image is in the new one, for the words on it. By default the one is stretched
  // over the other.
  virtual AffineMatrix PlaceMapping(const LongRect& oldBounds, const LongRect& newBounds) const;
  // What is selected stays so if each pixel keeps its place.
  virtual bool MovesPixels() const { return true; }
  // For a command that has given the document another one before Do.
  virtual Fixed OldResolution() const;
  // Fills all of `to`, inside a progress step. Layers come first, from the bottom up, each with its mask, its
  // transparency and its colours; then the channels that belong to no layer.
  virtual void RebuildChannel(const TPixelBuffer& from, TPixelBuffer& to, ChannelPlace place) = 0;

  // What the channel shows where the new image has nothing of the old one: the background colour, or
  // emptiness where it can have that.
  uint8_t FillValue(ChannelPlace place) const;
  // The same for an interpolation. Nothing for colours that fade out by their transparency: the outermost
  // pixels repeat.
  std::optional<uint8_t> FillBeyondEdges(ChannelPlace place) const;

  void Do() override;
  void Undo() override;
  void Redo() override;
  bool HasOwnEffect() const override { return static_cast<bool>(otherImage_); }

private:
  void RebuildImage();
  void ForgetDrawingsUnlessStretched();
  void RebuildLayer(int index);
  void RebuildWithOverhang(int index, const AlternateSet& whole);
  std::shared_ptr<const LayerSource> SourceTakenAlong(const TLayer& layer) const;
  void RebuildFromSource(int index, const LayerSource& source);
  // The mask lies in the document's mask slot.
  void RebuildChannels(const ChannelSet& from, const ChannelSet& to, int layer);
  void Swap();

  Method method_;
  std::unique_ptr<TImageCommand> settleSelection_;
  // The one that is not in the document; null if there is nothing to do.
  ImageDataRef otherImage_;
  TPathListRef otherPaths_;
  std::vector<ProjectPanel> otherPanels_;
  bool otherGeometryChanged_ = true;
  AffineMatrix otherSinceSaved_;
};
