#include "client/menu/menu_semantics.h"

#include <gtest/gtest.h>

#include <functional>

namespace zrv {
namespace {

constexpr Rect AREA{{0.0f, 0.0f}, {100.0f, 50.0f}};

MenuNode button(std::string id, bool enabled = true) {
  MenuNode node{
      .id = std::move(id), .role = MenuRole::button, .enabled = enabled, .bounds = {{10, 10}, {20, 20}}};
  node.name = "Button " + node.id;
  if (!enabled) node.disabled_reason = "Not now";
  return node;
}

TEST(MenuSemantics, RefusesWhatCannotBeReadOrUsed) {
  const struct {
    const char* name;
    bool good;
    std::function<void(MenuNode&)> change;
  } cases[] = {
      {"as it is", true, [](MenuNode&) {}},
      {"touches the edge", true, [](MenuNode& node) { node.bounds = AREA; }},
      {"beyond the edge", false, [](MenuNode& node) { node.bounds.size.x = 91.0f; }},
      {"no width", false, [](MenuNode& node) { node.bounds.size.x = 0.0f; }},
      {"only spaces", false, [](MenuNode& node) { node.name = "  "; }},
      {"the name of another", false, [](MenuNode& node) { node.name = " Button other "; }},
      {"120 characters", true, [](MenuNode& node) { node.name.assign(120, 'x'); }},
      {"121 characters", false, [](MenuNode& node) { node.name.assign(121, 'x'); }},
      {"a long value", false, [](MenuNode& node) { node.value.assign(121, 'x'); }},
      {"the id of another", false, [](MenuNode& node) { node.id = "other"; }},
      {"a capital in its id", false, [](MenuNode& node) { node.id = "aB"; }},
      {"a digit before its id", false, [](MenuNode& node) { node.id = "1a"; }},
      {"a long id", false, [](MenuNode& node) { node.id.assign(65, 'a'); }},
      {"off for no reason", false, [](MenuNode& node) { node.enabled = false; }},
      {"a label may be off", true,
       [](MenuNode& node) {
         node.role = MenuRole::label;
         node.enabled = false;
       }},
      {"a label to press", false,
       [](MenuNode& node) {
         node.role = MenuRole::label;
         node.action = MenuUse::activate;
       }},
  };
  for (const auto& c : cases) {
    ZrvMenuSemantics semantics;
    ASSERT_TRUE(semantics.describe("before", {button("other")}, AREA));
    MenuNode node = button("one");
    c.change(node);
    EXPECT_EQ(semantics.describe("after", {button("other"), node}, AREA), c.good) << c.name;
    EXPECT_EQ(semantics.nodes()[0].id, c.good ? "after.other" : "before.other") << c.name;
  }
}

TEST(MenuSemantics, TheFocusGoesRound) {
  ZrvMenuSemantics semantics;
  EXPECT_EQ(semantics.next_focus("", 1), "");
  semantics.describe("home", {button("a"), button("off", false), button("b"), button("c")}, AREA);
  const struct {
    const char* from;
    int direction;
    const char* to;
  } cases[] = {{"", 1, "home.a"},        {"", -1, "home.c"},       {"home.a", 1, "home.b"},
               {"home.c", 5, "home.a"},  {"home.a", -1, "home.c"}, {"home.b", 0, "home.b"},
               {"home.off", 0, "home.a"}};
  for (const auto& c : cases) EXPECT_EQ(semantics.next_focus(c.from, c.direction), c.to) << c.from;
}

TEST(MenuSemantics, DialoguesKeepTheFocusInside) {
  ZrvMenuSemantics semantics;
  const std::vector all = {button("a"), button("b"), button("c")};
  semantics.describe("home", all, AREA);
  EXPECT_FALSE(semantics.open_modal("dialogue", {}, ""));
  EXPECT_FALSE(semantics.open_modal("dialogue", {"home.b", "home.b"}, ""));
  ASSERT_TRUE(semantics.open_modal("dialogue", {"home.b", "home.c"}, "home.a"));
  EXPECT_FALSE(semantics.open_modal("second", {"home.a"}, "")) << "not in the one below";
  EXPECT_EQ(semantics.next_focus("home.c", 1), "home.b");
  EXPECT_EQ(semantics.close_modal(), "home.a");

  ASSERT_TRUE(semantics.open_modal("dialogue", {"home.c"}, "home.b"));
  semantics.describe("home", {button("a"), button("b", false), button("c")}, AREA);
  EXPECT_EQ(semantics.next_focus("", 1), "home.c") << "the same screen keeps its dialogue";
  EXPECT_EQ(semantics.close_modal(), "home.a") << "b is off by now";

  for (std::size_t i = 0; i < ZrvMenuSemantics::MAX_MODAL_DEPTH; ++i)
    EXPECT_TRUE(semantics.open_modal("dialogue", {"home.a"}, ""));
  EXPECT_FALSE(semantics.open_modal("dialogue", {"home.a"}, ""));
  semantics.describe("other", all, AREA);
  EXPECT_EQ(semantics.close_modal(), "");
}

}  // namespace
}  // namespace zrv
