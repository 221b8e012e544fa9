/*
 * Numbers the strings and the failure for a document embedded in a container.
 */
#pragma once

#include "codes/types.h"

inline constexpr StringNumber kStringUpdateContainer = 102;
/* Each "return to" string has a shorter form two numbers on: 103 with 105, and 104 with 106. */
inline constexpr StringNumber kStringCloseAndReturnTo = 103;
inline constexpr StringNumber kStringExitAndReturnTo = 104;
inline constexpr StringNumber kStringCloseAndReturn = 105;
inline constexpr StringNumber kStringExitAndReturn = 106;
inline constexpr StringNumber kStringEmbeddedTitle = 108;
inline constexpr StringNumber kStringEmbeddedTitleIn = 29540;

inline constexpr FailureCode kErrContainerRefused = -29540;
