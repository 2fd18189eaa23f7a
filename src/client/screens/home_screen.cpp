#include "client/screens/home_screen.h"

#include <algorithm>
#include <string>
#include <string_view>
#include <utility>

#include "base/features.h"
#include "client/menu/activity_line.h"
#include "client/menu/fitting_grid.h"
#include "client/menu/sponsor_card.h"
#include "client/menu/upkeep.h"
#include "client/player/player.h"
#include "client/screens/home_columns.h"
#include "client/update/update_check.h"
#include "engine/text/text_catalog.h"
#include "engine/ui/label.h"

namespace zrv {
namespace {

// Leaves room for how many play, which comes later: nothing shall jump then.
constexpr float TITLE_HEIGHT = 0.22f;

struct Row {
  std::string_view text;
  std::string_view screen;
  bool in_demo = true;
};
// Those to play stand open, the first of them is what to do next.
constexpr Row PLAY[] = {{"Play online", "online"}, {"Practice vs bots", "practice_setup"}};
// Account and progress tell how things are, and have no text of their own here.
constexpr Row MORE[] = {{"Crew up · Friends", "friends"},
                        {"Make your gangster", "avatar_creator"},
                        {"Store & gear", "store"},
                        {"", "account"},
                        {"Settings", "settings"},
                        {"What's new", "whats_new", false},
                        {"Feedback · ideas & bugs", "feedback", false},
                        {"", "locker", false}};

}  // namespace

HomeScreen::HomeScreen(const ScreenKit& kit, ZrvUpdateCheck& updates, ZrvPlayerActivity& activity)
    : MenuScreen(kit),
      updates_(updates),
      activity_(activity),
      news_(updates.checked.connect([this](bool available) {
        if (available && actions_) add_update_nudge(*actions_);
      })) {}

void HomeScreen::open() {
  const ZrvTextCatalog& texts = services_.texts;
  Box& content = frame_.shell(
      "RUN THE BLOCK",
      texts.message("4v4 turf war · Take the corners, stack rep, call in snitches, homies and drive-bys.") +
          "\n" +
          texts.message(services_.features.mobile ? "Touch or controller."
                                                  : "Mouse and keyboard or controller."));
  const HomeColumns columns = home_columns(frame_, content, {TITLE_HEIGHT});
  actions_ = columns.actions;
  add_actions(columns.actions);
  add_more(columns.actions);
  add_overview(columns.overview);
}

void HomeScreen::add_actions(Box& actions) {
  bool first = true;
  for (const Row& row : PLAY) {
    if (!navigator_.has(row.screen)) continue;
    Button& button = frame_.button(actions, row.text, [this, &row] { navigator_.open(row.screen); }, first);
    if (!std::exchange(first, false)) continue;
    make_poster_button(button).grab_focus();
  }
}

void HomeScreen::add_more(Box& actions) {
  toggle_ = frame_.button(actions, "More options", [this] { toggle_home_more_options(); });
  toggle_->set_name("HomeMoreToggle");
  toggle_->tooltip = services_.texts.message("Friends, avatar, store, account, settings and progression.");
  constexpr float LEAST = 190.0f;
  more_ = actions.add<FittingGrid>("HomeMoreOptions", LEAST, 2);
  more_->hide();
  const bool demo = services_.features.brox_demo;
  if (updates_.available()) add_update_nudge(*more_);
  for (const Row& row : MORE) {
    if (!navigator_.has(row.screen) || (demo && !row.in_demo)) continue;
    Button& button = frame_.button(*more_, row.text, [this, &row] {
      const bool unknown = row.screen == "locker" && !knows_progress();
      navigator_.open(unknown ? "online" : row.screen);
    });
    button.expand_x();
    if (row.screen == "account") button.add<Upkeep>([this, &button] { button.set_text(account_text()); });
    if (row.screen == "locker") button.add<Upkeep>([this, &button] { button.set_text(progress_text()); });
    if (row.text.empty()) button.set_name("Home_" + std::string(row.screen));
  }
  if (demo && navigator_.has("loadout"))
    frame_.button(*more_, "Earned gear · Brox Points", [this] { navigator_.open("loadout"); });
  toggle_->show(!more_->controls().empty());
}

// The news of a newer version stands above all other actions.
void HomeScreen::add_update_nudge(Control& actions) {
  if (services_.features.brox_demo || actions_->find<Button>("UpdateNudge")) return;
  const ZrvTextCatalog& texts = services_.texts;
  const std::string& version = updates_.latest_version();
  Button& nudge = frame_.button(actions, "Update available", [this] { navigator_.open("update"); }, true);
  if (!version.empty())
    nudge.set_text(texts.message("Update available · v{version}", {{"version", version}}));
  nudge.set_name("UpdateNudge");
  nudge.tooltip = texts.message("See what's new and update in the app.");
  nudge.move_to_index(0);
}

std::string HomeScreen::account_text() const {
  const ZrvTextCatalog& texts = services_.texts;
  return player_.signed_in() ? texts.message("Account · {name}", {{"name", player_.profile->name}})
                             : texts.message("Sign in · claim your name");
}

bool HomeScreen::knows_progress() const {
  return player_.profile && player_.profile->player_id == player_.session_player_id();
}

std::string HomeScreen::progress_text() const {
  const ZrvTextCatalog& texts = services_.texts;
  if (!knows_progress()) return texts.message("Progress unavailable · Connect to refresh");
  return texts.message("{xp} XP · {credits} cosmetic credits · Locker",
                       {{"xp", player_.profile->xp}, {"credits", player_.profile->cosmetic_credits}});
}

void HomeScreen::toggle_home_more_options() {
  const bool open = !more_->shown();
  more_->show(open);
  toggle_->set_text(services_.texts.message(open ? "More options · hide" : "More options"));
  const auto buttons = more_->all<Button>();
  if (open && std::ranges::any_of(buttons, [](Button* button) { return button->grab_focus(); })) return;
  toggle_->grab_focus();
}

void HomeScreen::add_overview(Box& overview) {
  overview.add<ActivityLine>(activity_);
  const auto note = [&](std::string_view text) {
    overview.add<Label>("Note", services_.texts.message(text), TextTier::metadata).set_wrap(Wrap::words);
  };
  note("Independent rewards: 3 · 5 · 7 · 10 kills");
  note("Earn Brox Points from combat, objectives and wins");
  overview.add<ZrvSponsorCard>(services_);
}

}  // namespace zrv
