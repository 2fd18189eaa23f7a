/*
 * Builds solids as indexed triangles, with positions and uv but no normals. Two builders carry the
 * others: lathe() turns a profile for cones and balls, and loft() spans rings of points for pipes
 * and for the sides of extruded shapes, whose lids come from triangulated(). Boxes are extruded
 * outlines. Outlines and rings must run counter-clockwise, since the facing of their triangles
 * follows from that order.
 */
#include "assets/lib/shapes.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <glm/geometric.hpp>
#include <numbers>
#include <numeric>

namespace zrv::assets {
namespace {

constexpr float TURN = 2 * std::numbers::pi_v<float>;

float cross(glm::vec2 a, glm::vec2 b) {
  return a.x * b.y - a.y * b.x;
}

// Expects a counter-clockwise triangle; points on its edges count as inside.
bool inside(glm::vec2 p, glm::vec2 a, glm::vec2 b, glm::vec2 c) {
  return cross(b - a, p - a) >= 0 && cross(c - b, p - b) >= 0 && cross(a - c, p - c) >= 0;
}

void add_triangle(Mesh& mesh, std::size_t a, std::size_t b, std::size_t c) {
  for (const std::size_t i : {a, b, c}) mesh.triangles.push_back(static_cast<std::uint32_t>(i));
}

void add_point(Mesh& mesh, glm::vec3 at, glm::vec2 uv = {}) {
  Vertex v;
  v.at = at;
  v.uv = uv;
  mesh.vertices.push_back(v);
}

// Every corner moved inwards along its mitre, so that edges move by `by`.
std::vector<glm::vec2> shrunk(std::span<const glm::vec2> outline, float by) {
  std::vector<glm::vec2> out;
  const std::size_t n = outline.size();
  for (std::size_t i = 0; i < n; ++i) {
    const glm::vec2 in = glm::normalize(outline[i] - outline[(i + n - 1) % n]);
    const glm::vec2 on = glm::normalize(outline[(i + 1) % n] - outline[i]);
    // Left of the walking direction is inwards on a counter-clockwise outline.
    const glm::vec2 left_in(-in.y, in.x), left_on(-on.y, on.x);
    const glm::vec2 mitre = left_in + left_on;
    // Dividing by the mitre's squared length makes both edges move by exactly `by`: at a right
    // angle it is 2, so the corner moves by the whole sum, on a straight run 4, so by half of it.
    // The limit of 2 takes over where the outline turns by more than 120 degrees and keeps sharp
    // corners from shooting across.
    const float grow = std::min(2.0f / std::max(glm::dot(mitre, mitre), 1e-3f), 2.0f);
    out.push_back(outline[i] + mitre * (by * grow));
  }
  return out;
}

std::vector<glm::vec3> at_depth(std::span<const glm::vec2> outline, float z) {
  std::vector<glm::vec3> ring;
  for (const glm::vec2 p : outline) ring.emplace_back(p, z);
  return ring;
}

}  // namespace

Mesh box(glm::vec3 size) {
  const glm::vec2 h(size.x / 2, size.y / 2);
  const std::array outline{glm::vec2(-h.x, -h.y), glm::vec2(h.x, -h.y), h, glm::vec2(-h.x, h.y)};
  return extruded(outline, size.z);
}

Mesh bevelled_box(glm::vec3 size, float bevel) {
  const glm::vec2 h(size.x / 2, size.y / 2);
  // Stays below half of each side, so the corners can't pass each other: 1 by 1 by 0.1 with a
  // bevel of 0.2 gets 0.049.
  const float b = std::min({bevel, h.x * 0.98f, h.y * 0.98f, size.z * 0.49f});
  const std::array outline{glm::vec2(-h.x + b, -h.y), glm::vec2(h.x - b, -h.y), glm::vec2(h.x, -h.y + b),
                           glm::vec2(h.x, h.y - b),   glm::vec2(h.x - b, h.y),  glm::vec2(-h.x + b, h.y),
                           glm::vec2(-h.x, h.y - b),  glm::vec2(-h.x, -h.y + b)};
  return extruded(outline, size.z, b);
}

Mesh cone(float bottom, float top, float height, int sides) {
  const std::array profile{glm::vec2(0, 0), glm::vec2(bottom, 0), glm::vec2(top, height),
                           glm::vec2(0, height)};
  return lathe(profile, sides);
}

Mesh ball(glm::vec3 radii, int around, int up) {
  std::vector<glm::vec2> profile;
  for (int i = 0; i <= up; ++i) {
    const float a = TURN / 2 * static_cast<float>(i) / static_cast<float>(up);
    // The sine of a rounded pi is not quite 0, and lathe() tests the radius against 0.
    profile.emplace_back(i == 0 || i == up ? 0.0f : std::sin(a), -std::cos(a));
  }
  Mesh mesh = lathe(profile, around);
  for (Vertex& v : mesh.vertices) v.at *= radii;
  return mesh;
}

Mesh lathe(std::span<const glm::vec2> profile, int sides) {
  Mesh mesh;
  const auto across = static_cast<std::size_t>(sides) + 1;  // the seam is there twice, for the uv
  for (std::size_t i = 0; i < profile.size(); ++i)
    for (std::size_t k = 0; k < across; ++k) {
      const float u = static_cast<float>(k) / static_cast<float>(sides);
      // Angle 0 rather than a full turn gives the last column the very same positions as the
      // first.
      const float a = k + 1 == across ? 0 : u * TURN;
      add_point(mesh, {profile[i].x * std::sin(a), profile[i].y, profile[i].x * std::cos(a)},
                {u, static_cast<float>(i) / static_cast<float>(profile.size() - 1)});
    }
  for (std::size_t i = 0; i + 1 < profile.size(); ++i)
    for (std::size_t k = 0; k + 1 < across; ++k) {
      const std::size_t a = i * across + k, b = a + across;
      // A ring on the axis is a single point, so the triangle with its edge on that ring has no
      // area and is left out.
      if (profile[i].x > 0) add_triangle(mesh, a, a + 1, b + 1);
      if (profile[i + 1].x > 0) add_triangle(mesh, a, b + 1, b);
    }
  return mesh;
}

// Cuts off one ear after another, a corner whose triangle holds no other point, until two points
// remain; n points give n - 2 triangles.
std::vector<std::uint32_t> triangulated(std::span<const glm::vec2> outline) {
  std::vector<std::uint32_t> rest(outline.size()), out;
  std::iota(rest.begin(), rest.end(), 0u);
  while (rest.size() > 2) {
    const std::size_t n = rest.size();
    std::size_t ear = n;
    for (std::size_t i = 0; i < n && ear == n; ++i) {
      const std::uint32_t ia = rest[(i + n - 1) % n], ib = rest[i], ic = rest[(i + 1) % n];
      const glm::vec2 a = outline[ia], b = outline[ib], c = outline[ic];
      if (cross(b - a, c - b) <= 0) continue;
      const bool free = std::none_of(rest.begin(), rest.end(), [&](std::uint32_t p) {
        return p != ia && p != ib && p != ic && inside(outline[p], a, b, c);
      });
      if (free) ear = i;
    }
    // Cutting anyway makes the list shrink each round, so the loop ends.
    if (ear == n) ear = 0;  // only slivers are left
    for (const std::size_t i : {(ear + n - 1) % n, ear, (ear + 1) % n}) out.push_back(rest[i]);
    rest.erase(rest.begin() + static_cast<std::ptrdiff_t>(ear));
  }
  return out;
}

Mesh extruded(std::span<const glm::vec2> outline, float depth, float bevel, int steps) {
  const float z = depth / 2;
  std::vector<glm::vec2> cap(outline.begin(), outline.end());
  std::vector<std::vector<glm::vec3>> rings{at_depth(outline, z - bevel)};
  for (int i = 1; bevel > 0 && i <= steps; ++i) {
    const float angle = TURN / 4 * static_cast<float>(i) / static_cast<float>(steps);
    cap = shrunk(outline, bevel * (1 - std::cos(angle)));
    rings.push_back(at_depth(cap, z - bevel * (1 - std::sin(angle))));
  }
  // Mirrors the front half to the back. Each insert at the front shifts the list by one, so after
  // i of them ring i stands at 2 * i; two rings r0, r1 end as -r1, -r0, r0, r1.
  for (std::size_t i = 0, n = rings.size(); i < n; ++i) {
    std::vector<glm::vec3> other = rings[2 * i];
    for (glm::vec3& p : other) p.z = -p.z;
    rings.insert(rings.begin(), std::move(other));
  }
  Mesh mesh = loft(rings, Caps::none);
  // Lids have vertices of their own, and the back one is turned round to face outwards. A fan from
  // the middle could run outside a hollow outline.
  for (const float side : {-z, z}) {
    Mesh lid;
    for (const glm::vec2 p : cap) add_point(lid, {p, side});
    lid.triangles = triangulated(cap);
    append(mesh, side < 0 ? flipped(std::move(lid)) : lid);
  }
  return mesh;
}

Mesh loft(const std::vector<std::vector<glm::vec3>>& rings, Caps caps) {
  Mesh mesh;
  // The first point of each ring comes again at the end, for u = 1. All rings must be as long as
  // the first.
  const std::size_t n = rings.front().size(), across = n + 1;
  for (std::size_t i = 0; i < rings.size(); ++i)
    for (std::size_t k = 0; k < across; ++k)
      add_point(mesh, rings[i][k % n],
                {static_cast<float>(k) / static_cast<float>(n),
                 static_cast<float>(i) / static_cast<float>(std::max<std::size_t>(rings.size() - 1, 1))});
  for (std::size_t i = 0; i + 1 < rings.size(); ++i)
    for (std::size_t k = 0; k < n; ++k) {
      const std::size_t a = i * across + k, b = a + across;
      add_triangle(mesh, a, a + 1, b + 1);
      add_triangle(mesh, a, b + 1, b);
    }
  // The ends face opposite ways, so the first one is wound against its ring.
  const auto close = [&](std::size_t ring, bool last) {
    const std::size_t middle = mesh.vertices.size();
    glm::vec3 sum(0);
    for (const glm::vec3 p : rings[ring]) sum += p;
    add_point(mesh, sum / static_cast<float>(n), {0.5f, last ? 1.0f : 0.0f});
    for (std::size_t k = 0; k < n; ++k) {
      const std::size_t a = ring * across + k;
      if (last)
        add_triangle(mesh, a, a + 1, middle);
      else
        add_triangle(mesh, a + 1, a, middle);
    }
  };
  if (caps == Caps::first || caps == Caps::both) close(0, false);
  if (caps == Caps::last || caps == Caps::both) close(rings.size() - 1, true);
  return mesh;
}

Mesh pipe(std::span<const glm::vec3> path, float radius, int sides) {
  std::vector<std::vector<glm::vec3>> rings;
  glm::vec3 across(0);
  for (std::size_t i = 0; i < path.size(); ++i) {
    const glm::vec3 before = path[i] - path[i > 0 ? i - 1 : i],
                    after = path[i + 1 < path.size() ? i + 1 : i] - path[i];
    // The mean of both directions sets the ring evenly between its neighbours; at the ends only
    // one counts. Points that follow each other must differ.
    const glm::vec3 along = glm::normalize((i > 0 ? glm::normalize(before) : glm::vec3(0)) +
                                           (i + 1 < path.size() ? glm::normalize(after) : glm::vec3(0)));
    // Each ring carries the last direction on, so that the pipe doesn't twist.
    if (i == 0) across = std::abs(along.y) < 0.9f ? glm::vec3(0, 1, 0) : glm::vec3(1, 0, 0);
    // Takes out the part along the path, leaving a perpendicular. The start direction keeps clear
    // of the path for the same reason: parallel to it, nothing would be left.
    across = glm::normalize(across - along * glm::dot(across, along));
    const glm::vec3 third = glm::cross(along, across);
    std::vector<glm::vec3> ring;
    for (int k = 0; k < sides; ++k) {
      const float a = TURN * static_cast<float>(k) / static_cast<float>(sides);
      ring.push_back(path[i] + (across * std::cos(a) + third * std::sin(a)) * radius);
    }
    rings.push_back(std::move(ring));
  }
  return loft(rings);
}

}  // namespace zrv::assets
