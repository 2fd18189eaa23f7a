#include "client/people/hair_visuals.h"

#include <cmath>
#include <numbers>
#include <string>

namespace zrv::ZrvHairVisuals {
namespace {

constexpr int SEGMENTS = 9, SIDES = 7;

struct Style {
  int locks, rows;  // one row over the other
  float spread;     // radians from the middle of the back to both sides
  float thick;
  float wide, low;  // where they end, in metres from the bone
};
constexpr Style LONG{24, 2, 2.25f, 0.014f, 0.14f, -0.22f}, SHORT{24, 2, 2.25f, 0.014f, 0.125f, 0.035f},
    BRAIDS{7, 1, 1.15f, 0.011f, 0.085f, -0.1f};

// Where a lock leaves the crown, the way it bends over the skull, and where it ends.
struct Lock {
  Vec3f crown, bend, tip;

  Vec3f at(float t) const {
    const float back = 1.0f - t;
    return crown * back * back + bend * 2.0f * t * back + tip * t * t;
  }
};

Lock lock(const Style& style, int number) {
  const int in_row = style.locks / style.rows;
  const float part = static_cast<float>(number % in_row) / static_cast<float>(in_row - 1),
              angle = style.spread * (2.0f * part - 1.0f), row = static_cast<float>(number / in_row);
  const float aside = std::sin(angle), back = -std::cos(angle), inwards = 1.0f - 0.45f * row;
  return {{0.07f * inwards * aside, 0.215f + 0.018f * row, 0.07f * inwards * back - 0.01f},
          {0.12f * aside, 0.17f + 0.025f * row, 0.12f * back},
          {style.wide * aside, style.low + 0.018f * static_cast<float>(number % 3),
           (style.wide - 0.01f) * back - 0.025f}};
}

// Locks get thinner towards the tip, and are never quite round.
float radius(const Style& style, int number, int segment) {
  const auto s = static_cast<float>(segment);
  return style.thick * (1.0f - 0.36f * s / SEGMENTS) *
         (1.0f + 0.08f * std::sin(static_cast<float>(number) + 2.3f * s));
}

void add_segment(Surface& surface, const Style& style, int number, int segment) {
  const Lock way = lock(style, number);
  const Vec3f a = way.at(static_cast<float>(segment) / SEGMENTS),
              b = way.at(static_cast<float>(segment + 1) / SEGMENTS);
  const Vec3f along = glm::normalize(b - a);
  Vec3f side = glm::cross(along, Vec3f(0, 0, -1));
  side = glm::dot(side, side) < 0.1f ? Vec3f(1, 0, 0) : glm::normalize(side);
  const Vec3f out = glm::normalize(glm::cross(along, side));
  const auto corner = [&](const Vec3f& middle, int ring, int k) {
    const float angle = 2.0f * std::numbers::pi_v<float> * static_cast<float>(k) / SIDES;
    const Vec3f away = side * std::cos(angle) + out * std::sin(angle);
    return Vertex{.position = middle + away * radius(style, number, ring), .normal = away};
  };
  for (int k = 0; k < SIDES; ++k) {
    const Vertex first = corner(a, segment, k), across = corner(b, segment + 1, k + 1);
    surface.add_triangle(first, corner(a, segment, k + 1), across);
    surface.add_triangle(first, across, corner(b, segment + 1, k));
  }
}

MeshPtr make(const std::string& name, const Style& style) {
  Surface surface;
  for (int number = 0; number < style.locks; ++number)
    for (int segment = 0; segment < SEGMENTS; ++segment) add_segment(surface, style, number, segment);
  auto mesh = std::make_shared<Mesh>(std::move(surface));
  mesh->name = name;
  return mesh;
}

}  // namespace

const MeshPtr& dreadlocks(bool long_ones) {
  static const MeshPtr LONGER = make("Dreadlocks_long", LONG), SHORTER = make("Dreadlocks_short", SHORT);
  return long_ones ? LONGER : SHORTER;
}

const MeshPtr& braids() {
  static const MeshPtr MESH = make("Braids", BRAIDS);
  return MESH;
}

}  // namespace zrv::ZrvHairVisuals
