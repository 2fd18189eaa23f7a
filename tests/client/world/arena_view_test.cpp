#include "client/world/arena_view.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <optional>
#include <string>
#include <vector>

#include <gtest/gtest.h>

#include "engine/scene/mesh_node.h"
#include "engine/scene/reflected.h"
#include "sim/collide/box_tree.h"
#include "sim/map/maps.h"

namespace zrv {
namespace {

struct Triangle {
  std::array<Vec3, 3> corners;
  std::array<Vec3, 3> colors;
  Vec3 normal;
  const Material* worn;
};

// What lies along a ray; `color` without the pictures on it.
struct Met {
  double distance;
  const Triangle* triangle;
  bool from_behind;
  Vec3 color;
};

// All that hides what is behind it, for rays: they find in seconds what nobody sees in a week of looking. The
// view must stay.
class Street {
 public:
  explicit Street(const ArenaView& view) {
    gather(view);
    std::vector<Body> boxes;
    for (const auto& [corners, colors, normal, worn] : triangles_) {
      const Vec3 low = glm::min(glm::min(corners[0], corners[1]), corners[2]),
                 high = glm::max(glm::max(corners[0], corners[1]), corners[2]);
      Body box{.shape = box_shape(high - low), .centre = (low + high) / 2.0};
      box.environment_id = static_cast<int>(boxes.size());
      boxes.push_back(box);
    }
    tree_.build(std::move(boxes));
  }

  // The nearest first, up to 5 cm behind what is seen.
  std::vector<Met> look(const Vec3& eye, const Vec3& way) const {
    constexpr double FAR = 300.0, BEHIND = 0.05;
    std::vector<Met> all;
    double end = FAR;
    tree_.along(Line(eye, way * FAR), [&](const Body& box) {
      const Triangle& t = triangles_[static_cast<std::size_t>(box.environment_id)];
      if (const auto met = meet(t, eye, way); met && met->distance < end) {
        all.push_back(*met);
        if (!met->from_behind) end = std::min(end, met->distance + BEHIND);
      }
      return end / FAR;
    });
    std::erase_if(all, [&](const Met& met) { return met.distance > end; });
    std::ranges::sort(all, {}, &Met::distance);
    return all;
  }

 private:
  void gather(const Node& node) {
    for (const auto& child : node.children()) gather(*child);
    const auto* shown = dynamic_cast<const MeshNode*>(&node);
    if (!shown || !shown->mesh || reflected(node) == Reflected::shape) return;
    const Transform at = shown->world_transform();
    for (std::size_t i = 0; i < shown->mesh->surfaces.size(); ++i) {
      const Surface& surface = shown->mesh->surfaces[i];
      const Material& worn = *shown->active_material(i);
      if (surface.lines || worn.see_through() || worn.facing != Material::Facing::fixed) continue;
      if (const auto* copies = dynamic_cast<const Instances*>(shown))
        for (const auto& copy : copies->instances) add(surface, at * copy.transform, copy.color, worn);
      else
        add(surface, at, {}, worn);
    }
  }

  void add(const Surface& surface, const Transform& at, const Color& color, const Material& worn) {
    const Vec3 tint(color.r, color.g, color.b);
    for (std::size_t i = 0; i < surface.indices.size(); i += 3) {
      Triangle t{.corners = {}, .colors = {}, .normal = {}, .worn = &worn};
      for (std::size_t k = 0; k < 3; ++k) {
        const Vertex& v = surface.vertices[surface.indices[i + k]];
        t.corners[k] = Vec3(at.point(v.position));
        t.colors[k] = Vec3(v.color.r, v.color.g, v.color.b) * tint;
      }
      const Vec3 across = glm::cross(t.corners[1] - t.corners[0], t.corners[2] - t.corners[0]);
      if (glm::length(across) < 1e-9) continue;
      t.normal = glm::normalize(across) * (glm::determinant(at.basis) < 0.0f ? -1.0 : 1.0);
      triangles_.push_back(t);
    }
  }

