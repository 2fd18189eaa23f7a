#include "client/link/live_match.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "base/json.h"
#include "base/log.h"
#include "client/quality/frame_profile.h"

namespace zrv {

namespace {

// What the player does with his view, his knees and a grenade; the server has heard of less.
struct Stance {
  double yaw = 0.0;
  double pitch = 0.0;
  bool crouched = false;
  int cook_tick = -1;
};

Stance stance_of(const ZrvActor& actor) {
  return {actor.yaw, actor.pitch, actor.crouched, actor.cook_tick};
}

void take_stance(ZrvActor& actor, const Stance& stance) {
  actor.yaw = stance.yaw;
  actor.pitch = stance.pitch;
  actor.crouched = stance.crouched;
  actor.cook_tick = stance.cook_tick;
}

// What the match will do when the command arrives: it waits between two throws, and a new life begins with
// empty hands.
void hold_grenade(ZrvActor& actor, const Command& told, bool active) {
  const auto tick = static_cast<int>(told.tick);
  if (!actor.alive())
    actor.grenade_latch = false;
  else if (actor.cook(told.grenade && active, tick))
    actor.next_grenade_tick = tick + ZrvRules::GRENADE_COOLDOWN_TICKS;
}

// A press that is older has lost its meaning.
constexpr int MAX_TICKS_UNSENT = 5;

}  // namespace

LiveMatch::LiveMatch(ZrvOnlineClient& client, const Clock& clock, const Content& content, ZrvLocalFeel* feel,
                     const GameLoadout& own)
    : world(content, {}),
      client_(client),
      clock_(clock),
      own_id_(client.actor_id()),
      replica_(world),
      whereabouts_(world, feel, &interpolation_) {
  replica_.local_loadout = own;
  snapshots_ = client_.snapshot_received.connect([this](const Snapshot& snapshot) {
    if (interpolation_.push(snapshot, now_ms())) waiting_.push_back(snapshot);
  });
}

bool LiveMatch::cut_off() const {
  constexpr std::int64_t MOMENT_MS = 1000;
  return !client_.closed() && client_.silence_ms() > MOMENT_MS;
}

void LiveMatch::take_news() {
  if (!waiting_.empty()) {
    const ZrvFrameProfile::Measured measured(client_.profile(), "snapshot_apply");
    // Every snapshot counts: it may bring a name or a look that the next ones leave out.
    for (const Snapshot& snapshot : std::exchange(waiting_, {})) apply(snapshot);
  }
  if (!fighter()) whereabouts_.tick();
}

void LiveMatch::apply(const Snapshot& snapshot) {
  const auto state = std::ranges::find(snapshot.actors, own_id_, &ActorState::actor_id);
  const bool present = state != snapshot.actors.end();
  if (!present) prediction_.reset();  // its fighter goes with the next line
  const Stance stance = prediction_ ? stance_of(*fighter()) : Stance{};
  const std::int64_t began_us = clock_.us();
  if (const int created = replica_.apply(snapshot, own_id_); created > 0 && client_.traced())
    print_diagnostic({{"zrv_stage", "snapshot_actor_setup"},
                      {"duration_ms", static_cast<double>(clock_.us() - began_us) / 1000.0},
                      {"created", created}});
  if (!present) return;
  ZrvActor& actor = *world.get_actor(own_id_);
  if (prediction_ && state->life_id == actor.life_id) take_stance(actor, stance);
  if (!prediction_) prediction_.emplace(actor);
  const ZrvFrameProfile::Measured measured(client_.profile(), "reconcile");
  prediction_->reconcile(*state);
}

void LiveMatch::act(const Command& command) {
  if (world.phase == Phase::finishing) return whereabouts_.tick(fighter());
  // The server remembers where everybody was before each tick.
  const std::int64_t seen = std::llround(interpolation_.render_tick()) + 1;
  const Command whole = unsent_ ? ZrvRules::with_presses(command, *unsent_) : command;
  const bool sent = client_.send_command(whole, seen);
  ticks_unsent_ = sent ? 0 : ticks_unsent_ + 1;
  unsent_ = sent || ticks_unsent_ > MAX_TICKS_UNSENT ? std::nullopt : std::optional(whole);
  ZrvActor* own = fighter();
  if (!own) return;
  const ZrvFrameProfile::Measured measured(client_.profile(), "predict");
  hold_grenade(*own, client_.last_command(), world.phase == Phase::active);
  const bool steps = sent ? prediction_->predict(client_.last_command()) : prediction_->run_on();
  whereabouts_.tick(own, steps ? prediction_->came_from() : own->position());
}

int LiveMatch::next_tick() const {
  return std::max(world.tick, static_cast<int>(client_.last_command().tick)) + 1;
}

void LiveMatch::frame(double seconds, double tick_fraction) {
  const ZrvFrameProfile::Measured measured(client_.profile(), "remote_interp");
  interpolation_.presentation_tick(now_ms());
  whereabouts_.frame(seconds, tick_fraction);
}

}  // namespace zrv
