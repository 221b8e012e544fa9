/*
 * Walks the constants of the code headers and looks up what each one names among the program's
 * resources. Missing gathers the constants that a predicate picks out, with their places, and each
 * test expects that list to be empty, so one run shows the whole list.
 */
#include <gmock/gmock.h>

#include "codes/foundation.h"
#include "core/failure.h"
#include "foundation/resources/records.h"
#include "foundation/resources/resources.h"
#include "resource_compiler/constants.h"
#include "resource_compiler/source_files.h"

// These are tests and not refusals, so that a number can be named before its texts are written.

namespace resource_compiler {
namespace {

// The constants for which `isMissing` holds, a line for each.
template <typename Predicate>
std::string Missing(Predicate isMissing) {
  const Constants constants(ReadCodeHeaders(RESOURCES_FOLDER));
  std::string lines;
  for (const auto& [name, constant] : constants.All()) {
    if (isMissing(constant)) lines += constant.where.Text() + ": " + name + "\n";
  }
  return lines;
}

// Constants of other types and silent failures are passed over. A code needs both texts: with a
// reason but no recovery it is still listed.
TEST(ShippedResources, EveryFailureThatIsReportedHasAReasonAndARecovery) {
  const std::string missing = Missing([](const Constant& constant) {
    const auto code = static_cast<FailureCode>(constant.number);
    if (constant.type != "FailureCode" || Failure(code).IsSilent()) return false;
    return !LookUpErrorText(code, kErrorTableReasons) || !LookUpErrorText(code, kErrorTableRecoveries);
  });
  EXPECT_TRUE(missing.empty()) << "Write an `error` for:\n" << missing;
}

// Types in the map are looked up as resources by number. Other constants count only with a
// positive item, which marks an entry of a list, and are missing when its text is empty.
TEST(ShippedResources, WhatHasANameExists) {
  const std::map<std::string, FourCharCode> types = {{"AlertNumber", kAlertResource},
                                                     {"ViewNumber", kViewResource},
                                                     {"PictureNumber", kPictureResource},
                                                     {"IconNumber", kIconResource},
                                                     {"StringNumber", kStringResource}};
  const std::string missing = Missing([&](const Constant& constant) {
    const auto number = static_cast<ResourceNumber>(constant.number);
    if (types.contains(constant.type)) return !GetResourceHandle(types.at(constant.type), number);
    return constant.item > 0 && GetIndexedString({number, static_cast<int16_t>(constant.item)}).empty();
  });
  EXPECT_TRUE(missing.empty()) << "No source defines:\n" << missing;
}

}  // namespace
}  // namespace resource_compiler
