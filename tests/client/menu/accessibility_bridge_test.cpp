#include "client/menu/accessibility_bridge.h"

#include <gtest/gtest.h>

#include "base/json.h"
#include "client/device/platform.h"
#include "engine/ui/containers.h"
#include "engine/ui/label.h"
#include "engine/ui/scroll.h"
#include "engine/ui/slider.h"
#include "engine/ui/text_field.h"
#include "tests/engine/ui/screen.h"

namespace zrv {
namespace {

// A phone that remembers what it was told.
struct Phone : ZrvPlatform {
  bool has_native_method(std::string_view) const override { return true; }
  bool publish_menu(const std::string& payload) override {
    if (!accepts) return false;
    published.push_back(parse_json(payload).value_or(Json()));
    return true;
  }
  void focus_menu(const std::string& id, int epoch) override { focused = id + "@" + std::to_string(epoch); }

  // What it knows of the control with that name; null when there is none.
  Json node(std::string_view name) const {
    for (const Json& node : published.back()["nodes"])
      if (node["name"] == name) return node;
    return {};
  }
  std::vector<std::string> names() const {
    std::vector<std::string> names;
    for (const Json& node : published.back()["nodes"]) names.push_back(node["name"]);
    return names;
  }
  void act(std::string_view name, const std::string& action, const std::string& value = {}) {
    accessibility_action.emit(node(name)["id"], action, value, published.back()["epoch"]);
  }

  bool accepts = true;
  std::vector<Json> published;
  std::string focused;
};

class AccessibilityBridgeTest : public testing::Test {
 protected:
  void SetUp() override { page.fill_parent(); }
  bool publish() {
    screen.ui.layout();
    return bridge.publish(&page, "page");
  }

