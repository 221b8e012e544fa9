/*
 * Sorts the segments of a JPEG file into photo details, resource blocks and others, and makes
 * segments of them again. Sorting goes through the list once, and joins the colour profile and the
 * blocks only after the last segment, as both may be spread over several. The way back cuts these
 * two into pieces again, while Exif and XMP go whole or not at all. A separate function splits a
 * list of blocks by their type.
 */
#include "formats/jpeg/photo_segments.h"

#include <algorithm>
#include <map>
#include <span>
#include <string_view>

#include "core/failure.h"
#include "document/file_contents/document_resources.h"
#include "document/formats/resource_ids.h"
#include "formats/details/signatures.h"
#include "jpeg/image_resources.h"

namespace {

using namespace std::string_view_literals;
using Bytes = std::span<const uint8_t>;

// Then come the number of the piece, how many there are, and the piece.
constexpr std::string_view kColorProfileSignature = "ICC_PROFILE\0"sv;
// An index of further pictures behind the end of the photo. They are not carried.
constexpr std::string_view kPictureIndexSignature = "MPF\0"sv;

// The size comes from the view, so the zero that ends a signature is compared and written too.
Bytes BytesOf(std::string_view text) {
  return {reinterpret_cast<const uint8_t*>(text.data()), text.size()};
}

// What follows the signature, if the segment begins with it.
std::optional<Bytes> Contents(const jpeg::Segment& segment, uint8_t marker, Bytes signature) {
  const Bytes data = segment.data;
  // The size is tested before the bytes, as taking more than a span has is undefined.
  if (segment.marker != marker || data.size() < signature.size() ||
      !std::ranges::equal(data.first(signature.size()), signature))
    return std::nullopt;
  return data.subspan(signature.size());
}

void Append(Bytes bytes, std::vector<uint8_t>& to) {
  to.insert(to.end(), bytes.begin(), bytes.end());
}

jpeg::Segment MakeSegment(uint8_t marker, Bytes signature, Bytes contents) {
  jpeg::Segment segment{marker, {signature.begin(), signature.end()}};
  Append(contents, segment.data);
  return segment;
}

// Some programs put blocks like those of the editor's own behind their names.
void RemoveThumbnailsOfOthers(jpeg::Segment& segment) {
  const auto nameEnd = std::ranges::find(segment.data, 0);
  if (segment.marker != jpeg::kApp13 || nameEnd == segment.data.end()) return;
  // Data behind the name that cannot be read as blocks is no error here: the segment then stays as
  // it was.
  std::ignore = Protect([&] {
    ImageResourceBlocks blocks = ReadImageResources({nameEnd + 1, segment.data.end()});
    // Without a thumbnail the segment keeps its bytes, rather than being joined anew from its
    // blocks.
    if (!RemoveStoredThumbnails(blocks)) return;
    segment.data.erase(nameEnd + 1, segment.data.end());
    Append(JoinImageResources(blocks), segment.data);
  });
}

// Sort asks this first, so such segments reach neither the details nor the others.
bool IsOnlyForThisFile(const jpeg::Segment& segment) {
  return segment.marker == jpeg::kApp0 || segment.marker == jpeg::kApp14 ||
         Contents(segment, jpeg::kApp2, BytesOf(kPictureIndexSignature)) ||
         jpeg::HoldsImageResources(segment);
}

// Good for one call of Sort, which moves the result out. The pieces of the profile are spans into
// the caller's segments, so these must not change or go away meanwhile.
class Sorter {
public:
  PhotoSegments Sort(const std::vector<jpeg::Segment>& segments) {
    for (const jpeg::Segment& segment : segments) {
      if (!IsOnlyForThisFile(segment) && !TakeDetail(segment)) sorted_.others.push_back(segment);
    }
    // The map is ordered by piece number, so pieces that the file has as 2, 1, 3 are joined as 1,
    // 2, 3. Of two with the same number the later counts.
    for (const auto& [number, piece] : profilePieces_) Append(piece, sorted_.details.colorProfile);
    // Has to come before the blocks are taken, which may add damaged segments to the others that
    // are to stay untouched.
    std::ranges::for_each(sorted_.others, RemoveThumbnailsOfOthers);
    TakeBlocks();
    return std::move(sorted_);
  }

private:
  // The first Exif and the first XMP count.
  bool TakeDetail(const jpeg::Segment& segment) {
    PhotoDetails& details = sorted_.details;
    if (const auto exif = Contents(segment, jpeg::kApp1, BytesOf(kExifSignature))) {
      // A second one is dropped but still counts as taken, or it would turn up among the others.
      // The same goes for XMP.
      if (details.exif.empty()) details.exif.assign(exif->begin(), exif->end());
    } else if (const auto xmp = Contents(segment, jpeg::kApp1, kXmpSegmentSignature)) {
      if (details.xmp.empty()) details.xmp.assign(xmp->begin(), xmp->end());
    } else if (const auto piece = Contents(segment, jpeg::kApp2, BytesOf(kColorProfileSignature));
               piece && piece->size() > 2) {
      // The first byte is the number of the piece, the second the count, which is passed over.
      profilePieces_[piece->front()] = piece->subspan(2);
    } else if (Contents(segment, jpeg::kApp13, kBlocksSegmentSignature)) {
      blockSegments_.push_back(segment);
    } else {
      return false;
    }
    return true;
  }

