#include "tools/map_tool/cover_points.h"

#include <algorithm>

#include "sim/actor/cover.h"
#include "sim/heavy/geometry.h"
#include "tools/map_tool/passage.h"
#include "tools/map_tool/walker.h"
#include "tools/map_tool/ways.h"

namespace zrv::map_tool {

namespace {

using Point = ZrvCoverMap::Point;

constexpr double STAND_OFF = 0.42;  // from the feet's middle to the wall
constexpr double FROM_EDGE = 0.33;  // of a wall past which he leans
constexpr double LOWEST = 1.0, LOW_TOP = 1.25, HIGH = 1.8;
constexpr double LOW_VIEW = 9.0, HIGH_VIEW = 15.0;  // cover without a view is none
constexpr double SPACING = 2.6;                     // nobody should be drawn to two points
constexpr double BACK_TO_BACK = 1.2;                // the same with a wall between them
constexpr double LOW_SPACING = 2.2;
constexpr double LOW_FROM_EDGE = 0.6;
constexpr double NARROWEST = 0.48;  // half of what hides a fighter

class Finder {
 public:
  Finder(const ZrvArena& arena, const Floor& floor)
      : arena_(arena), floor_(floor), symmetric_(is_symmetric(arena)) {}

  std::vector<Point> find() {
    for (const ArenaPiece& piece : arena_.pieces())
      if (piece.axes.y.y > 0.999) look_around(piece);
    std::ranges::sort(found_, {}, [&](const Point& p) {
      return std::tuple(std::floor(to_zone(p.position)), !p.low, p.position.z, p.position.x, p.position.y);
    });
    for (const Point& point : found_) take(point);
    std::ranges::sort(taken_, {},
                      [](const Point& p) { return std::tuple(p.position.z, p.position.x, p.position.y); });
    return std::move(taken_);
  }

 private:
  // The four sides of a box that stands on the ground or on a roof.
  void look_around(const ArenaPiece& piece) {
    const Vec3 half = piece.size / 2.0;
    const struct {
      Vec3 out, along;
      double depth, length;
    } sides[] = {{piece.axes.x, piece.axes.z, half.x, half.z},
                 {-piece.axes.x, piece.axes.z, half.x, half.z},
                 {piece.axes.z, piece.axes.x, half.z, half.x},
                 {-piece.axes.z, piece.axes.x, half.z, half.x}};
    for (const auto& side : sides) {
      const Vec3 middle = piece.centre + side.out * (side.depth + STAND_OFF) - UP * half.y;
      if (side.length < NARROWEST) continue;
      const double usable = side.length - (piece.size.y >= HIGH ? FROM_EDGE : LOW_FROM_EDGE);
      if (piece.size.y >= HIGH) {
        add_high(middle + side.along * usable, -side.out);
        add_high(middle - side.along * usable, -side.out);
      } else if (piece.size.y >= LOWEST && piece.size.y <= LOW_TOP) {
        const int count = std::max(1, static_cast<int>(2.0 * std::max(0.0, usable) / LOW_SPACING) + 1);
        for (int i = 0; i < count; ++i)
          add_low(middle + side.along * (count == 1 ? 0.0 : usable * (2.0 * i / (count - 1) - 1.0)),
                  -side.out);
      }
    }
  }

  // Where somebody stands who is put there, if it is a place on the floor.
  std::optional<Vec3> stand(const Vec3& at) const {
    if (arena_.world().capsule_overlaps(0.35, 1.8, at + UP * 0.95, WALK_MASK)) return std::nullopt;
    Walker walker(arena_.world(), at + UP * 0.02, false);
    if (!walker.land() || glm::length(walker.now.feet - at) > 0.1) return std::nullopt;
    const Floor::Spot* spot = floor_.at(walker.now.feet);
    if (!spot || spot->access != Floor::Access::walk || beside_fall(arena_, spot->feet)) return std::nullopt;
    return snap_milli(Vec3{at.x, walker.now.feet.y, at.z});
  }

  bool sees(const Vec3& feet, const Vec3& facing, double distance) const {
    const Vec3 gun = feet + UP * ZrvHeavy::STAND.shot_height;
    return arena_.visible_between(gun, gun + facing * distance);
  }
  bool hidden(const Vec3& feet, const Vec3& facing, double height) const {
    return !arena_.visible_between(feet + UP * height, feet + UP * height + facing * 1.2);
  }

  void add_low(const Vec3& at, const Vec3& facing) {
    const auto feet = stand(at);
    if (!feet || !hidden(*feet, facing, ZrvHeavy::CROUCH.hit_top) || !sees(*feet, facing, LOW_VIEW)) return;
    add({*feet, facing, true, ZrvCoverMap::PEEK_OVER, -1});
  }

  void add_high(const Vec3& at, const Vec3& facing) {
    const auto feet = stand(at);
    if (!feet || !hidden(*feet, facing, ZrvHeavy::STAND.hit_top)) return;
    const Vec3 left{facing.z, 0.0, -facing.x};
    std::uint8_t peeks = 0;
    for (const double side : {1.0, -1.0}) {
      const auto leaned = stand(*feet + left * (side * ZrvCover::LEAN));
      if (leaned && sees(*leaned, facing, HIGH_VIEW))
        peeks |= side > 0.0 ? ZrvCoverMap::PEEK_LEFT : ZrvCoverMap::PEEK_RIGHT;
    }
    if (peeks != 0) add({*feet, facing, false, peeks, -1});
  }

  // Bots come to it from the nearest node, and have to get away again.
  void add(Point point) {
    const RouteGraph& routes = arena_.map().routes;
    for (const auto& near : routes.nearest_nodes(point.position, -1, RouteGraph::TRIED)) {
      const Vec3& node = routes.position(near.node);
      if (!joins(arena_, {point.position, Floor::Access::walk}, node) || !walks(arena_, node, point.position))
        continue;
      point.entry = near.node;
      found_.push_back(point);
      return;
    }
  }

  double to_zone(const Vec3& at) const {
    double least = 1e9;
    for (const MapZone& zone : arena_.map().zones) least = std::min(least, flat_distance(zone.at, at));
    return least;
  }

  bool has_room(const Point& point) const {
    return std::ranges::none_of(taken_, [&](const Point& other) {
      const double distance = glm::length(other.position - point.position);
      return distance < BACK_TO_BACK ||
             (distance < SPACING &&
              arena_.visible_between(point.position + UP * 0.9, other.position + UP * 0.9));
    });
  }

  void take(const Point& point) {
    const std::size_t needed = symmetric_ ? 2 : 1;
    if (taken_.size() + needed > ZrvCoverMap::MAX_POINTS || !has_room(point)) return;
    taken_.push_back(point);
    if (!symmetric_) return;
    for (const Point& twin : found_)
      if (glm::length(twin.position - mirrored(point.position)) < 0.01 &&
          glm::dot(twin.facing, mirrored(point.facing)) > 0.99 && has_room(twin)) {
        taken_.push_back(twin);
        return;
      }
    taken_.pop_back();
  }

  const ZrvArena& arena_;
  const Floor& floor_;
  const bool symmetric_;
  std::vector<Point> found_;
  std::vector<Point> taken_;
};

}  // namespace

std::vector<Point> find_cover(const ZrvArena& arena, const Floor& floor) {
  return Finder(arena, floor).find();
}

}  // namespace zrv::map_tool
