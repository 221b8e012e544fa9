// The toolkit resolves transforms and styles, but passes over much in silence and would substitute fonts. So
// it is given a copy of the source without any text, in which every special element is a marker: a
// see-through shape whose colour is a number. The source itself has nothing that is see-through.

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstdio>
#include <functional>
#include <numbers>
#include <set>
#include <sstream>

#include "foundation/text/text.h"
#include "platform/svg_trace.h"
#include "template_compiler/source.h"

namespace template_compiler {
namespace {

using platform::XmlElement;
using Attributes = decltype(XmlElement::attributes);
using Names = std::initializer_list<std::string_view>;

constexpr size_t kLongestPrompt = 63;
const Names kShapeElements = {"path", "rect", "circle", "ellipse", "line", "polyline", "polygon"};
const Names kOtherElements = {"g", "defs", "use", "text"};
const Names kIgnoredElements = {"title", "desc", "metadata"};
// Refused rather than lost. The opacities are among them because see-through paint is kept for
// markers.
const Names kRefusedAttributes = {
    "clip-path", "mask",           "filter",       "opacity",           "fill-opacity", "stroke-opacity",
    "class",     "letter-spacing", "word-spacing", "dominant-baseline", "dx",           "dy",
    "rotate",    "textLength",     "marker-start", "marker-mid",        "marker-end"};
// Texts never reach the toolkit, so what they take from the elements around them has to be carried
// along by hand.
const Names kInheritedAttributes = {"fill",        "font-family", "font-size",
                                    "font-weight", "font-style",  "text-anchor"};
// An element with two of these counts as the one that stands first here.
const Names kOutlineMarks = {"data-photo",    "data-face",  "data-days",
                             "data-weekdays", "data-month", "data-months"};
const Names kOtherMarks = {"data-art", "data-sample", "data-kind", "data-stock", "data-ornament-of"};
const Names kFaceNames = {"front", "inside1", "inside2", "back"};
const Names kSampleNames = {"day", "sunday", "cell", "weekday", "weekday-sunday", "month"};

bool IsAmong(Names names, std::string_view name) {
  return std::ranges::count(names, name) > 0;
}

// The fallback is for a missing attribute only. One that is there but empty stays empty, so x=""
// is refused as a number instead of being read as 0.
std::string ValueOf(const Attributes& attributes, std::string_view name, std::string_view fallback = {}) {
  const auto found = attributes.find(name);
  return found == attributes.end() ? std::string(fallback) : found->second;
}

Attributes WithStyleSpelledOut(Attributes attributes) {
  std::istringstream style(ValueOf(attributes, "style"));
  attributes.erase("style");
  // A style rule wins over the attribute of the same name, as in CSS, and a later rule over an
  // earlier one: fill="red" with style="fill: blue" becomes blue. A rule without a colon is
  // dropped.
  for (std::string rule; std::getline(style, rule, ';');) {
    if (const size_t colon = rule.find(':'); colon != rule.npos)
      attributes[TrimSpaces(rule.substr(0, colon))] = TrimSpaces(rule.substr(colon + 1));
  }
  // Both spellings of a link become one, so that Checked need look for a single name.
  if (auto link = attributes.extract("href")) attributes["xlink:href"] = link.mapped();
  return attributes;
}

// The words as a project has them: its lines end with CR.
std::string LinesOf(const XmlElement& element) {
  std::istringstream lines(TrimSpaces(element.text));
  std::string joined;
  // A blank line in the middle is kept as an empty line: "a", "", "b" become a, two CRs and b. The
  // outer trim has already taken the blank lines at both ends.
  for (std::string line; std::getline(lines, line);)
    joined += (joined.empty() ? "" : "\r") + TrimSpaces(line);
  return joined;
}

std::string OpeningTag(const std::string& name, const Attributes& attributes) {
  std::string tag = "<" + name;
  // Values are written without escaping, so one that holds a quote, < or & is left out of the
  // copy. The data- marks are for this reader and are left out too.
  for (const auto& [key, value] : attributes) {
    if (!key.starts_with("data-") && value.find_first_of("\"<&") == value.npos)
      tag += " " + key + "=\"" + value + "\"";
  }
  return tag + ">";
}

RGB8 ColorOf(uint32_t rgb) {
  return {static_cast<uint8_t>(rgb >> 16), static_cast<uint8_t>(rgb >> 8), static_cast<uint8_t>(rgb)};
}

class SourceReader {
public:
  explicit SourceReader(const std::filesystem::path& file) : file_(file) {}

