/*
 * Drives one scanner through the options that SANE drivers publish, found by their standard names.
 * The public methods speak in sources, colours, resolutions and micrometres; Find, Limits,
 * GetNumber and SetNumber turn these into the driver's own numbers and words. No descriptor is
 * kept between calls, since setting one option may change the others. A value that was set may
 * have been rounded, so read it back with Resolution or ChosenArea once all is set.
 */
#include "scanner/sane_device.h"

#include <sane/saneopts.h>

#include <algorithm>
#include <cmath>
#include <cstring>

namespace {

// In the order of Area, so that one index serves for both: the first two are the left and top, the
// last two the right and bottom.
constexpr std::array kAreaOptions = {SANE_NAME_SCAN_TL_X, SANE_NAME_SCAN_TL_Y, SANE_NAME_SCAN_BR_X,
                                     SANE_NAME_SCAN_BR_Y};
constexpr std::array kUsualResolutions = {75, 100, 150, 200, 300, 400, 600, 1200, 2400};
constexpr double kMicrometresPerMillimetre = 1000;

// Every driver has its own names for modes and sources.
bool Mentions(const std::string& name, const std::vector<const char*>& words) {
  return std::ranges::any_of(words, [&](const char* word) { return strcasestr(name.c_str(), word); });
}

bool IsGlass(const std::string& source) {
  return Mentions(source, {"flatbed", "normal", "table", "platen"});
}

}  // namespace

void CheckStatus(SANE_Status status) {
  using enum scan::Trouble;
  switch (status) {
    case SANE_STATUS_GOOD: return;
    case SANE_STATUS_CANCELLED: throw kCancelled;
    case SANE_STATUS_DEVICE_BUSY: throw kBusy;
    case SANE_STATUS_JAMMED: throw kJammed;
    case SANE_STATUS_COVER_OPEN: throw kCoverOpen;
    case SANE_STATUS_NO_DOCS: throw kNoSheets;
    case SANE_STATUS_ACCESS_DENIED: throw kAccessDenied;
    // The end of a frame is no good status either and lands here, so whoever reads must look for
    // SANE_STATUS_EOF before calling this.
    default: throw kOther;
  }
}

SaneDevice::SaneDevice(const std::string& name) {
  CheckStatus(sane_open(name.c_str(), &handle_));
}

void SaneDevice::Close() {
  sane_close(handle_);
}

std::vector<std::string> SaneDevice::Sources() const {
  std::vector<std::string> sources = Choices(SANE_NAME_SCAN_SOURCE);
  // Stable, so that the driver's order holds within both parts: ADF, Flatbed, ADF Duplex becomes
  // Flatbed, ADF, ADF Duplex.
  std::ranges::stable_partition(sources, IsGlass);
  return sources;
}

void SaneDevice::SetSource(const std::string& name) {
  const std::vector<std::string> sources = Sources();
  // With one source or none there is nothing to set, and the name is ignored.
  if (sources.size() > 1 && !SetText(SANE_NAME_SCAN_SOURCE, name.empty() ? sources.front() : name))
    throw scan::Trouble::kOther;
}

bool SaneDevice::FeedsSheets() const {
  return Mentions(GetText(SANE_NAME_SCAN_SOURCE), {"feeder", "adf", "duplex"});
}

bool SaneDevice::SetColors(scan::Colors colors) {
  const bool isBits = colors == scan::Colors::kBlackAndWhite;
  // A mode of its own for line art is tried first. Without one, the grey mode with a depth of one
  // bit may do the same, as the lines below try.
  if (isBits && SetModeWith({"lineart", "binary", "black"})) return true;
  if (!(colors == scan::Colors::kColor ? SetModeWith({"color", "colour"}) : SetModeWith({"gray", "grey"})))
    return false;
  // A missing depth compares as less than 8, but SetNumber then does nothing. A grey or colour
  // depth of 16 is left as it is.
  if (isBits || GetNumber(SANE_NAME_BIT_DEPTH) < 8) SetNumber(SANE_NAME_BIT_DEPTH, isBits ? 1 : 8);
  // Read back because SetNumber takes the nearest that is allowed: of the depths 8 and 16 it sets
  // 8 when asked for 1, and the answer is then no.
  return !isBits || GetNumber(SANE_NAME_BIT_DEPTH) == 1;
}

