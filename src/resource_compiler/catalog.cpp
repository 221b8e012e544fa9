/*
 * Parses all sources into one list of statements and indexes those that others can refer to:
 * numbered resources, classes and parts. The indexes for resources and parts point into that list,
 * which therefore must not change once they are filled. Lookups try the catalog's own index first
 * and then the fallback, so an own definition hides one of the same name or number there.
 * Statements with other keywords are merely kept, for Compile to handle or refuse.
 */
#include "resource_compiler/catalog.h"

#include <algorithm>
#include <array>
#include <iterator>

namespace resource_compiler {
namespace {

// A kind that is absent here would not be indexed: its numbers could be defined twice, and Require
// would not find them.
constexpr std::array kResourceKinds = {kStringKind,  kAlertKind,   kMenuKind,     kMenuBarKind,
                                       kViewKind,    kPictureKind, kIconKind,     kFileKind,
                                       kCursorKind,  kTileKind,    kPatternsKind, kColorsKind,
                                       kCommandKind, kActionKind,  kActivityKind, kPageKind};

}  // namespace

Catalog::Catalog(const std::vector<SourceFile>& sources, const Constants& constants, const Catalog* fallback)
    : constants_(constants), fallback_(fallback) {
  ForEachGatheringErrors(sources, [this](const SourceFile& source) {
    std::ranges::move(Parse(source), std::back_inserter(statements_));
  });
  // A second pass, because adding to `statements_` can move its elements and would leave the
  // stored pointers dangling.
  ForEachGatheringErrors(statements_, [this](const Statement& statement) {
    const auto kind = std::ranges::find(kResourceKinds, statement.keyword, &ResourceKind::keyword);
    if (kind != kResourceKinds.end()) AddResource(*kind, statement);
    if (statement.keyword == "class") AddClass(statement);
    if (statement.keyword == kPartKeyword) AddPart(statement);
  });
}

// Reads just the number and leaves the other values to the compiler of that kind, hence no Finish.
// The keyword is part of the key, so alert 5 and menu 5 can both exist.
void Catalog::AddResource(const ResourceKind& kind, const Statement& statement) {
  const int32_t number = ArgumentsOf(statement).RequireNumber(kind.number);
  const auto [other, isNew] = resources_.emplace(std::pair(kind.keyword, number), &statement);
  if (!isNew) {
    Refuse(statement.where, statement.keyword + " " + std::to_string(number) + " is already defined at " +
                                other->second->where.Text() + "; remove one, or give it a free number");
  }
}

void Catalog::AddClass(const Statement& statement) {
  // The colon has to go first, since RequireWord takes the first word left. `class TMine : TView`
  // then leaves TMine and TView, in this order.
  Arguments arguments = ArgumentsOf(statement);
  if (!arguments.TakeFlag(":"))
    Refuse(statement.where, "this class has no base; write `class TMine : TView`");
  const std::string name = arguments.RequireWord("name");
  const ClassDeclaration declaration{statement.where, arguments.RequireWord("base")};
  arguments.Finish();

  if (const auto [other, isNew] = classes_.emplace(name, declaration); !isNew) {
    Refuse(statement.where, name + " is already declared at " + other->second.where.Text() + "; remove one");
  }
}

void Catalog::AddPart(const Statement& statement) {
  Arguments arguments = ArgumentsOf(statement);
  const std::string name = arguments.RequireWord("name");
  // Takes the block unread, as Finish would otherwise refuse it. Its lines are compiled where a
  // view uses the part.
  arguments.TakeBlock();
  arguments.Finish();

  if (const auto [other, isNew] = parts_.emplace(name, &statement); !isNew) {
    Refuse(statement.where,
           "part " + name + " is already defined at " + other->second->where.Text() + "; remove one");
  }
}

// The last catalog in the chain of fallbacks is the one that refuses.
const Statement& Catalog::Require(const ResourceKind& kind, int32_t number, const Location& user) const {
  if (const auto found = resources_.find({kind.keyword, number}); found != resources_.end())
    return *found->second;
  if (fallback_) return fallback_->Require(kind, number, user);
  const std::string keyword(kind.keyword);
  Refuse(user,
         "there is no " + keyword + " " + std::to_string(number) + "; define it with `" + keyword + "`");
}

// Unlike Require, this gives nullptr for an unknown name and leaves it to the caller what that
// means. The pointer is good as long as the catalog that holds the class.
const Catalog::ClassDeclaration* Catalog::FindClass(const std::string& name) const {
  if (const auto found = classes_.find(name); found != classes_.end()) return &found->second;
  return fallback_ ? fallback_->FindClass(name) : nullptr;
}

// Finish also refuses a use with a block of its own: a block belongs to the definition.
const Statement& Catalog::RequirePart(const Statement& use) const {
  Arguments arguments = ArgumentsOf(use);
  const std::string name = arguments.RequireWord("name");
  arguments.Finish();
  if (const auto found = parts_.find(name); found != parts_.end()) return *found->second;
  if (fallback_) return fallback_->RequirePart(use);
  Refuse(use.where, "there is no part " + name + "; define it with `part " + name + " { ... }`");
}

}  // namespace resource_compiler
