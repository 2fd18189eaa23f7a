#include "client/quality/frame_profile.h"

#include <unistd.h>

#include <algorithm>
#include <utility>

#include "engine/scene/node.h"

namespace zrv {
namespace {

constexpr int FIRST = -100000, LAST = 100000;

float milliseconds(std::int64_t us) {
  return static_cast<float>(us) / 1000.0f;
}

}  // namespace

class ZrvFrameProfile::PhysicsProbe : public Node {
 public:
  PhysicsProbe(ZrvFrameProfile& profile, bool first)
      : Node("PhysicsProbe"), profile_(profile), first_(first) {
    set_priority(first ? FIRST : LAST);
  }

 private:
  void on_tick() override {
    if (first_)
      profile_.tick_began_us_ = profile_.now();
    else if (const auto began_us = std::exchange(profile_.tick_began_us_, {}))
      profile_.add("phys_callbacks", *began_us);
  }

  ZrvFrameProfile& profile_;
  const bool first_;
};

class ZrvFrameProfile::FrameProbe : public Node {
 public:
  FrameProbe(ZrvFrameProfile& profile, bool first) : Node("FrameProbe"), profile_(profile), first_(first) {
    set_priority(first ? FIRST : LAST);
  }

 private:
  void on_frame(double) override { first_ ? profile_.open_callbacks() : profile_.close_callbacks(); }

  ZrvFrameProfile& profile_;
  const bool first_;
};

ZrvFrameProfile::ZrvFrameProfile(MainLoop& loop, const Features& features)
    : loop_(loop), enabled_(features.debug) {
  if (!enabled_) return;
  session_ = std::to_string(getpid()) + ":" + std::to_string(now());
  // Each step lasts until the next one begins.
  steps_ = {loop.tick.connect([this] { begin_step(&slowest_tick_); }),
            loop.frame.connect([this](double) { begin_step(&slowest_frame_); }),
            loop.draw.connect([this] { begin_step(nullptr); })};
}

void ZrvFrameProfile::install_probes(Node& owner) {
  if (!enabled_) return;
  for (const bool first : {true, false}) owner.add<PhysicsProbe>(*this, first);
  for (const bool first : {true, false}) owner.add<FrameProbe>(*this, first);
}

void ZrvFrameProfile::sample_frame() {
  const std::int64_t now_us = now();
  if (const auto last_us = std::exchange(last_frame_us_, now_us)) {
    const std::int64_t elapsed_us = now_us - *last_us;
    window_.frame_ms.add(milliseconds(elapsed_us));
    if (window_.interval_first_end_us == 0) window_.interval_first_end_us = now_us;
    window_.interval_last_end_us = now_us;
    if (elapsed_us > 0)
      window_.interval_us.add(elapsed_us);
    else
      ++window_.interval_invalid;
  }
  window_.physics_frames += loop_.ticks() - std::exchange(last_physics_frame_, loop_.ticks());
}

void ZrvFrameProfile::Slowest::add(std::int64_t now_us, std::int64_t step_us) {
  const std::int64_t current = now_us / 1'000'000;
  if (current != std::exchange(second, current)) held_us = std::exchange(growing_us, 0);
  growing_us = std::max(growing_us, step_us);
}

void ZrvFrameProfile::begin_step(Slowest* step) {
  const std::int64_t now_us = now();
  if (step_) step_->add(now_us, now_us - step_began_us_);
  step_ = step;
  step_began_us_ = now_us;
}

void ZrvFrameProfile::open_callbacks() {
  if (callbacks_) ++window_.process_callbacks_unpaired;
  callbacks_ = {now(), loop_.frames()};
}

void ZrvFrameProfile::close_callbacks() {
  const auto span = std::exchange(callbacks_, {});
  if (span && span->frame == loop_.frames())
    window_.process_callbacks_ms.add(milliseconds(now() - span->began_us));
  else
    ++window_.process_callbacks_unpaired;
}

}  // namespace zrv
