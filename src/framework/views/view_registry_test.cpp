#include "framework/views/view_registry.h"

#include <gmock/gmock.h>

#include "codes/foundation/files.h"
#include "codes/foundation/resources.h"
#include "codes/framework/views.h"
#include "foundation/resources/records.h"
#include "framework/testing/application_fixture.h"
#include "framework/views/scroller.h"
#include "framework/windows/window.h"
#include "framework/windows/window_list.h"
#include "resource_compiler/library_writer.h"
#include "resource_compiler/testing/test_resources.h"
#include "testing/printers.h"

namespace {

std::vector<std::string> finished;

class TNotingView : public TView {
public:
  using TView::TView;
  void DoPostCreate() override {
    if (Identifier() == "fail"_code) RaiseFailure(kErrDiskFull);
    finished.push_back(FourCharCodeText(Identifier()));
  }
};

class ViewRegistryTest : public ApplicationFixture {
protected:
  ViewRegistryTest() {
    finished.clear();
    RegisterClass<TNotingView>("TNotingView");
  }

  const TestResources resources{R"(
      class TNotingView : TView
      class TForgottenView : TView
      view 9000 TWindow "Tree" focus='leaf' help=2710 {
        TNotingView 'twig' { TNotingView 'leaf' width=30 height=20 disabled }
        TScroller 'scro' v-bar unit=5 width=50 height=40 { TNotingView 'last' width=50 height=400 hidden }
      }
      view 9001 TView 'root' { TNotingView 'fail' width=1 height=1 }
      view 9002 TView 'root' { TForgottenView width=1 height=1 }
      view 9003 TNotingView 'part' width=10 height=10
  )"};
};

TEST_F(ViewRegistryTest, BuildsTheTreeOfAResource) {
  const auto window = CreateWindowFromResource(9000);

  TView& leaf = window->RequireSubView("leaf"_code);
  EXPECT_THAT(finished, testing::ElementsAre("leaf", "twig", "last"));
  EXPECT_EQ(window->GetTitle(), "Tree");
  EXPECT_EQ(&window->GetWindowTarget(), &leaf);
  EXPECT_EQ(leaf.SuperView()->Identifier(), "twig"_code);
  EXPECT_EQ(leaf.Size().v, 20);
  EXPECT_EQ(leaf.GetHelpId(), 2710);
  EXPECT_FALSE(leaf.IsEnabled());
  EXPECT_FALSE(window->RequireSubView("last"_code).IsShownInWindow());
  EXPECT_EQ(window->RequireSubView<TScroller>("scro"_code).AutoScrollDelta({41, 0}), (LongPoint{5, 0}));
  EXPECT_EQ(window->FindSubView<TScroller>("leaf"_code), nullptr);

  EXPECT_EQ(CreateViewTree(9003, leaf, {3, 4}).GetFrame(), (LongRect{3, 4, 13, 14}));
}

TEST_F(ViewRegistryTest, AFailureLeavesNothingBehind) {
  TView superView;
  const std::pair<ViewNumber, FailureCode> cases[] = {
      {9001, kErrDiskFull}, {9002, kErrUnknownViewClass}, {9999, kErrResourceNotFound}};
  for (const auto& [id, code] : cases) {
    const auto failure = Protect([&, id = id] { CreateViewTree(id, superView); });
    ASSERT_TRUE(failure);
    EXPECT_EQ(failure->code, code);
    EXPECT_TRUE(superView.SubViews().empty());
  }
}

TEST_F(ViewRegistryTest, AViewWhoseParentIsMissingFailsTheWholeTree) {
  // The compiler writes no such thing, so the first 'twig', its own name, is spoilt afterwards.
  const auto content = RequireResource(kViewResource, 9000).content;
  std::string bytes(content.begin(), content.end());
  bytes.at(bytes.find("giwt")) = 'x';
  resource_compiler::RecordWriter record;
  record.WriteText(bytes);
  resource_compiler::LibraryWriter library;
  library.Add(kViewResource, 9004, record);
  const ResourceOverlay overlay{ResourceLibrary(library.Bytes())};

  const auto failure = Protect([] { CreateWindowFromResource(9004); });
  ASSERT_TRUE(failure);
  EXPECT_EQ(failure->code, kErrResourceDamaged);
  EXPECT_EQ(failure->detail, "twig");
  EXPECT_THAT(OpenWindows(), testing::IsEmpty());
}

}  // namespace