  // They may be cut anywhere. Damaged ones stay as they are.
  void TakeBlocks() {
    // Joined before it is parsed, as a block may begin in one segment and end in the next.
    std::vector<uint8_t> section;
    for (const jpeg::Segment& segment : blockSegments_)
      Append(std::span(segment.data).subspan(std::size(kBlocksSegmentSignature)), section);
    if (section.size() % 2 != 0) section.push_back(0);  // not every program pads the last one
    // Protect answers with the failure, if there was one. The segments then go to the others, with
    // their signatures.
    if (Protect([&] { sorted_.blocks = ReadImageResources(section); })) {
      std::ranges::move(blockSegments_, std::back_inserter(sorted_.others));
      return;
    }
    RemoveStoredThumbnails(sorted_.blocks);
    // From here on the caption block lives in the details, from which ToSegments makes it again.
    const auto iptc = TakeImageResource(sorted_.blocks, resource_id::kCaption, kBlockTypeOfOthers);
    if (iptc) sorted_.details.iptc = *iptc;
  }

  PhotoSegments sorted_;
  std::map<uint8_t, Bytes> profilePieces_;
  std::vector<jpeg::Segment> blockSegments_;
};

}  // namespace

PhotoSegments PhotoSegments::From(const std::vector<jpeg::Segment>& segments) {
  return Sorter().Sort(segments);
}

std::vector<jpeg::Segment> PhotoSegments::ToSegments() const {
  std::vector<jpeg::Segment> segments;
  // Unlike the profile and the blocks, these are not cut: what is empty or does not fit into one
  // segment is passed over.
  const auto addWhole = [&](Bytes signature, Bytes contents) {
    if (!contents.empty() && signature.size() + contents.size() <= jpeg::Segment::kMaxSize)
      segments.push_back(MakeSegment(jpeg::kApp1, signature, contents));
  };
  addWhole(BytesOf(kExifSignature), details.exif);
  addWhole(kXmpSegmentSignature, BytesOf(details.xmp));

  // If a segment held 100 bytes and the signature took 14, then 200 bytes would become pieces of
  // 86, 86 and 28. Empty contents give no piece, and so no segment.
  const auto piecesOf = [](Bytes contents, size_t signatureSize) {
    std::vector<Bytes> pieces;
    for (size_t size; !contents.empty(); contents = contents.subspan(size)) {
      size = std::min(contents.size(), jpeg::Segment::kMaxSize - signatureSize);
      pieces.push_back(contents.first(size));
    }
    return pieces;
  };
  const std::vector<Bytes> profile = piecesOf(details.colorProfile, kColorProfileSignature.size() + 2);
  // Number and count have one byte each, so a profile of more than 255 pieces is left out as a
  // whole. The numbers start at 1.
  for (size_t i = 0; i < profile.size() && profile.size() <= UINT8_MAX; ++i) {
    std::vector<uint8_t> signature(kColorProfileSignature.begin(), kColorProfileSignature.end());
    signature.insert(signature.end(), {static_cast<uint8_t>(i + 1), static_cast<uint8_t>(profile.size())});
    segments.push_back(MakeSegment(jpeg::kApp2, signature, profile[i]));
  }

  ImageResourceBlocks all = blocks;
  if (!details.iptc.empty())
    all.insert(all.begin(), {.type = kBlockTypeOfOthers, .id = resource_id::kCaption, .data = details.iptc});
  const std::vector<uint8_t> section = JoinImageResources(all);
  for (const Bytes piece : piecesOf(section, std::size(kBlocksSegmentSignature)))
    segments.push_back(MakeSegment(jpeg::kApp13, kBlocksSegmentSignature, piece));

  segments.insert(segments.end(), others.begin(), others.end());
  return segments;
}

ImageResourceBlocks TakeBlocksOfOthers(ImageResourceBlocks& blocks) {
  // The predicate moves blocks of any other type to the front. What comes back is the range behind
  // them, so despite its name it holds the blocks of type kBlockTypeOfOthers. Both groups keep
  // their order.
  const auto own = std::ranges::stable_partition(
      blocks, [](const ImageResourceBlock& block) { return block.type != kBlockTypeOfOthers; });
  ImageResourceBlocks ofOthers(own.begin(), own.end());
  blocks.erase(own.begin(), own.end());
  return ofOthers;
}