  // Runs in two passes, and a reader serves for one source. The first checks the elements and
  // writes the copy with its markers; the second traces the copy and turns the shapes, in the
  // order they are painted, into items, faces and guides. The result is moved out at the end.
  Source Read(const XmlElement& root) {
    source_ = {.where = At(root), .attributes = root.attributes, .title = TitleOf(root)};
    if (root.name != "svg" || !root.attributes.contains("viewBox"))
      Refuse(At(root), "the root must be an svg with a viewBox in millimetres");
    if (source_.title.empty() || source_.title.starts_with('.') ||
        source_.title.find('/') != std::string::npos)
      Refuse(At(root), "it needs a <title> that can be a file's name: what the user will see in the list");
    Attributes attributes = Checked(root);
    // Without a width and height the traced lengths stay those of the view box.
    attributes.erase("width");
    attributes.erase("height");
    attributes["xmlns:xlink"] = "http://www.w3.org/1999/xlink";
    CopyWithChildren(root, attributes, {});
    // Links wait until the whole source has been copied, because a use may stand before the
    // element it names.
    for (const auto& [id, where] : links_) {
      if (!ids_.contains(id)) Refuse(where, "no element has the id of '" + id + "'");
    }
    for (platform::TracedShape& shape : platform::TraceSvg(copy_)) Take(std::move(shape));
    if (!source_.faces.contains("front")) Refuse(At(root), "it needs a rectangle with data-face=\"front\"");
    return std::move(source_);
  }

private:
  using OnMarker = std::function<void(const platform::Outline&)>;

  Location At(const XmlElement& element) const { return {file_, element.line}; }

  Attributes Checked(const XmlElement& element) {
    // Styles are spelled out before the check, so that an opacity within a style is refused like
    // an attribute.
    const Attributes attributes = WithStyleSpelledOut(element.attributes);
    for (const auto& [name, value] : attributes) {
      if (IsAmong(kRefusedAttributes, name) || value.starts_with("url(") || value.starts_with("rgba("))
        Refuse(At(element),
               name + "=\"" + value + "\" can't be kept; use flat, opaque colours and plain text");
      if (name.starts_with("data-") && !IsAmong(kOutlineMarks, name) && !IsAmong(kOtherMarks, name))
        Refuse(At(element), name + " means nothing; the README lists the marks");
      if (name == "id") ids_.insert("#" + value);
      if (name == "xlink:href") links_.emplace_back(value, At(element));
    }
    return attributes;
  }

  void CopyWithChildren(const XmlElement& element, const Attributes& attributes, Attributes inherited) {
    // The map is passed by value, so what an element sets reaches its own descendants and not its
    // siblings.
    for (const std::string_view name : kInheritedAttributes) {
      if (attributes.contains(name)) inherited[std::string(name)] = ValueOf(attributes, name);
    }
    copy_ += OpeningTag(element.name, attributes);
    resource_compiler::ForEachGatheringErrors(element.children,
                                              [&](const XmlElement& child) { Copy(child, inherited); });
    copy_ += "</" + element.name + ">";
  }

  void Copy(const XmlElement& element, const Attributes& inherited) {
    if (IsAmong(kIgnoredElements, element.name)) return;
    if (!IsAmong(kShapeElements, element.name) && !IsAmong(kOtherElements, element.name))
      Refuse(At(element), "<" + element.name + "> can't be kept; use shapes, g, defs, use and text");
    Attributes attributes = Checked(element);
    const std::string sample = ValueOf(attributes, "data-sample");
    if (!sample.empty()) {
      if (!IsAmong(kSampleNames, sample))
        Refuse(At(element), "there is no sample '" + sample + "'; see the README");
      // The sample is set by a marker in front of the element and cleared by one behind it.
      // Setting it here would be too early, for items are made only when the traced shapes are
      // taken.
      AddAxes([this, sample](const auto&) { sample_ = sample; });
    }
    const auto mark =
        std::ranges::find_if(kOutlineMarks, [&](auto name) { return attributes.contains(name); });
    if (element.name == "text") {
      // Insert leaves existing keys alone, so the text's own attributes win over the inherited
      // ones.
      attributes.insert(inherited.begin(), inherited.end());
      CopyText(element, attributes);
    } else if (mark != kOutlineMarks.end()) {
      CopyMarkedShape(element, attributes, std::string(*mark));
    } else {
      CopyWithChildren(element, attributes, inherited);
    }
    if (!sample.empty()) AddAxes([this](const auto&) { sample_.clear(); });
  }

