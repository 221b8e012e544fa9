/*
 * Helpers for laying out the file chooser. The WidthOf functions measure how much room a control
 * needs for its text, and the Take functions cut strips off a rectangle that they shrink, so the
 * order of the calls decides the layout.
 */
#pragma once

#include <algorithm>
#include <filesystem>
#include <string>
#include <vector>

#include "platform/controls/buttons.h"
#include "platform/controls/label.h"
#include "platform/font.h"
#include "platform/look.h"
#include "platform/qt/qt_text.h"

// What the parts of the file chooser share.
namespace platform::chooser {

// For display: the way through QString yields UTF-8, which need not be the bytes that name the
// file on disk.
inline std::string ShownName(const std::filesystem::path& name) {
  return ToQString(name.native()).toStdString();
}

inline int WidthOf(const Label& label) {
  return Font(FontSpec{}).Width(label.Text()) + 2;
}

// The '&' that marks a mnemonic is taken out first, as it would add to the width.
inline int WidthOf(const CheckBox& box) {
  std::string text = box.Caption();
  std::erase(text, '&');
  return look::kCheckMarkSize + look::kGap + Font(FontSpec{}).Width(text) + 2;
}

// Measured in semibold, which runs wider than the regular weight. A short caption still gets the
// minimum width.
inline int WidthOf(const PushButton& button) {
  std::string text = button.Caption();
  std::erase(text, '&');
  return std::max(Font({.weight = FontWeight::kSemibold}).Width(text) + 2 * look::kButtonPadding,
                  look::kButtonMinimumWidth);
}

// Of a drop-down list with these items.
inline int WidthOfItems(const std::vector<std::string>& items) {
  const Font font(FontSpec{});
  int widest = 0;
  for (const std::string& item : items) widest = std::max(widest, font.Width(item));
  return look::kFieldPadding + widest + look::kDropDownArrowWidth + 2;
}

// These cut a strip off one side of `area`, and the gap after it.

inline LongRect TakeTop(LongRect& area, int height, int gap = look::kGap) {
  // LongRect takes top, left, bottom, right. With an area from 0 to 100, a height of 30 and a gap
  // of 8, the strip is 0 to 30 and the area then starts at 38. Nothing stops at the far side, so
  // the caller sees to it that there is room.
  const LongRect strip{area.top, area.left, area.top + height, area.right};
  area.top += height + gap;
  return strip;
}

inline LongRect TakeBottom(LongRect& area, int height, int gap = look::kGap) {
  // With the same numbers the strip is 70 to 100, and the area then ends at 62.
  const LongRect strip{area.bottom - height, area.left, area.bottom, area.right};
  area.bottom -= height + gap;
  return strip;
}

inline LongRect TakeLeft(LongRect& area, int width, int gap = look::kGap) {
  const LongRect strip{area.top, area.left, area.bottom, area.left + width};
  area.left += width + gap;
  return strip;
}

inline LongRect TakeRight(LongRect& area, int width, int gap = look::kGap) {
  const LongRect strip{area.top, area.right - width, area.bottom, area.right};
  area.right -= width + gap;
  return strip;
}

}  // namespace platform::chooser
