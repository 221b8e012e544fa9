/*
 * Reads the tags in angle brackets that a drawing carries in its text and turns them into layers,
 * panels, paper and layout settings. A builder takes the runs in order and remembers an open tag
 * from one run to the next, since a tag may be split among several. When the tag closes, a small
 * stream splits it into a kind and attributes, and the method for that kind decides what to keep.
 * Photos and panels also take their rect from the corners of the text.
 */
#include "projects/templates/template_items.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "codes/formats/artwork.h"
#include "core/failure.h"
#include "foundation/text/text.h"

namespace {

using Keywords = std::initializer_list<std::string_view>;

// In the order of PanelKind, from 1; number 13 is not used.
const Keywords kPanelKinds = {"front",
                              "sidefoldfront",
                              "topfoldfront",
                              "insideleft",
                              "insideright",
                              "insidetop",
                              "insidebottom",
                              "sidefoldinsidespread",
                              "topfoldinsidespread",
                              "back",
                              "sidefoldback",
                              "topfoldback",
                              "-",
                              "insidecenter"};
// Row by row from 1 to 9; the number is what the settings store, where 0 means that none was
// given.
const Keywords kJustifications = {"topleft",     "topcenter",  "topright",     "leftcenter", "center",
                                  "rightcenter", "bottomleft", "bottomcenter", "bottomright"};
const Keywords kOrientations = {"portrait", "landscape"};
const Keywords kTextAttributes = {"layername", "prompt", "customname", "vendor", "sku"};
const Keywords kNumberAttributes = {"opacity", "pagenumber"};
const Keywords kKeywordAttributes = {"orientation", "justification", "kind"};
const Keywords kOtherKeywords = {"photo", "layer", "cardpanel", "paper", "layout", "mask", "rotateatprint"};

constexpr size_t kLongestItemName = 31;
constexpr size_t kLongestStockName = 32;
constexpr size_t kLongestPromptText = 63;

// From 1; 0 if it is not among them.
int NumberAmong(Keywords keywords, std::string_view word) {
  const auto found = std::ranges::find(keywords, word);
  return found == keywords.end() ? 0 : static_cast<int>(found - keywords.begin()) + 1;
}

// Looks through all the lists, so it tells only that a word is known, not that it suits the
// attribute. The methods that apply a tag check that.
bool IsTemplateKeyword(std::string_view word) {
  return std::ranges::any_of(std::array{kPanelKinds, kJustifications, kOrientations, kTextAttributes,
                                        kNumberAttributes, kKeywordAttributes, kOtherKeywords},
                             [&](Keywords keywords) { return NumberAmong(keywords, word) > 0; });
}

// The text lacks the opening bracket but includes the closing one, which the stream skips like
// other punctuation.
struct TTemplateTag {
  std::string text;
  std::array<RealPoint, 4> corners = {};
  double angle = 0;
};

struct TagAttribute {
  std::string Text(size_t longest) const {
    // Text that is too long fails the whole template instead of being cut.
    if (CountCharacters(value) > longest) RaiseFailure(kErrDamagedTemplate);
    return value;
  }

  uint8_t Opacity() const {
    const auto percent = static_cast<uint8_t>(ParseLong(value));
    // Rounds percent to the range of a byte: 50 gives (12750 + 50) / 100 = 128, and 120 gives 306,
    // which is held at 255.
    return static_cast<uint8_t>(std::min((percent * 255 + 50) / 100, 255));
  }

  std::string name;
  std::string value;
};

class TTagStream {
public:
  // Only a view is kept, so the text must outlive the stream.
  explicit TTagStream(std::string_view text) : rest_(text) {}

  // Of ASCII letters and digits, in lower case. Empty at the end.
  std::string ReadWord() {
    // Whatever stands before a word is skipped, so equals signs, commas and brackets all merely
    // separate. The character that ends a word is left for the next read.
    std::string word;
    for (; !rest_.empty(); rest_.remove_prefix(1)) {
      const char letter =
          rest_[0] >= 'A' && rest_[0] <= 'Z' ? static_cast<char>(rest_[0] - 'A' + 'a') : rest_[0];
      if ((letter >= 'a' && letter <= 'z') || (letter >= '0' && letter <= '9')) {
        word += letter;
      } else if (!word.empty()) {
        break;
      }
    }
    return word;
  }

