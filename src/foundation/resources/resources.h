#pragma once

// The program's resources: its two libraries, searched as one. They stay in memory until the program
// ends, and any thread may read them.

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "codes/foundation/resources.h"
#include "codes/types.h"
#include "core/four_char_code.h"
#include "foundation/resources/resource_library.h"

inline constexpr std::string_view kFirstLibraryName = "kq1.dll";
inline constexpr std::string_view kSecondLibraryName = "kq2.dll";

// Opens the libraries beside the running program, as the first look-up would. One that is missing or
// damaged is a failure whose detail is its name.
void OpenResourceLibraries();

std::optional<ResourceHandle> GetResourceHandle(FourCharCode type, ResourceNumber id);
// Fails with kErrResourceNotFound.
ResourceHandle RequireResource(FourCharCode type, ResourceNumber id);
// In ascending order.
std::vector<ResourceNumber> ResourceNumbersOfType(FourCharCode type);

// Both answer an empty text for a string that does not exist.
std::string GetString(StringNumber number);
std::string GetIndexedString(ListItem item);

// The table numbered 1000 higher is asked first.
std::optional<std::string> LookUpErrorText(FailureCode code, ErrorTableNumber table);

// While it lives, its library is searched before all others. Make and end it while no other thread
// reads resources.
class ResourceOverlay {
public:
  explicit ResourceOverlay(ResourceLibrary library);
  ~ResourceOverlay();
  ResourceOverlay(const ResourceOverlay&) = delete;
  ResourceOverlay& operator=(const ResourceOverlay&) = delete;

private:
  ResourceLibrary library_;
};
