#include "client/link/live_match.h"

#include <algorithm>
#include <utility>

namespace zrv {

namespace {

struct Stance {
  double yaw = 0.0;
  double pitch = 0.0;
  bool crouched = false;
};

Stance stance_of(const ZrvActor& actor) {
  return {actor.yaw, actor.pitch, actor.crouched};
}

void take_stance(ZrvActor& actor, const Stance& stance) {
  actor.yaw = stance.yaw;
  actor.pitch = stance.pitch;
  actor.crouched = stance.crouched;
}

// A press that is older has lost its meaning.
constexpr int MAX_TICKS_UNSENT = 5;

Command with_presses(Command command, const Command& unsent) {
  command.jump |= unsent.jump;
  command.reload |= unsent.reload;
  command.interact |= unsent.interact;
  command.medkit |= unsent.medkit;
  if (command.call_in == CallIn::none) command.call_in = unsent.call_in;
  return command;
}

}  // namespace

LiveMatch::LiveMatch(ZrvOnlineClient& client, const Clock& clock, const Content& content,
                     const GameLoadout& own)
    : world(content, {}), client_(client), clock_(clock), own_id_(client.actor_id()), replica_(world) {
  replica_.local_loadout = own;
  snapshots_ = client_.snapshot_received.connect([this](const Snapshot& snapshot) {
    if (interpolation_.push(snapshot, clock_.ms())) waiting_.push_back(snapshot);
  });
}

void LiveMatch::take_snapshots() {
  // All of them: each may bring a name or a look that the next ones leave out.
  for (const Snapshot& snapshot : std::exchange(waiting_, {})) apply(snapshot);
}

void LiveMatch::apply(const Snapshot& snapshot) {
  const auto state = std::ranges::find(snapshot.actors, own_id_, &ActorState::actor_id);
  const bool present = state != snapshot.actors.end();
  if (!present) prediction_.reset();  // its fighter goes with the next line
  const Stance stance = prediction_ ? stance_of(*fighter()) : Stance{};
  replica_.apply(snapshot, own_id_);
  if (!present) return;
  ZrvActor& actor = *world.get_actor(own_id_);
  // What the player does with his view and his knees is further on than what the server has heard of it.
  if (prediction_ && state->life_id == actor.life_id) take_stance(actor, stance);
  if (!prediction_) prediction_.emplace(actor);
  prediction_->reconcile(*state);
}

bool LiveMatch::act(const Command& command) {
  const auto seen = static_cast<std::int64_t>(std::max(0.0, interpolation_.render_tick(clock_.ms())));
  const Command whole = unsent_ ? with_presses(command, *unsent_) : command;
  if (!client_.send_command(whole, seen)) {
    unsent_ = ++ticks_unsent_ <= MAX_TICKS_UNSENT ? std::optional(whole) : std::nullopt;
    return false;
  }
  unsent_.reset();
  ticks_unsent_ = 0;
  if (prediction_) prediction_->predict(client_.last_command());
  return true;
}

int LiveMatch::tick() const {
  return std::max(world.tick, static_cast<int>(client_.last_command().tick)) + 1;
}

void LiveMatch::present() {
  const double tick = interpolation_.presentation_tick(clock_.ms());
  if (tick < 0.0) return;
  for (const auto& actor : world.actors) {
    if (actor->actor_id == own_id_) continue;
    const auto pose = interpolation_.sample(actor->actor_id, tick, ZrvRemoteInterpolation::EXTRAPOLATE_TICKS);
    if (!pose) continue;
    actor->place(pose->position, pose->velocity, actor->grounded());
    actor->yaw = pose->yaw;
    actor->pitch = pose->pitch;
  }
}

}  // namespace zrv