// Of "Gray[Error Diffusion]" and "True Gray", or of "Color Lineart" and "Color", the shorter is the plain
// one.
bool SaneDevice::SetModeWith(const std::vector<const char*>& words) {
  std::vector<std::string> modes = Choices(SANE_NAME_SCAN_MODE);
  std::erase_if(modes, [&](const std::string& mode) { return !Mentions(mode, words); });
  return !modes.empty() && SetText(SANE_NAME_SCAN_MODE, std::ranges::min(modes, {}, &std::string::size));
}

std::vector<int> SaneDevice::Resolutions() const {
  const std::vector<double> limits = Limits(SANE_NAME_SCAN_RESOLUTION);
  if (limits.empty()) return {};
  std::vector<int> resolutions;
  if (Find(SANE_NAME_SCAN_RESOLUTION)->is->constraint_type == SANE_CONSTRAINT_RANGE) {
    // Clamping keeps the ends of the range on offer: of 50 to 600, both 1200 and 2400 become 600,
    // and the repeats are dropped below.
    for (const int usual : kUsualResolutions)
      resolutions.push_back(int(std::clamp<double>(usual, limits[0], limits[1])));
  } else {
    for (const double own : limits) resolutions.push_back(int(std::lround(own)));
  }
  // This removes neighbours only, which is enough because Limits sorts and the usual ones rise.
  resolutions.erase(std::unique(resolutions.begin(), resolutions.end()), resolutions.end());
  return resolutions;
}

void SaneDevice::SetResolution(int resolution) {
  SetNumber(SANE_NAME_SCAN_RESOLUTION, resolution);
}

std::optional<int> SaneDevice::Resolution() const {
  const std::optional<double> resolution = GetNumber(SANE_NAME_SCAN_RESOLUTION);
  return resolution ? std::optional(int(std::lround(*resolution))) : std::nullopt;
}

std::optional<SaneDevice::Area> SaneDevice::Glass() const {
  Area glass;
  for (size_t side = 0; side < glass.size(); ++side) {
    const std::vector<double> limits = Limits(kAreaOptions[side]);
    // Some drivers measure the area in pixels, which can't be turned into micrometres here.
    if (limits.empty() || Find(kAreaOptions[side])->is->unit != SANE_UNIT_MM) return std::nullopt;
    // The left and top take the least that is allowed, the right and bottom the greatest. So 210
    // mm becomes 210000.
    glass[side] = int((side < 2 ? limits.front() : limits.back()) * kMicrometresPerMillimetre);
  }
  return glass;
}

void SaneDevice::SetArea(const Area& area) {
  for (size_t side = 0; side < area.size(); ++side)
    SetNumber(kAreaOptions[side], area[side] / kMicrometresPerMillimetre);
}

SaneDevice::Area SaneDevice::ChosenArea() const {
  Area area;
  // A side whose option is missing counts as 0.
  for (size_t side = 0; side < area.size(); ++side)
    area[side] = int(std::lround(GetNumber(kAreaOptions[side]).value_or(0) * kMicrometresPerMillimetre));
  return area;
}

std::optional<SaneDevice::Option> SaneDevice::Find(const char* name) const {
  SANE_Int count = 0;
  // Some drivers want every descriptor read before its value.
  if (!sane_get_option_descriptor(handle_, 0)) return std::nullopt;
  // Option 0 holds the number of options, itself included. If the call fails, the count stays 0
  // and nothing is found.
  sane_control_option(handle_, 0, SANE_ACTION_GET_VALUE, &count, nullptr);
  for (SANE_Int number = 1; number < count; ++number) {
    const SANE_Option_Descriptor* is = sane_get_option_descriptor(handle_, number);
    const bool isValue = is && is->name && is->type != SANE_TYPE_GROUP;
    if (isValue && std::strcmp(is->name, name) == 0 && SANE_OPTION_IS_ACTIVE(is->cap))
      return Option{number, is};
  }
  return std::nullopt;
}

