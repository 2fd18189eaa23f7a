#include <algorithm>
#include <glm/geometric.hpp>
#include <glm/gtc/matrix_transform.hpp>

#include "assets/paint/pictures.h"
#include "assets/street/murals.h"
#include "assets/street/street.h"
#include "base/json.h"

namespace zrv::assets {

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

namespace {

float number(const Json& list, std::size_t index) {
  return float(list[index].get<double>());
}

// A shining poster with its logo in a dark frame. Where the game writes an address, the lower fifth stays
// dark. `logo` is its place among the logos; above there is no room for the last `less` metres.
void add_light_box(Scene& scene, const glm::mat4& at, glm::vec2 size, glm::vec4 logo, bool address,
                   float less) {
  const float foot = address ? size.y * 0.24f : 0.08f;
  const glm::vec2 poster{size.x - 0.16f, size.y - foot - 0.08f - less};
  const float middle = size.y / 2 - less - 0.08f - poster.y / 2;
  scene.add("Batch_brands", Look::plain,
            coloured(bevelled_box({size.x, size.y - less, 0.1f}, 0.02f), tint(0x14161c)),
            at * moved_to({0, -less / 2, 0}));
  const auto lay = [&](glm::vec2 extent, glm::vec4 part, float out) {
    scene.add("Batch_brands", Look::boards, decal(extent, part), at * moved_to({0, middle, out}), true);
  };
  lay(poster, poster_part(logo), 0.06f);
  lay(glm::vec2(std::min(size.x, poster.y) * 0.92f), logo_part(logo), 0.075f);
}

// How much of a board would reach into the beams under a ceiling.
float under_ceiling(const ZrvMapData& map, const MapBrand& board) {
  constexpr double BEAMS = 0.36;
  for (const MapBuilding& house : map.buildings) {
    const MapRect& r = house.rect;
    const double top = board.at.y + board.size.y / 2,
                 ceiling = std::min(house.ceiling, house.height()) - BEAMS;
    if (board.at.x > r.x && board.at.x < r.x + r.width && board.at.z > r.z && board.at.z < r.z + r.depth)
      return float(std::max(top - ceiling, 0.0));
  }
  return 0;
}

constexpr glm::vec2 MURAL{11, 2.75f};

glm::vec3 mural_place(const ZrvMapData& map, bool blue) {
  const float wall = float(map.half.x) - 1.19f;  // before its piers
  return {blue ? wall : -wall, map.spawn_points("turf", blue ? "blue" : "red").front().y + 1.85, 0};
}

}  // namespace

void add_boards(Scene& scene, const ZrvMapData& map, const Json& brands) {
  for (const MapBrand& board : map.brands)
    for (const Json& brand : brands) {
      if (brand["id"] != board.brand) continue;
      const Json& uv = brand["art"]["logo"]["uv"];
      const glm::mat4 place = moved_to(board.at, float(board.yaw) * 3.14159265f / 180);
      const glm::mat4 lying = glm::rotate(glm::mat4(1), -1.5707963f, glm::vec3(1, 0, 0));
      add_light_box(scene, board.flat ? place * lying : place, board.size,
                    {number(uv, 0), number(uv, 1), number(uv, 2), number(uv, 3)}, brand.contains("url"),
                    under_ceiling(map, board));
    }
}

void add_murals(Scene& scene, const ZrvMapData& map) {
  for (const bool blue : {false, true})
    scene.add("Things", Look::murals, decal(MURAL, side_mural(blue)),
              moved_to(mural_place(map, blue), blue ? -1.5707963f : 1.5707963f), true);
}

bool wall_is_taken(const ZrvMapData& map, glm::vec3 place, float reach) {
  for (const bool blue : {false, true}) {
    const glm::vec3 off = glm::abs(place - mural_place(map, blue));
    if (off.x < 1 && off.y < MURAL.y / 2 + reach && off.z < MURAL.x / 2 + reach) return true;
  }
  return std::ranges::any_of(map.brands, [&](const MapBrand& board) {
    return glm::distance(place, glm::vec3(board.at)) < reach + board.size.x / 2;
  });
}

}  // namespace zrv::assets
