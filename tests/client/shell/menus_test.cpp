// From the start through the menus into a match and back, with nothing but keys, a gamepad or fingers.
#include <gtest/gtest.h>

#include <algorithm>
#include <map>

#include "base/json.h"
#include "client/device/platform.h"
#include "client/menu/accessibility_bridge.h"
#include "engine/ui/label.h"
#include "engine/ui/scroll.h"
#include "engine/ui/slider.h"
#include "sim/match/match.h"
#include "tests/base/temporary_folder.h"
#include "tools/playthrough/walk.h"

namespace zrv {
namespace {

class Menus : public testing::Test {
 protected:
  UiRoot& ui() { return game.app.display().ui(); }
  std::string title() {
    const auto* label = ui().find<Label>("ScreenTitle");
    return label ? label->text() : "";
  }
  void tap(int key) {
    game.tap(key);
    game.run(0.05);
  }
  void tap(PadButton button) {
    game.pad(button);
    game.pad(button, false);
    game.run(0.05);
  }

  TemporaryFolder folder;
  PlayedGame game{folder.path()};
};

TEST_F(Menus, WhoPressesOnAndOnComesIntoAMatch) {
  game.app.open_first_screen();
  tap(Key::enter);
  ASSERT_EQ(title(), "RUN THE BLOCK");
  tap(Key::down);  // past "Play online"
  for (int i = 0; i < 10; ++i) tap(Key::enter);
  EXPECT_EQ(title(), "PREPARING THE BLOCK") << "one press too many stops nothing";
  game.wait_for_match();
  EXPECT_EQ(title(), "");
  EXPECT_TRUE(game.window->pointer_captured());
}

TEST_F(Menus, TheIntroductionComesOnce) {
  game.app.open_first_screen();
  EXPECT_EQ(title(), "Play it your way");
  game.window->play(WindowNotice::back);
  game.run(0.1);
  EXPECT_EQ(title(), "RUN THE BLOCK");
  PlayedGame next(folder.path());
  next.app.open_first_screen();
  EXPECT_EQ(next.app.display().ui().find<Label>("ScreenTitle")->text(), "RUN THE BLOCK");
}

TEST_F(Menus, TheCreditsLeadBackToTheControls) {
  game.app.navigator().open("credits");
  tap(Key::escape);
  EXPECT_EQ(title(), "CONTROLS & PRIVACY");
  tap(Key::escape);
  EXPECT_EQ(title(), "RUN THE BLOCK");
}

TEST_F(Menus, AMatchLeadsBackHome) {
  game.app.start_practice();
  game.run(0.2);
  tap(PadButton::start);
  EXPECT_FALSE(game.window->pointer_captured());
  tap(PadButton::start);
  EXPECT_TRUE(game.window->pointer_captured()) << "the same button goes on";
  tap(Key::escape);
  for (const int key : {Key::right, Key::enter, Key::down, Key::enter}) tap(key);
  EXPECT_EQ(title(), "RUN THE BLOCK");
  EXPECT_FALSE(game.app.practice());
  EXPECT_EQ(game.app.display().scene().find("MatchView"), nullptr);

  game.app.start_practice();
  game.match().phase = Phase::active;
  game.match().active_ticks = ZrvModes::duration_ticks(Mode::turf);
  game.run(1.0);
  EXPECT_TRUE(game.app.practice()) << "a last look";
  game.run(5.0);
  EXPECT_EQ(title(), "DRAW");
  EXPECT_EQ(game.app.display().scene().find("MatchView"), nullptr);
  tap(Key::enter);
  game.wait_for_match();
  EXPECT_EQ(game.match().tick, 0) << "the next one";
}

TEST_F(Menus, NobodyMissesHisResults) {
  game.app.start_practice();
  game.match().phase = Phase::active;
  game.match().active_ticks = ZrvModes::duration_ticks(Mode::turf);
  game.run(1.0);
  EXPECT_TRUE(game.app.practice()) << "a last look";
  tap(PadButton::b);
  EXPECT_EQ(title(), "DRAW") << "he has seen enough";
  for (const int key : {Key::space, Key::enter, Key::escape}) tap(key);
  game.touch(0, ui().find<Button>("Action_Practice again")->screen_rect().centre());
  game.touch(0, ui().find<Button>("Action_Practice again")->screen_rect().centre(), false);
  game.run(0.5);
  EXPECT_EQ(title(), "DRAW") << "what still comes from the match";
  EXPECT_FALSE(game.app.match());
  game.run(0.5);
  tap(Key::space);
  game.wait_for_match();
}

TEST_F(Menus, TheMatchMenuStopsPracticeAndChangesIt) {
  game.app.start_practice();
  game.run(0.2);
  tap(Key::escape);
  const int tick = game.match().tick;
  const auto press = [&](const char* name) { ui().find<Button>(name)->activate(); };
  const auto says = [&](const char* name) { return ui().find<Button>(name)->text(); };
  press("Presentation_quality_low");
  ui().find<Button>("BotSkillOption")->grab_focus();
  press("ViewOption");
  EXPECT_EQ(says("ViewOption"), "Switch to first person");
  EXPECT_EQ(game.app.input().view_mode(), ViewMode::third_person);
  press("BotSkillOption");
  EXPECT_EQ(says("BotSkillOption"), "Bot skill: Hard");
  EXPECT_EQ(game.match().bots.difficulty(), Difficulty::hard);
  EXPECT_TRUE(ui().find<Button>("BotSkillOption")->has_focus());
  press("Action_Save");
  EXPECT_EQ(game.app.display().scene().find<Stage>("MatchView")->quality.scale,
            ZrvQualityProfiles::scale_for(QualityTier::low))
      << "seen at once";
  press("Action_Leave match");
  game.run(0.1);
  EXPECT_FALSE(ui().find("Action_Resume")) << "the question stands alone";
  tap(Key::escape);
  EXPECT_TRUE(ui().find<Button>("Action_Leave match")->has_focus()) << "back one step";
  press("Action_Control settings");
  ASSERT_TRUE(game.app.match()) << "not without a question";
  EXPECT_EQ(ui().find<Label>("Explanation")->text(), "This practice match ends.");
  press("Action_Stay in match");
  EXPECT_TRUE(ui().find<Button>("Action_Control settings")->has_focus());
  EXPECT_EQ(game.match().tick, tick);
  tap(Key::escape);
  game.run(0.2);
  EXPECT_GT(game.match().tick, tick);
  EXPECT_TRUE(game.window->pointer_captured());
  tap(Key::escape);
  press("Action_Control settings");
  press("Action_Confirm leave match");
  EXPECT_EQ(ui().find<Label>("ScreenTitle")->text(), "CONTROLS & PRIVACY");
}

TEST_F(Menus, CancelLeavesThePreparationBehind) {
  game.app.navigator().open("practice_setup");
  ui().find<Button>("PracticeStart")->activate();
  tap(Key::escape);
  EXPECT_EQ(title(), "PREPARING THE BLOCK") << "that may have been meant for the page before";
  game.frame(1);  // a second
  tap(Key::escape);
  EXPECT_EQ(title(), "RUN THE BLOCK");
  game.run(1.0);
  EXPECT_FALSE(game.app.match());
}

TEST_F(Menus, WhatIsSavedActsInTheNextMatch) {
  game.app.navigator().open("settings");
  ui().find<Button>("Presentation_quality_low")->activate();
  ui().find<Slider>("mouse_sensitivity")->set_value(3.0);
  ui().find<Button>("Action_Save")->activate();
  game.app.start_practice();
  EXPECT_EQ(game.app.display().scene().find<Stage>("MatchView")->quality.scale,
            ZrvQualityProfiles::scale_for(QualityTier::low));
  EXPECT_EQ(game.app.input().preferences.mouse_sensitivity, 3.0);
}

TEST(MenusWithoutSettings, DamagedFilesCostOnlyTheSettings) {
  TemporaryFolder folder;
  Files files(folder.path());
  for (const std::string_view name : {ZrvInputPreferences::FILE, ZrvPresentationPreferences::FILE})
    for (const char* text : {"\xff[[", "[controls]\npreferences={\"schema_version\":99}\n"}) {
      files.write(name, text);
      PlayedGame game(folder.path());
      game.app.open_first_screen();
      EXPECT_TRUE(game.app.display().ui().find("ScreenTitle")) << name << " " << text;
    }
}

struct PhoneThatReads : ZrvPlatform {
  bool has_native_method(std::string_view name) const override { return name == "publish_menu"; }
  bool publish_menu(const std::string& payload) override {
    menu = parse_json(payload).value_or(Json());
    return true;
  }
  // As its user does who has found the button.
  void activate(std::string_view name) {
    for (const Json& node : Json(menu["nodes"]))
      if (node["role"] == "button" && std::string(node["name"]).starts_with(name))
        return accessibility_action.emit(node["id"], "activate", "", menu["epoch"]);
    ADD_FAILURE() << "nothing is called " << name;
  }
  Json menu;
};

TEST(MenusReadAloud, LeadIntoAMatchAndAreSilentThere) {
  TemporaryFolder folder;
  PhoneThatReads phone;
  PlayedGame game(folder.path(), Window::Kind::headless, {}, &phone);
  game.app.navigator().open("home");
  game.run(0.5);
  for (const char* button : {"Practice vs bots", "Start"}) {
    phone.activate(button);
    game.run(0.5);
  }
  game.wait_for_match();
  game.run(0.5);
  EXPECT_EQ(phone.menu["nodes"].size(), 0u);
}

TEST_F(Menus, AreNeverRefusedAsUnreadable) {
  auto& bridge = *game.app.display().scene().find<ZrvAccessibilityBridge>("AccessibilityBridge");
  const auto readable = [&] {
    game.run(0.1);
    return bridge.publish(&ui(), "page");
  };
  for (const char* page :
       {"home", "settings", "whats_new", "practice_setup", "controller_intro", "credits"}) {
    game.app.navigator().open(page);
    EXPECT_TRUE(readable()) << page;
  }
  for (Button* notice : ui().find("Notices")->all<Button>()) {
    notice->activate();
    EXPECT_TRUE(readable()) << notice->text();
  }
}

struct PhoneWithLargeTexts : ZrvPlatform {
  bool has_native_method(std::string_view name) const override { return name == "get_font_scale"; }
  double get_font_scale() override { return 1.5; }
};

TEST(MenusWithLargeTexts, AreNoWiderThanAPhone) {
  TemporaryFolder folder;
  PhoneWithLargeTexts phone;
  PlayedGame game(folder.path(), Window::Kind::headless, {.mobile = true}, &phone, nullptr, {320, 568});
  const UiRoot& ui = game.app.display().ui();
  const auto too_wide = [&] {
    game.run(0.1);
    const auto all = ui.all<Control>();
    const auto found = std::ranges::find_if(all, [&](const Control* one) {
      return one->on_screen() && one->screen_rect().right() > ui.size().x + 0.5f;
    });
    return found == all.end() ? "" : (*found)->name();
  };
  for (const char* page : {"home", "settings", "whats_new", "credits", "practice_setup"}) {
    game.app.navigator().open(page);
    EXPECT_EQ(too_wide(), "") << page;
  }
  ui.find<Button>("PracticeStart")->activate();
  EXPECT_EQ(too_wide(), "") << "on the way into a match";
  game.app.navigator().open("home");
  game.start_alone();
  game.window->play(WindowNotice::back);
  EXPECT_EQ(too_wide(), "") << "over a match";
  ui.find<Button>("Action_Feedback · ideas & bugs")->activate();
  EXPECT_EQ(too_wide(), "") << "writing to the team";
}

TEST(MenusWithLargeTexts, ShowWhatIsSoldWhileSomethingIsTriedOn) {
  TemporaryFolder folder;
  PhoneWithLargeTexts phone;
  PlayedGame game(folder.path(), Window::Kind::headless, {.mobile = true}, &phone, nullptr, {960, 600});
  game.app.navigator().open("cosmetics");
  game.run(0.1);
  const UiRoot& ui = game.app.display().ui();
  ui.find<Button>("Preview")->activate();
  game.run(0.1);
  EXPECT_GT(ui.find<Scroll>("Scroll")->size().y, 0.4f * ui.size().y);
  EXPECT_LT(ui.find<Button>("Back")->screen_rect().bottom(), ui.size().y);
}

TEST(MenusWithLargeTexts, KeepListAndFocusOverAMatch) {
  TemporaryFolder folder;
  PhoneWithLargeTexts phone;
  PlayedGame game(folder.path(), Window::Kind::headless, {.mobile = true}, &phone, nullptr, {568, 320});
  game.start_alone();
  game.window->play(WindowNotice::back);
  game.run(0.1);
  const UiRoot& ui = game.app.display().ui();
  const auto press = [&](const char* name) {
    ASSERT_TRUE(ui.find<Button>(name)->grab_focus());
    game.tap(Key::enter);
    game.run(0.1);
  };
  for (const char* gone : {"Action_Hide tips", "Action_Save"}) {
    press("Presentation_quality_medium");
    press(gone);
    EXPECT_TRUE(ui.find<Button>("Action_Resume")->has_focus()) << "though it has moved";
  }
  EXPECT_GT(ui.find<Scroll>("RosterScroll")->size().y, 0.35f * ui.size().y);
  press("Action_Leave match");
  EXPECT_FALSE(ui.find("Heading")) << "the question stands alone";
}

TEST(MenusOfTheDemo, OfferNoFeedbackOverAMatch) {
  TemporaryFolder folder;
  PlayedGame game(folder.path(), Window::Kind::headless, {.brox_demo = true});
  game.start_alone();
  game.window->play(WindowNotice::back);
  game.run(0.1);
  const UiRoot& ui = game.app.display().ui();
  EXPECT_TRUE(ui.find<Button>("Action_Resume"));
  EXPECT_FALSE(ui.find<Button>("Action_Feedback · ideas & bugs")) << "it would never be sent";
}

// --- One walk through all screens, for each kind of hand

struct Page {
  const char* title;
  std::vector<const char*> way;  // the buttons that lead there from Home
};
const Page PAGES[] = {
    {"RUN THE BLOCK", {}},
    {"PRACTICE VS BOTS", {"Action_Practice vs bots"}},
    {"WHAT'S NEW", {"HomeMoreToggle", "Action_What's new"}},
    {"CONTROLS & PRIVACY", {"HomeMoreToggle", "Action_Settings"}},
    {"CREDITS & LICENSES", {"HomeMoreToggle", "Action_Settings", "Action_Credits & licenses"}},
};

class MenuWalk : public Menus, public testing::WithParamInterface<InHand> {
 protected:
  void step() { GetParam() == InHand::pad ? tap(PadButton::down) : tap(Key::down); }
  static bool touches() { return GetParam() == InHand::touch; }

