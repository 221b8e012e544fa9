/*
 * Checks that listeners may change a signal, or even destroy it, in the middle of an Emit.
 */
#include "core/signal.h"

#include <gtest/gtest.h>

#include <string>

namespace {

TEST(Signal, ListenersMayComeAndGoWhileItIsHeard) {
  Signal<char> signal;
  std::string heard;
  const auto note = [&](char name) { return [&heard, name](char news) { heard += {name, news, ' '}; }; };
  Connection first, second, third, late;
  first = signal.Connect([&](char news) {
    first = {};
    second = {};
    late = signal.Connect(note('d'));
    note('a')(news);
  });
  second = signal.Connect(note('b'));
  third = signal.Connect(note('c'));

  signal.Emit('1');
  signal.Emit('2');
  // On '1' the first listener silences itself and b, and adds d too late for that round. On '2'
  // only c and d are left.
  EXPECT_EQ(heard, "a1 c1 c2 d2 ");
}

TEST(Signal, MayBeDestroyedByItsListener) {
  auto signal = std::make_unique<Signal<>>();
  int calls = 0;
  const Connection first = signal->Connect([&] { signal.reset(); });
  const Connection second = signal->Connect([&] { ++calls; });
  signal->Emit();
  // The second listener is still called because Emit walks its own copy of the list and the
  // Connection outlives the signal.
  EXPECT_EQ(calls, 1);
}

}  // namespace
