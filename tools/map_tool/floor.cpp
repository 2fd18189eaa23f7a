#include "tools/map_tool/floor.h"

#include "tools/map_tool/walker.h"

namespace zrv::map_tool {

namespace {

constexpr double SAME_LEVEL = 0.4;
constexpr double FASTEST = ZrvRules::SPRINT * 1.25;  // with running shoes
constexpr int LEAP_DIRECTIONS = 16;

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
        if (walker.land()) arrive(walker.now.feet, true);
      }
  std::size_t walked = 0;
  while (walked < spots_.size()) walk_from(walked++);
  for (std::size_t jumped = 0; jumped < spots_.size(); ++jumped) {
    jump_from(jumped);
    for (const Vec3& feet : std::exchange(falls_, {})) arrive(feet, false);
    while (walked < spots_.size()) walk_from(walked++);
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

void Floor::arrive(const Vec3& feet, bool on_foot) {
  const Vec2 half = arena_.map().half - 1.0;
  if (std::abs(feet.x) > half.x || std::abs(feet.z) > half.y || feet.y < -0.5) {
    escapes_.push_back(feet);
    return;
  }
  if (find(feet) >= 0) return;
  cells_[cell(feet.x, feet.z)].push_back(static_cast<int>(spots_.size()));
  spots_.push_back({feet, on_foot});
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
      arrive(walker.now.feet, from.on_foot);
    }
  }
}

void Floor::jump_from(std::size_t spot) {
  if (!hemmed_[spot]) return;
  const Vec3 from = spots_[spot].feet;
  for (int i = 0; i < LEAP_DIRECTIONS; ++i) {
    const Vec3 way = forward(TAU * i / LEAP_DIRECTIONS);
    leap(from, way * ZrvRules::WALK);
    if (from.y > 0.5) leap(from, way * FASTEST);
  }
}

void Floor::leap(const Vec3& from, const Vec3& level) {
  Walker walker(arena_.world(), from);
  walker.step(level, true);
  for (int tick = 0; tick < 90 && !walker.now.grounded; ++tick) walker.step(level);
  arrive(walker.now.feet, false);
}

}  // namespace zrv::map_tool
