// The light of lamps that never change, worked out for the whole ground with the shadows that walls and cars
// throw in it. The game reads it where it would otherwise add up the lamps.
#include <algorithm>
#include <cmath>
#include <glm/common.hpp>
#include <glm/geometric.hpp>

#include "assets/street/setting.h"
#include "assets/street/street.h"

namespace zrv::assets {
namespace {

constexpr float BRIGHTEST = 4;    // light that the picture can hold
constexpr float BEYOND = 3;       // metres of street behind the walls
constexpr int STEPS_A_METRE = 8;  // of the finished picture
constexpr int COARSE = 2;         // light changes slowly: it is worked out for every second place

// The plan of one solid that stands on the ground.
struct Foot {
  glm::vec2 middle, half, along;
  float high;

  float distance(glm::vec2 at) const {
    const glm::vec2 off = at - middle;
    const glm::vec2 side{glm::dot(off, along), glm::dot(off, glm::vec2(-along.y, along.x))};
    return glm::length(glm::max(glm::abs(side) - half, 0.0f));
  }
};

std::vector<Foot> feet_of(const ZrvArena& arena) {
  std::vector<Foot> feet;
  for (const ArenaPiece& piece : arena.pieces()) {
    const glm::vec3 size(piece.size), centre(piece.centre), x(piece.axes.x);
    if (piece.axes.y.y < 0.999 || centre.y - size.y / 2 > 0.3f || centre.y + size.y / 2 < 0.2f) continue;
    feet.push_back({{centre.x, centre.z}, glm::vec2(size.x, size.z) / 2.0f, {x.x, x.z}, size.y});
  }
  return feet;
}

// How much of the sky a place sees: less in the corner where a wall meets the ground, a little less in the
// whole neighbourhood of a high one.
float openness(const std::vector<Foot>& feet, glm::vec2 at) {
  float open = 1;
  for (const Foot& foot : feet) {
    const float away = foot.distance(at);
    if (away > 8) continue;
    const float high = std::min(foot.high, 3.0f) / 3;
    open = std::min(open, 1 - 0.72f * std::exp(-away / 0.55f) - 0.22f * high * std::exp(-away / 2.2f));
  }
  return open;
}

// Little of the sky's light comes through doors, and none of it under a common roof but by the strip of glass
// over the middle.
float under_roof(const ZrvArena& arena, glm::vec2 at) {
  constexpr float WITHIN = 0.5f;
  const Setting* setting = setting_of(arena.map().id);
  if (setting && setting->beyond == Setting::Beyond::ceiling)
    return glm::mix(1.0f, WITHIN, glm::smoothstep(4.0f, 11.0f, std::abs(at.x)));
  return is_indoors(arena.map(), at) ? WITHIN : 1;
}

// As the game's own lamps light a floor.
float falling(const Node& lamp, glm::vec3 place) {
  const glm::vec3 away = lamp.at - place;
  const float far = std::max(glm::length(away), 0.1f), reach = far / lamp.light->range;
  const float fade = std::max(1 - reach * reach * reach * reach, 0.0f);
  return lamp.light->intensity * fade * fade / far * std::max(away.y / far * 0.85f + 0.15f, 0.0f);
}

// The part of the lamp that the place sees; lamps are as wide as their shades.
float seen_part(const ZrvArena& arena, glm::vec3 lamp, glm::vec3 place) {
  constexpr glm::vec3 SIDES[] = {
      {0, 0, 0}, {0.3f, 0, 0.1f}, {-0.3f, 0, -0.1f}, {0.1f, 0, -0.3f}, {-0.1f, 0, 0.3f}};
  float seen = 0;
  for (const glm::vec3 side : SIDES)
    seen += arena.visible_between(Vec3(place), Vec3(lamp + side)) ? 0.2f : 0.0f;
  return seen;
}

}  // namespace

void add_ground_light(Scene& scene, const ZrvArena& arena) {
  const glm::vec2 corner = -glm::vec2(arena.map().half) - BEYOND, size = -2.0f * corner;
  const std::vector<Node> lamps = scene.baked_lamps();
  // The street goes on behind its gates, under the light that it has before them.
  const glm::vec2 last = glm::vec2(arena.map().half) - 1.1f;
  const auto inside = [&](glm::vec2 at) { return glm::clamp(at, -last, last); };
  const glm::ivec2 wide(size * float(STEPS_A_METRE)), few = wide / COARSE;
  std::vector<glm::vec3> light(std::size_t(few.x * few.y));
  for (int y = 0; y < few.y; y++)
    for (int x = 0; x < few.x; x++) {
      const glm::vec2 at = inside(corner + (glm::vec2(x, y) + 0.5f) * float(COARSE) / float(STEPS_A_METRE));
      const glm::vec3 place{at.x, 0.04f, at.y};
      for (const Node& lamp : lamps)
        if (const float strength = falling(lamp, place); strength > 0.004f)
          light[std::size_t(y * few.x + x)] +=
              lamp.light->colour * strength * seen_part(arena, lamp.at, place);
    }
  const std::vector<Foot> feet = feet_of(arena);
  Image image(wide.x, wide.y);
  image.quality = 82;
  for (int y = 0; y < wide.y; y++)
    for (int x = 0; x < wide.x; x++) {
      const glm::vec2 at = (glm::vec2(x, y) + 0.5f) / float(COARSE) - 0.5f;
      const glm::ivec2 low = glm::clamp(glm::ivec2(glm::floor(at)), glm::ivec2(0), few - 2);
      const glm::vec2 part = glm::clamp(at - glm::vec2(low), 0.0f, 1.0f);
      const auto there = [&](int dx, int dy) {
        return light[std::size_t((low.y + dy) * few.x + low.x + dx)];
      };
      const glm::vec3 sum = glm::mix(glm::mix(there(0, 0), there(1, 0), part.x),
                                     glm::mix(there(0, 1), there(1, 1), part.x), part.y);
      const glm::vec2 plan = corner + (glm::vec2(x, y) + 0.5f) / float(STEPS_A_METRE);
      const float open = (in_gate(arena.map(), plan) ? 1 : openness(feet, plan)) * under_roof(arena, plan);
      image.set(x, y, {to_stored(glm::min(sum / BRIGHTEST, 1.0f)), open});
    }
  scene.add_ground_picture("GroundLight", std::move(image), BRIGHTEST, corner, size);
}

}  // namespace zrv::assets
