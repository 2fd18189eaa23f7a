#include "client/play/fallen_eye.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <vector>

#include <glm/trigonometric.hpp>

#include "client/play/player_camera.h"
#include "client/play/practice_match.h"

namespace zrv {
namespace {

// The part of the picture that shows walls within arm's reach.
double filled(const CollisionWorld& street, const Camera& camera) {
  constexpr int COLUMNS = 9, ROWS = 5;
  constexpr double ARM = 1.2, LEVEL = 0.7;
  const float high = std::tan(glm::radians(camera.fov) / 2.0f);
  const Vec3 eye(camera.transform.origin);
  int close = 0;
  for (int i = 0; i < COLUMNS * ROWS; ++i) {
    const Vec2f at((static_cast<float>(i % COLUMNS) + 0.5f) / COLUMNS * 2.0f - 1.0f,
                   (static_cast<float>(i / COLUMNS) + 0.5f) / ROWS * 2.0f - 1.0f);
    const Vec3 way(
        glm::normalize(camera.transform.direction({at.x * high * camera.aspect, at.y * high, -1})));
    const auto met = street.ray(eye, eye + way * ARM, WORLD_LAYER);
    close += met && met->normal.y < LEVEL;
  }
  return static_cast<double>(close) / (COLUMNS * ROWS);
}

class FallenOnMap : public testing::TestWithParam<std::string> {
 protected:
  static const Content& content() {
    static const Resources FILES = shipped_resources();
    static const Content SHIPPED(FILES);
    return SHIPPED;
  }
  FallenOnMap() {
    while (played.world.actors.size() > 2) played.world.remove_actor(played.world.actors.back()->actor_id);
  }
  const ZrvMapData& map() const { return played.world.arena.map(); }

  // Puts the killer where he sees the victim. False when there is no such place.
  bool place_killer(const Vec3& victim) {
    const RouteGraph& ways = map().routes;
    for (int tries = 0; tries < 40; ++tries) {
      const Vec3& from = ways.position(ways.ids()[(next_killer_ += 37) % ways.ids().size()]);
      const double far = glm::distance(from, victim);
      if (far < 3.0 || far > 35.0 || !played.world.arena.visible_between(from + UP * 1.35, victim + UP))
        continue;
      killer.place(from, {}, true);
      return true;
    }
    return false;
  }

  // Kills the player there and tells how much of his picture is filled two seconds later.
  double fall(const Vec3& at, double yaw, bool killed) {
    PlayerCamera camera;
    const auto look = [&] {
      camera.fov = 75.0f;
      camera.place(played, own, {.yaw = yaw}, 0.1);
    };
    own.place(at, {}, true);
    own.health = killer.health = 100;
    const bool seen = killed && place_killer(at);
    played.act({});
    look();
    if (seen) camera.fallen.fall(killer.actor_id);
    own.health = 0;
    for (int i = 0; i < 20; ++i) look();
    return filled(played.world.arena.world(), camera);
  }

  ManualClock clock;
  ZrvLocalFeel feel{clock};
  PracticeMatch played{content(), {.mode = Mode::ffa, .map = GetParam()}, feel};
  ZrvActor& own = *played.world.get_actor(played.fighter()->actor_id);
  ZrvActor& killer = *played.world.actors[1];

 private:
  std::size_t next_killer_ = 0;
};

// Fighters die where they take cover, and many of them look at their wall.
TEST_P(FallenOnMap, NobodyStaresAtAWallFromCloseBy) {
  constexpr double MUCH = 0.35;
  int falls = 0, bad = 0;
  for (int i = 0; i < map().cover->size(); ++i) {
    const ZrvCoverMap::Point& cover = map().cover->point(i);
    const double yaw = std::atan2(-cover.facing.x, -cover.facing.z) + 0.3 * i;
    for (const bool killed : {true, false}) {
      ++falls;
      bad += fall(cover.position, yaw, killed) > MUCH;
    }
  }
  EXPECT_LE(bad, falls / 100);
}

INSTANTIATE_TEST_SUITE_P(Maps, FallenOnMap, testing::ValuesIn(ZrvMaps(shipped_resources()).ids()),
                         [](const auto& map) { return map.param; });

}  // namespace
}  // namespace zrv
