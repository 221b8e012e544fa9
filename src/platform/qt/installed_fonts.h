#pragma once

#include <QString>

// What Qt does not say of the desktop's fonts.

namespace platform {

// A family that has the character as an outline, in no colours; empty if none is installed.
QString FamilyWithOutlineOf(char32_t character);

// Qt lists the fonts only once. This makes it look again, if any came or went.
void FollowInstalledFonts();

}  // namespace platform