  void press(const char* name) { ASSERT_TRUE(hands->press(name)) << name; }

  void go_back() {
    if (touches())
      press(title() == "CREDITS & LICENSES" ? "Action_Back to controls" : "Action_Back");
    else
      hands->go_back();
  }

  std::vector<Control*> controls() {
    std::vector<Control*> all = ui().all<Control>();
    std::erase_if(all, [](const Control* one) {
      return one->focus_mode != FocusMode::all || !one->on_screen() || !one->accepts_focus();
    });
    return all;
  }

  // A finger that goes down there and never comes up presses nothing.
  bool under_finger(const Control& control) {
    bring_into_view(game, control);
    const auto* button = dynamic_cast<const Button*>(&control);
    if (!button) return true;
    game.touch(0, control.screen_rect().centre());
    game.run(0.02);
    const bool held = button->held();
    game.window->play(WindowNotice::focus_lost);
    game.window->play(WindowNotice::focus_gained);
    game.run(0.02);
    return held;
  }

  // Everything that can be got at, and what a screen reader calls it then.
  std::map<const Control*, std::string> reached() {
    std::map<const Control*, std::string> reached;
    const std::vector<Control*> all = controls();
    for (const Control* control : all) {
      if (!touches()) step();
      const Control* now = touches() ? (under_finger(*control) ? control : nullptr) : ui().focused();
      if (now) reached[now] = spoken_name(*now);
    }
    return reached;
  }

