#include "client/screens/browser_screens.h"

#include "client/input/input_router.h"
#include "client/screens/home_columns.h"

namespace zrv {

void BrowserScreens::take_over(Navigator& navigator) {
  navigator.set("home", [this] { home(); });
  navigator.set("controller_intro", [this] { controller_intro(); });
  navigator.set("whats_new", [this] { controls(); });
  const auto refuse = [&](const char* screen, std::string_view why) {
    navigator.set(screen, [this, why] { not_available(why); });
  };
  refuse("online", "Online matchmaking is not available in this browser build.");
  refuse("store", "The store and gear checkout are not available in this browser build.");
  refuse("friends", "Friends and crew features are not available in this browser build.");
}

void BrowserScreens::home() {
  parts_.leave_match();
  constexpr float TITLE_HEIGHT = 0.25f;
  Box& actions = home_columns(frame_, frame_.shell("ZORVANE · BROWSER"), {TITLE_HEIGHT, 1}).actions;
  make_poster_button(frame_.button(
                         actions, "Practice vs bots", [this] { navigator_.open("practice_setup"); }, true))
      .grab_focus();
  frame_.button(actions, "Controls & presentation", [this] { navigator_.open("settings"); });
  frame_.button(actions, "Credits & licenses", [this] { navigator_.open("credits"); });
  parts_.at_home();
}

void BrowserScreens::controller_intro() {
  Box& content = frame_.shell("PLAY IN THE BROWSER",
                              "Touch controls work on phones and tablets.\n"
                              "Desktop: click inside the game to capture the mouse; press Esc to release.\n"
                              "Keyboard and gamepad bindings are under Controls & presentation in the menu.");
  Box& actions = home_columns(frame_, content).actions;
  Button& go_on = frame_.button(
      actions, "Continue",
      [this] {
        remember_seen();
        navigator_.open("home");
      },
      true);
  mark_way_back(go_on).grab_focus();
  frame_.button(actions, "Try practice", [this] {
    remember_seen();
    parts_.start_practice();
  });
}

void BrowserScreens::controls() {
  add_way_home(
      frame_.shell("BROWSER CONTROLS",
                   "Use touch pads on mobile or click-to-capture on desktop.\n"
                   "Press Esc to release the mouse. Adjust bindings and presentation under Controls & "
                   "presentation."));
}

void BrowserScreens::not_available(std::string_view why) {
  add_way_home(frame_.shell("NOT AVAILABLE IN BROWSER", why));
}

void BrowserScreens::add_way_home(Box& box) {
  Button& back = frame_.button(box, "Back to menu", [this] { navigator_.open("home"); }, true);
  mark_way_back(back).grab_focus();
}

void BrowserScreens::remember_seen() {
  parts_.router.preferences.controller_intro_seen = true;
  parts_.router.preferences.save_to(services_.user_files);
}

}  // namespace zrv
