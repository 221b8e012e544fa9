/*
 * Converts UTF-8 text and alignments to Qt's types.
 */
#pragma once

#include <string_view>

#include <QString>

#include "platform/font.h"

namespace platform {

// The length is passed along, so the text needs no terminating zero.
inline QString ToQString(std::string_view text) {
  return QString::fromUtf8(text.data(), static_cast<qsizetype>(text.size()));
}

// Sets no vertical alignment.
inline Qt::Alignment ToQAlignment(Alignment alignment) {
  if (alignment == Alignment::kCenter) return Qt::AlignHCenter;
  return alignment == Alignment::kRight ? Qt::AlignRight : Qt::AlignLeft;
}

}  // namespace platform
