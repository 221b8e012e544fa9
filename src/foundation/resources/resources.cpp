/*
 * Answers look-ups by asking a list of libraries in turn: overlays, then the two that belong to
 * the program. SearchLibraries takes the first answer. The Find functions each work within a
 * single library, so a list map or error table refers to strings of the library it came from.
 * Overlays join and leave the list as they are made and destroyed.
 */
#include "foundation/resources/resources.h"

#include <set>
#include <utility>

#include "codes/foundation/resources.h"
#include "core/failure.h"
#include "foundation/resources/records.h"
#include "foundation/resources/resource_reader.h"
#include "platform/folders.h"

namespace {

constexpr int kOverridingTableOffset = 1000;

// The newest overlay first; the program's own libraries are last.
std::vector<const ResourceLibrary*>& SearchOrder() {
  const auto open = [](std::string_view name) {
    return ResourceLibrary::Open(platform::ProgramFolder() / name);
  };
  // Opened on the first call. If opening fails, the static stays uninitialised and the next call
  // tries again.
  static const ResourceLibrary first = open(kFirstLibraryName);
  static const ResourceLibrary second = open(kSecondLibraryName);
  static std::vector<const ResourceLibrary*> order = {&first, &second};
  return order;
}

// The first answer that `lookUp` gets from a library.
template <typename LookUp>
auto SearchLibraries(LookUp lookUp) -> decltype(lookUp(*SearchOrder().front())) {
  for (const ResourceLibrary* library : SearchOrder()) {
    // A string that exists but is empty is an answer too, and ends the search.
    if (auto found = lookUp(*library)) return found;
  }
  return std::nullopt;
}

std::optional<std::string> FindString(const ResourceLibrary& library, int32_t number) {
  const auto string = library.Find(kStringResource, number);
  if (!string) return std::nullopt;
  return std::string(string->content.begin(), string->content.end());
}

std::optional<std::string> FindListItem(const ResourceLibrary& library, ListItem item) {
  const auto map = library.Find(kListMapResource, kListMapNumber);
  if (!map || item.item < 1) return std::nullopt;

  // The map is in the order of the bases, and a list ends where the next one starts.
  ResourceReader reader(map->content);
  std::optional<int32_t> number;
  for (int count = reader.ReadInt16(); count > 0; --count) {
    const ListNumber list = reader.ReadInt16();
    const int32_t start = reader.ReadInt16() * kStringsPerBase;
    // The entry after the wanted list gives its end. With bases 20 and 23, item 5 is string 2005,
    // but item 300 would be 2300, which lies in the next list, so there is none. The last list has
    // no such limit.
    if (number) return *number < start ? FindString(library, *number) : std::nullopt;
    if (list == item.list) number = start + item.item;
  }
  return number ? FindString(library, *number) : std::nullopt;
}

std::optional<std::string> FindErrorTextInTable(const ResourceLibrary& library, FailureCode code, int table) {
  const auto entries = library.Find(kErrorTableResource, table);
  if (!entries) return std::nullopt;

  ResourceReader reader(entries->content);
  auto list = static_cast<ListNumber>(table);
  for (int count = reader.ReadInt16(); count > 0; --count) {
    const FailureCode low = reader.ReadInt16();
    const FailureCode high = reader.ReadInt16();
    const int16_t value = reader.ReadInt16();
    // An entry whose low is 0 is no range but sets the list for the entries after it. Following
    // (0, 0, 600), the entry (10, 19, 3) gives code 12 item 3 of list 600. Until such an entry
    // comes, the list has the table's own number.
    if (low == 0) {
      list = value;
    } else if (low <= code && code <= high) {
      // The first range that fits decides for this library, even if its string is missing.
      return FindListItem(library, {list, value});
    }
  }
  return std::nullopt;
}

}  // namespace

void OpenResourceLibraries() {
  SearchOrder();
}

std::optional<ResourceHandle> GetResourceHandle(FourCharCode type, ResourceNumber id) {
  return SearchLibraries([&](const ResourceLibrary& library) { return library.Find(type, id); });
}

ResourceHandle RequireResource(FourCharCode type, ResourceNumber id) {
  auto resource = GetResourceHandle(type, id);
  if (!resource) RaiseFailure(kErrResourceNotFound);
  return *std::move(resource);
}

std::vector<ResourceNumber> ResourceNumbersOfType(FourCharCode type) {
  // The set merges numbers that several libraries share and sorts them across libraries.
  std::set<ResourceNumber> numbers;
  for (const ResourceLibrary* library : SearchOrder()) {
    for (const int32_t id : library->Ids(type)) numbers.insert(static_cast<ResourceNumber>(id));
  }
  return {numbers.begin(), numbers.end()};
}

std::string GetString(StringNumber number) {
  return SearchLibraries([&](const ResourceLibrary& library) { return FindString(library, number); })
      .value_or("");
}

std::string GetIndexedString(ListItem item) {
  return SearchLibraries([&](const ResourceLibrary& library) { return FindListItem(library, item); })
      .value_or("");
}

std::optional<std::string> LookUpErrorText(FailureCode code, ErrorTableNumber table) {
  const auto search = [code](int number) {
    return SearchLibraries(
        [&](const ResourceLibrary& library) { return FindErrorTextInTable(library, code, number); });
  };
  // For table 5, number 1005 is tried in all libraries before 5 is tried in any, so even an
  // overlay's table 5 yields to it.
  if (auto text = search(table + kOverridingTableOffset)) return text;
  return search(table);
}

ResourceOverlay::ResourceOverlay(ResourceLibrary library) : library_(std::move(library)) {
  auto& order = SearchOrder();
  // The list holds the address of `library_`, so the overlay must stay where it was made.
  order.insert(order.begin(), &library_);
}

ResourceOverlay::~ResourceOverlay() {
  // Removal by address lets overlays end in any order. `library_` is destroyed only after this;
  // content of handles found in it must not be used from then on.
  std::erase(SearchOrder(), &library_);
}
