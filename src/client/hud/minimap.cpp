#include "client/hud/minimap.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <utility>
#include <vector>

#include "client/menu/colors.h"
#include "engine/ui/polygons.h"
#include "sim/map/map_data.h"

namespace zrv::ZrvHudWidgets {
namespace {

constexpr Color WHITE;
constexpr Color REVEAL{1.0f, 0.25f, 0.2f};

Vec2f towards(float angle) {
  return {std::cos(angle), std::sin(angle)};
}

}  // namespace

Minimap::Minimap(const Clock& clock, std::string name) : Control(std::move(name)), clock_(clock) {
  filter = Filter::ignore;
}

void Minimap::show_radar(Radar radar) {
  radar_ = std::move(radar);
  queue_redraw();
}

void Minimap::on_draw(Canvas& canvas) {
  const float radius = size().x * 0.5f;
  canvas.disc(middle(), radius, Color{0.02f, 0.03f, 0.05f, 0.62f});
  if (!radar_.map) return canvas.ring(middle(), radius - 1.0f, EDGE, 2.0f);
  draw_walls(canvas);
  draw_zones(canvas);
  for (const Radar::Spot& car : radar_.cars)
    canvas.rect({middle() + car.at - Vec2f(5.0f, 9.0f), {10.0f, 18.0f}}, mix(car.color, WHITE, 0.2f));
  draw_fighters(canvas);
  if (radar_.revealed) draw_sweep(canvas);
  const float pulse = std::sin(static_cast<float>(clock_.ms() % 100'000) / 150.0f);
  for (const Radar::Spot& car : radar_.cars)
    canvas.ring(middle() + car.at, 12.0f, car.color.alpha(0.6f + 0.4f * pulse), 2.0f);
  canvas.polygon(std::array{middle() + Vec2f(0.0f, -9.0f), middle() + Vec2f(6.5f, 7.0f),
                            middle() + Vec2f(0.0f, 3.5f), middle() + Vec2f(-6.5f, 7.0f)},
                 GOLD);
  canvas.ring(middle(), radius - 1.0f, radar_.revealed ? Color{1.0f, 0.23f, 0.23f, 0.9f} : EDGE,
              radar_.revealed ? 2.5f : 1.6f);
}

void Minimap::draw_walls(Canvas& canvas) const {
  const RadarScope& scope = radar_.scope;
  std::array<Vec2f, 32> rim;
  for (std::size_t i = 0; i < rim.size(); ++i)
    rim[i] = middle() + (scope.radius - 1.0f) * towards(static_cast<float>(i) * Canvas::WHOLE_TURN / 32.0f);
  const auto corners = [&](const MapRect& rect) {
    std::array<Vec2f, 4> found{scope.place({rect.x, 0, rect.z}),
                               scope.place({rect.x + rect.width, 0, rect.z}),
                               scope.place({rect.x + rect.width, 0, rect.z + rect.depth}),
                               scope.place({rect.x, 0, rect.z + rect.depth})};
    return found;
  };
  for (const MapShape& shape : radar_.map->minimap_shapes) {
    if (!scope.reaches(shape.rect)) continue;
    std::array<Vec2f, 4> wall = corners(shape.rect);
    const bool whole = std::ranges::all_of(wall, [&](const Vec2f& at) { return scope.holds(at, 1.0f); });
    for (Vec2f& corner : wall) corner += middle();
    const Color tone =
        shape.kind == "building" ? Color{0.55f, 0.52f, 0.48f, 0.55f} : Color{0.42f, 0.44f, 0.46f, 0.42f};
    if (whole)
      canvas.polygon(wall, tone);
    else if (const std::vector<Vec2f> part = cut_to(wall, rim); part.size() >= 3)
      canvas.polygon(part, tone);
  }
  const Vec2& half = radar_.map->half;
  std::array<Vec2f, 4> border = corners({-half.x, -half.y, 2.0 * half.x, 2.0 * half.y});
  for (Vec2f& corner : border) corner = middle() + scope.kept(corner, 1.0f);
  canvas.polyline(border, WHITE.alpha(0.25f), 1.5f, true);
}

void Minimap::draw_zones(Canvas& canvas) const {
  constexpr std::string_view LETTERS[] = {"A", "B", "C"};
  const float radius = radar_.scope.radius;
  const Font font = Font{}.sized(std::max(11.0f, std::floor(0.15f * radius)) * text_scale());
  for (std::size_t i = 0; i < std::size(LETTERS); ++i) {
    const Vec2f at = middle() + radar_.zones[i].at;
    canvas.disc(at, 0.8f * font.size, radar_.zones[i].color.alpha(0.7f));
    canvas.text(at + font.size * Vec2f(-0.32f, 0.36f), LETTERS[i], font, WHITE);
  }
}

void Minimap::draw_fighters(Canvas& canvas) const {
  for (const Radar::Spot& fighter : radar_.fighters) {
    const float size = fighter.enemy ? 5.5f : 4.5f;
    canvas.disc(middle() + fighter.at, size, fighter.color);
    canvas.ring(middle() + fighter.at, size, Color{0.0f, 0.0f, 0.0f, 0.7f}, 1.2f);
  }
}

// A beam goes round for as long as everybody is seen.
void Minimap::draw_sweep(Canvas& canvas) const {
  constexpr float STEP = 0.07f, WEDGES = 10.0f;
  const float angle = std::fmod(static_cast<float>(clock_.ms() % 1'000'000) * 0.0024f, Canvas::WHOLE_TURN);
  const auto end = [&](float at) { return middle() + (radar_.scope.radius - 2.0f) * towards(at); };
  for (float k = 0.0f; k < WEDGES; k += 1.0f)
    canvas.polygon(std::array{middle(), end(angle - STEP * k), end(angle - STEP * (k + 1.0f))},
                   REVEAL.alpha(0.22f * (1.0f - k / WEDGES)));
  canvas.line(middle(), end(angle), Color{1.0f, 0.35f, 0.3f, 0.8f}, 2.0f);
}

}  // namespace zrv::ZrvHudWidgets
