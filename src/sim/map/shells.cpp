// The shells of houses: walls with doors, ceiling, roof and fire escape.
#include <algorithm>

#include "sim/map/arena.h"

namespace zrv {

namespace {

constexpr double SLAB = 0.3;
constexpr double STEP = 0.01;  // shorter or lower pieces are not worth a body
constexpr double STAIR_WIDTH = 1.6;
constexpr double STAIR_THICKNESS = 0.2;
constexpr double STAIR_OUT = 0.85;  // from the wall to the stair's middle
constexpr double LANDING = 1.5;
constexpr std::string_view LANDING_COLOR = "444444";

using Pieces = std::vector<ArenaPiece>;

// One wall, from `start` on the ground along its middle line.
struct Run {
  std::string name;
  Vec3 start;
  Vec3 along;
  double length;
  Compass side;
};

// Cuts a wall into pieces between its doors, with a lintel over each opening. A wall of 10 metres
// with a door from 2.4 to 3.6 becomes 0 to 2.4, the lintel, and 3.6 to 10.
void add_run(Pieces& out, const MapBuilding& building, const Run& run) {
  const double height = building.height();
  // The thickness lies on the ground axis that the wall does not run along.
  const Vec3 across = Vec3{std::abs(run.along.z), 0.0, std::abs(run.along.x)} * ZrvArena::WALL;
  // `from` and `to` are measured along the wall, and `low` is the lower edge. From 2 to 4 with low
  // 2.2 and height 3, the middle is 3 along and 2.6 up. The abs keeps sizes positive for walls
  // that run towards lower x or z.
  const auto piece = [&](const std::string& name, double from, double to, double low) {
    out.push_back({name,
                   building.color,
                   run.start + run.along * ((from + to) / 2.0) + UP * ((low + height) / 2.0),
                   glm::abs(run.along) * (to - from) + across + UP * (height - low),
                   {}});
  };
  auto spans = door_spans(building, run.side);
  std::ranges::sort(spans);
  // An empty door at the far end makes the loop add the last stretch of wall as well.
  spans.emplace_back(run.length, run.length);
  double cursor = 0.0;
  for (const auto& [from, to] : spans) {
    // Doors may overlap each other and the wall's ends.
    const double start = std::clamp(from, cursor, run.length), end = std::clamp(to, start, run.length);
    if (start > cursor + STEP) piece(run.name, cursor, start, 0.0);
    if (end > start && height > building.door_height + STEP)
      piece(run.name + "Lintel", start, end, building.door_height);
    cursor = std::max(cursor, end);
  }
}

void add_slab(Pieces& out, const MapBuilding& building, const std::string& name, double underside) {
  const MapRect& r = building.rect;
  out.push_back({name,
                 building.color,
                 {r.x + r.width / 2.0, underside + SLAB / 2.0, r.z + r.depth / 2.0},
                 {r.width, SLAB, r.depth},
                 {}});
}

void add_fire_escape(Pieces& out, const MapBuilding& building, const std::string& name) {
  const MapRect& r = building.rect;
  const bool east = building.stairs == Compass::east;
  const double out_side = east ? 1.0 : -1.0, wall = east ? r.x + r.width : r.x;
  // `top` is the upper face of the roof slab, whose underside lies at the building's height.
  const double x = wall + out_side * STAIR_OUT, top = building.height() + SLAB;
  // North is towards lower z. Eastern stairs climb north and western ones south, unless flipped.
  const bool north = east != building.stairs_flip;  // climbs towards it
  // Both ends stay 0.3 inside the corners. read_building asks for a depth of at least 1, which
  // leaves a run of 0.4 or more.
  const double south_end = r.z + r.depth - 0.3, north_end = r.z + 0.3;
  const Vec3 foot{x, 0.0, north ? south_end : north_end}, head{x, top, north ? north_end : south_end};
  const Body stair = slab(foot, head, STAIR_WIDTH, STAIR_THICKNESS);
  out.push_back({name + "Stairs", building.color, stair.centre, stair.shape.half * 2.0, stair.axes});

  // The landing reaches from 1 metre inside the wall to the stair's outer edge, 0.85 + 0.8 = 1.65
  // outside it. It begins at the head of the stair and goes on in the direction of the climb.
  const double inner = wall - out_side, outer = x + out_side * STAIR_WIDTH / 2.0;
  out.push_back({name + "Landing",
                 std::string(LANDING_COLOR),
                 {(inner + outer) / 2.0, top - 0.05, head.z + (north ? -LANDING : LANDING) / 2.0},
                 {std::abs(outer - inner), STAIR_THICKNESS, LANDING},
                 {}});
}

}  // namespace

std::vector<std::pair<double, double>> door_spans(const MapBuilding& building, Compass side) {
  std::vector<std::pair<double, double>> spans;
  for (const MapDoor& door : building.doors) {
    // Slots are 2 metres apart: slot 0 has its middle at 1 metre, slot 3 at 7. Spans come in the
    // order of the doors and may reach past the wall, so add_run sorts and clamps them.
    const double centre = 1.0 + 2.0 * door.slot;
    if (door.side == side) spans.emplace_back(centre - door.width / 2.0, centre + door.width / 2.0);
  }
  return spans;
}

void ZrvArena::add_building(int index, const MapBuilding& building) {
  const MapRect& r = building.rect;
  // Walls are placed by their middle line, so half a thickness inwards puts the outer faces on the
  // rectangle's edge.
  const double x1 = r.x + r.width, z1 = r.z + r.depth, inset = WALL / 2.0;
  const std::string name = "Building" + std::to_string(index);
  Pieces pieces;
  // The four walls run so that door slots count from the left as seen from outside.
  add_run(pieces, building, {name + "S", {r.x, 0, z1 - inset}, {1, 0, 0}, r.width, Compass::south});
  add_run(pieces, building, {name + "N", {x1, 0, r.z + inset}, {-1, 0, 0}, r.width, Compass::north});
  add_run(pieces, building, {name + "E", {x1 - inset, 0, z1}, {0, 0, -1}, r.depth, Compass::east});
  add_run(pieces, building, {name + "W", {r.x + inset, 0, r.z}, {0, 0, 1}, r.depth, Compass::west});
  // With a height of 3, a ceiling at 2.4 gets its slab and one at 2.6 does not.
  if (building.ceiling < building.height() - 0.5)
    add_slab(pieces, building, name + "Ceiling", building.ceiling);
  if (building.roof) add_slab(pieces, building, name + "Roof", building.height());
  if (building.stairs) add_fire_escape(pieces, building, name);
  for (ArenaPiece& piece : pieces) add(std::move(piece));
}

}  // namespace zrv
