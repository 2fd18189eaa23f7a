#include "client/effects/armor_vest.h"

#include <algorithm>
#include <array>
#include <cstddef>

#include "engine/scene/mesh_node.h"
#include "engine/scene/shapes.h"

namespace zrv {
namespace {

constexpr Color CLOTH{0.33f, 0.37f, 0.26f}, STRAP{0.14f, 0.14f, 0.15f}, BINDING{0.5f, 0.74f, 1.0f};

// A cut through one half of the vest, on the way from its front edge over the shoulder to the back: how far
// from the middle the cloth begins and ends there.
struct Cut {
  float y, z, inner, outer;
};
constexpr std::array<Cut, 18> HALF{{
    {-0.25f, 0.122f, 0.0f, 0.172f},
    {-0.1f, 0.134f, 0.0f, 0.19f},
    {-0.01f, 0.138f, 0.0f, 0.188f},
    {0.05f, 0.136f, 0.0f, 0.155f},
    {0.12f, 0.13f, 0.0f, 0.137f},
    {0.14f, 0.127f, 0.035f, 0.135f},
    {0.18f, 0.118f, 0.062f, 0.136f},
    {0.25f, 0.085f, 0.074f, 0.14f},
    {0.285f, 0.035f, 0.078f, 0.142f},
    {0.285f, -0.035f, 0.078f, 0.142f},
    {0.25f, -0.085f, 0.074f, 0.14f},
    {0.21f, -0.11f, 0.055f, 0.136f},
    {0.19f, -0.116f, 0.03f, 0.135f},
    {0.175f, -0.118f, 0.0f, 0.135f},
    {0.05f, -0.13f, 0.0f, 0.155f},
    {-0.01f, -0.132f, 0.0f, 0.188f},
    {-0.1f, -0.13f, 0.0f, 0.19f},
    {-0.25f, -0.12f, 0.0f, 0.172f},
}};
constexpr std::size_t ACROSS = 4;
constexpr float THICK = 0.03f;

// How far a place on the vest lies forward, as it bends around a chest.
float bent(float x, float z) {
  return z * (1.0f - 10.0f * x * x);
}

Vec3f place(std::size_t cut, std::size_t across) {
  const Cut& c = HALF[cut];
  const float x = c.inner + (c.outer - c.inner) * static_cast<float>(across) / ACROSS;
  return {x, c.y, bent(x, c.z)};
}

Vec3f outwards(std::size_t cut, std::size_t across) {
  const Vec3f along = place(std::min(cut + 1, HALF.size() - 1), across) - place(cut - (cut > 0), across);
  const Vec3f aside = place(cut, std::min(across + 1, ACROSS)) - place(cut, across - (across > 0));
  Vec3f faces = glm::cross(aside, along);
  if (across == 0 && HALF[cut].inner == 0.0f) faces.x = 0.0f;  // both halves meet there
  return glm::normalize(faces);
}

// Corners in a row around it, in either order; each has its own normal.
void add_quad(Surface& onto, std::array<Vertex, 4> corners) {
  const Vec3f faces =
      glm::cross(corners[2].position - corners[0].position, corners[3].position - corners[1].position);
  if (glm::dot(faces, corners[0].normal) < 0.0f) std::ranges::reverse(corners);
  onto.add_triangle(corners[0], corners[1], corners[2]);
  onto.add_triangle(corners[0], corners[2], corners[3]);
}

void add_half(Surface& onto, float side) {
  const Vec3f mirror(side, 1.0f, 1.0f);
  const auto corner = [&](std::size_t cut, std::size_t across, float depth, const Vec3f& normal,
                          const Color& color) {
    return Vertex{(place(cut, across) + depth * outwards(cut, across)) * mirror, normal * mirror, {}, color};
  };
  const auto layer = [&](std::size_t cut, std::size_t across, float depth, float faces, const Color& color) {
    const auto one = [&](std::size_t c, std::size_t a) {
      return corner(c, a, depth, faces * outwards(c, a), color);
    };
    add_quad(onto, {one(cut, across), one(cut + 1, across), one(cut + 1, across + 1), one(cut, across + 1)});
  };
  // Its edge, bound in a bright ribbon.
  const auto edge = [&](std::size_t cut, std::size_t across, std::size_t next_cut, std::size_t next_across,
                        const Vec3f& faces) {
    add_quad(onto, {corner(cut, across, 0.0f, faces, BINDING), corner(cut, across, THICK, faces, BINDING),
                    corner(next_cut, next_across, THICK, faces, BINDING),
                    corner(next_cut, next_across, 0.0f, faces, BINDING)});
  };
  for (std::size_t cut = 0; cut + 1 < HALF.size(); ++cut) {
    for (std::size_t across = 0; across < ACROSS; ++across) {
      const bool bound =
          across + 1 == ACROSS || (across == 0 && HALF[cut].inner + HALF[cut + 1].inner > 0.0f);
      layer(cut, across, THICK, 1.0f, bound ? BINDING : CLOTH);
      layer(cut, across, 0.0f, -1.0f, STRAP);
    }
    edge(cut, ACROSS, cut + 1, ACROSS, {1, 0, 0});
    if (HALF[cut].inner + HALF[cut + 1].inner > 0.0f) edge(cut, 0, cut + 1, 0, {-1, 0, 0});
  }
  for (const std::size_t end : {std::size_t{0}, HALF.size() - 1})
    for (std::size_t across = 0; across < ACROSS; ++across) edge(end, across, end, across + 1, {0, -1, 0});
}

void add_box(Surface& onto, const Vec3f& size, const Transform& at, const Color& color) {
  Surface box = box_mesh(size)->surfaces[0];
  for (Vertex& v : box.vertices) v.color = color;
  onto.append(box, at);
}

// What closes it at the sides, and the magazines in front.
void add_bands_and_pouches(Surface& onto) {
  for (const float side : {-1.0f, 1.0f})
    add_box(onto, {0.02f, 0.15f, 0.19f}, {Mat3(1.0f), {0.19f * side, -0.13f, 0.0f}}, STRAP);
  for (const float x : {-0.108f, 0.0f, 0.108f}) {
    const Transform at{turn(2.2f * x), {x, -0.155f, bent(x, 0.13f) + THICK + 0.016f}};
    add_box(onto, {0.092f, 0.13f, 0.04f}, at, STRAP);
    add_box(onto, {0.096f, 0.045f, 0.048f}, at * Transform{Mat3(1.0f), {0.0f, 0.05f, 0.0f}}, CLOTH);
  }
}

// The same shield that stands beside a player's armour.
void add_badge(Surface& onto, float z) {
  constexpr std::array<Vec2f, 5> SHIELD{
      {{0.0f, 0.045f}, {0.042f, 0.032f}, {0.042f, -0.005f}, {0.026f, -0.034f}, {0.0f, -0.052f}}};
  const Vec3f faces(0.0f, 0.0f, z > 0.0f ? 1.0f : -1.0f);
  const auto corner = [&](std::size_t i, float side) {
    return Vertex{{SHIELD[i].x * side, 0.045f + SHIELD[i].y, z}, faces, {}, BINDING};
  };
  for (std::size_t i = 0; i + 1 < SHIELD.size(); ++i)
    add_quad(onto, {corner(i, -1.0f), corner(i, 1.0f), corner(i + 1, 1.0f), corner(i + 1, -1.0f)});
}

}  // namespace

std::unique_ptr<Node3D> build_vest() {
  static const MeshPtr MESH = [] {
    Surface all{.material = plain_material({}, 0.0f, 0.85f)};
    for (const float side : {-1.0f, 1.0f}) add_half(all, side);
    add_bands_and_pouches(all);
    add_badge(all, 0.172f);
    add_badge(all, -0.164f);
    return std::make_shared<Mesh>(std::move(all));
  }();
  auto vest = std::make_unique<Node3D>("Vest");
  vest->add<MeshNode>("Whole", MESH);
  return vest;
}

}  // namespace zrv
