#include <cmath>

#include "assets/street/street.h"
#include "base/json.h"

namespace zrv::assets {
namespace {

// A flat picture facing +z around the origin; `part` is left, top, width, height in the sheet.
Mesh decal(glm::vec2 size, glm::vec4 part) {
  Mesh quad;
  for (const glm::vec2 corner : {glm::vec2(-1, -1), {1, -1}, {1, 1}, {-1, 1}}) {
    Vertex v;
    v.at = {corner * size * 0.5f, 0};
    v.uv = {part.x + part.z * (corner.x * 0.5f + 0.5f), part.y + part.w * (0.5f - corner.y * 0.5f)};
    quad.vertices.push_back(v);
  }
  quad.triangles = {0, 1, 2, 0, 2, 3};
  return quad;
}

float number(const Json& list, std::size_t index) {
  return float(list[index].get<double>());
}

}  // namespace

void add_boards(Scene& scene, const Json& deco, const Json& brands) {
  for (const Json& entry : deco) {
    if (field(entry, "k") != "brand") continue;
    const Json &at = entry["at"], &box_size = entry["size"];
    const glm::vec2 size{number(box_size, 0), number(box_size, 1)};
    const float yaw = entry.value("yaw", 0.0f) * 3.14159265f / 180;
    const glm::mat4 place = moved_to({number(at, 0), number(at, 1), number(at, 2)}, yaw);
    for (const Json& brand : brands) {
      if (brand["id"] != entry["brand"]) continue;
      const Json& uv = brand["art"]["logo"]["uv"];
      scene.add("Batch_brands", Look::plain,
                coloured(bevelled_box({size.x, size.y, 0.1f}, 0.02f), tint(0x191c24)), place);
      scene.add("Batch_brands", Look::plain,
                coloured(box({size.x - 0.16f, size.y - 0.16f, 0.104f}), tint(0x2c313d)), place);
      // The lower fifth stays free: the game writes the address there.
      const float logo = std::min(size.x * 0.9f, size.y * 0.70f);
      scene.add("Batch_brands", Look::brands,
                decal(glm::vec2(logo), {number(uv, 0), number(uv, 1), number(uv, 2), number(uv, 3)}),
                place * moved_to({0, size.y * 0.11f, 0.075f}), true);
    }
  }
}

void add_murals(Scene& scene, const ZrvMapData& map) {
  const float wall = float(map.half.x) - 1;
  for (const bool east : {false, true})
    scene.add("Things", Look::murals, decal({11, 2.75f}, {0, east ? 0.5f : 0, 1, 0.5f}),
              moved_to({east ? wall - 0.19f : 0.19f - wall, 1.95f, 0}, east ? -1.5707963f : 1.5707963f),
              true);
}

}  // namespace zrv::assets
