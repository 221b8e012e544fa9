#include "scenarios/testing/shipped_views.h"

#include "app/testing/program_fixture.h"
#include "platform/window.h"
#include "testing/expect_failure.h"

namespace {

using ShippedViews = ProgramFixture;

// Finds a class that nobody registers, a view that can't be drawn before its owner has set it up, and a
// window that a laptop's screen has no room for.
TEST_F(ShippedViews, AllOpenAndFitASmallScreen) {
  constexpr LongPoint kRoom = {700, 1300};
  Start();
  Settle();
  ASSERT_FALSE(ListShippedViews().empty());
  for (const ShippedView& view : ListShippedViews()) {
    SCOPED_TRACE((view.kind == ShippedView::Kind::kAlert ? "alert " : "view ") + std::to_string(view.number));
    LongPoint size;
    const auto measure = [&](const platform::Window& window) { size = window.Size(); };
    EXPECT_EQ(FailureCodeOf([&] { OpenShippedView(view, measure); }), std::nullopt);
    EXPECT_TRUE(size.v > 0 && size.v <= kRoom.v && size.h > 0 && size.h <= kRoom.h)
        << size.h << " x " << size.v;
  }
}

}  // namespace
