/*
 * Names the ids that image resource blocks carry in files. They fit the 16 bits that
 * ImageResourceBlock has for its id, and hold only together with kImageResourceType, which
 * TakeImageResource compares as well. If a number changed here, blocks stored under the old one
 * would no longer be found.
 */
#pragma once

#include <cstdint>

// The numbers of the blocks of kImageResourceType.
namespace resource_id {

inline constexpr uint16_t kPrintRecord = 1001;
inline constexpr uint16_t kResolution = 1005;
inline constexpr uint16_t kAlphaNames = 1006;
inline constexpr uint16_t kAlphaDisplay = 1007;
inline constexpr uint16_t kCountedCaption = 1008;
inline constexpr uint16_t kBorder = 1009;
inline constexpr uint16_t kBackgroundColor = 1010;
inline constexpr uint16_t kPrintFlags = 1011;
inline constexpr uint16_t kGrayScreen = 1012;
inline constexpr uint16_t kColorScreens = 1013;
inline constexpr uint16_t kDuotoneScreens = 1014;
inline constexpr uint16_t kDotRange = 1019;
inline constexpr uint16_t kPlainCaption = 1020;
inline constexpr uint16_t kQuickMask = 1022;
inline constexpr uint16_t kLayerNames = 1023;
inline constexpr uint16_t kTargetLayer = 1024;
inline constexpr uint16_t kWorkPath = 1025;
inline constexpr uint16_t kLayerLinks = 1026;
inline constexpr uint16_t kLayerGrouping = 1027;
inline constexpr uint16_t kCaption = 1028;
inline constexpr uint16_t kJpegOptions = 1030;
inline constexpr uint16_t kOldThumbnail = 1031;
inline constexpr uint16_t kThumbnail = 1033;
inline constexpr uint16_t kThumbnailOfOthers = 1036;
// These are the two ends of a range, not two single blocks: 2000 to 2999 has room for 1000 ids.
inline constexpr uint16_t kFirstPath = 2000;
inline constexpr uint16_t kLastPath = 2999;
inline constexpr uint16_t kCropAndBleed = 10000;
inline constexpr uint16_t kWholeAlphaNames = 11000;
inline constexpr uint16_t kWholeLayerNames = 11001;

}  // namespace resource_id