  std::string spoken_name(const Control& control) {
    for (const SpokenControl& spoken : spoken_controls(ui()))
      if (spoken.control.get() == &control) return spoken.node.name;
    return "";
  }

  const std::unique_ptr<Hands> hands = Hands::with(GetParam(), game);
};

TEST_P(MenuWalk, ReachesEverythingAndComesBack) {
  game.app.navigator().open("home");
  game.run(0.1);
  for (const Page& page : PAGES) {
    for (const char* button : page.way) press(button);
    ASSERT_EQ(title(), page.title);
    const auto found = reached();
    for (const Control* control : controls()) {
      ASSERT_TRUE(found.contains(control)) << page.title << ": " << control->name();
      EXPECT_NE(found.at(control), "") << page.title << ": " << control->name();
    }
    for (std::size_t i = 0; i < page.way.size() && title() != "RUN THE BLOCK"; ++i) go_back();
    ASSERT_EQ(title(), "RUN THE BLOCK") << "from " << page.title;
  }
}
INSTANTIATE_TEST_SUITE_P(Hands, MenuWalk, testing::Values(InHand::keys, InHand::pad, InHand::touch),
                         [](const auto& hand) { return std::string(text(hand.param)); });

// --- One walk through everything

TEST_F(Menus, ABeginnerPlaysFromHomeToTheResultsAndBack) {
  game.app.navigator().open("home");
  game.run(0.1);
  Walk walk(game, InHand::pad);
  EXPECT_TRUE(walk.play(Mode::turf, 90.0)) << walk.trouble();
  EXPECT_TRUE(walk.learned());
}

}  // namespace
}  // namespace zrv
