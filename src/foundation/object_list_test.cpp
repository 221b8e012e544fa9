/*
 * Changes a TObjectList in the middle of a walk and compares what the walk visits with a list
 * written out by hand. A table of changes is run in both directions, each at the moment the walk
 * stands on 3. Two further tests destroy the list under nested walks and use indexes that are out
 * of range.
 */
#include "foundation/object_list.h"

#include <gmock/gmock.h>

#include "testing/expect_failure.h"

namespace {

using List = TObjectList<int>;
using Visits = std::vector<int>;

void FillWithOneToFive(List& list) {
  for (int item = 1; item <= 5; ++item) list.AddLast(item);
}

TEST(ObjectListTest, AWalkFollowsChanges) {
  const struct {
    const char* what;
    // Called while the cursor stands on 3. For "insert early" the backward walk has [0, 2) still
    // to come; inserting at 1 widens that to [0, 3), so 2, 9 and 1 follow.
    void (*changeAtThree)(List&);
    Visits forward;
    Visits backward;
  } cases[] = {
      {"remove the current", [](List& list) { list.Remove(3); }, {1, 2, 3, 4, 5}, {5, 4, 3, 2, 1}},
      {"remove its neighbours",
       [](List& list) { list.Remove(2), list.Remove(4); },
       {1, 2, 3, 5},
       {5, 4, 3, 1}},
      {"add at both ends",
       [](List& list) { list.InsertFirst(8), list.AddLast(9); },
       {1, 2, 3, 4, 5},
       {5, 4, 3, 2, 1}},
      {"insert just before", [](List& list) { list.InsertAt(2, 9); }, {1, 2, 3, 4, 5}, {5, 4, 3, 2, 1}},
      {"insert just after", [](List& list) { list.InsertAt(3, 9); }, {1, 2, 3, 9, 4, 5}, {5, 4, 3, 2, 1}},
      {"insert early", [](List& list) { list.InsertAt(1, 9); }, {1, 2, 3, 4, 5}, {5, 4, 3, 2, 9, 1}},
      {"empty and refill", [](List& list) { list.DeleteAll(), list.AddLast(9); }, {1, 2, 3}, {5, 4, 3}},
  };
  for (const auto& test : cases) {
    // The list is filled after `walk` is bound. That works because a cursor takes its bounds in
    // begin(), which the loop below calls.
    const auto visitsOf = [&](List& list, const auto& walk) {
      FillWithOneToFive(list);
      Visits visits;
      for (const int item : walk) {
        visits.push_back(item);
        if (item == 3) test.changeAtThree(list);
      }
      return visits;
    };
    // One list for each direction, as the change leaves its list altered.
    List first;
    List second;
    EXPECT_EQ(visitsOf(first, first), test.forward) << test.what;
    EXPECT_EQ(visitsOf(second, second.Backward()), test.backward) << test.what;
  }
}

TEST(ObjectListTest, NestedWalksEndWhenTheListIsDestroyed) {
  auto list = std::make_unique<List>();
  FillWithOneToFive(*list);
  Visits visits;
  for (const int outer : *list) {
    for (const int inner : list->Backward()) {
      visits.push_back(10 * outer + inner);
      // The list's destructor clears `list_` in both cursors, so each loop ends at its next step:
      // 15, 14 and no more.
      if (inner == 4) list.reset();
    }
  }
  EXPECT_EQ(visits, (Visits{15, 14}));
}

TEST(ObjectListTest, AnIndexOutOfRangeIsAProgramError) {
  List list;
  EXPECT_EQ(FailureCodeOf([&] { list.InsertAt(1, 7); }), kErrProgramError);
  // On an empty list Count() - 1 wraps to the largest size_t, which the range check refuses.
  EXPECT_EQ(FailureCodeOf([&] { list.PopLast(); }), kErrProgramError);
  EXPECT_EQ(FailureCodeOf([&] { list.Last(); }), kErrProgramError);
}

}  // namespace
