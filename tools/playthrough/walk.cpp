#include "tools/playthrough/walk.h"

#include <cmath>
#include <utility>

#include "engine/ui/label.h"
#include "sim/match/match.h"

namespace zrv {
namespace {

constexpr int RATE = 30;
constexpr double BETWEEN_PICTURES = 20.0;  // seconds
constexpr int LAST_SECONDS = 5;

}  // namespace

Walk::Walk(PlayedGame& game, InHand device, Seen seen)
    : game_(game), hands_(Hands::with(device, game)), seen_(std::move(seen)) {}

bool Walk::press(const std::string& button, const std::string& then) {
  if (!hands_->press(button)) {
    trouble_ = "nobody can press " + button;
    return false;
  }
  if (seen_) seen_(then);
  return true;
}

bool Walk::arrived(const std::string& title) {
  const auto* shown = game_.app.display().ui().find<Label>("ScreenTitle");
  if (shown && shown->text() == title) return true;
  trouble_ = (shown ? shown->text() : "nothing") + " in place of " + title;
  return false;
}

bool Walk::play_match(Mode mode, double most_seconds) {
  game_.wait_for_match();
  game_.draw_match(false);
  if (game_.match().mode != mode) {
    trouble_ = "another mode";
    return false;
  }
  Beginner beginner(game_, *hands_);
  double until_picture = 3.0;
  for (double now = 0.0; !game_.match().result; now += 1.0 / RATE) {
    beginner.act(1.0 / RATE);
    game_.frame(RATE);
    const auto* card = game_.app.display().ui().find<Label>("PracticeProgress");
    learned_ |= card && card->text().ends_with("Complete");
    if (now > most_seconds)
      game_.match().active_ticks =
          std::max(game_.match().active_ticks, ZrvModes::duration_ticks(mode) - LAST_SECONDS * ZrvRules::HZ);
    until_picture -= 1.0 / RATE;
    if (!seen_ || until_picture > 0.0) continue;
    until_picture = BETWEEN_PICTURES;
    seen_("match");
  }
  beginner.rest();
  if (seen_) seen_("over");
  game_.run(6.0, RATE);  // a last look, and what the results hold back
  return true;
}

bool Walk::play(Mode mode, double most_seconds) {
  if (!arrived("RUN THE BLOCK")) return false;
  if (seen_) seen_("home");
  if (!press("Action_Practice vs bots", "setup") || !press("Practice_" + std::string(text(mode)), "mode") ||
      !press("PracticeStart", "preparing") || !play_match(mode, most_seconds))
    return false;
  if (seen_) seen_("results");
  if (!press("Action_Practice again", "again")) return false;
  game_.wait_for_match();
  game_.run(1.0, RATE);
  hands_->open_menu();
  if (seen_) seen_("menu");
  return press("Action_Leave match", "leave") && press("Action_Confirm leave match", "home") &&
         arrived("RUN THE BLOCK");
}

}  // namespace zrv
