#include "client/played/remote_interpolation.h"

#include <algorithm>
#include <cmath>

#include "sim/wire/snapshot.h"

namespace zrv {

namespace {

constexpr std::size_t MAX_HISTORY = 8;
constexpr double TICKS_PER_SECOND = 30.0;
constexpr double SAFETY_MS = 16.0;   // a frame may come that late
constexpr double MAX_GAP = 8.0;      // ticks; a greater one is jumped over
constexpr double MAX_STEP = 0.25;    // seconds that one step of the play clock makes up for
constexpr double CATCH_UP = 2.0;     // share of the gap that is closed in a second
constexpr double STARVED_AT = 0.25;  // ticks past the newest snapshot

double rounded(double value) {
  return std::round(value * 10.0) / 10.0;
}

}  // namespace

InterpolatedPose between(const InterpolatedPose& left, const InterpolatedPose& right, double part) {
  InterpolatedPose pose = right;
  pose.position = glm::mix(left.position, right.position, part);
  pose.velocity = glm::mix(left.velocity, right.velocity, part);
  pose.yaw = wrap_angle(left.yaw + wrap_angle(right.yaw - left.yaw) * part);
  pose.pitch = std::lerp(left.pitch, right.pitch, part);
  return pose;
}

bool ZrvRemoteInterpolation::push(const Snapshot& snapshot, double now_ms) {
  if (snapshot.tick <= latest_tick_ || now_ms < 0) return false;
  std::map<int, History> next;
  for (const ActorState& state : snapshot.actors) {
    History& history = next[state.actor_id];
    const auto known = histories_.find(state.actor_id);
    if (known != histories_.end()) {
      const int life = known->second.back().life_id;
      if (state.life_id < life) return false;
      if (state.life_id == life) history = known->second;
    }
    history.push_back({.tick = snapshot.tick,
                       .life_id = state.life_id,
                       .position = state.position,
                       .velocity = state.health > 0 ? state.velocity : Vec3{0.0},
                       .yaw = state.yaw,
                       .pitch = state.pitch});
    if (history.size() > MAX_HISTORY) history.erase(history.begin());
  }
  histories_ = std::move(next);
  latest_tick_ = snapshot.tick;
  note_arrival(snapshot.tick, now_ms);
  return true;
}

void ZrvRemoteInterpolation::note_arrival(int tick, double now_ms) {
  offsets_.push_back(tick * TICK_MS - now_ms);
  if (offsets_.size() > OFFSET_WINDOW) offsets_.erase(offsets_.begin());
  std::vector<double> sorted = offsets_;
  std::ranges::sort(sorted);
  clock_offset_ms_ = sorted.back();
  jitter_ms_ = clock_offset_ms_ - sorted[sorted.size() / 10];
  delay_ms_ = std::clamp(SNAPSHOT_INTERVAL_MS + jitter_ms_ + SAFETY_MS, MIN_DELAY_MS, MAX_DELAY_MS);
}

double ZrvRemoteInterpolation::presentation_tick(double now_ms) {
  if (latest_tick_ < 0) return -1.0;
  const double end = latest_tick_ + EXTRAPOLATE_TICKS;
  // Held at the end, or every frame of a silence would count as a jump.
  const double target = std::min(end, (now_ms + clock_offset_ms_ - delay_ms_) / TICK_MS);
  const double elapsed = std::clamp((now_ms - play_ms_) / 1000.0, 0.0, MAX_STEP);
  if (play_ == NEVER) {
    play_ = target;
  } else if (target - play_ > MAX_GAP) {
    play_ = target;
    ++snapped_;
  } else if (play_ - target > MAX_GAP) {
    play_ += TICKS_PER_SECOND / 2 * elapsed;
  } else {
    const double next = play_ + TICKS_PER_SECOND * elapsed;
    play_ = std::max(play_, next + (target - next) * std::min(1.0, CATCH_UP * elapsed));
  }
  ++presented_frames_;
  if (play_ > latest_tick_ + STARVED_AT) ++starved_frames_;
  play_ms_ = now_ms;
  play_ = std::min(play_, end);
  return play_;
}

double ZrvRemoteInterpolation::render_tick() const {
  return play_ == NEVER ? latest_tick_ : std::min<double>(latest_tick_, play_);
}

std::optional<InterpolatedPose> ZrvRemoteInterpolation::presented(int actor_id) const {
  return play_ == NEVER ? std::nullopt : sample(actor_id, play_, EXTRAPOLATE_TICKS);
}

std::optional<InterpolatedPose> ZrvRemoteInterpolation::sample(int actor_id, double tick,
                                                               double max_extrapolation) const {
  const auto found = histories_.find(actor_id);
  if (found == histories_.end()) return std::nullopt;
  const History& history = found->second;
  if (tick <= history.front().tick) return history.front();
  const auto right =
      std::ranges::find_if(history, [&](const InterpolatedPose& pose) { return pose.tick >= tick; });
  if (right != history.end()) {
    const auto left = right - 1;
    return between(*left, *right, (tick - left->tick) / (right->tick - left->tick));
  }
  InterpolatedPose pose = history.back();
  const double ahead = std::min(tick - pose.tick, max_extrapolation) / TICKS_PER_SECOND;
  pose.position += Vec3{pose.velocity.x, 0.0, pose.velocity.z} * ahead;
  if (tick - pose.tick >= max_extrapolation) pose.velocity = Vec3{0.0};  // or he would run on the spot
  return pose;
}

ZrvRemoteInterpolation::Stats ZrvRemoteInterpolation::stats() const {
  return {.interp_delay_ms = rounded(delay_ms_),
          .jitter_ms = rounded(jitter_ms_),
          .starved_frames = starved_frames_,
          .presented_frames = presented_frames_,
          .interp_snaps = snapped_};
}

}  // namespace zrv
