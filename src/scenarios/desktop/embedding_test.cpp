/*
 * Drives an embedded photo through the calls that a container makes, and through the editor's own
 * menus at the same time. TestContainer owns the object and its storage and is called back when
 * the object wants to be saved or shows its window. A new object takes InitNew or Load first, and
 * a Save must be followed by SaveCompleted before the next one. The tests also cover failing
 * loads, a container that refuses updates, and calls to a partner's methods by name.
 */
#include "app/testing/editor_fixture.h"
#include "exchange/embedding/class_factory.h"
#include "exchange/embedding/dispatch_call.h"
#include "exchange/transfer/image_data_object.h"
#include "framework/features/features.h"

namespace {

using Verb = TOleServerObject::Verb;
using CloseOption = TOleServerObject::CloseOption;

// A letter with room for one photo.
struct TestContainer : ClientSite {
  // The host names come before the photo opens, since "Letter" turns up in its title and in the
  // menu item that closes it.
  TestContainer() {
    object->SetClientSite(this);
    object->SetHostNames({"Writer", "Letter"});
  }

  // Save and SaveCompleted belong together, as the object refuses another Save in between. With
  // refuses set, the object is not even asked.
  bool SaveObject() override {
    return !refuses && object->Save(storage) == ServerResult::kOk &&
           object->SaveCompleted() == ServerResult::kOk;
  }
  void OnShowWindow(bool shown) override { isShown = shown; }

  ObjectStorage storage;
  bool isShown = false;
  bool refuses = false;
  // Declared last and so destroyed first, while the storage and the flags that its callbacks use
  // still exist.
  std::unique_ptr<TOleServerObject> object = GetFeatures().Shared<TClassFactory>().CreateInstance();
};

class Embedding : public EditorFixture {
protected:
  void SetUp() override {
    Start();
    Settle();
  }

