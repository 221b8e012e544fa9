#pragma once

#include <span>

#include "template_compiler/outputs.h"
#include "template_compiler/preview.h"

namespace template_compiler {

// For the main thread, before the source is built: its samples will stand for other words.
void PrepareCalendarLetters(const Source& source);

// One half of a design, the month's or the year's: its layout, grids and names in every language.
Outputs BuildCalendar(const Source& source, std::span<const Source* const> ornaments, const Region& region);
Outputs NameCalendarLanguages(const Region& region);
// The ornament may be null.
std::string DrawCalendarProof(const Source& source, const Source* ornament, const Region& region);

}  // namespace template_compiler
