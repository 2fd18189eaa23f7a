#include "tools/map_tool/floor.h"

#include <algorithm>
#include <utility>

#include "tools/map_tool/walker.h"

namespace zrv::map_tool {

namespace {

constexpr double SAME_LEVEL = 0.4;
constexpr double FASTEST = ZrvRules::SPRINT * 1.25;  // with running shoes
constexpr int DIRECTIONS = 16;

std::int64_t cell(double x, double z) {
  const auto i = static_cast<std::int64_t>(std::floor(x / Floor::CELL + 0.5));
  const auto k = static_cast<std::int64_t>(std::floor(z / Floor::CELL + 0.5));
  return i * 65536 + k;
}

double middle(double v) {
  return std::floor(v / Floor::CELL + 0.5) * Floor::CELL;
}

}  // namespace

Floor::Floor(const ZrvArena& arena) : arena_(arena) {
  for (const auto& [mode, groups] : arena.map().spawns)
    for (const auto& [group, points] : groups)
      for (const Vec3& point : points) {
        Walker walker(arena.world(), point, false);
        if (walker.land()) arrive(walker.now.feet, Access::walk);
      }
  walk_everywhere(Access::fall);
  for (std::size_t i = 0; i < spots_.size(); ++i) {
    jump_from(i, ZrvRules::WALK, Access::fall);
    walk_everywhere(Access::fall);
  }
  for (std::size_t i = 0; i < spots_.size(); ++i) {
    if (spots_[i].feet.y > 0.5) jump_from(i, FASTEST, Access::leap);
    walk_everywhere(Access::leap);
  }
}

// Walks on from all new spots. Where somebody falls over an edge counts as reached in the given way, but only
// after everything that can be reached on foot.
void Floor::walk_everywhere(Access falls) {
  while (walked_ < spots_.size() || !falls_.empty()) {
    while (walked_ < spots_.size()) walk_from(walked_++);
    for (const Vec3& feet : std::exchange(falls_, {})) arrive(feet, falls);
  }
}

int Floor::find(const Vec3& feet) const {
  const auto found = cells_.find(cell(feet.x, feet.z));
  if (found == cells_.end()) return -1;
  for (const int i : found->second)
    if (std::abs(spots_[static_cast<std::size_t>(i)].feet.y - feet.y) < SAME_LEVEL) return i;
  return -1;
}

const Floor::Spot* Floor::at(const Vec3& feet) const {
  const int i = find(feet);
  return i < 0 ? nullptr : &spots_[static_cast<std::size_t>(i)];
}

void Floor::arrive(const Vec3& feet, Access access) {
  const Vec2 half = arena_.map().half - 1.0;
  if (std::abs(feet.x) > half.x || std::abs(feet.z) > half.y || feet.y < -0.5) {
    escapes_.push_back(feet);
    return;
  }
  if (find(feet) >= 0) return;
  cells_[cell(feet.x, feet.z)].push_back(static_cast<int>(spots_.size()));
  spots_.push_back({feet, access});
  hemmed_.push_back(0);
}

void Floor::walk_from(std::size_t spot) {
  const Spot from = spots_[spot];
  for (const Vec3& side : {Vec3{CELL, 0, 0}, {0, 0, CELL}, {-CELL, 0, 0}, {0, 0, -CELL}}) {
    const Vec3 to{middle(from.feet.x) + side.x, 0.0, middle(from.feet.z) + side.z};
    if (find({to.x, from.feet.y, to.z}) >= 0) continue;
    Walker walker(arena_.world(), from.feet);
    int longest_fall = 0;
    for (int tick = 0; tick < 8; ++tick) {
      walker.step_to(to);
      longest_fall = std::max(longest_fall, walker.in_air);
    }
    if (flat_distance(walker.now.feet, to) > 0.01) hemmed_[spot] = 1;
    if (longest_fall > 3) {
      hemmed_[spot] = 1;
      if (walker.land()) falls_.push_back(walker.now.feet);
    } else if (cell(walker.now.feet.x, walker.now.feet.z) == cell(to.x, to.z)) {
      arrive(walker.now.feet, from.access);
    }
  }
}

void Floor::jump_from(std::size_t spot, double speed, Access access) {
  if (!hemmed_[spot]) return;
  const Vec3 from = spots_[spot].feet;
  for (int i = 0; i < DIRECTIONS; ++i) {
    const Vec3 level = forward(TAU * i / DIRECTIONS) * speed;
    Walker walker(arena_.world(), from);
    walker.step(level, true);
    for (int tick = 0; tick < 90 && !walker.now.grounded; ++tick) walker.step(level);
    arrive(walker.now.feet, std::max(access, spots_[spot].access));
  }
}

}  // namespace zrv::map_tool
