/*
 * Checks when counted references free their object, with weak references as watchers that do not
 * keep it alive.
 */
#include <gtest/gtest.h>

#include "core/counted.h"
#include "core/weak_ref.h"

namespace {

struct TLink : TCountedObject, TWeakTarget {
  TCountedRef<TLink> next;
};

TEST(CountedRef, TheLastReferenceFreesTheObject) {
  auto first = MakeCounted<TLink>();
  const TWeakRef<TLink> watcher = first.Get();
  TCountedRef<const TLink> second = first;
  first.Clear();
  EXPECT_TRUE(watcher);
  second.Clear();
  EXPECT_EQ(watcher.Get(), nullptr);
}

TEST(CountedRef, TakesAnObjectThatOnlyTheOldOneKeptAlive) {
  auto link = MakeCounted<TLink>();
  link->next = MakeCounted<TLink>();
  const TWeakRef<TLink> head = link.Get();
  const TWeakRef<TLink> tail = link->next.Get();
  // The old head holds the tail through next, so the tail must be retained before the head is
  // released.
  link = link->next;
  EXPECT_FALSE(head);
  ASSERT_TRUE(tail);
  EXPECT_EQ(tail->ReferenceCount(), 1);
}

}  // namespace
