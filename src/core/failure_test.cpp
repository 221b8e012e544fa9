/*
 * Checks how exceptions become failures and how nested calls name one on its way out.
 */
#include "core/failure.h"

#include <gtest/gtest.h>

#include <vector>

#include "testing/expect_failure.h"

namespace {

constexpr ListItem kSaving{130, 2};

TEST(Failure, StandardExceptionsBecomeFailures) {
  EXPECT_EQ(FailureCodeOf([] {}), std::nullopt);
  EXPECT_EQ(FailureCodeOf([] { throw std::bad_alloc(); }), kErrOutOfMemory);
  // More than a vector can ever hold, which throws std::length_error and not std::bad_alloc.
  EXPECT_EQ(FailureCodeOf([] { std::vector<int>().reserve(SIZE_MAX); }), kErrOutOfMemory);
  EXPECT_EQ(FailureCodeOf([] { std::vector<int>().at(1) = 0; }), kErrProgramError);
}

TEST(Failure, TheInnermostNameOfEachKindWins) {
  const auto failure = Protect([] {
    // The inner call sets the item but has no detail, so the outer one adds only the file name.
    WithFailureMessage(FailureMessage::ForCommand(30), "Beach.jpg",
                       [] { WithFailureMessage(kSaving, [] { RaiseFailure(kErrEndOfFile); }); });
  });
  ASSERT_TRUE(failure);
  EXPECT_EQ(failure->code, kErrEndOfFile);
  EXPECT_EQ(failure->message.Item(), kSaving);
  EXPECT_EQ(failure->detail, "Beach.jpg");
}

TEST(Failure, AGeneratedMenuItemNamesNoOperation) {
  // The negative number becomes 0, which stands for no command.
  EXPECT_TRUE(FailureMessage::ForCommand(-16896).IsEmpty());
}

}  // namespace
