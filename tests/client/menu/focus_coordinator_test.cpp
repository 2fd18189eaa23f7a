#include "client/menu/focus_coordinator.h"

#include <gtest/gtest.h>

#include "client/input/input_router.h"
#include "engine/ui/containers.h"
#include "tests/engine/ui/screen.h"

namespace zrv {
namespace {

class FocusCoordinatorTest : public testing::Test {
 protected:
  ZrvFocusCoordinator::Bound bound(const std::string& id) {
    return {{.id = id, .name = id, .role = MenuRole::button, .bounds = {{0, 0}, {10, 10}}},
            screen.ui.find<Button>(id)};
  }
  bool bind(std::string_view name = "menu") {
    return focus.bind_screen(name, {bound("a"), bound("b"), bound("c")}, {{0, 0}, {800, 600}});
  }

  Screen screen;
  Button& a = screen.ui.add<Button>("a", "a");
  Button& b = screen.ui.add<Button>("b", "b");
  Button& c = screen.ui.add<Button>("c", "c");
  InputState input;
  ZrvInputRouter router{input, [] { return false; }, false};
  ZrvMenuSemantics semantics;
  ZrvFocusCoordinator focus{semantics, router};
};

TEST_F(FocusCoordinatorTest, PassesOverWhatCannotHaveTheFocus) {
  ASSERT_TRUE(bind());
  EXPECT_FALSE(focus.bind_screen("menu", {bound("a"), {bound("b").first, &a}}, {{0, 0}, {800, 600}}));
  b.set_disabled(true);
  EXPECT_FALSE(focus.focus("menu.b"));
  EXPECT_EQ(focus.navigate("menu.a", 1), "menu.c");
  EXPECT_TRUE(c.has_focus());
  Heard heard;
  heard.follow(c);
  EXPECT_TRUE(focus.activate_current());
  EXPECT_EQ(heard.all.size(), 3u);
  EXPECT_EQ(focus.navigate("menu.c", 1), "menu.a");
  a.free_now();
  c.hide();
  EXPECT_EQ(focus.navigate("", 1), "") << "nobody is left";
  EXPECT_FALSE(focus.activate_current());
}

TEST_F(FocusCoordinatorTest, NobodyPlaysBehindADialogue) {
  ASSERT_TRUE(bind());
  focus.focus("menu.a");
  EXPECT_EQ(focus.pop_modal(), "");
  ASSERT_TRUE(focus.push_modal("leave", {"menu.b"}, "menu.a"));
  focus.set_gameplay_active(true);
  EXPECT_FALSE(router.enabled());
  EXPECT_EQ(focus.navigate("menu.a", 1), "menu.b");
  EXPECT_EQ(focus.pop_modal(), "menu.a");
  EXPECT_TRUE(a.has_focus());
  EXPECT_TRUE(router.enabled());
  focus.on_application_focus(false);
  EXPECT_FALSE(router.enabled());
  focus.on_application_focus(true);
  ASSERT_TRUE(focus.push_modal("leave", {"menu.b"}, "menu.a"));
  ASSERT_TRUE(bind("next"));
  EXPECT_TRUE(router.enabled()) << "another screen has no dialogue";
}

}  // namespace
}  // namespace zrv
