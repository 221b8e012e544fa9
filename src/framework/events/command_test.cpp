/*
 * Tests commands on their way from menu, shortcut or queue through doing, undoing, redoing and
 * committing. Commands write what happens to them into a shared log, and most tests compare its
 * order with the one expected. Two nested contexts show who answers an Undo, and a filter in the
 * application offers a command without needing a window.
 */
#include "framework/events/command.h"

#include <gmock/gmock.h>

#include <string>

#include "codes/foundation/files.h"
#include "framework/events/event_filter.h"
#include "framework/menus/menu_commands.h"
#include "framework/testing/application_fixture.h"
#include "resource_compiler/testing/test_resources.h"
#include "testing/expect_failure.h"

namespace {

using platform::KeyFor;
using platform::Script;
using testing::ElementsAre;
using testing::IsEmpty;

using Log = std::vector<std::string>;

constexpr CommandNumber kCmdSharpen = 9001;

// The name steers it: "failing" raises a failure before it logs anything, and "idle" is done but
// reports no effect.
class TLoggingCommand : public TCommand {
public:
  TLoggingCommand(std::string name, Log& log, TUndoTarget* context, const CommandTraits& traits = {})
      : TCommand(kCmdSharpen, context, traits), name_(std::move(name)), log_(log) {}

  void DoIt() override {
    if (name_ == "failing") RaiseFailure(kErrDiskFull);
    log_.push_back("do " + name_);
  }
  void UndoIt() override { log_.push_back("undo " + name_); }
  void RedoIt() override { log_.push_back("redo " + name_); }
  void Commit() override { log_.push_back("commit " + name_); }
  bool HasEffect() const override { return name_ != "idle"; }

private:
  std::string name_;
  Log& log_;
};

class TSharpener : public TUndoTarget {
public:
  using TUndoTarget::TUndoTarget;
  Log log;

protected:
  // Puts the change number into the same log, so that its place among the commands' own entries
  // can be checked.
  void Changed(ChangeNumber change, TRootObject&, TCommand*) override {
    log.push_back(std::to_string(change));
  }
};

// `inner` lies in `outer`, and that in the application; an Undo that one has no use for goes
// outward. The log belongs to `outer`, which also hears of changes.
class Command : public ApplicationFixture {
protected:
  void Perform(const std::string& name, TUndoTarget& context, const CommandTraits& traits = {}) {
    // Dispatched at once and not queued, so a failure in DoIt reaches the test that called.
    DispatchEvent(std::make_unique<TLoggingCommand>(name, log, &context, traits));
  }

  TSharpener outer{&application};
  TUndoTarget inner{&outer};
  Log& log = outer.log;
};

// Serves the command from the application's own filters, so that it needs no window.
class TSharpenFilter : public TEventFilter {
public:
  explicit TSharpenFilter(Log& log) : TEventFilter("shrp"_code), log_(log) {}

  void PassCommand(CommandNumber number) override {
    if (number != kCmdSharpen) return TEventFilter::PassCommand(number);
    // Without a context the command goes to the application, which then keeps it for Undo.
    PostEvent(std::make_unique<TLoggingCommand>("sharpen", log_, nullptr));
  }
  void PassSetupMenus() override {
    TEventFilter::PassSetupMenus();
    EnableCommand(kCmdSharpen, offered);
  }

