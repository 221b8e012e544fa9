#include "text/editing/fitted_words.h"

#include <algorithm>

#include "commands/layers/placeholder.h"
#include "document/image/image_document.h"
#include "document/image/project_pages.h"
#include "document/shapes/draw_words.h"
#include "foundation/text/text.h"

namespace {

constexpr int kSmallestFittedSize = 4;
constexpr int kMarginsPerSide = 20;

// What stands above, below or beside the words keeps its place and this distance, or what there was of it.
// Tilted things may reach a little into it.
void KeepClearOf(const LongRect& other, const LongRect& place, int32_t distance, LongRect& room) {
  const LongRect core = other.InsetByPoint({other.Height() / 4, other.Width() / 4});
  const LongRect reach = other.InsetByPoint({-distance, -distance});
  if (other.IsEmpty() || !reach.Overlaps(room) || core.Overlaps(place)) return;
  if (core.bottom <= place.top) {
    room.top = std::min(reach.bottom, place.top);
  } else if (core.top >= place.bottom) {
    room.bottom = std::max(reach.top, place.bottom);
  } else if (core.right <= place.left) {
    room.left = std::min(reach.right, place.left);
  } else {
    room.right = std::max(reach.left, place.right);
  }
}

LongRect RoomAround(const LongRect& place, LongRect room, int32_t distance, const TRealTextItem& words,
                    const TImageDocument& document) {
  for (const TPathRef& path : PathsOf(document)) {
    const auto* other = dynamic_cast<const TRealTextItem*>(path.get());
    if (other && !other->IsVersionOf(words))
      KeepClearOf(PixelBoundsOf(*other, document), place, distance, room);
  }
  for (const LayerEntry& entry : document.ImageData()->Layers())
    KeepClearOf(GetPlacementRect(*entry.layer, document), place, distance, room);
  return room;
}

// Into lines of so many characters, as far as the words allow.
std::u32string BrokenInto(std::u32string text, size_t longest) {
  size_t start = 0;
  size_t blank = text.npos;
  for (size_t at = 0; at < text.size(); ++at) {
    if (text[at] == U' ') blank = at;
    if (text[at] != U'\r' && at - start >= longest && blank != text.npos) {
      text[blank] = U'\r';
      start = blank + 1;
      blank = text.npos;
    }
    if (text[at] == U'\r') {
      start = at + 1;
      blank = text.npos;
    }
  }
  return text;
}

ptrdiff_t BreaksIn(std::u32string_view text) {
  return std::ranges::count(text, U'\r');
}

// Fewest lines first, and of those the ones that are most alike in length.
TextFields FittedTo(LongPoint room, const TRealTextItem& words, const TImageDocument& document) {
  const std::u32string text = DecodeUtf8(words.Fields().wording.text);
  TextFields best = words.Fields();
  double bestScale = 0;
  for (size_t longest = text.size(); longest > 0; --longest) {
    const std::u32string broken = BrokenInto(text, longest);
    if (longest > 1 && BreaksIn(BrokenInto(text, longest - 1)) == BreaksIn(broken)) continue;
    TextFields fields = words.Fields();
    fields.wording.text = EncodeUtf8(broken);
    const LongPoint size = PixelBoundsOf(TRealTextItem(fields), document).Size();
    const double heightScale = double(room.v) / size.v;
    if (heightScale < bestScale) break;  // more lines only make it worse
    const double scale = std::min({1.0, heightScale, double(room.h) / size.h});
    if (scale <= bestScale) continue;
    best = std::move(fields);
    bestScale = scale;
  }
  best.size = static_cast<int16_t>(
      std::max<int>(static_cast<int>(best.size * bestScale), std::min<int>(best.size, kSmallestFittedSize)));
  return best;
}

}  // namespace

TextItemRef FittedToSide(TextItemRef words, const LongRect& place, const TImageDocument& document) {
  const LongRect side = ShownSide(document);
  if (!side.ContainsRect(place)) return words;
  const int32_t margin = std::min(side.Width(), side.Height()) / kMarginsPerSide;
  const LongRect inner = side.InsetByPoint({margin, margin}).Union(place);
  const bool areNew = place.IsEmpty();
  LongRect room = areNew ? inner : RoomAround(place, inner, margin, *words, document);
  if (room.ContainsRect(PixelBoundsOf(*words, document))) return words;

  const TextAlignment alignment = words->Fields().wording.alignment;
  const bool keepsLeft = alignment == TextAlignment::kLeft && !areNew;
  const bool keepsRight = alignment == TextAlignment::kRight && !areNew;
  if (keepsLeft) room.left = place.left;
  if (keepsRight) room.right = place.right;

  const TextItemRef fitted = words->With(FittedTo(room.Size(), *words, document));
  const LongRect box = PixelBoundsOf(*fitted, document);
  const LongPoint slack = place.Size() - box.Size();
  const int32_t across = keepsLeft ? 0 : keepsRight ? slack.h : slack.h / 2;
  const LongPoint corner = LongRect::FromPoints(room.TopLeft(), room.BottomRight() - box.Size())
                               .Pin(place.TopLeft() + LongPoint{slack.v / 2, across});
  return fitted->MovedBy(ToRealPoint(corner - box.TopLeft()), document.Resolution());
}
