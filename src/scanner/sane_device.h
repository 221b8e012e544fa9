#pragma once

#include <sane/sane.h>

#include <array>
#include <optional>
#include <string>
#include <vector>

#include "scanner/scan_protocol.h"

// Throws the scan::Trouble of any status but a good one.
void CheckStatus(SANE_Status status);

// An open scanner, with the few options that all drivers mean alike. One that it lacks is left alone, and a
// number becomes the nearest that it has. It stays open until it is told to close.
class SaneDevice {
public:
  using Area = std::array<int, 4>;  // left, top, right, bottom, in micrometres

  explicit SaneDevice(const std::string& name);
  SANE_Handle Handle() const { return handle_; }
  void Close();

  // The glass first. None if there is no choice.
  std::vector<std::string> Sources() const;
  // Empty means the glass.
  void SetSource(const std::string& name);
  bool FeedsSheets() const;

  // Answers whether it scans that way.
  bool SetColors(scan::Colors colors);

  // Its own, or of a range the usual ones.
  std::vector<int> Resolutions() const;
  void SetResolution(int resolution);
  std::optional<int> Resolution() const;

  // Nothing unless a part of it can be chosen.
  std::optional<Area> Glass() const;
  void SetArea(const Area& area);
  Area ChosenArea() const;

private:
  struct Option {
    SANE_Int number;
    const SANE_Option_Descriptor* is;

    double ToNumber(SANE_Word word) const { return is->type == SANE_TYPE_FIXED ? SANE_UNFIX(word) : word; }
  };

  // Only one that is active. Setting any may change all others.
  std::optional<Option> Find(const char* name) const;
  std::optional<Option> FindNumber(const char* name) const;
  std::vector<std::string> Choices(const char* name) const;
  std::string GetText(const char* name) const;
  bool SetText(const char* name, const std::string& text);
  // The least and the greatest of a range; all of a list.
  std::vector<double> Limits(const char* name) const;
  std::optional<double> GetNumber(const char* name) const;
  void SetNumber(const char* name, double value);
  bool SetModeWith(const std::vector<const char*>& words);

  SANE_Handle handle_ = nullptr;
};