  // Answers whether `accept` took any. A value that is missing ends the list.
  template <typename Accept>
  bool ReadItemAttributes(Accept accept) {
    bool accepted = false;
    // Attributes before a missing value have already been accepted and stay in force.
    for (std::string name; !(name = ReadWord()).empty();) {
      const std::optional<std::string> value = ReadValueOf(name);
      if (!value) break;
      if (accept(TagAttribute{name, *value})) accepted = true;
    }
    return accepted;
  }

private:
  // A word in none of the attribute lists gets an empty value: that is how flags such as "mask"
  // arrive, and unknown words too, which `accept` may ignore. No value at all means that one was
  // due but is missing, empty or, for a keyword, unknown.
  std::optional<std::string> ReadValueOf(std::string_view name) {
    const bool isKeyword = NumberAmong(kKeywordAttributes, name) > 0;
    const bool isText = NumberAmong(kTextAttributes, name) > 0;
    if (!isKeyword && !isText && NumberAmong(kNumberAttributes, name) == 0) return "";
    const std::string value = isText ? ReadQuoted() : ReadWord();
    if (value.empty() || (isKeyword && !IsTemplateKeyword(value))) return std::nullopt;
    return value;
  }

  std::string ReadQuoted() {
    // The first call skips to the opening quote, the second takes everything up to the closing
    // one, or the rest if there is none.
    ReadThroughQuote();
    return std::string(ReadThroughQuote());
  }

  std::string_view ReadThroughQuote() {
    const std::string_view before = rest_.substr(0, rest_.find('"'));
    // Removes the quote as well; the minimum covers text without one, where there is nothing more
    // to remove.
    rest_.remove_prefix(std::min(before.size() + 1, rest_.size()));
    return before;
  }

  std::string_view rest_;
};

// As it lies before it is turned.
LongRect RectOfTag(const TTemplateTag& tag) {
  // The middle of a diagonal is the same before and after turning, so the upright rect can be
  // built around it.
  const RealPoint middle = (tag.corners[0] + tag.corners[2]) * 0.5;
  const auto edge = [&](int from) {
    // Turning the edge back by the tag's angle lays it along an axis, apart from rounding errors.
    return RotateRealPointAbout(tag.corners[from + 1] - tag.corners[from], {}, -tag.angle);
  };
  const RealPoint first = edge(0);
  const RealPoint second = edge(1);
  // The corners may begin with a horizontal or a vertical edge. Truncation keeps tiny remainders
  // of the rotation out of the comparison. Edges of (0, 200) and (100, 0), as v and h, start
  // across and give a height of 100 and a width of 200.
  const bool startsAcross = std::abs(std::trunc(first.v)) < std::abs(std::trunc(first.h));
  const RealPoint size = {std::abs(startsAcross ? second.v : first.v),
                          std::abs(startsAcross ? first.h : second.h)};
  const RealRect rect = RealRect::At(middle - size * 0.5, size);
  return {RealToFixed(rect.top), RealToFixed(rect.left), RealToFixed(rect.bottom), RealToFixed(rect.right)};
}

// Fed one run at a time. tag_ gathers the tag that is open, and isInsideTag_ tells whether the
// next text belongs to it.
class TTemplateBuilder {
public:
  void Take(const ArtworkRun& run) {
    // A tag that goes on into another run keeps the corners of the run where it began.
    if (!isInsideTag_ && run.corners) tag_.corners = *run.corners;
    std::string_view rest = run.text;
    // For "<photo mask>Hi" the first pass opens a tag, the second applies "photo mask>", and "Hi"
    // is left over as words.
    for (size_t mark; (mark = rest.find_first_of("<>")) != rest.npos; rest.remove_prefix(mark + 1)) {
      items.hasTags = true;
      isInsideTag_ = rest[mark] == '<';
      if (isInsideTag_) {
        // A second opening bracket starts the tag afresh, and what came before it is dropped.
        tag_.text.clear();
        // Brings the angle between -180 and 180, so 270 becomes -90; rounded, it also fits the 16
        // bits of a placeholder's rotation.
        tag_.angle = std::remainder(run.angle, 360);
      } else {
        tag_.text += rest.substr(0, mark + 1);
        // The exchange leaves tag_ empty, so text and corners serve one tag only.
        Apply(std::exchange(tag_, {}));
      }
    }
    if (isInsideTag_) {
      tag_.text += rest;
    } else if (!rest.empty()) {
      items.words.push_back(run);
    }
  }

  TemplateItems items;

private:
  // A tag of another kind has no effect beyond hasTags, and its text does not become words.
  void Apply(const TTemplateTag& tag) {
    TTagStream stream(tag.text);
    const std::string kind = stream.ReadWord();
    if (kind == "photo") ApplyPhoto(stream, tag);
    if (kind == "layer") ApplyLayer(stream);
    if (kind == "cardpanel") ApplyPanel(stream, tag);
    if (kind == "paper") ApplyPaper(stream);
    if (kind == "layout") ApplyLayout(stream);
  }

