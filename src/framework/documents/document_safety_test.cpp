/*
 * Tests DocumentSafety with real files in a temporary folder, since its answers depend on what the
 * disk shows. The commands are never performed; they only serve Change as identities by which it
 * finds their steps.
 */
#include "framework/documents/document_safety.h"

#include <gtest/gtest.h>

#include "codes/framework/documents.h"
#include "framework/menus/menu_commands.h"
#include "framework/testing/application_fixture.h"
#include "testing/temporary_folder.h"

namespace {

using enum DocumentSafety::Role;

class DocumentSafetyTest : public ApplicationFixture {
protected:
  void Do(const TCommand& command) { safety.Change(command.Number(), &command); }
  void Undo(const TCommand& command) { safety.Change(kCmdUndo, &command); }
  // The byte differs from call to call, so two files written here never hold the same. The trace
  // is taken after writing and sees the finished file.
  void Write(const char* name, DocumentSafety::Role role, std::vector<ListItem> missing = {}) {
    PutFile(folder / name, std::vector<uint8_t>{++written});
    safety.NoteFile(FileTrace(folder / name), role, std::move(missing));
  }

  TemporaryFolder folder;
  uint8_t written = 0;
  DocumentSafety safety;
  const TCommand first{1, nullptr};
  const TCommand second{2, nullptr};
};

TEST_F(DocumentSafetyTest, UndoAndRedoGoBackAndForthBetweenTheSameStates) {
  EXPECT_FALSE(safety.IsSafe());
  Write("a", kHome);
  Do(first);
  Write("b", kCopy);
  Do(second);
  EXPECT_FALSE(safety.IsSafe());
  Undo(second);
  // The states so far: "a" has the first, "b" the one after `first`, and no file the one after
  // `second`. Undoing `second` therefore leads to "b".
  EXPECT_TRUE(safety.IsWholeIn(folder / "b") && !safety.IsWholeIn(folder / "a"));
  Undo(first);
  EXPECT_TRUE(safety.IsWholeIn(folder / "a") && !safety.IsWholeIn(folder / "b"));
  Do(first);
  EXPECT_TRUE(safety.IsWholeIn(folder / "b"));

  // What has changed since stays when the command is undone.
  safety.Change();
  // The state is no longer the one that `first` led to, so this takes a new one, which neither
  // file holds.
  Undo(first);
  EXPECT_FALSE(safety.IsSafe());
}

TEST_F(DocumentSafetyTest, TheQuestionNamesWhatIsOnlyHere) {
  const auto loss = [&] { return safety.DescribeLoss("Beach"); };
  Write("a", kHome);
  // The record still has the present state, so the reason given is the deletion and not unsaved
  // changes.
  std::filesystem::remove(folder / "a");
  EXPECT_FALSE(safety.IsSafe());
  EXPECT_EQ(loss().what, "“Beach”");
  EXPECT_NE(loss().why.find("deleted"), std::string::npos);

  safety.Change();
  EXPECT_EQ(loss().what, "your changes to “Beach”");

  Write("b", kCopy, {kTextBeforeClosing, kTextBeforeQuitting});
  EXPECT_FALSE(safety.IsSafe());
  EXPECT_NE(loss().why.find("“b” has the photo without its closing it and leaving the program"),
            std::string::npos);
  // A copy doesn't become the home, even when it is the newest file.
  EXPECT_EQ(safety.Home(), folder / "a");

  PutFile(folder / "b", {});
  EXPECT_NE(loss().why.find("something else"), std::string::npos);
}

}  // namespace
