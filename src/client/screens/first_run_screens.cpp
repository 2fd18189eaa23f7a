#include "client/screens/first_run_screens.h"

#include <string>
#include <string_view>

#include "base/features.h"
#include "client/input/controller_prompts.h"
#include "client/input/input_router.h"
#include "client/screens/home_columns.h"
#include "engine/text/text_catalog.h"
#include "engine/ui/label.h"
#include "engine/ui/ui_root.h"
#include "engine/window/window.h"

namespace zrv {
namespace {

struct Words {
  std::string_view title, body, go_on, pairing_help;
};

// Phones are played with fingers when there is no controller, everything else with mouse and keys.
Words words_for(bool handheld, const ZrvControllerPrompts::Introduction& model) {
  if (handheld)
    return {
        model.title, model.body, model.secondary_label,
        "Open Android Settings → Connected devices → Pair new device. Put your controller in pairing mode, "
        "then select it in Android. Return to Zorvane when paired.\nTouch controls are always available."};
  return {"Play it your way", "Mouse and keyboard are ready. So is any controller that you connect.",
          "Continue with mouse and keyboard",
          "Plug the controller in, or open the Bluetooth settings of your system, put it in pairing mode and "
          "connect it there. Return to Zorvane when done.\nMouse and keyboard always work."};
}

}  // namespace

void FirstRunScreens::controller_intro() {
  const Window* window = frame_.panel().ui()->window();
  const bool connected = window && !window->input().pads().empty();
  const auto model = ZrvControllerPrompts::onboarding_model(connected, false, parts_.router.active_input());
  const Words words = words_for(services_.features.mobile, model);
  const ZrvTextCatalog& texts = services_.texts;
  const HomeColumns columns = home_columns(frame_, frame_.shell(words.title, words.body));
  Box& box = columns.actions;
  columns.overview.add<Label>("ControllerStatus", texts.message(model.status), TextTier::section)
      .set_wrap(Wrap::words);

  const auto try_controls = [this] {
    remember_seen();
    parts_.start_practice();
  };
  // The way on stands first, so that pressing the same button again and again leads into the game.
  if (connected) frame_.button(box, "Try controls", try_controls, true).grab_focus();
  Button& go_on = frame_.button(box, words.go_on, [this] { dismiss_controller_intro(); }, !connected);
  mark_way_back(go_on);
  if (!connected) {
    go_on.grab_focus();
    frame_.button(box, "Try controls", try_controls);
  }
  frame_.button(box, "Pairing help", [this] { show_pairing_help(); });
  box.hear(box.ui()->noticed, [this](WindowNotice notice) {
    if (notice == WindowNotice::pads_changed) controller_intro();
  });
}

void FirstRunScreens::show_pairing_help() {
  frame_.shell("PAIRING HELP", words_for(services_.features.mobile, {}).pairing_help);
  frame_.fixed_menu_back([this] { controller_intro(); }).grab_focus();
}

// A full disk costs nothing but another look at this next time.
void FirstRunScreens::remember_seen() {
  parts_.router.preferences.controller_intro_seen = true;
  parts_.router.preferences.save_to(services_.user_files);
}

void FirstRunScreens::dismiss_controller_intro() {
  remember_seen();
  navigator_.open("home");
}

}  // namespace zrv
