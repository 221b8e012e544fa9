/*
 * Sends each statement of a catalog to the function for its keyword. Strings, list items, tips and
 * errors are gathered in one TextTables and written at the end, while the other compilers get a
 * library to write into as they go. Classes and actions are only checked, and parts are passed
 * over. A keyword without an entry in the table is refused, with the known ones listed.
 */
#include "resource_compiler/compiler.h"

#include <functional>
#include <map>
#include <string>

#include "resource_compiler/alerts.h"
#include "resource_compiler/drawings.h"
#include "resource_compiler/menus.h"
#include "resource_compiler/pages.h"
#include "resource_compiler/plain_files.h"
#include "resource_compiler/texts.h"
#include "resource_compiler/view_classes.h"
#include "resource_compiler/views.h"

namespace resource_compiler {

void Compile(const Catalog& catalog, LibraryWriter& first, LibraryWriter& second) {
  TextTables texts(catalog);
  MenuCompiler menus(catalog, first);
  // Adapts a compile function to the one signature that the table holds. `compile` is captured by
  // copy because this parameter is gone by the time the table is used; the catalog and the library
  // outlive the table.
  const auto intoSecond = [&](auto compile) {
    return [&, compile](const Statement& statement) { compile(statement, catalog, second); };
  };

  // The entries hold pointers to `texts` and `menus`, which are declared earlier and so outlive
  // the table. A new kind of resource needs an entry here as well as in the list that Catalog
  // indexes.
  const std::map<std::string_view, std::function<void(const Statement&)>> compilers = {
      {kStringKind.keyword, std::bind_front(&TextTables::AddString, &texts)},
      {"text", std::bind_front(&TextTables::AddListItem, &texts)},
      {"tip", std::bind_front(&TextTables::AddTip, &texts)},
      {"error", std::bind_front(&TextTables::AddError, &texts)},
      {kMenuKind.keyword, std::bind_front(&MenuCompiler::CompileMenu, &menus)},
      {kMenuBarKind.keyword, std::bind_front(&MenuCompiler::CompileMenuBar, &menus)},
      {kCommandKind.keyword, std::bind_front(&MenuCompiler::CompileCommandName, &menus)},
      {"class", [&](const Statement& statement) { CheckClassDeclaration(statement, catalog); }},
      {kPartKeyword, [](const Statement&) {}},  // compiled in each view that has it
      {kAlertKind.keyword, intoSecond(CompileAlert)},
      {kViewKind.keyword, intoSecond(CompileView)},
      {kPictureKind.keyword, intoSecond(CompilePicture)},
      {kFileKind.keyword, intoSecond(CompilePlainFile)},
      {kIconKind.keyword, intoSecond(CompileIcon)},
      {kCursorKind.keyword, intoSecond(CompileCursor)},
      {kTileKind.keyword, intoSecond(CompileTile)},
      {kPatternsKind.keyword, intoSecond(CompilePatterns)},
      {kColorsKind.keyword, intoSecond(CompileColors)},
      {kActionKind.keyword, [&](const Statement& statement) { CheckAction(statement, catalog); }},
      {kActivityKind.keyword, intoSecond(CompileActivity)},
      {kPageKind.keyword, intoSecond(CompilePage)},
  };

  ForEachGatheringErrors(catalog.Statements(), [&](const Statement& statement) {
    if (const auto found = compilers.find(statement.keyword); found != compilers.end()) {
      return found->second(statement);
    }
    std::string keywords = "one of:";
    for (const auto& [keyword, compile] : compilers) keywords += " " + std::string(keyword);
    RefuseKeyword(statement, keywords);
  });
  // Has to wait for the loop to end, since any statement can still add to the tables.
  texts.WriteTo(first);
}

}  // namespace resource_compiler