  Phone phone;
  Screen screen{{800, 600}};
  VBox& page = screen.ui.add<VBox>("Page");
  ZrvAccessibilityBridge& bridge = screen.tree.root().add<ZrvAccessibilityBridge>(screen.ui, page, &phone);
};

TEST_F(AccessibilityBridgeTest, ReadsEveryKindOfControlInOrder) {
  page.add<Label>("Title", "PRACTICE\nVS BOTS");
  page.add<Button>("Start", "Start");
  page.add<Button>("Again", "Start").set_disabled(true);
  Button& rent = page.add<Button>("Rent", "Rent");
  rent.set_disabled(true);
  rent.notes.disabled_reason = "Not enough cash";
  page.add<Button>("Captions", "Captions", Button::Form::check).set_on(true);
  page.add<Slider>("Scale", Slider::Range{0.5, 1.0, 0.05}).tooltip = "HUD scale";
  page.find<Slider>("Scale")->set_value(0.75);
  page.add<TextField>("Code", "Crew code").set_text("ABC");
  page.add<Control>("Shape").notes.accessible_name = "RED square";
  page.find<Control>("Shape")->set_min_size(Vec2f(20.0f));
  page.add<Label>("Hidden", "Hidden").hide();
  ASSERT_TRUE(publish());
  EXPECT_EQ(phone.names(), (std::vector<std::string>{"PRACTICE · VS BOTS", "Start", "Start 2", "Rent",
                                                     "Captions", "HUD scale", "Crew code", "RED square"}));
  EXPECT_EQ(phone.node("Start")["role"], "button");
  EXPECT_EQ(phone.node("Start 2")["disabled_reason"], "Unavailable right now");
  EXPECT_EQ(phone.node("Rent")["disabled_reason"], "Not enough cash");
  EXPECT_EQ(phone.node("Captions")["role"], "checkbox");
  EXPECT_EQ(phone.node("Captions")["selected"], true);
  EXPECT_EQ(phone.node("HUD scale")["value"], "0.75");
  EXPECT_EQ(phone.node("HUD scale")["fraction"], 0.5);
  EXPECT_EQ(phone.node("Crew code")["value"], "ABC");
}

TEST_F(AccessibilityBridgeTest, LongTextsAreReadToTheirEnd) {
  std::string text = "words";
  for (int i = 0; i < 100; ++i) text += " word" + std::to_string(i);
  page.add<Label>("Notice", text).set_wrap(Wrap::words);
  ASSERT_TRUE(publish());
  std::string read;
  for (const std::string& name : phone.names()) read += (read.empty() ? "" : " ") + name;
  EXPECT_EQ(read, text);
}

TEST_F(AccessibilityBridgeTest, ReadsOnlyWhatIsSeen) {
  auto& list = page.add<Scroll>("List");
  list.set_min_size({0.0f, 100.0f});
  auto& column = list.add<VBox>("Column");
  column.set_gap(Look::separation, 0.0f);
  for (const char* name : {"First", "Second", "Third"})
    column.add<Button>(name, name).set_min_size({0.0f, 80.0f});
  ASSERT_TRUE(publish());
  EXPECT_EQ(phone.names(), (std::vector<std::string>{"First", "Second"}));
  EXPECT_EQ(phone.node("Second")["bounds"][3], 20);
  phone.accessibility_action.emit("", "scroll", "down", phone.published.back()["epoch"]);
  EXPECT_EQ(list.offset(), 70);
  ASSERT_TRUE(publish());
  EXPECT_EQ(phone.names(), (std::vector<std::string>{"First", "Second", "Third"}));
}

TEST_F(AccessibilityBridgeTest, TellsThePhoneOnlyWhatIsNew) {
  auto& button = page.add<Button>("Play", "Play");
  publish();
  publish();
  EXPECT_EQ(phone.published.size(), 1u);
  button.set_disabled(true);
  publish();
  ASSERT_EQ(phone.published.size(), 2u);
  EXPECT_EQ(phone.published[0]["epoch"], phone.published[1]["epoch"]);
  button.set_text("Stop");
  phone.accepts = false;
  EXPECT_FALSE(publish());
  phone.accepts = true;
  EXPECT_TRUE(publish());
  EXPECT_NE(phone.published[1]["epoch"], phone.published[2]["epoch"]);
}

TEST_F(AccessibilityBridgeTest, DoesWhatTheReaderIsTold) {
  auto& captions = page.add<Button>("Captions", "Captions", Button::Form::check);
  Heard heard;
  heard.follow(captions);
  auto& scale = page.add<Slider>("Scale", Slider::Range{1.0, 1.5, 0.0});
  scale.tooltip = "Scale";
  auto& code = page.add<TextField>("Code", "Code");
  std::string typed;
  code.hear(code.changed, [&](const std::string& text) { typed = text; });
  ASSERT_TRUE(publish());
  phone.act("Captions", "activate");
  EXPECT_TRUE(captions.on());
  EXPECT_EQ(heard.all.size(), 3u) << "a press like any other";
  phone.act("Scale", "set_value", "0.25");
  EXPECT_DOUBLE_EQ(scale.value(), 1.125);
  for (const char* wrong : {"1.5", "-0.1", "much", ""}) phone.act("Scale", "set_value", wrong);
  phone.act("Scale", "activate");
  EXPECT_DOUBLE_EQ(scale.value(), 1.125);
  phone.act("Code", "edit", std::string(64, 'x'));
  EXPECT_EQ(typed, std::string(64, 'x'));
  phone.act("Code", "edit", std::string(65, 'y'));
  EXPECT_EQ(code.text(), std::string(64, 'x'));

  captions.set_disabled(true);
  phone.act("Captions", "activate");
  captions.set_disabled(false);
  page.add<Label>("New", "New");
  const Json old = phone.published.back();
  ASSERT_TRUE(publish());
  phone.accessibility_action.emit(old["nodes"][0]["id"], "activate", "", old["epoch"]);
  EXPECT_TRUE(captions.on()) << "the screen has changed meanwhile";
}

TEST_F(AccessibilityBridgeTest, FollowsTheFocusAndWhatLiesAbove) {
  page.add<Button>("Home", "Home").grab_focus();
  screen.frame(0.2);
  screen.frame(0.2);
  ASSERT_EQ(phone.names(), std::vector<std::string>{"Home"});
  EXPECT_TRUE(phone.focused.starts_with(std::string(phone.node("Home")["id"]) + "@")) << phone.focused;
  auto& dialogue = screen.ui.add<VBox>("Dialogue");
  dialogue.modal = true;
  dialogue.add<Button>("Leave", "Leave");
  screen.frame(0.2);
  screen.frame(0.2);
  EXPECT_EQ(phone.names(), std::vector<std::string>{"Leave"});
  dialogue.free_later();
  screen.ui.menu_keys = false;  // a match is played
  screen.frame(0.2);
  screen.frame(0.2);
  EXPECT_TRUE(phone.names().empty());
}

}  // namespace
}  // namespace zrv
