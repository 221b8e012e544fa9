#pragma once

#include "codes/types.h"

inline constexpr int32_t kFileProgramIcon = 26260;
inline constexpr int32_t kFileDesktopEntry = 26261;
inline constexpr int32_t kFileDocumentType = 26262;

inline constexpr FailureCode kErrDesktopNotTold = -26260;
