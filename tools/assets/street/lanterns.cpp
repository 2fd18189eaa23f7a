// Light for whole maps: lanterns on wires from wall to wall, or tubes under a common roof.
#include <cmath>

#include "assets/street/lamps.h"
#include "assets/street/setting.h"
#include "assets/street/street.h"

namespace zrv::assets {
namespace {

constexpr float APART = 13.5f;

// After hours every third burns.
void add_tube(Scene& scene, std::string name, glm::vec3 at, std::uint32_t colour, bool burns) {
  scene.add("Things", Look::metal, coloured(box({2.8f, 0.1f, 0.34f}), tint(0x7a7e84)),
            moved_to(at + glm::vec3(0, 0.08f, 0)));
  if (!burns) return;
  scene.add("Street", Look::warm, box({2.6f, 0.07f, 0.2f}), moved_to(at));
  scene.lamp(std::move(name), glow(colour, 8, 11), at - glm::vec3(0, 0.9f, 0));
}

// Between two masts that stand on the outer walls.
void add_wire(Scene& scene, float reach, float z, float foot, float high) {
  scene.add("Street", Look::plain, coloured(box({2 * reach, 0.03f, 0.03f}), thin(0x0c0d10)),
            moved_to({0, high, z}));
  for (const float side : {-1.0f, 1.0f})
    scene.add("Things", Look::plain, coloured(cone(0.07f, 0.04f, high - foot + 0.1f, 5), thin(0x23272c)),
              moved_to({side * reach, foot, z}));
}

// From stairs to stairs, where somebody has had a party.
void add_festoons(Scene& scene, const ZrvMapData& map) {
  constexpr float SHORTEST = 5, LONGEST = 14;
  std::vector<glm::vec3> heads;
  for (const MapSolid& solid : map.solids)
    if (solid.name == "StairHouse") heads.emplace_back(solid.a.x, solid.a.y + solid.b.y / 2 + 0.9, solid.a.z);
  for (const glm::vec3 head : heads) {
    scene.add("Things", Look::plain, coloured(cylinder(0.03f, 0.95f, 5), thin(0x23272c)),
              moved_to(head - glm::vec3(0, 0.9f, 0)));
    for (const glm::vec3 other : heads)
      if (const float far = glm::distance(head, other); head.x < other.x && far > SHORTEST && far < LONGEST)
        add_festoon(scene, head, other);
  }
}

// For those who drive there: green one way, red the other.
void add_signal(Scene& scene, glm::vec3 wire) {
  const glm::vec3 at = wire - glm::vec3(0, 1.3f, 0);
  scene.add("Things", Look::plain, coloured(box({0.03f, 0.9f, 0.03f}), tint(0x0c0d10)),
            moved_to(at + glm::vec3(0, 0.9f, 0)));
  scene.add("Things", Look::plain, coloured(bevelled_box({0.42f, 1, 0.2f}, 0.04f), tint(0x14161a)),
            moved_to(at));
  for (const float side : {-1.0f, 1.0f}) {
    const bool go = (side > 0) == (at.x > 0);
    scene.add("Street", go ? Look::green : Look::red, ball({0.13f, 0.13f, 0.04f}, 9, 4),
              moved_to(at + glm::vec3(0, go ? -0.22f : 0.22f, side * 0.1f)));
  }
}

}  // namespace

void add_lanterns(Scene& scene, const ZrvArena& arena, const Setting& setting) {
  const glm::vec2 half = glm::vec2(arena.map().half) - 1.0f;
  const auto rows = int(std::lround(2 * half.y / APART)), columns = int(std::lround(2 * half.x / APART));
  int count = 0;
  for (int row = 0; row < rows; row++) {
    const float z = ((float(row) + 0.5f) / float(rows) - 0.5f) * 2 * half.y;
    const bool hangs = setting.beyond != Setting::Beyond::ceiling;
    if (hangs) add_wire(scene, half.x + 0.5f, z, float(arena.map().wall_height), setting.lamp_height + 1);
    for (const double lane : arena.map().driveby_lanes)
      if (setting.beyond == Setting::Beyond::rails)
        add_signal(scene, {float(lane), setting.lamp_height + 1, z});
    for (int column = 0; column < columns; column++) {
      // Every other row hangs half a step on.
      const float step = float(column) + (row % 2 ? 0.75f : 0.25f);
      const glm::vec3 at{(step / float(columns) - 0.5f) * 2 * half.x, setting.lamp_height, z};
      if (arena.world().capsule_overlaps(0.5, 1.0, Vec3(at), WORLD_LAYER)) continue;
      const std::uint32_t colour = (row + column) % 3 ? setting.lamp : setting.other_lamp;
      std::string name = "Lamp" + std::to_string(count++);
      const glm::vec3 hook = at + glm::vec3(0, 1, 0);
      if (hangs)
        add_lantern(scene, std::move(name), at, hook, hook, colour, setting.lamp_energy);
      else
        add_tube(scene, std::move(name), at, colour, (row + 2 * column) % 3 == 0);
    }
  }
  if (setting.beyond == Setting::Beyond::roofs) add_festoons(scene, arena.map());
  if (setting.beyond != Setting::Beyond::ceiling) add_moon(scene);
}

}  // namespace zrv::assets
