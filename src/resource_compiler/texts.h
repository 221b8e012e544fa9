#pragma once

#include <map>
#include <string>

#include "codes/types.h"
#include "resource_compiler/arguments.h"
#include "resource_compiler/catalog.h"
#include "resource_compiler/library_writer.h"

namespace resource_compiler {

// Gathers single strings, the items of lists and the texts of failures. They all end up in one table of
// strings, whose numbers can only be given out when everything is known.
class TextTables {
public:
  explicit TextTables(const Catalog& catalog) : catalog_(catalog) {}

  void AddString(const Statement& statement);
  void AddListItem(const Statement& statement);
  void AddTip(const Statement& statement);
  void AddError(const Statement& statement);

  void WriteTo(LibraryWriter& library) const;

private:
  struct Text {
    Location where;
    std::string text;
  };
  using Texts = std::map<int, Text>;

  static void AddOnce(Texts& texts, int key, const Text& text);
  static void WriteLists(const std::map<ListNumber, Texts>& lists, LibraryWriter& library);

  const Catalog& catalog_;
  std::map<int, std::string> strings_;
  std::map<ListNumber, Texts> lists_;              // by item
  std::map<ErrorTableNumber, Texts> errorTables_;  // by failure code
};

}  // namespace resource_compiler