  static void Insert(TestContainer& letter) {
    ASSERT_EQ(letter.object->InitNew(letter.storage), ServerResult::kOk);
    ASSERT_EQ(letter.object->DoVerb(Verb::kOpen), ServerResult::kOk);
    Settle();
  }
};

TEST_F(Embedding, APhotoIsInsertedEditedSavedAndLoadedAgain) {
  TestContainer letter;
  // Even before InitNew the object answers with an extent, 50 by 50.
  EXPECT_EQ(letter.object->GetExtent(), (LongPoint{50, 50}));
  Insert(letter);
  EXPECT_TRUE(letter.isShown);
  EXPECT_EQ(Photo().GetTitle(), "Photo 1 in Letter");
  const LongPoint size = letter.object->GetExtent();
  // A square photo would hide the exchange of height and width that is checked after the turn.
  ASSERT_NE(size.v, size.h);

  int changes = 0;
  const Connection listener = letter.object->dataChanged.Connect([&] { ++changes; });
  Play(Script().ChooseMenu({"File", "Update"}));
  EXPECT_EQ(changes, 1);
  EXPECT_FALSE(letter.object->IsDirty());
  Play(Script()
           .ChooseMenu({"Orientation", "Turn Right"})
           .ChooseMenu({"File", "Close and Return to Letter"})
           .ExpectGreyed({"File", "Close"}));
  // The turn had not reached the letter yet, so closing updates it once more and the count goes
  // from 1 to 2.
  EXPECT_EQ(changes, 2);
  EXPECT_FALSE(letter.isShown);

  TestContainer nextDay;
  // The new container gets nothing but the stored streams, so whatever it shows must have been
  // saved.
  nextDay.storage = letter.storage;
  ASSERT_EQ(nextDay.object->Load(nextDay.storage), ServerResult::kOk);
  EXPECT_EQ(nextDay.object->GetExtent(), (LongPoint{size.h, size.v}));
  EXPECT_EQ(ReadOfferedImage(nextDay.object->GetData().at(0).render())->GetBounds().Size(),
            nextDay.object->GetExtent());

  ASSERT_EQ(nextDay.object->Save(home.Path() / "photo.kqd"), ServerResult::kOk);
  TestContainer linked;
  ASSERT_EQ(linked.object->Load(home.Path() / "photo.kqd"), ServerResult::kOk);
  EXPECT_EQ(linked.object->GetExtent(), nextDay.object->GetExtent());
  EXPECT_THAT(reportedAlerts, testing::IsEmpty());
}

TEST_F(Embedding, CallsOutOfOrderAreRefused) {
  TestContainer letter;
  TOleServerObject& object = *letter.object;
  // Nothing can be saved before InitNew, and a storage without contents cannot be read. Neither
  // failure keeps the object from being initialised afterwards.
  EXPECT_EQ(object.Save(letter.storage), ServerResult::kUnexpected);
  EXPECT_EQ(object.Load(letter.storage), ServerResult::kReadFault);
  Insert(letter);
  EXPECT_EQ(object.Load(letter.storage), ServerResult::kUnexpected);
  EXPECT_EQ(object.Save(letter.storage), ServerResult::kOk);
  EXPECT_EQ(object.Save(letter.storage), ServerResult::kUnexpected);
  // After this the object no longer has a storage, so SaveCompleted must hand it one and is
  // refused without.
  object.HandsOffStorage();
  EXPECT_EQ(object.SaveCompleted(), ServerResult::kUnexpected);
  EXPECT_EQ(object.SaveCompleted(&letter.storage), ServerResult::kOk);
  // While a dialog is open the factory gives out no object, and its caller gets null.
  Play(Script()
           .ChooseMenu({"Orientation", "Turn by an Angle"})
           .ExpectText("Cancel")
           .Do([] { EXPECT_EQ(GetFeatures().Shared<TClassFactory>().CreateInstance(), nullptr); })
           .Click("Cancel"));
}

TEST_F(Embedding, NothingIsLostWhenLoadingOrUpdatingFails) {
  TestContainer damaged;
  // Three bytes make no photo. The failed Load must also block saving, or an empty photo would
  // replace the contents that could not be read.
  damaged.storage.streams[kContentsStream] = {1, 2, 3};
  Script().ExpectText("Could not").Click("OK").Run([&] {
    EXPECT_EQ(damaged.object->Load(damaged.storage), ServerResult::kReadFault);
  });
  EXPECT_FALSE(damaged.SaveObject());
  EXPECT_THAT(damaged.storage.streams[kContentsStream], testing::ElementsAre(1, 2, 3));

  TestContainer letter;
  Insert(letter);
  letter.refuses = true;
  Play(Script().ChooseMenu({"File", "Close and Return to Letter"}).ExpectText("did not take").Click("OK"));
  // The refused update leaves the photo open, in the menu as in this call. Releasing the object
  // below closes it all the same.
  EXPECT_EQ(letter.object->Close(CloseOption::kSaveIfDirty), ServerResult::kFailed);
  EXPECT_TRUE(letter.isShown);
  letter.object.reset();
  EXPECT_THAT(Application().Documents().All(), testing::IsEmpty());
}

TEST_F(Embedding, ACallByNameHandsOverItsLastArgumentFirst) {
  // Invoke returns the member number it was given, so a result of 7 shows that the name was looked
  // up first.
  struct Partner : DispatchObject {
    std::optional<int> FindMember(std::string_view name) override {
      return name == "Find" ? std::optional(7) : std::nullopt;
    }
    std::optional<DispatchValue> Invoke(int member, DispatchKind,
                                        std::span<const DispatchValue> all) override {
      arguments.assign(all.begin(), all.end());
      return member;
    }
    std::vector<DispatchValue> arguments;
  } partner;

  bool found = true;
  EXPECT_TRUE(DispatchCall(partner, DispatchKind::kMethod, "Find", {5, &found}) == DispatchValue(7));
  // The call lists 5 and then the pointer, and the partner receives the pointer and then 5. The
  // partner does not write to found, so it is DispatchCall that turns it from true to false.
  EXPECT_TRUE((partner.arguments == std::vector<DispatchValue>{&found, 5}));
  EXPECT_FALSE(found);
  EXPECT_FALSE(DispatchCall(partner, DispatchKind::kMethod, "Lose"));
  EXPECT_FALSE(DispatchCall(partner, DispatchKind::kPropertyPut, "Find"));
}

}  // namespace
