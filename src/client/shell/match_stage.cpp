#include "client/shell/match_stage.h"

#include <utility>

#include "client/screens/match_outcome.h"
#include "client/settings/live_presentation.h"
#include "client/world/menu_backdrop.h"
#include "engine/resources/assets.h"
#include "engine/text/text_catalog.h"
#include "sim/match/match.h"

namespace zrv {
namespace {

struct LeftMatch : Node {
  LeftMatch(std::unique_ptr<PlayedMatch> left, std::unique_ptr<Node> its_view, std::unique_ptr<Node> its_seat)
      : match(std::move(left)), view(std::move(its_view)), seat(std::move(its_seat)) {}

  std::unique_ptr<PlayedMatch> match;  // goes last
  std::unique_ptr<Node> view;
  std::unique_ptr<Node> seat;
};

}  // namespace

ZrvMatchHud& MatchStage::show(std::unique_ptr<PlayedMatch> match, bool practice) {
  leave();
  frame_.clear_ui();
  match_ = std::move(match);
  make_room();
  interrupted_ = false;
  practice_ = practice;
  view_ = display_.scene().add<MatchView>(match_->match(), match_->whereabouts(), services_.assets);
  services_.presentation.show_world(*view_);
  auto& hud = frame_.panel().add<ZrvMatchHud>(services_, player_.router, practice);
  hud_ = hud;
  seat_ = display_.scene().add<PlayerSeat>(services_, player_, *match_, *view_, hud);
  if (Renderer* renderer = display_.renderer()) {
    curtain_ = frame_.panel().add<Curtain>(services_, *renderer, *view_, hud, match_->match());
    curtain_->hear(curtain_->opened, [this] {
      curtain_ = {};
      follow_attention();
    });
  }
  follow_attention();
  player_.router.clear_held_actions();  // the button that led here is no jump
  return hud;
}

// The next match may be on the same street, and begins at once then. Others would pile up, 25 MB each.
void MatchStage::make_room() {
  const std::string& street = match_->match().arena.map().scene_path;
  if (street != street_) services_.assets.forget(std::exchange(street_, street));
}

void MatchStage::leave() {
  if (!match_) return;
  seat_->uncovered = false;
  seat_->set_enabled(false);
  display_.scene().add<LeftMatch>(std::move(match_), view_->take_out(), seat_->take_out()).free_later();
  seat_ = {};
  view_ = {};
  last_look_ = {};
  frame_.clear_ui();
  follow_attention();
}

// Reads the picture behind the menus while something lies over the match: the menus may be next.
void MatchStage::interrupt(bool interrupted) {
  if (interrupted)
    services_.assets.request(ZrvMenuBackdrop::STREET);
  else
    services_.assets.forget(ZrvMenuBackdrop::STREET);
  interrupted_ = interrupted;
  follow_attention();
  player_.router.clear_held_actions();
}

void MatchStage::await_player() {
  if (!match_ || !practice_ || interrupted_ || waiting_) return;
  const bool touch = player_.router.prompt_layout() == ControlLayout::touch;
  waiting_ = frame_.panel().add<Button>("AwaitPlayer",
                                        services_.texts.message(touch ? "Tap to go on" : "Press to go on"));
  waiting_->fill_parent();
  waiting_->apply_text(Font{.face = Face::display, .size = 56.0f});
  waiting_->set_styles(StyleBox{.fill = Color{0.0f, 0.0f, 0.0f, 0.45f}});
  waiting_->hear(waiting_->pressed, [this] {
    std::exchange(waiting_, {})->free_later();
    interrupt(false);
    seat_->take_pointer();
  });
  waiting_->grab_focus();
  follow_attention();
}

Timer& MatchStage::last_look() {
  constexpr double SECONDS = 4.0;
  interrupt();
  const MatchOutcome outcome = outcome_on_the_spot(services_.texts, match_->match(), match_->fighter());
  hud_->show_outcome(outcome.headline, outcome.won ? Theme::GOLD : Color{}, outcome.score, SECONDS);
  last_look_ = view_->add<Timer>("LastLook", SECONDS);
  return *last_look_;
}

bool MatchStage::end_last_look() {
  if (!last_look_) return false;
  last_look_->timeout.emit();
  return true;
}

void MatchStage::follow_attention() {
  const bool uncovered = match_ && !interrupted_ && !waiting_;
  const bool playing = uncovered && !curtain_;
  const bool attentive = playing && player_.router.focused();
  const bool over = match_ && match_->match().phase == Phase::finishing;
  const bool waits = match_ && practice_ && !attentive;
  display_.ui().menu_keys = !playing;
  if (match_) match_->pause(!attentive);
  services_.mixer.set_still(over || waits);
  // Behind the curtain everything takes its place, and after the end people still breathe.
  display_.tree().still.clear();
  if (waits && !over && !curtain_) display_.tree().still = {*view_, *seat_};
  if (hud_) hud_->set_pad_enabled(uncovered);
  if (!seat_) return;
  seat_->uncovered = uncovered;
  seat_->set_enabled(attentive);
}

}  // namespace zrv
