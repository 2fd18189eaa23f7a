#include "client/people/hair_visuals.h"

#include <cmath>
#include <numbers>
#include <string>
#include <utility>

#include <glm/common.hpp>

#include "base/random.h"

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

// A lock gets thinner towards its tip, is never quite round, and is closed at both ends.
float radius(const Style& style, int number, int ring) {
  if (ring == 0 || ring == SEGMENTS) return 0.0f;
  const auto s = static_cast<float>(ring);
  return style.thick * (1.0f - 0.36f * s / SEGMENTS) *
         (1.0f + 0.08f * std::sin(static_cast<float>(number) + 2.3f * s));
}

Vertex corner(const Style& style, int number, int ring, int side) {
  constexpr float NEAR = 0.05f;
  const Lock way = lock(style, number);
  const float t = static_cast<float>(ring) / SEGMENTS,
              angle = 2.0f * std::numbers::pi_v<float> * static_cast<float>(side) / SIDES;
  const Vec3f along = glm::normalize(way.at(t + NEAR) - way.at(t - NEAR));
  Vec3f aside = glm::cross(along, Vec3f(0, 0, -1));
  aside = glm::dot(aside, aside) < 0.1f ? Vec3f(1, 0, 0) : glm::normalize(aside);
  const Vec3f away = aside * std::cos(angle) + glm::normalize(glm::cross(along, aside)) * std::sin(angle);
  return {.position = way.at(t) + away * radius(style, number, ring), .normal = away};
}

void add_segment(Surface& surface, const Style& style, int number, int segment) {
  for (int k = 0; k < SIDES; ++k) {
    const Vertex first = corner(style, number, segment, k),
                 across = corner(style, number, segment + 1, k + 1);
    surface.add_triangle(first, corner(style, number, segment, k + 1), across);
    surface.add_triangle(first, across, corner(style, number, segment + 1, k));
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

// Smooth numbers from 0 to 1 on a picture that repeats at its edges.
class Grain {
 public:
  Grain(const Vec2i& cells, Random& random) : cells_(cells) {
    for (int i = 0; i < cells.x * cells.y; ++i) corners_.push_back(static_cast<float>(random.real(0.0, 1.0)));
  }

  // Both parts of the picture are below 1.
  float at(const Vec2f& part) const {
    const Vec2f cell = part * Vec2f(cells_), first = glm::floor(cell),
                over = glm::smoothstep(0.0f, 1.0f, cell - first);
    const Vec2i low(first);
    return glm::mix(glm::mix(corner(low), corner(low + Vec2i(1, 0)), over.x),
                    glm::mix(corner(low + Vec2i(0, 1)), corner(low + Vec2i(1, 1)), over.x), over.y);
  }

 private:
  float corner(const Vec2i& at) const {
    return corners_[static_cast<std::size_t>(at.x % cells_.x + at.y % cells_.y * cells_.x)];
  }

  Vec2i cells_;
  std::vector<float> corners_;
};

constexpr float BRIGHTEST = 1.5f;  // light of a strand, against the hair's colour

float on_screen(float light) {
  return std::pow(light, 1.0f / 2.2f);
}

// Fine strands in thicker ones.
TexturePtr strands_of(const Vec2i& fine, const Vec2i& thick) {
  constexpr int SIDE = 256;
  Random random{1};
  const Grain strand(fine, random), lock(thick, random);
  Image image(SIDE, SIDE, 3);
  for (int y = 0; y < SIDE; ++y)
    for (int x = 0; x < SIDE; ++x) {
      const Vec2f at = Vec2f(x, y) / static_cast<float>(SIDE);
      const float seen = on_screen((0.45f + 0.6f * strand.at(at) + 0.45f * lock.at(at)) / BRIGHTEST);
      image.set_color(x, y, {seen, seen, seen});
    }
  return std::make_shared<Texture>(std::move(image), Texture::Options{.repeat = true}, "Strands");
}

}  // namespace

MaterialPtr material(Strands strands, float roughness) {
  constexpr float REPEATS = 4.0f;  // a metre
  static const TexturePtr STRAIGHT = strands_of({104, 7}, {24, 3}), CURLY = strands_of({56, 56}, {17, 17});
  const float light = on_screen(BRIGHTEST);
  MaterialPtr made = plain_material({light, light, light}, 0.0f, roughness);
  made->texture = strands == Strands::curly ? CURLY : STRAIGHT;
  made->triplanar = Material::Triplanar::object;
  made->uv_scale = Vec2f(REPEATS);
  return made;
}

std::unique_ptr<MeshNode> sample() {
  auto made = std::make_unique<MeshNode>("HairSample", braids(), material(Strands::straight, 0.9f));
  made->hide();
  return made;
}

const MeshPtr& dreadlocks(bool long_ones) {
  static const MeshPtr LONGER = make("Dreadlocks_long", LONG), SHORTER = make("Dreadlocks_short", SHORT);
  return long_ones ? LONGER : SHORTER;
}

const MeshPtr& braids() {
  static const MeshPtr MESH = make("Braids", BRAIDS);
  return MESH;
}

}  // namespace zrv::ZrvHairVisuals
