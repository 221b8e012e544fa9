/*
 * Tests how a command runs together with the sub-commands chained to it: the order of the steps,
 * what is rolled back when one fails, and which traits, name and timing the whole ends up with.
 * Logging commands append their steps to one string in the fixture; a test drives the tree through
 * its public calls and compares what Steps() hands back. The fixture's document and log outlive
 * the commands, which hold references to them.
 */
#include "commands/base/image_command.h"

#include <gtest/gtest.h>

#include <string>
#include <utility>

#include "core/failure.h"
#include "document/image/image_document.h"
#include "foundation/progress/timed_section.h"
#include "testing/printers.h"

namespace {

// Writes each step into the log, as "do A".
class TLoggingCommand : public TImageCommand {
public:
  TLoggingCommand(TImageDocument& document, std::string& log, std::string name, CommandTraits traits)
      : TImageCommand(1234, document, traits), log_(log), name_(std::move(name)) {}

  std::string failingStep;

private:
  void Note(const std::string& step) {
    // Raised before the log is written, so a step that fails leaves no entry and the expected text
    // lists finished steps only.
    if (step == failingStep) RaiseFailure(kErrOutOfMemory);
    log_ += (log_.empty() ? "" : ", ") + step + " " + name_;
  }

  void Prepare() override { Note("prepare"); }
  void Do() override { Note("do"); }
  void Undo() override { Note("undo"); }
  void Redo() override { Note("redo"); }
  void DoCommit() override { Note("commit"); }

  std::string& log_;
  std::string name_;
};

class ImageCommand : public testing::Test {
protected:
  std::unique_ptr<TLoggingCommand> New(std::string name, CommandTraits traits = {}) {
    return std::make_unique<TLoggingCommand>(document, log, std::move(name), traits);
  }
  // Empties the log as it returns it, so each check sees only the steps since the last call. Some
  // tests call it just to drop the steps of their setup.
  std::string Steps() { return std::exchange(log, {}); }

  TImageDocument document;
  std::string log;
};

TEST_F(ImageCommand, RunsItsSubCommandsInOrderAndUndoesThemInReverse) {
  auto main = New("M");
  auto second = New("B");
  second->ChainCommand(New("B1"));
  main->ChainCommand(New("A"));
  main->ChainCommand(std::move(second));

  main->DoIt();
  // The second call must add nothing to the log: a command that is done does not run again.
  main->DoIt();
  EXPECT_EQ(Steps(), "prepare M, prepare B, prepare B1, prepare A, do A, do B1, do B, do M");
  main->UndoIt();
  EXPECT_EQ(Steps(), "undo M, undo B, undo B1, undo A");
  main->RedoIt();
  EXPECT_EQ(Steps(), "redo A, redo B1, redo B, redo M");
  main->Commit();
  EXPECT_EQ(Steps(), "commit A, commit B1, commit B, commit M");
}

TEST_F(ImageCommand, AFailureUndoesTheSubCommandsAndNamesThePhoto) {
  document.SetTitle("Beach");
  for (const bool canUndo : {true, false}) {
    auto main = New("M");
    main->failingStep = "do";
    main->ChainCommand(New("A", {.canUndo = canUndo}));
    const auto failure = Protect([&] { main->DoIt(); });
    // M fails in its own step, after A is done. A is undone only if its traits allow it, and M is
    // not undone at all.
    EXPECT_EQ(Steps(), canUndo ? "prepare M, prepare A, do A, undo A" : "prepare M, prepare A, do A");
    ASSERT_TRUE(failure);
    EXPECT_EQ(failure->message, FailureMessage::ForCommand(1234));
    EXPECT_EQ(failure->detail, "Beach");
  }
}

TEST_F(ImageCommand, AnUndoOrRedoThatFailsOnTheWayChangesNothing) {
  auto main = New("M");
  auto first = New("A");
  // Stays valid after the move below, which hands over the pointer and leaves the object where it
  // is.
  TLoggingCommand& part = *first;
  main->ChainCommand(std::move(first));
  main->ChainCommand(New("B"));
  main->DoIt();
  Steps();

  part.failingStep = "undo";
  EXPECT_TRUE(Protect([&] { main->UndoIt(); }));
  // A's undo fails last, when M and B are already undone. These are redone in the opposite order,
  // B before M, which leaves the whole done, so the next UndoIt starts from the top.
  EXPECT_EQ(Steps(), "undo M, undo B, redo B, redo M");
  part.failingStep.clear();
  main->UndoIt();
  EXPECT_EQ(Steps(), "undo M, undo B, undo A");

  main->failingStep = "redo";
  EXPECT_TRUE(Protect([&] { main->RedoIt(); }));
  // The mirror case: M's redo comes last and fails, so B and then A are undone again.
  EXPECT_EQ(Steps(), "redo A, redo B, undo B, undo A");
}

TEST_F(ImageCommand, ASubCommandRunsItsOwnDoItButOnlyTheWholeIsNamedAndTimed) {
  struct TOwnWay : TImageCommand {
    using TImageCommand::TImageCommand;
    void DoIt() override {
      hasPrelude = true;
      TImageCommand::DoIt();
    }
    void Do() override {
      // Fails unless the override of DoIt ran first, so the pass without a failure proves that the
      // parent calls DoIt on its parts and not merely Do.
      if (!hasPrelude || fails) RaiseFailure(kErrOutOfMemory);
    }
    bool hasPrelude = false;
    bool fails = false;
  };
  int announcements = 0;
  const Connection timing = TimedSectionTotalsChanged().Connect([&] { ++announcements; });
  for (const bool fails : {false, true}) {
    auto main = New("M");
    auto part = std::make_unique<TOwnWay>(99, document);
    part->fails = fails;
    main->ChainCommand(std::move(part));
    const auto failure = Protect([&] { main->DoIt(); });
    ASSERT_EQ(failure.has_value(), fails);
    EXPECT_TRUE(!failure || failure->message == FailureMessage::ForCommand(1234));
  }
  // One for both passes together. A part that announced its own run would raise the count.
  EXPECT_EQ(announcements, 1);
}

TEST_F(ImageCommand, TakesOnTheTraitsOfItsSubCommands) {
  auto main = New("M", {.causesChange = false});
  main->ChainCommand(New("A", {.canUndo = false}));
  main->ChainCommand(New("B", {.causesChange = false}));
  main->DoIt();
  EXPECT_FALSE(main->CanUndo());
  // M and B cause no change, so this can come only from A, whose traits leave that at the default.
  EXPECT_TRUE(main->CausesChange());
}

TEST_F(ImageCommand, StartsAfreshWhenItIsAbandoned) {
  auto command = New("M");
  command->DoIt();
  Steps();

  command->Abandon();
  // Runs again, with its preparation, because Abandon has undone the first run. Without Abandon a
  // second DoIt does nothing.
  command->DoIt();
  EXPECT_EQ(Steps(), "undo M, prepare M, do M");
}

}  // namespace