  // Shared by photo and layer tags. The answer tells the stream whether the attribute was one of
  // these two.
  template <typename Item>
  static bool SetLayerAttribute(Item& item, const TagAttribute& attribute) {
    if (attribute.name == "layername") item.layerName = attribute.Text(kLongestItemName);
    if (attribute.name == "opacity") item.opacity = attribute.Opacity();
    return attribute.name == "layername" || attribute.name == "opacity";
  }

  void ApplyPhoto(TTagStream& stream, const TTemplateTag& tag) {
    TPhotoPlaceholderItem photo = {.rect = RectOfTag(tag),
                                   .rotation = static_cast<int16_t>(std::lround(tag.angle))};
    const auto accept = [&](const TagAttribute& attribute) {
      if (attribute.name == "mask") photo.hasMask = true;
      if (attribute.name == "prompt") photo.prompt = attribute.Text(kLongestPromptText);
      return attribute.name == "mask" || attribute.name == "prompt" || SetLayerAttribute(photo, attribute);
    };
    // A photo tag without a single known attribute makes no layer. Photos and layers go into one
    // list, in the order of their tags.
    if (stream.ReadItemAttributes(accept)) items.layers.push_back(photo);
  }

  void ApplyLayer(TTagStream& stream) {
    TArtworkLayerItem layer;
    const auto accept = [&](const TagAttribute& attribute) { return SetLayerAttribute(layer, attribute); };
    if (stream.ReadItemAttributes(accept)) items.layers.push_back(layer);
  }

  void ApplyPanel(TTagStream& stream, const TTemplateTag& tag) {
    // Kind 0 is no PanelKind and marks a panel whose kind has not been given.
    ProjectPanel panel = {.rect = RectOfTag(tag), .kind = {}};
    stream.ReadItemAttributes([&](const TagAttribute& attribute) {
      if (attribute.name == "pagenumber")
        panel.pageNumber = static_cast<uint16_t>(ParseLong(attribute.value));
      if (attribute.name == "rotateatprint") panel.rotateAtPrint = true;
      if (attribute.name == "customname") panel.customName = attribute.Text(kLongestItemName);
      // "insideleft" gives 4 and "insidecenter" 14. A keyword that is no panel kind gives 0, and
      // the panel is then left out below.
      if (attribute.name == "kind")
        panel.kind = static_cast<PanelKind>(NumberAmong(kPanelKinds, attribute.value));
      return true;
    });
    if (!panel.rect.IsEmpty() && panel.kind != PanelKind{}) items.project.AddPanel(panel);
  }

  void ApplyPaper(TTagStream& stream) {
    // Both are gathered first and stored together, so a later paper tag that names only a sku also
    // clears the vendor.
    std::string vendor;
    std::string sku;
    const auto accept = [&](const TagAttribute& attribute) {
      if (attribute.name != "vendor" && attribute.name != "sku") return false;
      (attribute.name == "sku" ? sku : vendor) = attribute.Text(kLongestStockName);
      return true;
    };
    if (!stream.ReadItemAttributes(accept)) return;
    items.project.settings.vendor = vendor;
    items.project.settings.sku = sku;
  }

  // The value alone decides which of the two is meant.
  void ApplyLayout(TTagStream& stream) {
    // As with paper, a later layout tag replaces both settings, and one it does not mention goes
    // back to its default.
    bool landscape = false;
    int justification = 0;
    const auto accept = [&](const TagAttribute& attribute) {
      if (attribute.name != "orientation" && attribute.name != "justification") return false;
      const int place = NumberAmong(kJustifications, attribute.value);
      const bool isOrientation = NumberAmong(kOrientations, attribute.value) > 0;
      if (place > 0) justification = place;
      if (isOrientation) landscape = attribute.value == "landscape";
      return place > 0 || isOrientation;
    };
    if (!stream.ReadItemAttributes(accept)) return;
    items.project.settings.landscape = landscape;
    items.project.settings.justification = static_cast<int16_t>(justification);
  }

  TTemplateTag tag_;
  bool isInsideTag_ = false;
};

}  // namespace

TemplateItems ReadTemplateItems(const TRecordedArtwork& artwork) {
  TTemplateBuilder builder;
  // The order matters, because a tag may span runs. One still open after the last run is never
  // applied.
  for (const ArtworkRun& run : artwork.runs) builder.Take(run);
  return std::move(builder.items);
}

// Since v grows downwards, positive degrees turn anticlockwise on the page: by 90 about the
// origin, a point 10 to the right, (0, 10), goes to (-10, 0), above it.
RealPoint RotateRealPointAbout(RealPoint point, RealPoint centre, double degrees) {
  const double sine = std::sin(degrees * std::numbers::pi / 180);
  const double cosine = std::cos(degrees * std::numbers::pi / 180);
  const RealPoint from = point - centre;
  return centre + RealPoint{cosine * from.v - sine * from.h, cosine * from.h + sine * from.v};
}
