/*
 * Checks the order in which filters, targets and next handlers are reached, and what happens when
 * one of them goes away. The tracing classes append a character to one shared string at each call,
 * and a test compares that string with the expected path. Digits stand for filters and letters for
 * targets.
 */
#include "framework/events/event_target.h"

#include <gmock/gmock.h>

#include <string>

#include "framework/events/event_filter.h"
#include "framework/testing/application_fixture.h"

namespace {

// Each of these adds its letter to a trail for whatever it sees.
class TTracingTarget : public TEventTarget {
public:
  TTracingTarget(char letter, std::string& trail, TEventTarget* next = nullptr)
      : TEventTarget(next), letter_(letter), trail_(trail) {
    // Without this no idle turn would come, since a new schedule starts at never.
    SetIdleFrequency(kIdleAlways);
  }

protected:
  void DoEvent(EventNumber number, TEventTarget* source, TEvent* event) override {
    trail_ += letter_;
    TEventTarget::DoEvent(number, source, event);
  }
  void DoCommand(CommandNumber number) override {
    trail_ += letter_;
    TEventTarget::DoCommand(number);
  }
  void DoSetupMenus() override {
    trail_ += letter_;
    TEventTarget::DoSetupMenus();
  }
  void DoIdle(IdlePhase) override { trail_ += letter_; }
  void Changed(ChangeNumber, TRootObject&, TCommand*) override { trail_ += letter_; }

private:
  char letter_;
  std::string& trail_;
};

// Consumes the command that has its digit's value.
class TTracingFilter : public TEventFilter {
public:
  TTracingFilter(char digit, std::string& trail) : TEventFilter(digit), digit_(digit), trail_(trail) {
    SetIdleFrequency(kIdleAlways);
  }

  void PassEvent(EventNumber number, TEventTarget* source, TEvent* event) override {
    trail_ += digit_;
    TEventFilter::PassEvent(number, source, event);
  }
  void PassCommand(CommandNumber number) override {
    trail_ += digit_;
    // The digit is turned into its value: filter '3' consumes command 3 and passes 9 on.
    if (number != digit_ - '0') TEventFilter::PassCommand(number);
  }
  void PassSetupMenus() override {
    trail_ += digit_;
    TEventFilter::PassSetupMenus();
  }

  bool endsWhenIdle = false;

protected:
  void OwnIdle(IdlePhase) override {
    trail_ += digit_;
    // The returned owner is dropped at once, which destroys this filter, so nothing may touch its
    // members afterwards.
    if (endsWhenIdle) Owner()->RemoveFilter(*this);
  }

private:
  char digit_;
  std::string& trail_;
};

class EventTarget : public ApplicationFixture {
protected:
  TTracingFilter& AddFilter(char digit) {
    return static_cast<TTracingFilter&>(inner.AddFilter(std::make_unique<TTracingFilter>(digit, trail)));
  }
  std::string TrailOf(const std::function<void()>& action) {
    trail.clear();
    action();
    return trail;
  }

  // Declared before the targets, which keep a reference to it, as outer is before inner, which
  // takes its address.
  std::string trail;
  TTracingTarget outer{'O', trail};
  TTracingTarget inner{'I', trail, &outer};
};

TEST_F(EventTarget, FiltersSeeEverythingFirstAndMayConsumeIt) {
  TEventFilter& first = AddFilter('1');
  AddFilter('2').SetEnabled(false);
  AddFilter('3');

  // Filter 2 is disabled and skipped; then inner and its next handler follow.
  EXPECT_EQ(TrailOf([&] { inner.HandleEvent(9, nullptr); }), "13IO");
  EXPECT_EQ(TrailOf([&] { inner.HandleCommand(9); }), "13IO");
  EXPECT_EQ(TrailOf([&] { inner.HandleCommand(3); }), "13");
  // Menu set-up starts at an enabled filter but then takes the direct neighbour, so the disabled 2
  // appears.
  EXPECT_EQ(TrailOf([&] { inner.SetupMenus(); }), "123IO");
  // Idle time does not climb to outer.
  EXPECT_EQ(TrailOf([&] { inner.Idle(IdlePhase::kBegin); }), "13I");

  first.SetEnabled(false);
  EXPECT_EQ(TrailOf([&] { inner.HandleCommand(9); }), "3IO");
  // The disabled first filter still idles, though it no longer sees commands.
  EXPECT_EQ(TrailOf([&] { inner.Idle(IdlePhase::kBegin); }), "13I");

  // The removed filter lives until the end of this statement, long enough to be asked for its
  // owner.
  EXPECT_EQ(inner.RemoveFilter(*inner.FindFilter('3'))->Owner(), nullptr);
  // The filter belongs to inner, so outer finds nothing to remove.
  EXPECT_EQ(outer.RemoveFilter(first), nullptr);
  // Filters 1 and 2 are still attached, but with no enabled filter to start from neither is asked.
  EXPECT_EQ(TrailOf([&] { inner.SetupMenus(); }), "IO");
}

TEST_F(EventTarget, AFilterMayEndItselfWhileIdling) {
  AddFilter('1').endsWhenIdle = true;
  AddFilter('2');
  // Filter 2 was looked up before filter 1 removed itself, so the walk goes on.
  EXPECT_EQ(TrailOf([&] { inner.Idle(IdlePhase::kBegin); }), "12I");
  EXPECT_EQ(TrailOf([&] { inner.Idle(IdlePhase::kBegin); }), "2I");
}

TEST_F(EventTarget, IdlesNoMoreOftenThanItsFrequency) {
  int64_t now = 0;
  GetServices().ticks = [&] { return now; };
  inner.SetIdleFrequency(10);
  for (; now < 25; ++now) inner.Idle(IdlePhase::kContinue);
  // Turns are taken at ticks 0, 10 and 20; the next would be due at 30, after the loop has ended.
  EXPECT_EQ(trail, "III");
}

TEST_F(EventTarget, TheNextHandlerTakesOverFromATargetThatGoes) {
  std::optional<TTracingTarget> head(std::in_place, 'H', trail, &inner);
  application.SetTarget(&*head);
  // Setting the same target again returns early and sends no resign event.
  EXPECT_EQ(TrailOf([&] { application.SetTarget(&*head); }), "");
  head.reset();
  EXPECT_TRUE(inner.IsTarget());

  head.emplace('H', trail);
  // The trail comes from inner, which was the target until now, and its next handler; the new head
  // hears nothing.
  EXPECT_EQ(TrailOf([&] { application.SetTarget(&*head); }), "IO");  // kEventResignTarget
  // This head has no next handler, so the application takes over.
  head.reset();
  EXPECT_TRUE(application.IsTarget());
}

TEST_F(EventTarget, DependentsHearOfAChangeOnceAndOnlyWhileTheyAreThere) {
  std::optional<TTracingTarget> passing(std::in_place, 'P', trail);
  inner.AddDependent(*passing);
  inner.AddDependent(outer);
  inner.AddDependent(outer);
  // The object that changes hears of it first, then its dependents; outer appears once although it
  // was added twice.
  EXPECT_EQ(TrailOf([&] { inner.NotifyChange(1); }), "IPO");
  passing.reset();
  inner.RemoveDependent(outer);
  EXPECT_EQ(TrailOf([&] { inner.NotifyChange(1); }), "I");
}

}  // namespace