std::optional<SaneDevice::Option> SaneDevice::FindNumber(const char* name) const {
  const std::optional<Option> option = Find(name);
  const bool isNumber = option && (option->is->type == SANE_TYPE_INT || option->is->type == SANE_TYPE_FIXED);
  // An option may hold a whole array of words. GetNumber and SetNumber hand the driver room for a
  // single one, so larger options are passed over.
  return isNumber && option->is->size == sizeof(SANE_Word) ? option : std::nullopt;
}

std::vector<std::string> SaneDevice::Choices(const char* name) const {
  std::vector<std::string> choices;
  const std::optional<Option> option = Find(name);
  if (!option || option->is->constraint_type != SANE_CONSTRAINT_STRING_LIST) return choices;
  for (const SANE_String_Const* choice = option->is->constraint.string_list; *choice; ++choice)
    choices.emplace_back(*choice);
  return choices;
}

std::string SaneDevice::GetText(const char* name) const {
  const std::optional<Option> option = Find(name);
  if (!option || option->is->type != SANE_TYPE_STRING) return {};
  std::string text(option->is->size, '\0');
  sane_control_option(handle_, option->number, SANE_ACTION_GET_VALUE, text.data(), nullptr);
  // The option's size is the most that its text can take. Going through c_str cuts the string at
  // its first null.
  return text.c_str();
}

bool SaneDevice::SetText(const char* name, const std::string& text) {
  const std::optional<Option> option = Find(name);
  if (!option || option->is->type != SANE_TYPE_STRING) return false;
  std::string room = text;
  // The driver may write the text that it really chose back into this buffer, up to the option's
  // size, so a short name is padded with nulls.
  room.resize(std::max<size_t>(room.size(), option->is->size));
  SANE_Int effects = 0;
  return sane_control_option(handle_, option->number, SANE_ACTION_SET_VALUE, room.data(), &effects) ==
         SANE_STATUS_GOOD;
}

std::vector<double> SaneDevice::Limits(const char* name) const {
  std::vector<double> limits;
  const std::optional<Option> option = FindNumber(name);
  if (!option) return limits;
  const auto& allowed = option->is->constraint;
  if (option->is->constraint_type == SANE_CONSTRAINT_RANGE)
    limits = {option->ToNumber(allowed.range->min), option->ToNumber(allowed.range->max)};
  if (option->is->constraint_type == SANE_CONSTRAINT_WORD_LIST) {
    // The first word of a list is its length: 3, 75, 100, 200 stands for three values.
    for (SANE_Word at = 1; at <= allowed.word_list[0]; ++at)
      limits.push_back(option->ToNumber(allowed.word_list[at]));
  }
  // Callers take the front and back as the least and greatest, and a driver's list may come in any
  // order.
  std::ranges::sort(limits);
  return limits;
}

std::optional<double> SaneDevice::GetNumber(const char* name) const {
  const std::optional<Option> option = FindNumber(name);
  SANE_Word word = 0;
  if (!option ||
      sane_control_option(handle_, option->number, SANE_ACTION_GET_VALUE, &word, nullptr) != SANE_STATUS_GOOD)
    return std::nullopt;
  return option->ToNumber(word);
}

// Not every driver rounds by itself: some refuse.
void SaneDevice::SetNumber(const char* name, double value) {
  const std::optional<Option> option = FindNumber(name);
  if (!option) return;
  if (const std::vector<double> limits = Limits(name); !limits.empty()) {
    // From the list 75, 100, 200 a wish for 130 gives 100. Of two that are equally near, the lower
    // wins, as it comes first.
    value = option->is->constraint_type == SANE_CONSTRAINT_RANGE
                ? std::clamp(value, limits.front(), limits.back())
                : std::ranges::min(limits, {}, [=](double own) { return std::abs(own - value); });
  }
  SANE_Word word = option->is->type == SANE_TYPE_FIXED ? SANE_FIX(value) : SANE_Word(std::lround(value));
  SANE_Int effects = 0;
  sane_control_option(handle_, option->number, SANE_ACTION_SET_VALUE, &word, &effects);
}
