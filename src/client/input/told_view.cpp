#include "client/input/told_view.h"

#include <algorithm>

#include "sim/heavy/geometry.h"
#include "sim/rules/command.h"

namespace zrv {
namespace {

double step(double way) {
  return std::clamp(way, -ZrvRules::TURN_PER_TICK, ZrvRules::TURN_PER_TICK);
}

// One tick's turn, each axis for itself and yaw the short way.
ViewAngles toward(const ViewAngles& from, const ViewAngles& to) {
  const double yaw = wrap_angle(to.yaw - from.yaw), pitch = to.pitch - from.pitch;
  const double yaw_step = step(yaw), pitch_step = step(pitch);
  return {yaw_step == yaw ? to.yaw : wrap_angle(from.yaw + yaw_step),
          pitch_step == pitch ? to.pitch : from.pitch + pitch_step};
}

}  // namespace

ViewAngles turned(const ViewAngles& view, const Vec2& by) {
  return {wrap_angle(view.yaw - by.x),
          std::clamp(view.pitch - by.y, -ZrvRules::MAX_PITCH, ZrvRules::MAX_PITCH)};
}

ViewAngles within_arc(const ViewAngles& view, const std::optional<double>& mount_yaw) {
  if (!mount_yaw) return view;
  return {ZrvHeavy::clamp_yaw(view.yaw, *mount_yaw), ZrvHeavy::clamp_pitch(view.pitch)};
}

void ToldView::start(const ViewAngles& view) {
  told_ = view;
  cease_fire();
}

void ToldView::aim(const ViewAngles& seen) {
  if (!shot_) shot_ = seen;
}

void ToldView::cease_fire() {
  shot_.reset();
  fire_ticks_ = 0;
}

ToldView::Told ToldView::next(const ViewAngles& view, bool fire, const std::optional<double>& mount_yaw) {
  if (fire) ++fire_ticks_;
  const ViewAngles target = within_arc(shot_.value_or(view), mount_yaw);
  // A fighter who mounts a gun is turned into its arc at once.
  told_ = toward(within_arc(told_, mount_yaw), target);
  if (shot_ && told_ != target) return {told_, false};
  shot_.reset();
  const bool fires = fire_ticks_ > 0;
  if (fires) --fire_ticks_;
  return {told_, fires};
}

}  // namespace zrv
