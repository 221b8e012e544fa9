#pragma once

#include <ostream>

#include "core/geometry.h"

// So that a failed expectation shows coordinates instead of bytes.

template <typename T>
void PrintTo(const BasicPoint<T>& point, std::ostream* out) {
  *out << "{v " << point.v << ", h " << point.h << "}";
}

template <typename T>
void PrintTo(const BasicRect<T>& rect, std::ostream* out) {
  *out << "{" << rect.top << ", " << rect.left << ", " << rect.bottom << ", " << rect.right << "}";
}
