// What every menu screen stands on: the dark fade over the street, brand, title, a column for the content, a
// footer.
//
//   Box& box = frame.shell("CREDITS & LICENSES", "Who made this.");
//   box.add<Label>("Music", texts.message("Music"), TextTier::section);
//   frame.button(box, "What's new", [&] { navigator.open("whats_new"); });
//   frame.fixed_menu_back([&] { navigator.open("settings"); }).grab_focus();
//
// Titles and buttons take their English text and translate it. A screen keeps itself laid out: inside the
// device's safe area, at every size and text scale.
#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "client/menu/flow_guard.h"
#include "client/services.h"
#include "engine/resources/texture.h"
#include "engine/sound/player.h"
#include "engine/ui/button.h"
#include "engine/ui/containers.h"

namespace zrv {

class MenuPage;

// Marks the button that Back presses, by whatever key, gesture or gamepad. One on a screen or dialogue.
Button& mark_way_back(Button& button);
// Null when there is none.
Button* way_back(const Control& screen);

class ScreenFrame {
 public:
  using Action = std::function<void()>;

  ScreenFrame(UiRoot& ui, const Services& services);

  // Holds the screen that is shown, or what lies over a match.
  Control& panel() { return panel_; }
  // Empties it. Flows that wait for the screen they began on give up.
  void clear_ui();

  // A new screen in place of whatever was there, and the column for its content.
  Box& shell(std::string_view title, std::string_view subtitle = {});
  // The people in the street are part of this screen.
  void show_street();
  // A picture of another place covers the street while this screen stands (MenuPage).
  void show_place(TexturePtr picture, double seconds);
  // Named "Action_" and its English text. It clicks before it acts.
  Button& button(Control& box, std::string_view text, Action action, bool primary = false);
  // The way back, below the content, where it is always in reach. Others may stand beside it, in footer().
  Button& fixed_menu_back(Action action);
  Control& footer();
  Label& title();  // of the page, and what is written below it
  Label& description();

  // Gives the focus to the way on when nothing has it: a dialogue may have closed over a screen that changed
  // meanwhile.
  void restore_safety_fallback_focus();
  // Plays one sound at a time: the next cuts off the last.
  void play_ui_sound(const std::string& id);

  FlowGuard guard(FlowGuard::Needs needs = {}) const { return {flow_, std::move(needs)}; }
  // Who tells the signed-in player's id.
  void follow_player(std::function<std::string()> player_id) { flow_.player_id = std::move(player_id); }
  bool signed_in() const { return !flow_.player_id().empty(); }

  Signal<> opened;    // a new screen stands, still without content
  Signal<> laid_out;  // the safe area has another size

 private:
  void fit();

  UiRoot& ui_;
  const Services services_;
  Control& panel_;
  SoundPlayer& sound_;
  NodeRef<MenuPage> page_;
  FlowState flow_;
  Connection resized_;
};

}  // namespace zrv
