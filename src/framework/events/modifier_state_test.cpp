/*
 * Checks with scripted keys how an event's modifiers are joined with the keys still held.
 */
#include "framework/events/modifier_state.h"

#include <gmock/gmock.h>

#include "framework/testing/application_fixture.h"

namespace {

using platform::Key;
using ModifierStateTest = ApplicationFixture;

TEST_F(ModifierStateTest, JoinsTheKeysOfAnEventWithThoseHeldNow) {
  platform::Script script;
  script.KeyDown(Key::kShift).KeyDown(Key::kSpace).KeyDown(Key::kBackspace).Do([] {
    // Alt comes from the event alone, the other three from the script.
    EXPECT_EQ(ModifierState::ReadFromEvent({.alt = true}),
              (ModifierState{.shift = true, .option = true, .space = true, .deleteKey = true}));
  });
  // The steps above run only now, in Play.
  Play(script.KeyUp(Key::kBackspace).KeyUp(Key::kSpace).KeyUp(Key::kShift).Press(Key::kCapsLock));
  EXPECT_EQ(ModifierState::ReadKeyboard(), ModifierState{.capsLock = true});
}

}  // namespace
