#include <cmath>
#include <glm/gtc/quaternion.hpp>

#include "assets/lib/noise.h"
#include "assets/street/lamps.h"
#include "assets/street/neon.h"
#include "assets/street/street.h"

namespace zrv::assets {
namespace {

constexpr float PI = 3.14159265f;
constexpr std::uint32_t SODIUM = 0xffb468, COOL = 0xcfe0ff;

}  // namespace

Light glow(std::uint32_t colour, float energy, float range) {
  return {.colour = to_linear(hex(colour)), .intensity = energy, .range = range};
}

void add_lantern(Scene& scene, std::string name, glm::vec3 at, glm::vec3 a, glm::vec3 b, std::uint32_t colour,
                 float energy) {
  const auto wire = [&](glm::vec3 end) {
    scene.add("Things", Look::plain,
              coloured(pipe(std::array{at + glm::vec3(0, 0.5f, 0), end}, 0.016f, 3), thin(0x0c0d10)));
  };
  wire(a);
  if (b != a) wire(b);
  scene.add("Things", Look::metal, coloured(cone(0.42f, 0.08f, 0.35f, 14), tint(0x23272c)),
            moved_to(at + glm::vec3(0, 0.15f, 0)));
  scene.add("Things", colour == COOL ? Look::white : Look::warm, ball({0.26f, 0.14f, 0.26f}, 12, 4),
            moved_to(at + glm::vec3(0, 0.12f, 0)));
  scene.lamp(std::move(name), glow(colour, energy, 15), at - glm::vec3(0, 0.3f, 0));
}

void add_festoon(Scene& scene, glm::vec3 a, glm::vec3 b) {
  std::vector<glm::vec3> wire;
  constexpr int BULBS = 16;
  for (int i = 0; i <= BULBS; i++) {
    const float t = float(i) / BULBS;
    wire.push_back(glm::mix(a, b, t) - glm::vec3(0, 1.3f * std::sin(PI * t), 0));
  }
  scene.add("Things", Look::plain, coloured(pipe(wire, 0.016f, 3), thin(0x0c0d10)));
  for (int i = 1; i < BULBS; i++)
    scene.add("Things", Look::warm, ball({0.06f, 0.08f, 0.06f}, 4, 3),
              moved_to(wire[std::size_t(i)] - glm::vec3(0, 0.09f, 0)));
}

namespace {

// An arm from a wall to a lantern; `reach` leads away from the corner it hangs on.
void bracket(Scene& scene, const std::string& name, glm::vec3 wall, glm::vec3 lantern, std::uint32_t colour) {
  const glm::vec4 iron = tint(0x23272c);
  const glm::vec3 knee = glm::mix(wall, lantern, 0.75f) + glm::vec3(0, 0.45f, 0);
  scene.add(
      "Things", Look::plain,
      coloured(pipe(std::array{wall, knee, lantern + glm::vec3(0, 0.34f, 0)}, 0.035f, 6), thin(0x23272c)));
  scene.add("Things", Look::metal, coloured(ball({0.12f, 0.12f, 0.12f}, 8, 5), iron), moved_to(wall));
  scene.add("Things", Look::metal, coloured(cone(0.30f, 0.06f, 0.2f, 12), iron),
            moved_to(lantern + glm::vec3(0, 0.12f, 0)));
  scene.add("Things", colour == COOL ? Look::white : Look::warm, ball({0.17f, 0.11f, 0.17f}, 10, 6),
            moved_to(lantern + glm::vec3(0, 0.08f, 0)));
  scene.lamp(name, glow(colour, 6.5f, 9.5f), lantern - glm::vec3(0, 0.25f, 0));
}

// Hangs from a wire across the street, for those who come from `side`.
void traffic_light(Scene& scene, glm::vec3 at, float side) {
  const float far = 11.9f, corner = std::copysign(7.1f, at.z);
  scene.add("Things", Look::plain,
            coloured(pipe(std::array{glm::vec3(-far, 6.1f, corner), at + glm::vec3(0, 0.6f, 0),
                                     glm::vec3(far, 6.1f, corner)},
                          0.016f, 4),
                     thin(0x0c0d10)));
  scene.add("Things", Look::plain, coloured(bevelled_box({0.34f, 1.0f, 0.26f}, 0.03f), tint(0xc8941e)),
            moved_to(at));
  constexpr Look LIGHTS[] = {Look::red, Look::plain, Look::plain};
  for (int i = 0; i < 3; i++) {
    const glm::mat4 lens = moved_to(at + glm::vec3(0, 0.3f - 0.3f * float(i), side * 0.13f));
    scene.add("Things", LIGHTS[i], coloured(ball({0.11f, 0.11f, 0.04f}, 10, 5), tint(0x16181a)), lens);
    scene.add("Things", Look::plain, coloured(box({0.28f, 0.02f, 0.14f}), tint(0x16181a)),
              lens * moved_to({0, 0.13f, side * 0.07f}));
  }
}

// A lit sign that stands off a wall, to be read along the street. `wall` is the point it hangs on.
struct Blade {
  const char* word;
  glm::vec3 wall;
  float away;  // the direction off the wall, as x
  Look look;
  std::uint32_t colour;
};

void blade(Scene& scene, const Blade& b, bool flickers) {
  const glm::vec2 size{0.78f, 0.52f * float(std::string_view(b.word).size()) + 0.3f};
  const glm::vec3 middle = b.wall + glm::vec3(b.away * (size.x / 2 + 0.24f), 0, 0);
  scene.add("Street", Look::plain, coloured(bevelled_box({size.x, size.y, 0.12f}, 0.02f), tint(0x14161d)),
            moved_to(middle));
  for (const float y : {-0.32f, 0.32f})
    scene.add("Street", Look::metal, coloured(box({0.3f, 0.05f, 0.05f}), tint(0x2a2e34)),
              moved_to(b.wall + glm::vec3(b.away * 0.13f, y * size.y, 0)));
  Mesh letters, frame;
  for (const float yaw : {0.0f, PI}) {
    append(letters,
           placed(neon_column(b.word, size.y - 0.3f), moved_to({0, 0, yaw > 0 ? -0.09f : 0.09f}, yaw)));
    append(frame, placed(neon_frame(size - 0.1f), moved_to({0, 0, yaw > 0 ? -0.085f : 0.085f}, yaw)));
  }
  if (flickers) {
    // The game looks these two up: a node of this name that wears one material, and the lamp beside it.
    scene.add_single("Neon_PAWN", {letters, frame}, Look::neon, middle);
  } else {
    scene.add("Street", b.look, letters, moved_to(middle));
    scene.add("Street", b.look, frame, moved_to(middle));
  }
  scene.lamp((flickers ? "Neon" : "Lamp") + std::string(b.word), glow(b.colour, 4.5f, 7),
             middle + glm::vec3(b.away * 0.5f, -0.3f, 0));
}

}  // namespace

void add_moon(Scene& scene) {
  // From the south-west, high enough to leave no street wholly dark.
  const glm::quat down = glm::quatLookAt(glm::normalize(glm::vec3(0.45f, -1.0f, -0.62f)), glm::vec3(0, 1, 0));
  scene.lamp("Moon",
             {.kind = Light::Kind::directional, .colour = to_linear(hex(0x9db4ff)), .intensity = 0.4f},
             {0, 30, 0}, down);
}

void add_lamps(Scene& scene, const ZrvMapData& map) {
  int count = 0;
  const auto hang = [&](glm::vec3 wall, glm::vec3 lantern, std::uint32_t colour) {
    bracket(scene, "Lamp" + std::to_string(count++), wall, lantern, colour);
  };
  for (const MapBuilding& house : map.buildings) {
    const auto x0 = float(house.rect.x), z0 = float(house.rect.z);
    const float x1 = x0 + float(house.rect.width), z1 = z0 + float(house.rect.depth);
    for (const glm::vec2 corner : {glm::vec2(x0, z0), {x1, z0}, {x0, z1}, {x1, z1}}) {
      const glm::vec2 out = corner + glm::sign(corner - glm::vec2(x0 + x1, z0 + z1) / 2.0f) * 1.8f;
      const bool inner = std::abs(corner.x) < 13 && std::abs(corner.y) < 8;
      hang({corner.x, 4.9f, corner.y}, {out.x, 4.9f, out.y}, inner || count % 5 ? SODIUM : COOL);
    }
  }
  const float hx = float(map.half.x) - 1, hz = float(map.half.y) - 1;
  for (const float side : {-1.0f, 1.0f}) {
    for (const float x : {-34.0f, -14.0f, 14.0f, 34.0f})
      hang({x, 3.5f, side * hz}, {x, 3.6f, side * (hz - 0.9f)}, x * side > 20 ? COOL : SODIUM);
    for (const float z : {-20.0f, 0.0f, 20.0f})
      hang({side * hx, 3.5f, z}, {side * (hx - 0.9f), 3.6f, z}, SODIUM);
    // High enough for who comes up the fire escapes.
    for (const float z : {9.2f, 12.0f, 14.8f}) {
      for (const float x : {-12.0f, 12.0f})
        scene.add("Things", Look::plain, coloured(cylinder(0.035f, 2.5f, 6), thin(0x23272c)),
                  moved_to({x - std::copysign(0.15f, x), 6.2f, side * z}));
      add_festoon(scene, {-11.85f, 8.65f, side * z}, {11.85f, 8.65f, side * z});
    }
  }
  // Over the middle of the streets, where most of the shooting is done, and over the two ends of the map.
  const auto name = [&] { return "Lamp" + std::to_string(count++); };
  for (const float z : {-21.0f, 0.0f, 21.0f}) {
    const float mast = z == 0 ? 9.2f : std::copysign(14.8f, z);
    add_lantern(scene, name(), {0, 7, z}, {-11.85f, 8.65f, z == 0 ? -mast : mast}, {11.85f, 8.65f, mast},
                SODIUM, 9);
  }
  for (const float x : {-1.0f, 1.0f})
    for (const float z : {-12.0f, 12.0f}) {
      add_lantern(scene, name(), {x * 35, 6.4f, z}, {x * 24, 6.3f, z}, {x * hx, 4.2f, z},
                  x * z > 0 ? COOL : SODIUM, 7);
      // A bulb on the mast lights the roof.
      scene.add("Things", Look::warm, ball({0.1f, 0.14f, 0.1f}, 8, 5), moved_to({x * 12.15f, 8.8f, z}));
      scene.lamp(name(), glow(SODIUM, 4.0f, 7.5f), {x * 13.4f, 8.5f, z});
    }
  for (const MapZone& zone : map.zones) {
    const auto x = float(zone.at.x), z = float(zone.at.z);
    if (std::abs(z) < 10) continue;  // the junction has its own
    const float wall = std::copysign(hz, z);
    // The zone lies off the corner of a house.
    const float house = std::copysign(17.0f, z), inwards = -std::copysign(1.0f, x);
    const glm::vec3 corner{x + 0.2f * inwards, 5.8f, house};
    add_lantern(scene, name(), {x, 6.2f, z}, corner, {x, 4.2f, wall}, SODIUM, 8);
    add_festoon(scene, corner, {x - 9 * inwards, 4.2f, wall});
    add_festoon(scene, {x + 6 * inwards, 5.8f, house}, {x + 9 * inwards, 4.2f, wall});
  }
  for (const float side : {-1.0f, 1.0f}) traffic_light(scene, {side * 4.5f, 5.6f, side * 6.2f}, side);
  for (const MapBuilding& house : map.buildings) {
    const MapRect& r = house.rect;
    const auto z = float(r.z + r.depth / 2);
    scene.lamp("LocalWarmPool", glow(0xffd09a, 1.15f, 12),
               {r.x + r.width / 2, 2.8f, z - std::copysign(float(r.depth) / 2 + 0.6f, z)});
  }
  for (const float x : {-32.0f, 32.0f}) scene.lamp("LocalWarmPool", glow(0xffd09a, 0.65f, 9), {x, 2.7f, 0});
  add_moon(scene);
}

void add_signs(Scene& scene, const ZrvMapData& map) {
  if (map.buildings.size() < 4) return;
  // At the end of the wall where a fire escape is still low.
  const auto wall = [&](std::size_t house, bool east) {
    const MapRect& r = map.buildings[house].rect;
    return glm::vec3(float(r.x + (east ? r.width : 0)), 4.7f,
                     float(east ? r.z + r.depth - 0.75 : r.z + 0.75));
  };
  blade(scene, {"PAWN", wall(3, false), -1, Look::pink, 0xff3fa4}, true);
  blade(scene, {"PIZZA", wall(0, true), 1, Look::amber, 0xffa020}, false);
  blade(scene, {"BAR", wall(2, true), 1, Look::cyan, 0x35d6ff}, false);
  blade(scene, {"OPEN", wall(1, false), -1, Look::green, 0x4dff88}, false);
}

}  // namespace zrv::assets
