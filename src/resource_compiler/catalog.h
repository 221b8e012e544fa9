#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "resource_compiler/arguments.h"
#include "resource_compiler/constants.h"
#include "resource_compiler/syntax.h"

namespace resource_compiler {

// A statement that defines one numbered resource.
struct ResourceKind {
  std::string_view keyword;
  NumberKind number;
};

inline constexpr ResourceKind kStringKind{"string", {"StringNumber", 0}};
inline constexpr ResourceKind kAlertKind{"alert", {"AlertNumber"}};
inline constexpr ResourceKind kMenuKind{"menu", {"MenuNumber"}};
inline constexpr ResourceKind kMenuBarKind{"menubar", {"MenuBarNumber"}};
inline constexpr ResourceKind kCommandKind{"command", {"CommandNumber"}};
inline constexpr ResourceKind kViewKind{"view", {"ViewNumber"}};
inline constexpr ResourceKind kPictureKind{"picture", {"PictureNumber"}};
inline constexpr ResourceKind kFileKind{"file", {}};
inline constexpr ResourceKind kIconKind{"icon", {"IconNumber"}};
inline constexpr ResourceKind kCursorKind{"cursor", {"CursorNumber"}};
inline constexpr ResourceKind kTileKind{"tile", {"PatternNumber"}};
inline constexpr ResourceKind kPatternsKind{"patterns", {"PatternNumber"}};
inline constexpr ResourceKind kColorsKind{"colors", {"ColorTableNumber"}};
inline constexpr ResourceKind kActionKind{"action", {"ButtonNumber"}};
inline constexpr ResourceKind kActivityKind{"activity", {"ButtonNumber"}};
inline constexpr ResourceKind kPageKind{"page", {"PageNumber"}};

// Defines lines that several views have, and stands for them in their blocks.
inline constexpr std::string_view kPartKeyword = "part";

// All statements of some sources, and who defines what: one resource can name another of any file.
class Catalog {
public:
  struct ClassDeclaration {
    Location where;
    std::string base;
  };

  // Refuses what is defined twice. What `sources` do not define is looked for in `fallback`.
  Catalog(const std::vector<SourceFile>& sources, const Constants& constants,
          const Catalog* fallback = nullptr);
  Catalog(const Catalog&) = delete;
  Catalog& operator=(const Catalog&) = delete;

  const std::vector<Statement>& Statements() const { return statements_; }
  Arguments ArgumentsOf(const Statement& statement) const { return {statement, constants_}; }

  // Refuses, in the name of `user`, a resource that nobody defines.
  const Statement& Require(const ResourceKind& kind, int32_t number, const Location& user) const;
  const ClassDeclaration* FindClass(const std::string& name) const;
  // The definition of the part that `use` names.
  const Statement& RequirePart(const Statement& use) const;

private:
  void AddResource(const ResourceKind& kind, const Statement& statement);
  void AddClass(const Statement& statement);
  void AddPart(const Statement& statement);

  const Constants& constants_;
  const Catalog* fallback_;
  std::vector<Statement> statements_;
  std::map<std::pair<std::string_view, int32_t>, const Statement*> resources_;
  std::map<std::string, ClassDeclaration> classes_;
  std::map<std::string, const Statement*> parts_;
};

}  // namespace resource_compiler
