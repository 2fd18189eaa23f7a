#include "client/effects/snitch_marks.h"

#include <cmath>

#include "client/settings/live_presentation.h"
#include "engine/resources/assets.h"
#include "engine/scene/shapes.h"
#include "engine/scene/tween.h"
#include "engine/sound/mixer.h"
#include "sim/match/match.h"

namespace zrv {
namespace {

MaterialPtr ring_material(Assets& assets) {
  MaterialPtr made = glow_material({1.0f, 0.2f, 0.15f}, assets.texture("Art/FX/ping_ring.png"));
  made->depth_test = false;
  return made;
}

}  // namespace

SnitchMarks::SnitchMarks(const Services& services, const PlayedMatch& played, CallInVoices& voices)
    : Node3D("SnitchMarks"),
      services_(services),
      played_(played),
      voices_(voices),
      ring_(ring_material(services.assets)),
      ping_(services.sounds.load_sound("snitch_ping")) {
  // Whoever comes into a running match has missed their calls.
  for (const auto& [side, until] : played.match().snitch_until) talking_[side] = until > played.match().tick;
}

Text3D& SnitchMarks::make_mark(bool enemy) {
  auto& mark = add<Text3D>("Mark", enemy ? "◆ SNITCHED" : "▼ YOUR HOMIE");
  mark.color = Color::hex(enemy ? 0xff3b3b : 0x7dff7a);
  mark.font.size = 56.0f;
  mark.pixel_size = 0.006f;
  mark.outline.width = 14.0f;
  mark.whole_from = 12.0f;
  mark.depth_test = false;
  mark.priority = 10;
  mark.gives_way = false;       // he has to know of every one
  mark.draw_distance = 200.0f;  // its own, or weak devices would lose it first
  return mark;
}

void SnitchMarks::show_marks(const ZrvActor& own, double tick) {
  constexpr float ABOVE = 2.45f, SECOND_HOMIE = 0.42f;
  const ZrvMatch& match = played_.match();
  const bool revealed = match.revealed_for(own), calm = services_.presentation.ui().reduced_motion;
  const auto pulse = static_cast<float>(0.35 - 0.35 * std::sin(tick * ZrvRules::TICK_SECONDS / 0.16));
  std::map<int, Text3D*> wanted;
  for (const auto& actor : match.actors) {
    const bool arriving = actor->homie_owner > 0 && match.tick < actor->spawn_tick + ZrvRules::PHONE_TICKS;
    if (actor.get() == &own || !actor->alive() || arriving) continue;
    const bool enemy = match.hostile(own, *actor);
    if (enemy ? !revealed : actor->homie_owner != own.actor_id) continue;
    const auto known = marks_.find(actor->actor_id);
    Text3D& mark = known == marks_.end() ? make_mark(enemy) : *known->second;
    const float raised = ABOVE + (!enemy && actor->actor_id % 2 != 0 ? SECOND_HOMIE : 0.0f);
    mark.set_position(Vec3f(played_.whereabouts().of(*actor).position) + Vec3f(0.0f, raised, 0.0f));
    mark.transparency = enemy && !calm ? pulse : 0.0f;
    mark.depth_test = own.phone_until > match.tick;  // or it is painted over the phone before his eyes
    wanted[actor->actor_id] = &mark;
  }
  for (const auto& [id, mark] : marks_)
    if (!wanted.contains(id)) mark->free_later();
  marks_ = std::move(wanted);
}

void SnitchMarks::hear_snitches(const ZrvActor& own) {
  const ZrvMatch& match = played_.match();
  for (const auto& [side, until] : match.snitch_until) {
    const bool talks = until > match.tick;
    if (talks && !talking_[side]) voices_.call("snitch", side == match.side(own) ? "call" : "theirs");
    talking_[side] = talks;
  }
}

void SnitchMarks::ping(const ZrvActor& own) {
  constexpr int PING_TICKS = 75;
  constexpr float SECONDS = 1.1f, FROM = 0.4f, TO = 6.0f;
  const ZrvMatch& match = played_.match();
  if (!match.revealed_for(own) || services_.presentation.ui().reduced_motion || match.tick < next_ping_tick_)
    return;
  next_ping_tick_ = match.tick + PING_TICKS;
  services_.mixer.play(ping_, {.volume_db = -12.0f});
  for (const auto& actor : match.actors) {
    if (!actor->alive() || !match.hostile(own, *actor)) continue;
    auto& ring = add<MeshNode>("Ring", quad_mesh(Vec2f(1.0f), true), ring_);
    ring.set_position(Vec3f(played_.whereabouts().of(*actor).position) + Vec3f(0.0f, 0.08f, 0.0f));
    ring.cast_shadow = false;
    ring.draw_distance = 200.0f;  // its own: weak devices measure it before it grows
    ring.add<Tween>(
        SECONDS,
        [&ring](float part) {
          ring.set_scale(std::lerp(FROM, TO, part));
          ring.transparency = part;
        },
        [&ring] { ring.free_later(); });
  }
}

void SnitchMarks::update(const ZrvActor& own, double tick) {
  show_marks(own, tick);
  hear_snitches(own);
  ping(own);
}

}  // namespace zrv
