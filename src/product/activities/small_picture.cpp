/*
 * Swaps a photo for a reduced one inside the same document, and can bring the large one back. Make
 * stores image, properties, size and state before it resizes, then copies the layers as they look
 * afterwards. From then on NoteImage runs when the image is replaced. GiveSizeBack puts the stored
 * photo back as it is if the state has not moved. Otherwise it needs FindLayers to recognise the
 * copied layers, so that GrownWithAdditions can enlarge what was added, or else it asks the user.
 */
#include "product/activities/small_picture.h"

#include <algorithm>
#include <numeric>
#include <utility>

#include "codes/document/formats.h"
#include "codes/product/activities.h"
#include "commands/base/image_command.h"
#include "foundation/services.h"
#include "framework/windows/alert.h"
#include "pixels/flat_buffer.h"

namespace {

ChannelSet LayerOf(const TImageData& image, int index) {
  ChannelSet channels = image.GetLayerChannels(index);
  channels.KeepMasked(CompositeMaskForMode(image.Layout().mode) | ChannelMaskBit(kTransparencySlot) |
                      ChannelMaskBit(image.MaskSlot()));
  return channels;
}

// Rows are packed without gaps, so two channels of the same bounds can be compared as plain
// vectors.
std::vector<uint8_t> SamplesOf(const TPixelBuffer& channel) {
  const LongRect& bounds = channel.Bounds();
  std::vector<uint8_t> samples(size_t(bounds.Width()) * bounds.Height());
  LoadPlaneFromPixelBuffer(channel, bounds, Plane{samples.data(), bounds.Width()});
  return samples;
}

// Equal masks come first, because they guarantee that a slot found in `a` is there in `b` too.
bool LookAlike(const ChannelSet& a, const ChannelSet& b) {
  if (a.PresenceMask() != b.PresenceMask() || a.Bounds() != b.Bounds()) return false;
  return std::ranges::all_of(SlotsInMask(a.PresenceMask()),
                             [&](int slot) { return SamplesOf(*a[slot]) == SamplesOf(*b[slot]); });
}

// Undo does not reach so far: the last command knows only the small picture.
void ShowInstead(TImageDocument& photo, ImageDataRef image, const ImageProperties& properties) {
  // The notice, the commit and the dropped selection come while the old image is in place. The
  // path signal waits until properties and image are both the new ones.
  TImageCommand::ImageWillChange().Emit(photo);
  photo.CommitLastCommand();
  photo.Selection().DropSelection();
  photo.Properties() = properties;
  photo.ExchangeImageData(image);
  photo.Signals().pathsChanged.Emit();
}

}  // namespace

void SmallPicture::Make(TImageDocument& photo, const std::function<void()>& resize) {
  Large before = {photo.ImageData(), photo.Properties(), ImageSize::Of(photo), photo.Safety().State()};
  const bool isSmaller = Photo() == &photo;
  std::optional<std::vector<int>> places;
  // A photo that is small already may have gained layers, so the old ones are looked up before the
  // resize changes their look. Otherwise the places are simply 0, 1, 2 for three layers.
  if (isSmaller) {
    places = FindLayers();
  } else {
    places.emplace(before.image->CountLayers());
    std::iota(places->begin(), places->end(), 0);
  }
  resize();
  const bool isReduced = photo.GetBounds().Width() < before.size.pixels.h;
  // A cancelled resize leaves the same image, and nothing is noted. A first resize must also make
  // the photo narrower.
  if (photo.ImageData() == before.image || !(isReduced || isSmaller)) return;

  photo.Safety().CountAs(before.state);
  photo_ = &photo;
  // Going from 4000 to 1000 and then to 500 pixels keeps the photo of 4000.
  if (!isSmaller) large_ = std::move(before);
  layers_.clear();
  if (places) {
    // Clones, so that later painting cannot change what FindLayers compares with. Without places
    // the list stays empty, and FindLayers will find nothing.
    for (const int place : *places) layers_.push_back(LayerOf(*photo.ImageData(), place).Clone());
  }
  small_ = photo.ImageData();
  // The slot holds `this`, so the object must stay where it is while connected. The resize came
  // before the connection, hence the call by hand below.
  replaced_ = photo.Signals().imageReplaced.Connect([this](auto&&...) { NoteImage(); });
  NoteImage();
}

// Undo makes the photo large again, and Redo small. After anything else it stays what it was.
void SmallPicture::NoteImage() {
  if (photo_->ImageData() == large_->image) photo_->Safety().SetMissing({});
  if (photo_->ImageData() == small_) photo_->Safety().SetMissing({kTextLostSize});
}

std::optional<std::vector<int>> SmallPicture::FindLayers() const {
  const TImageData& image = *photo_->ImageData();
  if (layers_.empty() || image.Layout() != large_->image->Layout()) return std::nullopt;
  std::vector<int> places;
  // Each search starts above the last match. A and B among A, X, B give 0 and 2, but with B moved
  // below A the search runs out and gives nothing.
  for (const ChannelSet& layer : layers_) {
    int place = places.empty() ? 0 : places.back() + 1;
    while (place < image.CountLayers() && !LookAlike(LayerOf(image, place), layer)) ++place;
    if (place == image.CountLayers()) return std::nullopt;
    places.push_back(place);
  }
  return places;
}

// Works on a duplicate, so the photo on show is untouched. Everything is enlarged, then the
// enlarged old layers give way to the stored ones, and the additions remain.
SmallPicture::Large SmallPicture::GrownWithAdditions(const std::vector<int>& places) const {
  const auto grown = photo_->Duplicate(TImageDocument::Duplication::kKeepLayers);
  if (const auto resize = NewResizeCommand(*grown, large_->size)) resize->DoIt();
  TImageData& image = *grown->ImageData();
  for (int index = 0; index < std::ssize(places); ++index) {
    ChannelSet channels = LayerOf(*large_->image, index).Clone();
    if (image.HasNoLayers()) {
      image.ExchangeNonEmptyChannels(channels);
      continue;
    }
    TLayer& layer = *image.GetLayerRef(places[index]);
    // Moved out of the set before the set is assigned, so the mask does not also end up among the
    // layer's channels.
    layer.mask = std::exchange(channels[image.MaskSlot()], nullptr);
    layer.channels = channels;
    const LayerRef before = large_->image->GetLayerRef(index);
    layer.alternate = before ? before->alternate : AlternateSet();
  }
  Large photo = *large_;
  photo.image = grown->ImageData();
  photo.properties.paths = grown->Properties().paths;
  photo.properties.caption = grown->Properties().caption;
  // The present state, not the stored one, so additions still count as changes.
  photo.state = photo_->Safety().State();
  return photo;
}

void SmallPicture::GiveSizeBack() {
  TImageDocument* photo = Photo();
  if (!photo) return;
  // A copy, because Forget empties large_.
  Large large = *large_;
  if (photo->Safety().State() != large.state) {
    if (const auto places = FindLayers()) {
      large = GrownWithAdditions(*places);
    } else if (AlertWithAnswer(kAlertWhichSizeToKeep, {photo->GetTitle()}) != kFirstButton) {
      Forget();
      photo->Safety().Change();  // no file has taken it for the photo yet
      return;
    }
  }
  // Must come before the exchange: it drops the connection, so NoteImage is not called with large_
  // gone.
  Forget();
  ShowInstead(*photo, large.image, large.properties);
  photo->Safety().CountAs(large.state);
}

void SmallPicture::Forget() {
  // Needs a live photo_, which GiveSizeBack has checked, and must precede the reset that clears
  // it.
  photo_->Safety().SetMissing({});
  *this = {};
}
