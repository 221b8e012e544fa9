#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "core/four_char_code.h"
#include "resource_compiler/arguments.h"
#include "resource_compiler/catalog.h"
#include "resource_compiler/layout.h"
#include "resource_compiler/library_writer.h"

namespace resource_compiler {

inline constexpr FourCharCode kOkButton = "ok  "_code;
inline constexpr FourCharCode kCancelButton = "cncl"_code;

// One view on its way from a statement to a record.
struct ViewDraft {
  const Catalog& catalog;
  Arguments arguments;
  FourCharCode identifier = kBlankCode;
  LongPoint givenSize;  // 0 where the source says nothing
  bool isGridLabel = false;

  // Filled in by its class.
  RecordWriter fields;
  Box box;
  std::optional<FourCharCode> focus;
  LongRect roomOutside;  // margins for what the view puts around its frame
  bool isDefaultButton = false;
  bool endsDialog = false;
};

// A class that has a record form of its own. All others are declared in the sources, and read like one of
// these.
struct BaseClass {
  enum class Role { kPart, kWindow, kDialog, kDialogView };

  std::string_view name;
  FourCharCode id;
  // Takes the arguments that the class knows, writes its fields and says what room it needs.
  void (*build)(ViewDraft& view);
  Role role = Role::kPart;
};

// Refuses a class that nobody declares.
const BaseClass& FindBaseClass(const std::string& name, const Catalog& catalog, const Location& user);
void CheckClassDeclaration(const Statement& statement, const Catalog& catalog);

}  // namespace resource_compiler
