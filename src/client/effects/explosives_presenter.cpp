#include "client/effects/explosives_presenter.h"

#include <algorithm>
#include <cmath>

#include "client/quality/frame_profile.h"
#include "client/settings/live_presentation.h"
#include "client/weapons/throwable_visuals.h"
#include "engine/scene/light.h"
#include "engine/scene/tween.h"
#include "engine/sound/player.h"
#include "sim/match/match.h"

namespace zrv {
namespace {

constexpr float GRENADE_SIZE = 1.0f, ROCKET_SIZE = 1.25f;

// Whatever lies about with a burning fuse glows.
std::unique_ptr<Node3D> thrown(Throwable kind) {
  auto prop = ZrvThrowableVisuals::prop(kind);
  if (ZrvRules::row(kind).breaks) return prop;
  auto& light = prop->add<Light>("Light");
  light.color = {1.0f, 0.2f, 0.1f};
  light.energy = 0.8f;
  light.range = 1.6f;
  return prop;
}

// Lets the views of what is gone go.
template <class Views, class Things, class Leave>
void keep_only(Views& views, const Things& things, Leave&& leave) {
  std::erase_if(views, [&](const auto& view) {
    const int id = view.first;
    if (std::ranges::any_of(things, [id](const auto& thing) { return thing.id == id; })) return false;
    leave(*view.second);
    return true;
  });
}

}  // namespace

ZrvExplosivesPresenter::ZrvExplosivesPresenter(const Services& services, PlayedMatch& played, Camera& camera,
                                               MaterialPtr sparks)
    : Node3D("Explosives"),
      services_(services),
      played_(played),
      camera_(camera),
      fx_(services.assets, std::move(sparks)) {
  hear(played.confirmed_event(), [this](const ConfirmedEvent& event) { present(event); });
}

void ZrvExplosivesPresenter::sound(const std::string& id, const Vec3f& at, float volume_db,
                                   const SoundPlace& place) {
  play_once(*this, id, services_.mixer, services_.sounds.load_take(id, random_), at,
            {.volume_db = volume_db, .place = place});
}

Vec3 ZrvExplosivesPresenter::place_of(const PickupEvent& pickup) const {
  const ZrvMatch& match = played_.match();
  const auto spot = static_cast<std::size_t>(pickup.spot);
  if (pickup.item == PickupEvent::Item::rpg) {
    const auto& spots = match.arena.map().rpg_spots;
    return spot < spots.size() ? spots[spot] : Vec3(0.0);
  }
  const auto& spots = match.powerups.spots;
  return spot < spots.size() ? spots[spot].at : Vec3(0.0);
}

void ZrvExplosivesPresenter::present(const ConfirmedEvent& event) {
  if (played_.long_over(event.tick)) return;
  if (const auto* thrown = event.as<ThrowEvent>()) {
    constexpr double HAND = 1.4;
    const ZrvActor* thrower = played_.match().get_actor(thrown->actor_id);
    if (!thrower) return;
    sound("grenade_pin", Vec3f(played_.whereabouts().of(*thrower).position + UP * HAND), -6.0f,
          {.unit_size = 4.0f, .max_distance = 30.0f});
  } else if (const auto* pickup = event.as<PickupEvent>()) {
    sound("grenade_pin", Vec3f(place_of(*pickup)), -4.0f, {.unit_size = 8.0f, .max_distance = 120.0f});
  } else if (const auto* blast = event.as<ExplosionEvent>()) {
    // A rocket's explosion is shown when the rocket has arrived.
    if (blast->cause == Cause::grenade || blast->cause == Cause::barrel)
      explosion(Vec3f(blast->position), GRENADE_SIZE);
  } else if (const auto* rocket = event.as<RocketEvent>()) {
    launch(*rocket);
  }
}

void ZrvExplosivesPresenter::launch(const RocketEvent& event) {
  // The kill is told at once, so what is seen may not lag far behind.
  constexpr float SPEED = 220.0f, SHORTEST = 0.05f, LONGEST = 0.4f;  // m/s, seconds
  const Vec3f from(event.origin), to(event.impact);
  const float distance = glm::distance(from, to);
  sound("rocket_launch", from, 4.0f, {.unit_size = 12.0f, .max_distance = 150.0f});
  auto made = fx_.rocket();
  made->set_position(from);
  Node3D& rocket = adopt(std::move(made));
  if (distance > 0.1f) {
    const bool steep = std::abs(to.y - from.y) >= 0.98f * distance;
    rocket.look_at(to, steep ? Vec3f(1, 0, 0) : Vec3f(0, 1, 0));
  }
  rocket.add<Tween>(
      std::clamp(distance / SPEED, SHORTEST, LONGEST),
      [&rocket, from, to](float part) { rocket.set_position(glm::mix(from, to, part)); },
      [this, &rocket, to] {
        explosion(to, ROCKET_SIZE);
        ExplosionFx::burn_out(rocket);
      });
}

void ZrvExplosivesPresenter::explosion(const Vec3f& at, float size) {
  constexpr float FELT = 22.0f;           // metres
  constexpr double SCORCHES_BELOW = 1.5;  // a blast high on a wall leaves no mark on the ground
  sound("explosion", at, 6.0f * size, {.unit_size = 14.0f, .max_distance = 180.0f});
  if (const ZrvActor* fighter = played_.fighter()) {
    const float distance = glm::distance(at, Vec3f(played_.whereabouts().of(*fighter).position));
    camera_shake_ = std::max(camera_shake_, std::clamp(1.0f - distance / FELT, 0.0f, 1.0f) * size);
  }
  const Vec3 above = Vec3(at) + UP * 0.05;
  const auto ground = played_.match().arena.world().ray(above, above - UP * SCORCHES_BELOW, WORLD_LAYER);
  auto made =
      fx_.explosion(size, ground ? std::optional(static_cast<float>(ground->point.y) - at.y) : std::nullopt);
  made->set_position(at);
  adopt(std::move(made)).free_after(ExplosionFx::LIFETIME);
}

void ZrvExplosivesPresenter::show_grenades(float seconds) {
  const ZrvMatch& match = played_.match();
  const double now = smooth_tick_.frame(match.tick, seconds);
  const Vec3f tumble = Vec3f(7.0f, 5.0f, 3.0f) * (smooth_tick_.stands() ? 0.0f : seconds);
  const auto flying = match.grenades_live.empty() ? match.grenade_view : match.grenade_states();
  for (const GrenadeView& grenade : flying) {
    Node3D*& view = grenades_[grenade.id];
    if (!view) {
      view = &adopt(thrown(grenade.k));
      view->add<Tween>(ZrvThrowableVisuals::IN_HAND, [view](float part) { view->show(part >= 1.0f); });
    }
    view->set_position(Vec3f(flights_[grenade.id].frame(match.tick, grenade.p, now)));
    view->turn_by(tumble.y, tumble.x, tumble.z);
  }
  keep_only(grenades_, flying, [](Node3D& grenade) { grenade.free_later(); });
  std::erase_if(flights_, [this](const auto& flight) { return !grenades_.contains(flight.first); });
}

void ZrvExplosivesPresenter::show_fires() {
  const auto burning = played_.match().fire_sim.burning();
  for (const FireAreaView& fire : burning) {
    Node3D*& view = fires_[fire.id];
    if (view) continue;
    view = &adopt(ZrvThrowableVisuals::fire());
    view->set_position(Vec3f(fire.p));
  }
  keep_only(fires_, burning, ZrvThrowableVisuals::die_down);
}

void ZrvExplosivesPresenter::shake(float seconds) {
  constexpr float CALMS = 2.5f, METRES = 0.08f;
  if (camera_shake_ <= 0.0f) return;
  camera_shake_ = std::max(0.0f, camera_shake_ - CALMS * seconds);
  // Without a fighter nobody places the camera anew.
  if (services_.presentation.ui().reduced_motion || !played_.fighter()) return;
  const auto pick = [this] { return static_cast<float>(random_.real(-1.0, 1.0)); };
  camera_.view_offset += Vec2f(pick(), pick()) * camera_shake_ * METRES;
}

void ZrvExplosivesPresenter::on_frame(double seconds) {
  const auto measured = services_.profile.measure("explosives");
  const auto step = static_cast<float>(seconds);
  show_grenades(step);
  show_fires();
  shake(step);
}

}  // namespace zrv
