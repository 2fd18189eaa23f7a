// What is seen of a map must be what stops fighters and bullets.
#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <iterator>
#include <string>
#include <utility>

#include "engine/resources/model_reader.h"
#include "engine/scene/light.h"
#include "engine/scene/mesh_node.h"
#include "sim/map/arena.h"
#include "sim/map/maps.h"

namespace zrv {
namespace {

ModelPtr model(const std::string& path) {
  static const Resources FILES = shipped_resources();
  static KnownPictures pictures;
  auto file = FILES.read(path);
  if (!file) return nullptr;
  ModelReader reader(std::move(*file), path, pictures, &FILES);
  while (reader.read_on()) {
  }
  return reader.model();
}

using Triangle = std::array<Vec3f, 3>;

std::vector<Triangle> triangles_of(const Node3D& scene) {
  std::vector<Triangle> all;
  for (const MeshNode* node : scene.all<MeshNode>()) {
    if (node->name() == "Reflection") continue;  // only puddles show it
    for (const Surface& s : node->mesh->surfaces) {
      if (s.material->name == "spray") continue;  // one runs through falling water
      for (std::size_t i = 0; i + 2 < s.indices.size(); i += 3) {
        Triangle& t = all.emplace_back();
        for (std::size_t k = 0; k < 3; ++k)
          t[k] = s.vertices[s.indices[i + k]].position + node->transform.origin;
      }
    }
  }
  return all;
}

// Heights of all that is seen straight above or below (x, z).
std::vector<float> heights_at(const std::vector<Triangle>& triangles, float x, float z) {
  std::vector<float> heights;
  for (const Triangle& p : triangles) {
    const auto side = [&](std::size_t a, std::size_t b) {
      return (p[b].x - p[a].x) * (z - p[a].z) - (p[b].z - p[a].z) * (x - p[a].x);
    };
    const float a = side(1, 2), b = side(2, 0), c = side(0, 1), all = a + b + c;
    if (std::abs(all) < 1e-9f || a / all < 0 || b / all < 0 || c / all < 0) continue;
    heights.push_back((a * p[0].y + b * p[1].y + c * p[2].y) / all);
  }
  return heights;
}

void expect_air(const Vec3f& feet, const std::vector<float>& heights) {
  for (const float height : heights)
    EXPECT_FALSE(height > feet.y + 0.25f && height < feet.y + 1.9f)
        << "in the way of " << feet.x << ", " << feet.z << " at " << height;
}

// Somebody can stand there: a floor under the feet, at most a step off, and air up to the head.
void expect_footing(const std::vector<Triangle>& seen, const Vec3f& feet, float step) {
  const std::vector<float> heights = heights_at(seen, feet.x, feet.z);
  expect_air(feet, heights);
  float nearest = 1e9f;
  for (const float height : heights) nearest = std::min(nearest, std::abs(height - feet.y));
  EXPECT_LE(nearest, step) << "at " << feet.x << ", " << feet.y << ", " << feet.z;
}

class StreetTest : public testing::TestWithParam<std::string> {
 protected:
  void SetUp() override {
    ASSERT_TRUE(map);
    scene = model(map->scene_path);
    ASSERT_TRUE(scene);
    seen = triangles_of(scene->root());
  }
  Resources files = shipped_resources();
  ZrvMaps maps{files};
  const ZrvMapData* map = maps.load_map(GetParam());
  ModelPtr scene;
  std::vector<Triangle> seen;
};
const auto named = [](const auto& info) { return info.param; };
INSTANTIATE_TEST_SUITE_P(Maps, StreetTest, testing::ValuesIn(ZrvMaps(shipped_resources()).ids()), named);

// All streets show them, and they would be most of each one's download.
TEST_P(StreetTest, HasNoPicturesOfItsOwn) {
  for (const MeshNode* node : scene->root().all<MeshNode>())
    for (const Surface& s : node->mesh->surfaces) {
      const TexturePtr& picture = s.material->texture;
      EXPECT_TRUE(!picture || picture->name().starts_with("/Art/")) << s.material->name;
    }
}

using FreightTest = StreetTest;
INSTANTIATE_TEST_SUITE_P(Maps, FreightTest, testing::Values("docks", "yard"), named);

// Whoever sees one name all over takes the place for a copy.
TEST_P(FreightTest, NeighboursBelongToDifferentFirms) {
  constexpr float HIGH = 0.45f, VIEW = 14.0f;  // metres
  constexpr int BOTH_SIDES = 4;                // triangles
  struct Name {
    Vec3f at;
    Vec2f picture;
  };
  std::vector<Name> names;
  for (const MeshNode* node : scene->root().all<MeshNode>())
    for (const Surface& s : node->mesh->surfaces)
      for (std::size_t i = 0; s.material->name == "murals" && i + 2 < s.indices.size(); i += 3) {
        const auto corner = [&](std::size_t k) { return s.vertices[s.indices[i + k]]; };
        const Vertex a = corner(0), b = corner(1), c = corner(2);
        const Vec3f low = glm::min(a.position, glm::min(b.position, c.position)),
                    size = glm::max(a.position, glm::max(b.position, c.position)) - low;
        if (size.y > HIGH - 0.01f && std::abs(size.x + size.z - 8 * size.y) < 0.1f && size.y < 0.6f)
          names.push_back({low + size / 2.0f, glm::min(a.uv, glm::min(b.uv, c.uv))});
      }
  ASSERT_GT(names.size(), 50u);
  for (const Name& one : names)
    EXPECT_LE(std::ranges::count_if(names,
                                    [&](const Name& other) {
                                      return glm::distance(one.picture, other.picture) < 0.001f &&
                                             glm::distance(one.at, other.at) < VIEW;
                                    }),
              BOTH_SIDES)
        << one.at.x << ", " << one.at.y << ", " << one.at.z;
}

using BlockTest = StreetTest;
INSTANTIATE_TEST_SUITE_P(Maps, BlockTest, testing::Values(std::string(ZrvMaps::DEFAULT)), named);

TEST_P(BlockTest, RoofsStairsAndLandingsCarryWhoStandsThere) {
  const ZrvArena arena(*map);
  int stairs = 0;
  for (const ArenaPiece& piece : arena.pieces()) {
    SCOPED_TRACE(piece.name);
    const Vec3f top(piece.centre + piece.axes.y * (piece.size.y / 2));
    // Off the middle, where vents and tanks may stand.
    if (piece.name.ends_with("Roof")) expect_footing(seen, top + Vec3f(1.3f, 0, 0.4f), 0.02f);
    if (piece.name.ends_with("Landing")) expect_footing(seen, top, 0.03f);
    if (piece.name.ends_with("Stairs")) {
      ++stairs;
      for (const float along : {-0.45f, -0.3f, -0.1f, 0.1f, 0.3f, 0.45f})
        expect_footing(seen, top + Vec3f(piece.axes.z) * (static_cast<float>(piece.size.z) * along), 0.16f);
    }
  }
  EXPECT_GT(stairs, 0);
}

TEST_P(StreetTest, EverythingThatStopsABulletIsSeen) {
  for (const MapSolid& solid : map->solids) {
    if (solid.ramp || solid.name == "Car") continue;  // a car is as high as its cabin
    SCOPED_TRACE(solid.name + " at " + std::to_string(solid.a.x) + ", " + std::to_string(solid.a.z));
    const double top = solid.a.y + solid.b.y / 2;
    const auto heights =
        heights_at(seen, static_cast<float>(solid.a.x) + 0.03f, static_cast<float>(solid.a.z) + 0.05f);
    EXPECT_TRUE(std::ranges::any_of(heights, [&](float height) { return std::abs(height - top) < 0.2; }));
  }
}

TEST_P(StreetTest, NobodyWalksThroughWhatIsSeen) {
  ASSERT_FALSE(map->routes.empty());
  for (const int node : map->routes.ids()) {
    const Vec3f feet(map->routes.position(node));
    expect_air(feet, heights_at(seen, feet.x, feet.z));
  }
}

// What stands along the walls stays out of the way of whoever walks through a room.
TEST_P(StreetTest, RoomsAreAsFreeAsTheyLook) {
  constexpr double STEP = 0.9, ASIDE = ZrvArena::WALL + 0.42;
  const ZrvArena arena(*map);
  for (const MapBuilding& house : map->buildings) {
    if (house.doors.empty()) continue;
    const MapRect& r = house.rect;
    std::vector<Triangle> near;
    std::ranges::copy_if(seen, std::back_inserter(near), [&](const Triangle& t) {
      return std::ranges::any_of(t, [&](const Vec3f& p) {
        return p.y > 0.2f && p.y < 2 && p.x > r.x && p.x < r.x + r.width && p.z > r.z && p.z < r.z + r.depth;
      });
    });
    for (double x = r.x + ASIDE; x <= r.x + r.width - ASIDE; x += STEP)
      for (double z = r.z + ASIDE; z <= r.z + r.depth - ASIDE; z += STEP)
        if (!arena.world().capsule_overlaps(0.35, 1.6, {x, 1.1, z}, WORLD_LAYER))
          expect_air({x, 0, z}, heights_at(near, static_cast<float>(x), static_cast<float>(z)));
  }
}

TEST_P(StreetTest, TheNeonSignCanFlickerAlone) {
  const auto* sign = scene->root().find<MeshNode>(map->ambience.flicker);
  ASSERT_TRUE(sign);
  EXPECT_TRUE(sign->material) << "its own material is what flickers";
  EXPECT_GE(sign->mesh->surfaces.size(), 2u) << "meshes of one surface are merged with others";
  int beside = 0, moons = 0;
  for (const auto& child : scene->root().children())
    if (const auto* light = dynamic_cast<const Light*>(child.get())) {
      beside += light->kind == Light::Kind::omni &&
                glm::distance(light->transform.origin, sign->transform.origin) < 1.5f;
      moons += light->kind == Light::Kind::sun;
    }
  EXPECT_EQ(beside, 1);
  EXPECT_EQ(moons, map->theme == "indoor" ? 0 : 1);
}

TEST_P(StreetTest, SponsorsCanBeHidden) {
  const auto* boards = scene->root().find<MeshNode>("Batch_brands");
  ASSERT_TRUE(boards);
  EXPECT_GE(boards->mesh->surfaces.size(), 2u);
}

TEST(Props, AreAsLargeAsTheirUsersExpect) {
  const struct {
    const char* path;
    Vec3f size;
  } props[] = {{"Art/Props/PH4/Barrel_01/Barrel_01.gltf", {0.72f, 1, 0.72f}},
               {"Art/Props/tree_small_02.glb", {0.95f, 1.5f, 0.95f}},
               {"Art/Props/street_lamp_01.glb", {0.34f, 3, 0.85f}},
               {"Art/Vehicles/Camaro/67camaro.fbx", {2.0f, 1.4f, 4.85f}}};
  for (const auto& prop : props) {
    SCOPED_TRACE(prop.path);
    const ModelPtr loaded = model(prop.path);
    ASSERT_TRUE(loaded);
    const Box3 box = bounds_below(loaded->root(), loaded->root());
    for (int i = 0; i < 3; ++i) EXPECT_NEAR((box.high - box.low)[i], prop.size[i], 0.12f * prop.size[i]) << i;
    EXPECT_NEAR(box.low.y, 0, 0.02f);
  }
}

}  // namespace
}  // namespace zrv
