// What the minimap shows in one tick, in canvas units around its middle, which is the player. It turns with
// his view.
#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <vector>

#include "base/math.h"
#include "engine/color.h"
#include "engine/math.h"

namespace zrv {

class ZrvActor;
class ZrvMatch;
struct MapRect;
struct ZrvMapData;

struct RadarScope {
  float radius = 0.0f;
  Vec3 eye{0.0};
  double yaw = 0.0;

  Vec2f place(const Vec3& at) const;
  bool holds(const Vec2f& point, float margin) const { return glm::length(point) <= radius - margin; }
  // The point, or where it would cross the rim when it lies farther out.
  Vec2f kept(const Vec2f& point, float margin) const;
  bool reaches(const MapRect& rect) const;
};

struct Radar {
  struct Spot {
    Vec2f at{0.0f};
    Color color;
    bool enemy = false;
  };

  RadarScope scope;
  const ZrvMapData* map = nullptr;  // null: there is nothing to show
  std::array<Spot, 3> zones;
  std::vector<Spot> cars;
  std::vector<Spot> fighters;
  bool revealed = false;  // the player sees all enemies
};

// When enemies were last heard to fire, in ms, by actor id.
using RecentFire = std::map<int, std::int64_t>;

Radar make_radar(const ZrvMatch& match, const ZrvActor& fighter, const RadarScope& scope,
                 const RecentFire& recent_fire, std::int64_t now_ms);

}  // namespace zrv
