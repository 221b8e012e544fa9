/*
 * Failure codes for PDF files and the PDF format name. Foreign, damaged and multi-page files have
 * separate codes, so a caller can tell these cases apart.
 */
#pragma once

#include "codes/formats.h"

inline constexpr FailureCode kErrForeignPdf = -26065;
inline constexpr FailureCode kErrDamagedPdf = -26060;
inline constexpr FailureCode kErrSeveralPdfPages = -26066;

inline constexpr ListItem kTextPdfFormat = {kListFormatNames, 12};