  bool offered = true;

private:
  Log& log_;
};

TEST_F(Command, FromAMenuIsDoneUndoneAndRedoneAndTheUndoItemFollows) {
  const TestResources resources(R"(
    menubar 900 901
    menu 901 "&Edit" {
      item kCmdUndo "&Undo" key="Ctrl+Z"
      item 9001 "&Sharpen && Mend…" key="Ctrl+K"
    })");
  application.SetMenuBar(900);
  auto& filter = static_cast<TSharpenFilter&>(application.AddFilter(std::make_unique<TSharpenFilter>(log)));

  // Nothing has been done yet, so the shortcut finds the item disabled and leaves no entry in the
  // log.
  Play(Script().Press(KeyFor('z'), {.control = true}));
  EXPECT_FALSE(IsCommandEnabled(kCmdUndo));
  EXPECT_EQ(GetCommandItemText(kCmdUndo), "&Undo");

  Play(Script().ChooseMenu({"Edit", "Sharpen & Mend"}));
  // The command's own mnemonic and its ellipsis are left out, while the doubled ampersand, which
  // stands for a real one, is kept.
  EXPECT_EQ(GetCommandItemText(kCmdUndo), "&Undo Sharpen && Mend");
  Play(Script().ChooseMenuByKeyboard({"Edit", "Undo Sharpen & Mend"}));
  EXPECT_EQ(GetCommandItemText(kCmdUndo), "&Redo Sharpen && Mend");
  // The first key redoes, since the command was undone last. The second performs another one,
  // which costs the first its Undo.
  Play(Script().Press(KeyFor('z'), {.control = true}).Press(KeyFor('k'), {.control = true}));

  filter.offered = false;
  // The filter gives no sign that its answer has changed; without this the shortcut could still go
  // by the old state.
  InvalidateMenuState();
  Play(Script().Press(KeyFor('k'), {.control = true}));
  application.CommitLastCommand();
  // The new command is done before the earlier one is committed. The last entry comes from
  // CommitLastCommand, and the disabled shortcut has added none.
  EXPECT_THAT(log, ElementsAre("do sharpen", "undo sharpen", "redo sharpen", "do sharpen", "commit sharpen",
                               "commit sharpen"));
}

TEST_F(Command, EachContextHasItsOwnUndoAndTheInnermostComesFirst) {
  Perform("a", outer, {.objectToNotify = &outer});
  // `inner` has no command yet, so this undoes the one in `outer`, and the next line redoes it.
  inner.HandleCommand(kCmdUndo);
  inner.HandleCommand(kCmdUndo);
  Perform("b", inner);
  inner.HandleCommand(kCmdUndo);
  // Numbers follow the entry of the command they report: 9001 for doing and redoing, 101 for
  // kCmdUndo. "b" names no object to notify, so it has none.
  EXPECT_THAT(log, ElementsAre("do a", "9001", "undo a", "101", "redo a", "9001", "do b", "undo b"));
}

TEST_F(Command, OnlyOneThatHasChangedSomethingCostsTheLastUndo) {
  Perform("a", inner);
  Perform("zoom", inner, kChangesNothing);
  // It is done, but as it had no effect, `outer` isn't told and "a" keeps its Undo.
  Perform("idle", inner, {.objectToNotify = &outer});
  EXPECT_EQ(FailureCodeOf([&] { Perform("failing", inner); }), kErrDiskFull);
  inner.HandleCommand(kCmdUndo);
  EXPECT_THAT(log, ElementsAre("do a", "do zoom", "do idle", "undo a"));

  // It changes something but can't be undone, so "a" is committed and no command takes its place.
  Perform("b", inner, {.canUndo = false});
  EXPECT_EQ(inner.GetLastCommand(), nullptr);
  EXPECT_EQ(log.back(), "commit a");
}

TEST_F(Command, OneUndoTakesBackAStepWithAllThatHasJoinedIt) {
  const CommandTraits joining = {.causesChange = false, .joinsStep = true};
  // There is no step to join, and as it causes no change it isn't kept either.
  Perform("pick 1", inner, joining);
  EXPECT_EQ(inner.GetLastCommand(), nullptr);
  Perform("a", inner);
  Perform("pick 2", inner, joining);
  log.clear();
  inner.HandleCommand(kCmdUndo);
  // The step is undone at this point, so the next kCmdUndo is a Redo. It first takes back "pick
  // 3", then redoes "a" and "pick 2" in the order in which they were done.
  Perform("pick 3", inner, joining);
  inner.HandleCommand(kCmdUndo);
  EXPECT_THAT(log, ElementsAre("undo pick 2", "undo a", "do pick 3", "undo pick 3", "redo a", "redo pick 2"));

  // Nobody may lose a change that there is no step to join for.
  inner.CommitLastCommand();
  // causesChange is left true here, so the command becomes a step of its own instead of being
  // dropped.
  Perform("merge", inner, {.joinsStep = true});
  inner.HandleCommand(kCmdUndo);
  EXPECT_EQ(log.back(), "undo merge");
}

TEST_F(Command, ASimpleOneTogglesOnlyOnUndoAndRedo) {
  int toggles = 0;
  PostSimpleCommand(kCmdSharpen, &inner, [&] { ++toggles; });
  application.FlushPostedCommands();
  // Performing it must not toggle, as the caller has already done the work. The Undo and Redo
  // below make it two.
  EXPECT_EQ(toggles, 0);
  inner.HandleCommand(kCmdUndo);
  inner.HandleCommand(kCmdUndo);
  EXPECT_EQ(toggles, 2);
}

TEST_F(Command, TheQueueGoesByPriorityThenAgeAndPassesWhatIsNotReady) {
  struct TWaiting : TLoggingCommand {
    using TLoggingCommand::TLoggingCommand;
    // Keeps the command in the queue for as long as a modal state lasts.
    bool IsReady() const override { return !Application().Modal().InModalState(); }
  };
  PostEvent(std::make_unique<TWaiting>("waiting", log, &inner, kChangesNothing));
  // The lower number goes first: -5, then both with 64 in the order of posting, then 100.
  for (const auto& [name, priority] : {std::pair{"old", 64}, {"late", 100}, {"new", 64}, {"urgent", -5}}) {
    auto command = std::make_unique<TLoggingCommand>(name, log, &inner, kChangesNothing);
    command->priority = static_cast<EventPriority>(priority);
    PostEvent(std::move(command));
  }
  application.FlushPostedCommands();
  EXPECT_THAT(log, ElementsAre("do urgent", "do old", "do new", "do late"));
  // The flush has passed over "waiting" without dropping it or holding up those behind it, so it
  // is still there to be performed.
  application.PerformQueuedCommands();
  EXPECT_EQ(log.back(), "do waiting");
}

TEST_F(Command, MayEndItsOwnContextAndThoseQueuedForItAreDropped) {
  auto context = std::make_unique<TUndoTarget>();
  // The action destroys the context that is just performing it. "orphan" was meant for the same
  // one and must go without being done.
  PostAction(context.get(), [&] { context.reset(); });
  PostEvent(std::make_unique<TLoggingCommand>("orphan", log, context.get()));
  application.PerformQueuedCommands();
  EXPECT_THAT(log, IsEmpty());
}

TEST_F(Command, OutlivesItsOwnUndoWhateverThatSetsOff) {
  struct TCommitting : TLoggingCommand {
    TCommitting(Log& events, TUndoTarget* context) : TLoggingCommand("a", events, context), log(events) {}
    // Shows in the log when the command is freed, which must be after its UndoIt has returned.
    ~TCommitting() override { log.push_back("freed"); }
    void UndoIt() override {
      // Fetched before the commit: if that freed the command, its members would be gone, and
      // "freed" would stand before "undone" in the log.
      Log& events = log;
      Context()->CommitLastCommand();
      events.push_back("undone");
    }
    Log& log;
  };
  DispatchEvent(std::make_unique<TCommitting>(log, &inner));
  inner.HandleCommand(kCmdUndo);
  EXPECT_THAT(log, ElementsAre("do a", "commit a", "undone", "freed"));
}

TEST_F(Command, ThatHasGivenUpItsUndoLeavesTheItemToTheNextContext) {
  Perform("outer", outer);
  Perform("inner", inner);
  // `inner` still has its command, but one that can't be undone must not keep the Undo from
  // `outer`.
  inner.GetLastCommand()->SetCanUndo(false);
  inner.HandleCommand(kCmdUndo);
  EXPECT_EQ(log.back(), "undo outer");
}

}  // namespace
