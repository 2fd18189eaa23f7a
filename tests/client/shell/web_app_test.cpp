// The browser build, without a browser.
#include "client/shell/web_app.h"

#include <gtest/gtest.h>

#include "client/settings/live_presentation.h"
#include "engine/ui/label.h"
#include "tests/base/temporary_folder.h"
#include "tools/playthrough/played_game.h"

namespace zrv {
namespace {

constexpr Features WEB{.web = true};

class InABrowser : public testing::Test {
 protected:
  UiRoot& ui() { return game.app.display().ui(); }
  std::string title() { return ui().find<Label>("ScreenTitle")->text(); }

  TemporaryFolder folder;
  PlayedGame game{folder.path(), Window::Kind::headless, WEB};
};

TEST_F(InABrowser, ScreensSayWhatOneCanDoThere) {
  game.app.open_first_screen();
  EXPECT_EQ(title(), "PLAY IN THE BROWSER");
  ui().find<Button>("Action_Continue")->activate();
  EXPECT_EQ(title(), "ZORVANE · BROWSER");
  PlayedGame next(folder.path(), Window::Kind::headless, WEB);
  next.app.open_first_screen();
  EXPECT_EQ(next.app.display().ui().find<Label>("ScreenTitle")->text(), "ZORVANE · BROWSER");

  for (const char* screen : {"online", "store", "friends"}) {
    game.app.navigator().open(screen);
    EXPECT_EQ(title(), "NOT AVAILABLE IN BROWSER") << screen;
    game.window->play(WindowNotice::back);
    game.run(0.1);
    EXPECT_EQ(title(), "ZORVANE · BROWSER");
  }
  ui().find<Button>("Action_Controls & presentation")->activate();
  EXPECT_EQ(title(), "CONTROLS & PRESENTATION");
  EXPECT_TRUE(ui().find("NarratorToggle") && ui().find("CleanCaptionsToggle"));
  for (const char* native : {"Action_Delete guest account", "Action_Check for updates", "ThermalStateLabel"})
    EXPECT_FALSE(ui().find(native)) << native;
}

TEST_F(InABrowser, AClickTakesThePointerAndEscapeGivesItBackBeforeItOpensTheMenu) {
  game.app.start_practice();
  game.run(0.2);
  EXPECT_FALSE(game.window->pointer_captured());
  game.mouse(MouseButton::left);
  game.run(0.1);
  EXPECT_TRUE(game.window->pointer_captured());
  game.tap(Key::escape);
  game.run(0.1);
  EXPECT_FALSE(game.window->pointer_captured());
  EXPECT_FALSE(ui().find("MatchMenuOverlay"));
  game.tap(Key::escape);
  game.run(0.1);
  EXPECT_TRUE(ui().find("MatchMenuOverlay"));
  game.mouse(MouseButton::left);
  game.run(0.1);
  EXPECT_FALSE(game.window->pointer_captured()) << "for the menu";
}

TEST_F(InABrowser, OneClickBringsBackWhoWasAway) {
  game.app.start_practice();
  game.run(0.2);
  game.window->play(WindowNotice::focus_lost);
  game.run(0.1);
  game.mouse(MouseButton::left);  // browsers tell of it first
  game.window->play(WindowNotice::focus_gained);
  game.run(0.1);
  EXPECT_TRUE(game.window->pointer_captured());
  game.mouse(MouseButton::left, false);

  game.window->play(WindowNotice::paused);
  game.run(0.1);
  EXPECT_FALSE(game.window->pointer_captured());
  game.window->play(WindowNotice::resumed);
  const int tick = game.match().tick;
  game.run(0.2);
  EXPECT_EQ(game.match().tick, tick);
  game.window->play({.kind = InputEvent::Kind::mouse_motion, .position = {500.0f, 300.0f}});
  game.mouse(MouseButton::left);
  game.mouse(MouseButton::left, false);
  game.run(0.2);
  EXPECT_GT(game.match().tick, tick);
  EXPECT_TRUE(game.window->pointer_captured());
}

TEST_F(InABrowser, ABetterTierLastsForOneRun) {
  const auto tier = [](PlayedGame& of) {
    of.app.start_practice();
    return of.app.display().scene().find<Stage>("MatchView")->quality.scale;
  };
  game.app.navigator().open("settings");
  ui().find<Button>("Presentation_quality_medium")->activate();
  ui().find<Button>("Action_Save")->activate();
  const float medium = ZrvQualityProfiles::scale_for(QualityTier::medium);
  EXPECT_EQ(tier(game), medium);
  PlayedGame next(folder.path(), Window::Kind::headless, WEB);
  EXPECT_LT(tier(next), medium);
}

TEST(PageState, TellsOfMatchesAndTheirResults) {
  std::vector<std::string> told;
  WebApp::PageState page([&](const std::string& attribute, const std::string& value) {
    told.push_back(attribute + "=" + value);
  });
  for (const bool in_match : {false, false, true, true}) page.publish(in_match);
  page.publish_result(Team::blue);
  page.publish(false);
  page.publish(true);
  EXPECT_EQ(told,
            (std::vector<std::string>{"data-zrv-in-match=false", "data-zrv-in-match=true",
                                      "data-zrv-result=", "data-zrv-in-match=false", "data-zrv-result=blue",
                                      "data-zrv-in-match=true", "data-zrv-result="}));
}

}  // namespace
}  // namespace zrv
