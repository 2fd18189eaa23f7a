#include "client/play/player_seat.h"

#include "client/effects/throw_preview.h"
#include "client/input/web_input_router.h"
#include "client/quality/frame_profile.h"
#include "engine/ui/ui_root.h"
#include "sim/match/match.h"

namespace zrv {
namespace {

constexpr int BEFORE_WHAT_IS_DRAWN = -1000;

// Who pulls the trigger on an empty magazine wants to have it filled.
Command with_reload(Command command, const ZrvActor& fighter, int tick) {
  const WeaponState& weapon = fighter.weapon;
  command.reload |= command.fire && weapon.ammo == 0 && weapon.reload_until_tick <= tick;
  return command;
}

}  // namespace

PlayerSeat::PlayerSeat(const Services& services, const Player& player, PlayedMatch& played, MatchView& view,
                       ZrvMatchHud& hud)
    : Node("PlayerSeat"),
      loop_(services.loop),
      profile_(services.profile),
      player_(player),
      browser_(dynamic_cast<ZrvWebInputRouter*>(&player.router)),
      played_(played),
      view_(view),
      hud_(hud),
      camera_(view.add<PlayerCamera>()) {
  set_priority(BEFORE_WHAT_IS_DRAWN);
  camera_.make_current();
  view.measure_fighters(profile_);
  hear(played.confirmed_event(), [this](const ConfirmedEvent& event) { hear_event(event); });
  create_feedback_hud(services);
  follow_life();
  set_enabled(true);
  bind_hud();  // for the frame before the first tick
}

// The only place that decides on the pointer. Browsers give it to a click only.
void PlayerSeat::set_enabled(bool enabled) {
  player_.router.set_enabled(enabled);
  if (!enabled) {
    looking_.clear();
    hud_.clear_touch();
  }
  if (browser_ && uncovered && player_.router.focused()) return;
  if (enabled != player_.window.pointer_captured()) player_.window.capture_pointer(enabled);
}

void PlayerSeat::take_pointer() {
  if (browser_ && browser_->prompt_layout() == ControlLayout::keyboard) player_.window.capture_pointer(true);
}

// A new life looks where its fighter does.
void PlayerSeat::follow_life() {
  const ZrvActor* fighter = played_.fighter();
  const int life = fighter ? fighter->life_id : -1;
  if (std::exchange(life_, life) != life && fighter) player_.router.begin_life(fighter->yaw, fighter->pitch);
}

void PlayerSeat::on_tick() {
  const auto measured = profile_.measure("app_physics");
  played_.take_news();
  follow_life();
  const ZrvActor* fighter = played_.fighter();
  if (!fighter) return;
  act(*fighter);
  follow_life();
  tell_throwables(*fighter);
  bind_hud();
  if (played_.cut_off()) hud_.announce("Connection interrupted …", 0.5, true);
}

void PlayerSeat::act(const ZrvActor& fighter) {
  const auto measured = profile_.measure("command");
  const int tick = played_.next_tick();
  Command wish = player_.router.sample(tick);
  if (!std::exchange(interacting_, wish.interact) && wish.interact)
    hud_.inspect_objective(played_.match(), fighter);
  const bool heals = !std::exchange(healing_, wish.medkit) && wish.medkit;
  if (heals && fighter.medkits == 0 && fighter.alive() && !hud_.touch_device())
    hud_.announce("MEDKIT ×0", 1.5, true);
  wish.fire &= !spent_;
  cover_run_->drive(wish);
  played_.act(player_.feel.complete(with_reload(wish, fighter, tick)));
}

void PlayerSeat::bind_hud() {
  const auto measured = profile_.measure("hud_bind");
  const ZrvLocalFeel& feel = player_.feel;
  const ZrvActor* fighter = played_.fighter();
  const bool predicted = fighter && feel.actor() == fighter;
  hud_.shown_ammo = predicted ? feel.predicted_ammo(Hand::right) : -1;
  hud_.shown_offhand_ammo = predicted ? feel.predicted_ammo(Hand::left) : -1;
  hud_.bind(played_.match(), fighter);
  view_.covered = hud_.covered();
}

// Says what is left to throw. Players with buttons on the screen read it there.
void PlayerSeat::tell_throwables(const ZrvActor& fighter) {
  constexpr Table<Throwable, std::string_view> NAMES{{"FRAG", "MOLOTOV"}};
  const Throwable kind = player_.router.throwable();
  const Throwables now{fighter.life_id, kind, fighter.*CARRIED[kind]};
  const Throwables before = std::exchange(throwables_, now);
  if (before.life != now.life || before == now || hud_.touch_device() || !fighter.alive()) return;
  hud_.announce(std::string(NAMES[kind]) + " ×" + std::to_string(now.left), 1.5, true);
}

// The gun's arc limits the view of who stands at it; a special weapon that is gone leaves the rifle.
void PlayerSeat::keep_to_gun(const ZrvActor& fighter) {
  ZrvInputRouter& router = player_.router;
  router.look_limit =
      fighter.mounted >= 0 && fighter.alive() ? std::optional(fighter.mount_yaw) : std::nullopt;
  // Online the news that he has taken one comes before the fighter who carries it.
  const bool told = played_.match().tick >= special_since_;
  if (told && router.weapon_slot() == SPECIAL_SLOT && !fighter.carries_special())
    router.select_weapon(RIFLE_SLOT);
}

void PlayerSeat::hear_event(const ConfirmedEvent& event) {
  const ZrvActor* fighter = played_.fighter();
  const int own_id = fighter ? fighter->actor_id : 0;
  const PickupEvent* pickup = event.as<PickupEvent>();
  const HeavyEvent* heavy = event.as<HeavyEvent>();
  const bool launcher = pickup && pickup->actor_id == own_id && pickup->item == PickupEvent::Item::rpg;
  const bool belt = heavy && heavy->actor_id == own_id && heavy->action == HeavyEvent::Action::belt;
  if (launcher || belt) special_since_ = event.tick;
  if (launcher) player_.router.select_weapon(SPECIAL_SLOT);
  const RocketEvent* rocket = event.as<RocketEvent>();
  if (rocket && rocket->actor_id == own_id) {
    hands_->rocket_left(rocket->hand);
    spent_ = true;
  }
  if (const KillEvent* death = event.as<KillEvent>(); death && death->victim == own_id)
    camera_.fallen.fall(death->killer);
  const BroxPointsEvent* bonus = event.as<BroxPointsEvent>();
  const bool paid = !played_.match().practice_clock;
  if (bonus && bonus->actor_id == own_id && paid)
    hud_.announce("+" + std::to_string(bonus->points) + " Brox Points · Firefighter bonus", 3.0, true);
}

void PlayerSeat::fire() {
  ZrvInputRouter& router = player_.router;
  const bool pressed = router.consume_fire_press();
  spent_ &= router.fire_down();
  const bool down = !spent_ && (pressed || router.fire_down());
  while (player_.feel.want_shot(down, router.sprint_down(), played_.rtt_ms()))
    cues_->present_predicted_shot();
}

void PlayerSeat::on_frame(double seconds) {
  if (browser_) browser_->observe_browser_pointer();
  const auto measured = profile_.measure("local_view");
  const ZrvActor* fighter = played_.fighter();
  if (fighter) {
    keep_to_gun(*fighter);
    player_.router.frame_look(seconds);
  }
  played_.frame(seconds, loop_.tick_fraction());
  if (!fighter) return;
  const ZrvInputRouter& router = player_.router;
  camera_.fov = static_cast<float>(router.view_fov());
  camera_.place(played_, *fighter,
                {.yaw = router.yaw(),
                 .pitch = router.pitch(),
                 .from_behind = router.view_mode() == ViewMode::third_person && !router.aiming()},
                seconds);
  hands_->aiming = router.aiming();
  hands_->throw_hold = holding_grenade(*fighter, router);
  hands_->switches = router.weapon_slot() != fighter->weapon_slot;
  hands_->loads = player_.feel.loads();
  hands_->suppressed = camera_.third_person();
  view_.look_as(fighter->actor_id, !camera_.third_person());
  // Shots leave beside the camera, or below it.
  const bool apart = fighter->alive() && (camera_.third_person() || fighter->mounted >= 0);
  hud_.aim = apart ? camera_.project(cues_->aimed_at(*fighter)).value_or(Vec2f(0.5f)) : Vec2f(0.5f);
  fire();
}

// Some systems let go of the pointer by themselves. The click that takes it back fires no shot.
bool PlayerSeat::on_input(const InputEvent& event) {
  if (browser_) {
    browser_->try_capture_pointer(event, uncovered);
    return false;  // the click is for the match, too
  }
  const bool click = event.kind == InputEvent::Kind::mouse_button && event.pressed;
  if (!click || player_.window.pointer_captured() || !player_.router.enabled()) return false;
  player_.window.capture_pointer(true);
  player_.router.clear_held_actions();
  return true;
}

bool PlayerSeat::on_unhandled_input(const InputEvent& event) {
  if (event.kind == InputEvent::Kind::touch) {
    const float middle = static_cast<float>(player_.window.size().x) / player_.window.pixels_a_unit * 0.5f;
    if (event.pressed && event.position.x > middle && player_.router.enabled())
      looking_.insert(event.device);
    else
      looking_.erase(event.device);
  }
  if (event.kind != InputEvent::Kind::drag || !looking_.contains(event.device)) return false;
  player_.router.touch_look(event.relative * player_.window.pixels_a_unit);
  return true;
}

}  // namespace zrv