  static std::optional<Met> meet(const Triangle& t, const Vec3& eye, const Vec3& way) {
    const Vec3 one = t.corners[1] - t.corners[0], other = t.corners[2] - t.corners[0],
               p = glm::cross(way, other), from = eye - t.corners[0], q = glm::cross(from, one);
    const double volume = glm::dot(one, p);
    if (std::abs(volume) < 1e-12) return {};
    const double u = glm::dot(from, p) / volume, v = glm::dot(way, q) / volume,
                 distance = glm::dot(other, q) / volume;
    if (u < 0.0 || v < 0.0 || u + v > 1.0 || distance < 0.05) return {};
    return Met{distance, &t, t.worn->faces == Material::Faces::front && glm::dot(t.normal, way) > 0.0,
               t.colors[0] * (1.0 - u - v) + t.colors[1] * u + t.colors[2] * v};
  }

  std::vector<Triangle> triangles_;
  BoxTree tree_;
};

class ArenaViewTest : public testing::TestWithParam<const char*> {};

// Depth buffers cannot tell these apart, so each frame shows another of them.
bool flickers(const Met& seen, const Met& next) {
  constexpr double APART = 0.0004, NEAR = 25.0;
  const Vec3 other = glm::abs(glm::sqrt(seen.color) - glm::sqrt(next.color));
  return !next.from_behind && seen.distance < NEAR && next.distance - seen.distance < APART &&
         glm::dot(seen.triangle->normal, next.triangle->normal) > 0.999 &&
         (seen.triangle->worn != next.triangle->worn || other.x + other.y + other.z > 0.08);
}

// Of surfaces that face away nothing is drawn: whoever looks at one looks through it.
TEST_P(ArenaViewTest, NothingFlickersAndNothingIsOpenFromBehind) {
  constexpr double EYE = 1.65, DEEP = 1.5;
  constexpr int RAYS = 200'000, FEW = 15;
  const Resources files = shipped_resources();
  Assets assets(files);
  ZrvMaps maps(files);
  const ZrvMapData* map = maps.load_map(GetParam());
  ASSERT_TRUE(map);
  const ZrvArena arena(*map);
  const ArenaView view(arena, assets);
  const Street street(view);
  const std::vector<int>& places = map->routes.ids();
  int flickering = 0, open = 0;
  std::string examples;
  for (int i = 0; i < RAYS; ++i) {
    const double yaw = 2.399963 * i, up = std::fmod(0.754877 * i, 1.6) - 0.8, flat = std::sqrt(1.0 - up * up);
    const Vec3 eye = map->routes.position(places[static_cast<std::size_t>(i) % places.size()]) + UP * EYE,
               way(flat * std::sin(yaw), up, flat * std::cos(yaw));
    const std::vector<Met> met = street.look(eye, way);
    const auto seen = std::ranges::find(met, false, &Met::from_behind);
    const bool hole = !met.empty() && met[0].from_behind &&
                      (seen == met.end() || seen->distance > met[0].distance + DEEP),
               flicker = seen != met.end() && seen + 1 != met.end() && flickers(*seen, seen[1]);
    open += hole;
    flickering += flicker;
    if (hole || flicker) {
      const Vec3 at = eye + way * met[0].distance;
      examples += (hole ? "\nopen at " : "\nflickers at ") + std::to_string(at.x) + " " +
                  std::to_string(at.y) + " " + std::to_string(at.z);
    }
  }
  EXPECT_LT(flickering, FEW) << examples;
  EXPECT_LT(open, FEW) << examples;
}

INSTANTIATE_TEST_SUITE_P(Maps, ArenaViewTest,
                         testing::Values("block", "projects", "docks", "strip", "yard", "rooftops", "mall"),
                         [](const auto& map) { return map.param; });

}  // namespace
}  // namespace zrv
