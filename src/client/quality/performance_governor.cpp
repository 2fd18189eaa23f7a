#include "client/quality/performance_governor.h"

#include <algorithm>

#include "base/json.h"
#include "base/log.h"

namespace zrv {
namespace {

constexpr std::int64_t SECOND_MS = 1000;
constexpr std::int64_t SETTLES_MS = 15000;  // what a match needs to begin or to go on says nothing
constexpr float LIGHT_FADE = 16.0f;

int cap_for_level(int level) {
  return level >= 2 ? ZrvPerformanceGovernor::SAVER_FPS : ZrvPerformanceGovernor::TARGET_FPS;
}

// The flash of a gun is short, and the player's answer.
bool spared(const Light& light) {
  return light.parent() && light.parent()->name().starts_with("Muzzle");
}

}  // namespace

ZrvPerformanceGovernor::ZrvPerformanceGovernor(const Clock& clock, const Features& features,
                                               const Turns& turns)
    : clock_(clock), features_(features), turns_(turns) {
  if (features_.mobile) cap(TARGET_FPS);
}

void ZrvPerformanceGovernor::frame(Stage* world, bool played) {
  const std::int64_t now = now_ms();
  if (now < next_ms_) return;
  next_ms_ = now + SECOND_MS;
  if (!world) {
    watched_ = {};
    if (std::exchange(watches_, false)) reset();
    if (features_.mobile && forced_ < 2) cap(SAVER_FPS);
    return;
  }
  if (watched_.get() != world) {
    watched_ = *world;
    watches_ = true;
    since_ms_ = now;
    reset();
  }
  if (!played) since_ms_ = now;
  const int frames = turns_.frames.last_second();  // 0: nobody counts them
  if (auto_enabled && frames > 0 && now - since_ms_ > SETTLES_MS) sample(frames);
}

// A desktop that had one slow match is not slow for ever.
void ZrvPerformanceGovernor::reset() {
  if (features_.mobile)
    cap(TARGET_FPS);
  else if (level_ >= 2)
    cap(0);
  level_ = 0;
  samples_.clear();
  base_scale_.reset();
  if (forced_ > 0) force(forced_);
}

void ZrvPerformanceGovernor::sample(double frames_a_second) {
  samples_.push_back(frames_a_second);
  if (samples_.size() > WINDOW) samples_.erase(samples_.begin());
  if (samples_.size() < WINDOW || level_ > 1) return;
  std::vector<double> sorted = samples_;
  std::ranges::sort(sorted);
  double least = STEP_FPS[static_cast<std::size_t>(level_)];
  if (const int most = turns_.frames.most; most > 0) least = std::min(least, most - 4.0);
  if (sorted[WINDOW / 2] < least) step_down();
}

void ZrvPerformanceGovernor::step_down() {
  samples_.clear();
  if (++level_ == 1) lighten();
  if (features_.mobile || level_ >= 2) cap(cap_for_level(level_));
  if (features_.debug)
    print_diagnostic({{"level", level_}, {"max_fps", turns_.frames.most}, {"zrv_stage", "perf_step"}});
}

void ZrvPerformanceGovernor::lighten() {
  constexpr float LEAST_SCALE = 0.5f, LESS = 0.85f;
  Stage& stage = *world();
  if (!base_scale_) base_scale_ = stage.quality.scale;
  stage.quality.scale = std::max(LEAST_SCALE, LESS * *base_scale_);
  stage.environment->glow.on = false;
  // A lean world has fewer lamps already.
  if (!turns_.quality.lean_active()) ZrvQualityProfiles::fade_lights(stage, LIGHT_FADE);
  for (Light* light : stage.all<Light>())
    if (light->kind == Light::Kind::spot && !spared(*light)) light->hide();
}

void ZrvPerformanceGovernor::force(int level) {
  forced_ = std::clamp(level, 0, 2);
  const bool phone = features_.mobile;
  if (forced_ == 2 && world())
    turns_.quality.apply(*world(), QualityTier::low, ZrvQualityProfiles::lean_requested(features_));
  if (forced_ > 0 && level_ == 0 && world()) {
    lighten();
    level_ = 1;
  }
  if (forced_ == 2) {
    level_ = 2;
    cap(SAVER_FPS);
  } else if (forced_ == 1) {
    level_ = std::min(level_, 1);
    if (phone) cap(WARM_FPS);
  } else if (level_ == 2) {
    level_ = 1;
    cap(phone ? TARGET_FPS : 0);
  } else if (phone && turns_.frames.most == WARM_FPS) {
    cap(TARGET_FPS);
  }
}

}  // namespace zrv
