// The solid level of one match: what stands in it, and who can see whom.
#pragma once

#include <string>
#include <utility>
#include <vector>

#include "sim/collide/world.h"
#include "sim/map/map_data.h"

namespace zrv {

// One piece of the level, also drawn as a plain coloured box where a map has no scene of its own.
struct ArenaPiece {
  std::string name;
  std::string color;
  Vec3 centre{0.0};
  Vec3 size{1.0};
  Axes axes;
};

class ZrvArena {
 public:
  static constexpr double WALL = 0.35;
  static constexpr double CHEST = 0.9;  // where a way on foot is looked along

  explicit ZrvArena(const ZrvMapData& map) { build(map); }

  // Removes everything first, also bodies that fighters and hazards have added: they add them again.
  void build(const ZrvMapData& map);

  const ZrvMapData& map() const { return *map_; }
  CollisionWorld& world() { return world_; }
  const CollisionWorld& world() const { return world_; }
  const std::vector<ArenaPiece>& pieces() const { return pieces_; }

  // The one sight test of the game: only the level blocks it, never fighters, barrels or vehicles.
  bool visible_between(const Vec3& from, const Vec3& to) const {
    return !world_.blocked(from, to, WORLD_LAYER);
  }
  // Whether a fighter can pass between two places on foot.
  bool segment_clear(const Vec3& from, const Vec3& to, Layers solid = WORLD_LAYER) const;

 private:
  void add(ArenaPiece piece);
  void add_boundary();
  void add_building(int index, const MapBuilding& building);

  const ZrvMapData* map_ = nullptr;
  CollisionWorld world_;
  std::vector<ArenaPiece> pieces_;
};

// Openings of one wall as [start, end] along its run, unsorted.
std::vector<std::pair<double, double>> door_spans(const MapBuilding& building, Compass side);

}  // namespace zrv