  double NumberOf(const XmlElement& element, const Attributes& attributes, const std::string& name,
                  std::string_view fallback) const {
    const std::string text = ValueOf(attributes, name, fallback);
    double value = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    // The string ends in a zero, which is where a clean number stops. "12px" stops at the p and is
    // refused, and so is an empty text, which makes font-size compulsory.
    if (error != std::errc() || *end) Refuse(At(element), name + " must be one number, without a unit");
    return value;
  }

  void CopyText(const XmlElement& element, const Attributes& attributes) {
    Words words = {
        .text = LinesOf(element), .isEditable = !attributes.contains("data-art"), .where = At(element)};
    if (!element.children.empty() || words.text.empty())
      Refuse(words.where, "a text is plain words, without other elements");
    // Only words marked data-art, which can't be edited, may hold these.
    if (words.isEditable && words.text.find_first_of("<>") != std::string::npos)
      Refuse(words.where, "words that can be edited may hold neither < nor >");
    // With no fill there would be no opaque shape to finish the pending words, and the next piece
    // of artwork would be swallowed in its place.
    if (ValueOf(attributes, "fill") == "none" || ValueOf(attributes, "stroke", "none") != "none")
      Refuse(words.where, "a text has a fill and no stroke");
    words.face = &ShippedFace::Find(words.where, ValueOf(attributes, "font-family"),
                                    ValueOf(attributes, "font-weight", "400"),
                                    ValueOf(attributes, "font-style", "normal"));
    words.face->Prepare(words.text);
    const std::string anchor = ValueOf(attributes, "text-anchor");
    if (anchor == "middle") words.alignment = RunAlignment::kCenter;
    if (anchor == "end") words.alignment = RunAlignment::kRight;
    const double size = NumberOf(element, attributes, "font-size", "");
    // From ems to the text's own coordinates. At size 10, x 20 and y 30, half an em across lands
    // on 25, 30. The transform around the text is joined on later, from axes_.
    words.fromEms = {.a = size,
                     .d = size,
                     .tx = NumberOf(element, attributes, "x", "0"),
                     .ty = NumberOf(element, attributes, "y", "0")};

    // A plain shape in the text's colour follows the marker, so that the toolkit reads the colour.
    copy_ += OpeningTag("g", Only(attributes, {"id", "transform", "fill"}));
    // The words are held back until the next opaque shape gives their colour. They are copied, not
    // moved, as a use can paint this marker again.
    AddAxes([this, words](const auto&) {
      pendingWords_ = words;
      pendingWords_->fromEms = words.fromEms.Concat(axes_);
    });
    // No stroke, or one inherited from a group could add a second opaque shape, which would be
    // taken for artwork.
    copy_ += "<path d=\"M0 0H1V1Z\" stroke=\"none\"/></g>";
  }

  void CopyMarkedShape(const XmlElement& element, Attributes attributes, const std::string& mark) {
    const Location where = At(element);
    const std::string value = ValueOf(attributes, mark);
    if (!IsAmong(kShapeElements, element.name)) Refuse(where, mark + " belongs on one shape");
    if (mark == "data-face" && !IsAmong(kFaceNames, value))
      Refuse(where, "a face is front, inside1, inside2 or back");
    // This holds for the value of any outline mark, not just a photo's prompt.
    if (CountCharacters(value) > kLongestPrompt || value.find_first_of("\"<>") != value.npos)
      Refuse(where, "a prompt has at most 63 characters, and none of \" < >");

    // The id and transform move to a group around both markers. The axes then see the same
    // transform as the shape, a use of the id repeats the pair, and the transform is not applied
    // twice.
    copy_ += OpeningTag("g", Only(attributes, {"id", "transform"}));
    AddAxes([](const auto&) {});
    attributes.erase("id");
    attributes.erase("transform");
    Attributes marker = NewMarker([=, this](const platform::Outline& outline) {
      if (mark == "data-photo") {
        // The slope of the transformed x axis; it is negated because heights grow downwards and
        // the angle is anticlockwise.
        const double angle = -std::atan2(axes_.b, axes_.a) * 180 / std::numbers::pi;
        // The outline is already in view box lengths, with the transforms resolved.
        source_.items.push_back({Window{outline, angle, value, where}});
      } else if (mark == "data-face" ? !source_.faces.emplace(value, outline.Bounds()).second
                                     : !source_.guides.emplace(mark, Guide{outline.Bounds(), value}).second) {
        Refuse(where, mark + "=\"" + value + "\" is there already");
      }
    });
    // Merge keeps what the marker has, so its fill, opacity and missing stroke win over the
    // shape's own paint, while the geometry comes from the shape.
    marker.merge(attributes);
    copy_ += OpeningTag(element.name, marker) + "</" + element.name + "></g>";
  }

