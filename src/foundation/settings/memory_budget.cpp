/*
 * Works out how many bytes images may take, from the settings, the physical memory and the limits
 * of control groups. ComputeMemoryBudget asks for the application's memory, subtracts the reserve,
 * takes a percentage of the rest and writes the outcome to the settings. The settings are read
 * anew on each call, so the settings file must be set up first if its keys are to count.
 */
#include "foundation/settings/memory_budget.h"

#include <unistd.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <limits>
#include <string>

#include "codes/foundation/settings.h"
#include "foundation/services.h"
#include "foundation/settings/settings.h"

namespace {

constexpr int64_t kKilobyte = 1024;
constexpr int64_t kMegabyte = 1024 * kKilobyte;
constexpr int64_t kNoLimit = std::numeric_limits<int64_t>::max();

int64_t LimitInFile(const std::filesystem::path& file) {
  int64_t limit = 0;
  // A file that is missing, or that holds the word "max", gives no number and so counts as no
  // limit.
  return std::ifstream(file) >> limit ? limit : kNoLimit;
}

// Containers and sandboxes kill a process that outgrows its control group, or any group above that.
int64_t ControlGroupLimit() {
  const std::filesystem::path root = "/sys/fs/cgroup";
  const std::string ownGroupMark = "0::/";
  int64_t limit =
      std::min(LimitInFile(root / "memory.max"), LimitInFile(root / "memory/memory.limit_in_bytes"));
  std::ifstream groups("/proc/self/cgroup");
  for (std::string line; std::getline(groups, line);) {
    if (!line.starts_with(ownGroupMark)) continue;
    // The mark includes the slash, so the group is a relative path; an absolute one would replace
    // the root when joined to it. "0::/a/b" visits "a/b", then "a", and stops at the empty path.
    for (std::filesystem::path group = line.substr(ownGroupMark.size()); group.has_relative_path();
         group = group.parent_path()) {
      limit = std::min(limit, LimitInFile(root / group / "memory.max"));
    }
  }
  return limit;
}

}  // namespace

int64_t GetApplicationMemory() {
  if (const int64_t kilobytes = GetAppSettingInt("APPLICATIONMEMORY", 0); kilobytes > 0)
    return kilobytes * kKilobyte;
  return std::min(int64_t{sysconf(_SC_PHYS_PAGES)} * sysconf(_SC_PAGESIZE), ControlGroupLimit());
}

int64_t GetBaseReserve(int64_t applicationMemory) {
  constexpr int64_t kFixedReserve = 5704 * kKilobyte;
  const int64_t kilobytes = GetAppSettingInt("BASERESERVE", -1);
  // A reserve of 0 is a valid setting, hence the fallback of -1. For 64 MB, the computed reserve
  // is 5592405 + 5840896 = 11433301 bytes.
  return kilobytes >= 0 ? kilobytes * kKilobyte : applicationMemory / 12 + kFixedReserve;
}

int GetMemoryUsagePercent() {
  constexpr int kDefaultPercent = 75;
  const int percent = GetAppSettingInt("MEMORYUSAGE", 0);
  // Negative numbers pass and count as 0 in ComputeMemoryBudget. A missing key, 0 and anything
  // above 100 are replaced by the default, in the file too.
  if (percent != 0 && percent <= 100) return percent;
  WriteMemoryUsagePercent(kDefaultPercent);
  return kDefaultPercent;
}

void WriteMemoryUsagePercent(int percent) {
  WriteAppSettingInt("MEMORYUSAGE", percent);
}

int64_t ComputeMemoryBudget() {
  const int64_t memory = GetApplicationMemory();
  const int64_t available = std::max<int64_t>(memory - GetBaseReserve(memory), 0);
  // With 6500 KB, 260438 bytes remain after the reserve; 75 * 2604 = 195300 is below the minimum,
  // so the budget is 1048576.
  const int64_t budget = std::max(std::max(GetMemoryUsagePercent(), 0) * (available / 100), kMegabyte);
  // Only for a person who looks into the file.
  WriteAppSettingInt("FreeB4SlopAdjust", memory);
  WriteAppSettingInt("FreeSpace", budget);
  return budget;
}

bool CheckMemoryAtStartup() {
  if (GetApplicationMemory() >= 6 * kMegabyte) return true;
  GetServices().showAlert({.number = kAlertTooLittleMemory});
  return false;
}
