#include "client/menu/team_shape.h"

#include <algorithm>
#include <array>
#include <utility>

namespace zrv {

ZrvTeamShape::ZrvTeamShape(std::string name, Team team, float side) : Control(std::move(name)), side_(side) {
  filter = Filter::ignore;
  set_align(Align::centre, Align::centre);
  set_team(team);
}

void ZrvTeamShape::set_team(Team team) {
  team_ = team;
  notes.accessible_name = team == Team::red ? "RED square" : "BLUE triangle";
  queue_redraw();
}

void ZrvTeamShape::on_draw(Canvas& canvas) {
  constexpr Color LIGHT = Color::hex(0xf2f4f7);
  const Vec2f centre = size() * 0.5f;
  const float half = 0.4f * std::min(size().x, size().y);
  if (team_ == Team::red) return canvas.rect({centre - half, Vec2f(2.0f * half)}, LIGHT);
  canvas.polygon(
      std::array{centre + Vec2f{0.0f, -half}, centre + Vec2f{half, half}, centre + Vec2f{-half, half}},
      LIGHT);
}

}  // namespace zrv
