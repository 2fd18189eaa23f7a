#include "client/assist/cover_run.h"

#include <algorithm>
#include <cmath>

#include "base/clock.h"
#include "base/features.h"
#include "base/settings.h"
#include "client/quality/frame_profile.h"
#include "engine/scene/shapes.h"
#include "engine/text/text_catalog.h"
#include "sim/actor/actor.h"
#include "sim/bots/aim.h"

namespace zrv {
namespace {

// clang-format off
constexpr Color LOOKS[] = {
  // In the order of RunTarget::Kind.
  {0.35f, 0.95f, 0.45f, 0.85f},
  {1.0f,  0.62f, 0.2f,  0.85f},
  {1.0f,  0.84f, 0.3f,  0.9f},
  {1.0f,  0.3f,  0.25f, 0.9f},
  // What the player has chosen, and where he is running.
  {1.0f,  1.0f,  1.0f,  0.95f},
  {0.4f,  0.85f, 1.0f,  0.95f},
};
// clang-format on
constexpr std::size_t SELECTED = 4, DESTINATION = 5;

MaterialPtr marker_look(const Color& color) {
  const MaterialPtr look = plain_material(color);
  look->blend = Material::Blend::alpha;
  look->lit = false;
  return look;
}

}  // namespace

ZrvCoverRun::ZrvCoverRun(const Around& around)
    : Node3D("CoverRun"),
      around_(around),
      enabled_(Settings(around.services.user_files, std::string(PREFS_PATH)).get("cover_run", "enabled") ==
               true),
      prompt_(add<Text3D>("CoverRunPrompt")) {
  for (const Color& color : LOOKS) looks_.push_back(marker_look(color));
  const MeshPtr ring = torus_mesh(0.34f, 0.46f, 24, 4), arrow = prism_mesh({0.36f, 0.36f, 0.06f});
  for (Marker& marker : markers_) {
    marker.ring = &add<MeshNode>("CoverMarker", ring);
    marker.arrow = &marker.ring->add<MeshNode>("Facing", arrow);
    marker.arrow->set_position({0.0f, 0.05f, -0.62f});
    marker.arrow->set_rotation(0.0f, -0.5f * static_cast<float>(PI));
    marker.ring->cast_shadow = marker.arrow->cast_shadow = false;
  }
  prompt_.font.size = 40.0f;
  prompt_.color = Color::hex(0xffd76a);
  prompt_.outline.width = 10.0f;
  prompt_.depth_test = false;
  hide();
  hear(around_.toggle.pressed, [this] {
    set_enabled(!enabled_);
    around_.router.mark_touch();
  });
  show_switch();
}

bool ZrvCoverRun::active() const {
  const ZrvActor* fighter = around_.played.fighter();
  return enabled_ && third_person() && fighter && fighter->alive();
}

void ZrvCoverRun::drive(Command& command) {
  if (active())
    runner_.drive(command, around_.played.match(), *around_.played.fighter());
  else
    runner_.cancel();
}

void ZrvCoverRun::on_frame(double /*seconds*/) {
  constexpr int REFRESH_FRAMES = 6;
  const auto measured = around_.services.profile.measure("cover_run");
  const bool now_active = active();
  if (now_active != shown()) show(now_active);
  if (!now_active) return selected_.reset();
  if (++frames_ % REFRESH_FRAMES == 0 || targets_.empty()) refresh_targets();
  present();
}

void ZrvCoverRun::refresh_targets() {
  std::vector<RunTarget> chosen;
  if (selected_) chosen.push_back(*selected_);
  if (const auto& destination = runner_.destination();
      destination && !(selected_ && selected_->same(*destination)))
    chosen.push_back(*destination);
  targets_ = find_run_targets(
      around_.played.match(), *around_.played.fighter(),
      [this](const Vec3& point) { return around_.camera.sees(Vec3f(point)); }, chosen);
}

// --- What is seen

const char* ZrvCoverRun::how_to_run() const {
  if (around_.router.active_input() == ActiveInput::gamepad) return "Click the right stick again to run";
  const bool touch = around_.router.using_touch() || around_.services.features.mobile;
  return touch ? "Tap again to run" : "Press F again to run";
}

void ZrvCoverRun::present() {
  const std::int64_t now = around_.services.clock.ms();
  const float pulse = 0.5f + 0.5f * static_cast<float>(std::sin(static_cast<double>(now) / 160.0));
  for (std::size_t i = 0; i < markers_.size(); ++i) {
    markers_[i].ring->show(i < targets_.size());
    if (i < targets_.size()) present_marker(markers_[i], targets_[i], pulse);
  }
  prompt_.show(selected_.has_value());
  if (!selected_) return;
  prompt_.text = around_.services.texts.message(how_to_run());
  const Vec3f at = Vec3f(selected_->position) + Vec3f(0.0f, 1.4f, 0.0f);
  prompt_.set_position(at);
  // The prompt is as large on the screen from everywhere.
  prompt_.set_scale(std::max(1.0f, glm::distance(at, around_.camera.world_position()) / 5.0f));
}

void ZrvCoverRun::present_marker(const Marker& marker, const RunTarget& target, float pulse) const {
  const auto& destination = runner_.destination();
  auto look = static_cast<std::size_t>(target.kind);
  float scale = target.kind == RunTarget::Kind::zone ? 1.6f : 1.0f;
  if (selected_ && selected_->same(target)) {
    look = SELECTED;
    scale = 1.25f + 0.15f * pulse;
  } else if (destination && destination->same(target)) {
    look = DESTINATION;
    scale = 1.1f + 0.1f * pulse;
  }
  marker.ring->material = marker.arrow->material = looks_[look];
  marker.ring->set_position(Vec3f(target.position) + Vec3f(0.0f, 0.06f, 0.0f));
  marker.ring->set_rotation(target.is_cover() ? static_cast<float>(BotAim::yaw_along(target.facing)) : 0.0f);
  marker.ring->set_scale(scale);
  marker.arrow->show(target.is_cover());
}

}  // namespace zrv
