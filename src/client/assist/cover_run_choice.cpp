// How the player chooses where to run: by tapping it, or with a key for what lies before him.
#include "base/clock.h"
#include "client/assist/cover_run.h"

namespace zrv {

Vec2f ZrvCoverRun::canvas() const {
  return Vec2f(around_.window.size()) / around_.window.pixels_a_unit;
}

// The target whose marker is seen nearest to that place.
const RunTarget* ZrvCoverRun::pick(const Vec2f& at, float radius) const {
  const RunTarget* best = nullptr;
  for (const RunTarget& target : targets_) {
    const std::optional<Vec2f> seen =
        around_.camera.project(Vec3f(target.position) + Vec3f(0.0f, 0.2f, 0.0f));
    const float distance = seen ? glm::distance(*seen * canvas(), at) : radius;
    if (distance >= radius) continue;
    radius = distance;
    best = &target;
  }
  return best;
}

bool ZrvCoverRun::choose(const Vec2f& at, float radius) {
  const RunTarget* target = pick(at, radius);
  if (!target) return false;
  if (selected_ && selected_->same(*target)) {
    runner_.start(around_.played.match(), *around_.played.fighter(), *target);
    selected_.reset();
  } else {
    selected_ = *target;
  }
  return true;
}

bool ZrvCoverRun::choose_ahead() {
  if (!active()) return false;
  if (targets_.empty()) refresh_targets();
  return choose(canvas() * 0.5f, 0.35f * canvas().y);
}

// Keys and buttons that the player has bound to something else do only that.
bool ZrvCoverRun::on_input(const InputEvent& event) {
  const ZrvInputRouter& router = around_.router;
  if (!event.pressed || event.repeat || !router.enabled() || !router.focused()) return false;
  const ZrvInputPreferences& bound = router.preferences;
  if (event.is_key('B') && third_person() && !bound.bindings.holds('B')) set_enabled(!enabled_);
  if (event.is_key('F') && !bound.bindings.holds('F')) choose_ahead();
  // A click that finds a target doesn't also crouch.
  return event.is_button(PadButton::right_stick) && event.device == router.controlling_device() &&
         !bound.gamepad_bindings.holds(PadButton::right_stick) && choose_ahead();
}

bool ZrvCoverRun::on_unhandled_input(const InputEvent& event) {
  constexpr std::int64_t TAP_MS = 320;
  constexpr float TAP_SLOP = 26.0f, PICK_RADIUS = 80.0f;
  if (event.kind != InputEvent::Kind::touch || !around_.router.enabled()) return false;
  const std::int64_t now = around_.services.clock.ms();
  if (event.pressed) {
    presses_[event.device] = {event.position, now};
    return false;
  }
  const auto found = presses_.extract(event.device);
  if (!found || !active()) return false;
  const Press& press = found.mapped();
  if (now - press.ms <= TAP_MS && glm::distance(event.position, press.at) <= TAP_SLOP)
    choose(event.position, PICK_RADIUS);
  return false;
}

}  // namespace zrv
