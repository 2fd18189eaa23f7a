#include "client/screens/practice_setup.h"

#include <algorithm>

#include "client/menu/fitting_grid.h"
#include "client/menu/ui_theme.h"
#include "client/settings/live_presentation.h"
#include "engine/resources/assets.h"
#include "engine/text/text_catalog.h"
#include "engine/ui/label.h"
#include "engine/ui/ui_root.h"

namespace zrv {
namespace {

constexpr std::string_view CHOSEN = "● ";
constexpr float MODE_WIDTH = 230.0f;
constexpr float MAP_WIDTH = 180.0f;
constexpr double FADE_SECONDS = 0.35;  // from one map's picture to the next

std::string mode_button(Mode mode) {
  return "Practice_" + std::string(text(mode));
}
std::string map_button(std::string_view map) {
  return "PracticeMap_" + std::string(map);
}

void mark(Button& button, bool chosen, const std::string& words) {
  button.set_on_quietly(chosen);
  button.set_text((chosen ? std::string(CHOSEN) : "") + words);
  button.notes.accessible_name = words;
}

}  // namespace

std::string PracticeSetup::practice_setup_summary(const ZrvTextCatalog& texts, Mode mode) {
  const std::string target =
      ZrvModes::has_zones(mode)
          ? texts.message("Hold zones and lead when time runs out")
          : texts.message("First to {kills} eliminations", {{"kills", ZrvModes::score_limit(mode)}});
  return texts.message(
      "1 · Pick a mode   2 · Pick a map   3 · Start. Win: {target} · Match length {minutes} min. Labelled "
      "bots "
      "fill every open seat. Practice grants no online rewards.",
      {{"target", target}, {"minutes", ZrvModes::duration_seconds(mode) / 60}});
}

void PracticeSetup::open_practice_setup() {
  if (!maps_.valid(choice_.map)) choice_.map = maps_.ids().front();
  Box& box = frame_.shell("PRACTICE VS BOTS", practice_setup_summary(services_.texts, choice_.mode));
  show_map();
  summary_ = frame_.description();
  add_modes(box);
  add_maps(box);
  if (navigator_.has("dress_up"))
    frame_.button(box, "Dress up · Cosmetics locker", [this] { navigator_.open("dress_up"); });
  Button& back = frame_.fixed_menu_back([this] { navigator_.open("home"); });
  ZrvUiTheme::emphasis(back, false);
  start_button_ = frame_.button(frame_.footer(), "Start", [this] { start_(choice_); }, true);
  start_button_->set_name("PracticeStart");
  start_button_->expand_x(START_SHARE);
  refresh_practice_setup();
  box.find<Button>(mode_button(choice_.mode))->grab_focus();
}

void PracticeSetup::add_modes(Control& box) {
  box.add<Label>("PracticeModeHeading", services_.texts.message("1 · Mode"), TextTier::section);
  auto& modes = box.add<FittingGrid>("Modes", MODE_WIDTH, 3);
  for (const Mode mode : ZrvModes::IDS) {
    Button& button =
        frame_.button(modes, ZrvModes::display_name(mode), [this, mode] { pick_practice_mode(mode); });
    button.set_name(mode_button(mode));
    button.set_toggle(true);
    button.expand_x();
  }
}

void PracticeSetup::add_maps(Control& box) {
  box.add<Label>("PracticeMapHeading", services_.texts.message("2 · Map"), TextTier::section);
  auto& maps = box.add<FittingGrid>("Maps", MAP_WIDTH, 4);
  for (const std::string& map : maps_.ids()) {
    Button& button = frame_.button(maps, maps_.display_name(map), [this, map] { pick_practice_map(map); });
    button.set_name(map_button(map));
    button.set_toggle(true);
    button.expand_x();
  }
}

void PracticeSetup::refresh_practice_setup() {
  const ZrvTextCatalog& texts = services_.texts;
  const Control& panel = frame_.panel();
  for (const Mode mode : ZrvModes::IDS)
    mark(*panel.find<Button>(mode_button(mode)), mode == choice_.mode,
         texts.message(ZrvModes::display_name(mode)) + " · " + texts.message(ZrvModes::def(mode).blurb));
  for (const std::string& map : maps_.ids())
    mark(*panel.find<Button>(map_button(map)), map == choice_.map, maps_.display_name(map));
  start_button_->set_text(
      texts.message("Start · {mode} on {map}", {{"mode", texts.message(ZrvModes::display_name(choice_.mode))},
                                                {"map", maps_.display_name(choice_.map)}}));
  summary_->set_text(practice_setup_summary(texts, choice_.mode));
}

// The page alone holds the picture: a match needs the memory. In browsers it comes with the map.
void PracticeSetup::show_map() {
  const std::string picture = "UI/Maps/" + choice_.map + ".jpg";
  if (!services_.assets.exists(picture)) return frame_.show_place(nullptr, 0.0);
  const bool still = services_.presentation.ui().reduced_motion;
  frame_.show_place(services_.assets.texture(picture), still ? 0.0 : FADE_SECONDS);
  services_.assets.forget(picture);
}

// Each choice leads on to the next, so that one button pressed again and again leads into a match.
void PracticeSetup::pick_practice_mode(Mode mode) {
  choice_.mode = mode;
  refresh_practice_setup();
  frame_.panel().find<Button>(map_button(choice_.map))->grab_focus();
}

void PracticeSetup::pick_practice_map(const std::string& map) {
  const bool another = choice_.map != map;
  choice_.map = map;
  if (another) show_map();
  refresh_practice_setup();
  start_button_->grab_focus();
}

}  // namespace zrv
