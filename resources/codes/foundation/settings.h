/*
 * Numbers for the settings: a memory alert and the strings that name the settings file and folder.
 */
#pragma once

#include "codes/types.h"

inline constexpr AlertNumber kAlertTooLittleMemory = 999;

inline constexpr StringNumber kStringSettingsFile = 18;
inline constexpr StringNumber kStringSettingsFolder = 98;
