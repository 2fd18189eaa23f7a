#include "tools/map_tool/plan.h"

#include <algorithm>
#include <array>

namespace zrv::map_tool {

namespace {

constexpr std::uint32_t RED = 0xf05050, BLUE = 0x50a0ff, GOLD = 0xe0b050, GREEN = 0x60e080, WHITE = 0xffffff,
                        ORANGE = 0xff8030, VIOLET = 0xc080ff;

// A height's colour, from the ground's grey over brown to the light of roofs.
std::uint32_t height_colour(double top) {
  const struct {
    double top;
    std::uint32_t colour;
  } steps[] = {{0.05, 0x262c33}, {0.6, 0x4a4034}, {1.3, 0x6b5a3c}, {2.3, 0x80604a}, {4.1, 0x70707c}};
  for (const auto& step : steps)
    if (top <= step.top) return step.colour;
  return 0x8c98a8;
}

int pixels(double metres, double scale) {
  return static_cast<int>(std::lround(metres * scale));
}

}  // namespace

Plan::Plan(const ZrvArena& arena, double pixels_per_metre)
    : map_(arena.map()),
      scale_(pixels_per_metre),
      image_(pixels(2.0 * map_.half.x, scale_), pixels(2.0 * map_.half.y, scale_)) {
  std::vector<const ArenaPiece*> pieces;
  for (const ArenaPiece& piece : arena.pieces()) pieces.push_back(&piece);
  const auto top = [](const ArenaPiece* piece) { return piece->centre.y + piece->size.y / 2.0; };
  std::ranges::stable_sort(pieces, {}, top);
  for (const ArenaPiece* piece : pieces) add_piece(*piece);
}

void Plan::add_piece(const ArenaPiece& piece) {
  const Vec3 x = piece.axes.x * (piece.size.x / 2.0), z = piece.axes.z * (piece.size.z / 2.0);
  const std::array<Vec3, 4> corners{piece.centre + x + z, piece.centre + x - z, piece.centre - x - z,
                                    piece.centre - x + z};
  const double top = piece.centre.y + piece.axes.y.y * piece.size.y / 2.0;
  area(corners, height_colour(top));
  if (piece.size.y > 0.9 && top > 0.05)
    for (std::size_t i = 0; i < 4; ++i) line(corners[i], corners[(i + 1) % 4], 0.08, 0x101418);
}

template <class Inside>
void Plan::fill(const Vec3& low, const Vec3& high, std::uint32_t colour, double opacity, Inside&& inside) {
  const auto column = [&](double x) { return pixels(x + map_.half.x, scale_); };
  const auto row = [&](double z) { return pixels(z + map_.half.y, scale_); };
  const glm::vec4 ink(assets::hex(colour), 1.0f);
  const auto share = static_cast<float>(opacity);
  for (int y = std::max(0, row(low.z) - 1); y <= std::min(image_.height - 1, row(high.z) + 1); ++y)
    for (int x = std::max(0, column(low.x) - 1); x <= std::min(image_.width - 1, column(high.x) + 1); ++x)
      if (inside((x + 0.5) / scale_ - map_.half.x, (y + 0.5) / scale_ - map_.half.y))
        image_.set(x, y, glm::mix(image_.get(x, y), ink, share));
}

void Plan::dot(const Vec3& at, double radius, std::uint32_t colour, double opacity) {
  fill(at - radius, at + radius, colour, opacity,
       [&](double x, double z) { return std::hypot(x - at.x, z - at.z) <= radius; });
}

void Plan::ring(const Vec3& at, double radius, std::uint32_t colour) {
  fill(at - radius, at + radius, colour, 1.0,
       [&](double x, double z) { return std::abs(std::hypot(x - at.x, z - at.z) - radius) <= 0.08; });
}

void Plan::line(const Vec3& from, const Vec3& to, double width, std::uint32_t colour, double opacity) {
  const double length = flat_distance(from, to);
  if (length < 1e-9) return;
  const double dx = (to.x - from.x) / length, dz = (to.z - from.z) / length;
  fill(glm::min(from, to) - width, glm::max(from, to) + width, colour, opacity, [&](double x, double z) {
    const double along = (x - from.x) * dx + (z - from.z) * dz,
                 across = (x - from.x) * dz - (z - from.z) * dx;
    return along >= 0.0 && along <= length && std::abs(across) <= width / 2.0;
  });
}

void Plan::area(std::span<const Vec3> corners, std::uint32_t colour, double opacity) {
  Vec3 low = corners[0], high = corners[0];
  for (const Vec3& corner : corners) {
    low = glm::min(low, corner);
    high = glm::max(high, corner);
  }
  fill(low, high, colour, opacity, [&](double x, double z) {
    bool left = false, right = false;
    for (std::size_t i = 0; i < corners.size(); ++i) {
      const Vec3 &a = corners[i], &b = corners[(i + 1) % corners.size()];
      const double side = (b.x - a.x) * (z - a.z) - (b.z - a.z) * (x - a.x);
      left |= side > 0.0;
      right |= side < 0.0;
    }
    return !left || !right;
  });
}

std::string Plan::png() const {
  const assets::Bytes bytes = assets::png(image_);
  return {bytes.begin(), bytes.end()};
}

void Plan::add_contents() {
  for (const double lane : map_.driveby_lanes) {
    const auto at = [&](double along) {
      return map_.driveby_along_x ? Vec3{along, 0, lane} : Vec3{lane, 0, along};
    };
    line(at(-36.0), at(36.0), 1.8, GOLD, 0.12);
  }
  for (const auto& route : map_.environment.routes) line(route.a, route.b, 2.1, ORANGE, 0.12);
  for (const MapZone& zone : map_.zones) ring(zone.at, 4.0, GOLD);
  for (const char* team : {"red", "blue"})
    for (const Vec3& at : map_.spawn_points("turf", team)) dot(at, 0.5, team[0] == 'r' ? RED : BLUE);
  for (const Vec3& at : map_.spawn_points("ffa", "all")) ring(at, 0.4, WHITE);
  for (const Vec3& at : map_.rpg_spots) dot(at, 0.4, VIOLET);
  for (const auto& gun : map_.heavy.mounted_mg) {
    dot(gun.at, 0.5, ORANGE);
    line(gun.at, gun.at + forward(gun.yaw) * 1.6, 0.2, ORANGE);
  }
  for (const Vec3& at : map_.heavy.belt_mg) dot(at, 0.35, ORANGE);
  for (const Vec3& at : map_.heavy.armor) dot(at, 0.35, GREEN);
  for (const PowerupSpot& spot : map_.powerups) dot(spot.at, 0.35, VIOLET);
  for (const Vec3& at : map_.environment.barrels) dot(at, 0.38, 0xc02020);
}

void Plan::add_routes() {
  const RouteGraph& routes = map_.routes;
  for (const int node : routes.ids()) {
    for (const int next : routes.neighbours(node))
      if (node < next) line(routes.position(node), routes.position(next), 0.07, 0x90c8d0, 0.6);
  }
  for (const int node : routes.ids()) dot(routes.position(node), 0.17, 0xb0f0ff);
}

void Plan::add_cover() {
  if (!map_.cover) return;
  for (int i = 0; i < map_.cover->size(); ++i) {
    const ZrvCoverMap::Point& point = map_.cover->point(i);
    const std::uint32_t colour = point.low ? GREEN : 0xf0e040;
    dot(point.position, 0.2, colour);
    line(point.position, point.position + point.facing * 0.6, 0.12, colour);
    const Vec3 left = map_.cover->left_of(i) * 0.4;
    if (point.peeks & ZrvCoverMap::PEEK_LEFT) line(point.position, point.position + left, 0.1, colour);
    if (point.peeks & ZrvCoverMap::PEEK_RIGHT) line(point.position, point.position - left, 0.1, colour);
  }
}

}  // namespace zrv::map_tool