  static Attributes Only(Attributes attributes, Names names) {
    std::erase_if(attributes, [&](const auto& attribute) { return !IsAmong(names, attribute.first); });
    return attributes;
  }

  Attributes NewMarker(OnMarker onMarker) {
    char color[16];
    // The colour is the marker's place in markers_, taken before it is added: number 300 becomes
    // #00012c, and Take reads it back as 300.
    std::snprintf(color, sizeof color, "#%06x", static_cast<unsigned>(markers_.size()));
    markers_.push_back(std::move(onMarker));
    return {{"fill", color}, {"fill-opacity", "0.5"}, {"stroke", "none"}};
  }

  // A marker that tells the transform at its place.
  void AddAxes(OnMarker then) {
    Attributes marker = NewMarker([this, then](const platform::Outline& outline) {
      // The triangle's corners are the origin and the ends of the two unit axes. Moved by 5, 7 and
      // doubled they come out as 5, 7 and 7, 7 and 5, 9, which gives a = 2, d = 2, tx = 5 and ty =
      // 7.
      const RealPoint origin = outline.Points()[0];
      const RealPoint across = outline.Points()[1] - origin;
      const RealPoint down = outline.Points()[2] - origin;
      axes_ = {across.h, across.v, down.h, down.v, origin.h, origin.v};
      // Runs last, so that it can use the axes just found.
      then(outline);
    });
    // The order of these points matters, since they are read back by index.
    marker["d"] = "M0 0L1 0L0 1Z";
    copy_ += OpeningTag("path", marker) + "</path>";
  }

  void Take(platform::TracedShape shape) {
    // See-through shapes are markers and run their callback. An opaque one gives its colour to
    // pending words if there are any, and its outline is then dropped; otherwise it is artwork.
    if (!shape.isOpaque) {
      if (shape.rgb >= markers_.size()) Refuse(source_.where, "a colour is see-through; use opaque ones");
      markers_[shape.rgb](shape.outline);
    } else if (pendingWords_) {
      pendingWords_->color = ColorOf(shape.rgb);
      // The exchange empties pendingWords_, so that the next opaque shape is artwork again.
      source_.items.push_back({*std::exchange(pendingWords_, std::nullopt), sample_});
    } else {
      source_.items.push_back(
          {ArtworkShape{std::move(shape.outline), ColorOf(shape.rgb), shape.fill}, sample_});
    }
  }

  std::filesystem::path file_;
  Source source_;
  std::string copy_;
  // Indexed by colour, so entries are only ever added at the end.
  std::vector<OnMarker> markers_;
  // Stored with a leading #, as links write them. A link to anything but an id in this source is
  // therefore refused.
  std::set<std::string> ids_;
  std::vector<std::pair<std::string, Location>> links_;

  // While the traced shapes are taken.
  AffineMatrix axes_;
  // Empty outside a sample; artwork and words are stamped with it as they are taken.
  std::string sample_;
  // Filled between a text's marker and the coloured square that follows it.
  std::optional<Words> pendingWords_;
};

}  // namespace

XmlElement ParseSource(const std::filesystem::path& file, std::string_view text) {
  auto parsed = platform::ParseXml(text);
  if (const auto* error = std::get_if<platform::XmlError>(&parsed))
    Refuse({file, error->line}, error->problem);
  return std::get<XmlElement>(std::move(parsed));
}

std::string TitleOf(const XmlElement& root) {
  // Only a direct child of the root counts, and the first one wins. With none the title is empty,
  // which Read refuses.
  const auto title = std::ranges::find(root.children, "title", &XmlElement::name);
  return title == root.children.end() ? std::string() : TrimSpaces(title->text);
}

Source ReadSource(const std::filesystem::path& file, const XmlElement& root) {
  return SourceReader(file).Read(root);
}

}  // namespace template_compiler
