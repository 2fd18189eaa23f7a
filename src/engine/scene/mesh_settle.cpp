#include <algorithm>
#include <array>
#include <cmath>
#include <iterator>
#include <map>
#include <unordered_map>
#include <utility>

#include "engine/scene/settling.h"

namespace zrv {
namespace {

constexpr float CHUNK = 6.0f;           // metres
constexpr std::size_t SMALL = 300 * 3;  // indices: not worth cutting

// Neighbours on the ground plan get neighbouring numbers, so that what is seen lies in few stretches. The
// offset keeps the numbers' great leaps away from the middle.
std::uint32_t place_number(const Vec3f& p) {
  const auto cell = [](float v) {
    return static_cast<std::uint32_t>(std::clamp(v / CHUNK + 100.5f, 0.0f, 255.0f));
  };
  const std::uint32_t x = cell(p.x), z = cell(p.z);
  std::uint32_t mixed = 0;
  for (std::uint32_t bit = 0; bit < 8; ++bit)
    mixed |= (x >> bit & 1u) << (2 * bit) | (z >> bit & 1u) << (2 * bit + 1);
  return mixed;
}

// Metres that simpler versions may be off: of what is seen, and of what throws shadows, whose far map is
// coarse.
constexpr float SEEN = 0.15f, SHADOW = 0.3f;

// Tells colours apart, but not their shades.
int hue(const Color& c) {
  const float all = c.r + c.g + c.b + 0.01f;
  return static_cast<int>(5.0f * c.r / all) * 5 + static_cast<int>(5.0f * c.g / all);
}

// Simplifies what is seen from afar: vertices of one colour that lie close and face the same side become one,
// and triangles that collapse go.
std::vector<std::uint32_t> clustered(const Surface& s, const std::vector<std::uint32_t>& indices,
                                     float width) {
  std::map<std::array<int, 5>, std::uint32_t> clusters;
  const auto kept = [&](std::uint32_t i) {
    const Vertex& v = s.vertices[i];
    if (v.color.a <= 0.0f) return i;  // a wire
    const Vec3f size = glm::abs(v.normal);
    const int axis = size.x > size.y && size.x > size.z ? 0 : size.y > size.z ? 1 : 2;
    const auto cell = [&](float at) { return static_cast<int>(std::floor(at / width)); };
    const std::array<int, 5> key{cell(v.position.x), cell(v.position.y), cell(v.position.z),
                                 axis * 2 + (v.normal[axis] < 0.0f ? 1 : 0), hue(v.color)};
    return clusters.try_emplace(key, i).first->second;
  };
  std::vector<std::uint32_t> simple;
  for (std::size_t i = 0; i + 2 < indices.size(); i += 3) {
    const std::uint32_t a = kept(indices[i]), b = kept(indices[i + 1]), c = kept(indices[i + 2]);
    if (a != b && b != c && a != c) simple.insert(simple.end(), {a, b, c});
  }
  return simple;
}

bool shines(const Material& m) {
  return m.emission_energy * std::max({m.emission.r, m.emission.g, m.emission.b}) > 1.0f;
}

void cut_in_chunks(Surface& s, float width) {
  s.chunks.clear();
  if (s.indices.size() < SMALL || s.lines || !s.skin.empty()) return;
  std::map<std::uint32_t, std::pair<Box3, std::vector<std::uint32_t>>> cells;
  for (std::size_t i = 0; i + 2 < s.indices.size(); i += 3) {
    const auto corner = [&](std::size_t k) { return s.vertices[s.indices[i + k]].position; };
    auto& [box, indices] = cells[place_number((corner(0) + corner(1) + corner(2)) / 3.0f)];
    for (std::size_t k = 0; k < 3; ++k) {
      box.add(corner(k));
      indices.push_back(s.indices[i + k]);
    }
  }
  if (cells.size() < 2) return;
  s.indices.clear();
  s.details = {{{}, width}};
  // Neon letters would melt, and pictures get torn that share a sheet.
  const bool keeps_edges = s.material && (shines(*s.material) || s.material->blend == Material::Blend::cut);
  std::vector<std::uint32_t>& simple = s.details[0].indices;
  for (const auto& [number, cell] : cells) {
    const std::vector<std::uint32_t> less = keeps_edges ? cell.second : clustered(s, cell.second, width);
    s.chunks.push_back({cell.first, s.indices.size(), cell.second.size(), simple.size(), less.size()});
    s.indices.insert(s.indices.end(), cell.second.begin(), cell.second.end());
    simple.insert(simple.end(), less.begin(), less.end());
  }
}

// Things in a hand have edges that the assets' own simplification keeps.
void add_clustered_details(Surface& s) {
  constexpr float IN_HAND = 1.5f;  // metres
  if (s.lines || !s.skin.empty() || !s.chunks.empty() || (s.material && shines(*s.material))) return;
  Box3 box;
  for (const Vertex& v : s.vertices) box.add(v.position);
  const Vec3f extent = box.size();
  if (std::max({extent.x, extent.y, extent.z}) > IN_HAND) return;
  for (const float size : {0.03f, 0.08f}) {
    const std::vector<std::uint32_t>& last = s.details.empty() ? s.indices : s.details.back().indices;
    if (last.size() < 100 * 3 || (!s.details.empty() && s.details.back().error >= size)) continue;
    std::vector<std::uint32_t> simple = clustered(s, last, size);
    if (simple.size() < last.size() * 3 / 4) s.details.push_back({std::move(simple), size});
  }
}

bool throws_shadow(const Surface& s) {
  if (s.lines) return false;
  if (!s.material) return true;
  const Material& m = *s.material;
  return m.lit && !shines(m) && m.blend != Material::Blend::alpha && m.blend != Material::Blend::add;
}

// Adds the simplest version that still has the surface's outline.
void add_solid(const Surface& from, Surface& to) {
  const std::vector<std::uint32_t>* indices = &from.indices;
  for (const Detail& detail : from.details)
    if (detail.error < 0.12f && from.chunks.empty()) indices = &detail.indices;
  std::unordered_map<std::uint32_t, std::uint32_t> moved;
  const std::size_t first = to.indices.size(), last = first + indices->size();
  for (const std::uint32_t i : *indices) {
    const auto [at, is_new] = moved.try_emplace(i, static_cast<std::uint32_t>(to.vertices.size()));
    if (is_new) {
      to.vertices.push_back({from.vertices[i].position, from.vertices[i].normal});
      if (!from.skin.empty()) to.skin.push_back(from.skin[i]);
    }
    to.indices.push_back(at->second);
  }
  // The other side throws it as well, and shadows are drawn from one.
  if (from.material && from.material->faces != Material::Faces::front)
    for (std::size_t i = first; i + 2 < last; i += 3)
      to.indices.insert(to.indices.end(), {to.indices[i], to.indices[i + 2], to.indices[i + 1]});
}

// Takes out loose parts that are too small to leave more than a smudge: a fifth of a street.
void drop_small_parts(Surface& s) {
  constexpr float SMALL_PART = 0.2f;  // metres
  // Corners in one place belong together, also where the surface has an edge.
  std::map<std::array<int, 3>, std::uint32_t> places;
  std::vector<std::uint32_t> part(s.vertices.size());
  for (std::uint32_t i = 0; i < part.size(); ++i) {
    const Vec3f millimetres = glm::round(s.vertices[i].position * 1000.0f);
    part[i] =
        places.try_emplace({int(millimetres.x), int(millimetres.y), int(millimetres.z)}, i).first->second;
  }
  const auto root = [&](std::uint32_t i) {
    while (part[i] != i) i = part[i] = part[part[i]];
    return i;
  };
  for (std::size_t i = 0; i + 2 < s.indices.size(); i += 3)
    for (const std::size_t k : {1u, 2u}) part[root(s.indices[i + k])] = root(s.indices[i]);
  std::vector<Box3> boxes(part.size());
  for (std::uint32_t i = 0; i < part.size(); ++i) boxes[root(i)].add(s.vertices[i].position);
  std::vector<std::uint32_t> kept;
  for (std::size_t i = 0; i + 2 < s.indices.size(); i += 3) {
    const Vec3f size = boxes[root(s.indices[i])].size();
    if (std::max({size.x, size.y, size.z}) >= SMALL_PART)
      kept.insert(kept.end(), &s.indices[i], &s.indices[i] + 3);
  }
  s.indices = std::move(kept);
}

}  // namespace

// Builds what throws the mesh's shadow: all that is solid in one surface, then surfaces with holes, which
// show in the shadows of rigid things.
void Settling::add_to_shadow(const Surface& s) {
  if (s.skin.empty() && s.material && s.material->blend == Material::Blend::cut)
    holed_.push_back(s);
  else if (throws_shadow(s))
    add_solid(s, solid_);
}

void Settling::finish_shadow() {
  mesh_.shadow = nullptr;
  if (solid_.indices.empty()) return;
  cut_in_chunks(solid_, SHADOW);
  solid_.vertices.shrink_to_fit();  // a third of a street's
  mesh_.shadow = std::make_shared<Mesh>(std::move(solid_));
  std::move(holed_.begin(), holed_.end(), std::back_inserter(mesh_.shadow->surfaces));
  mesh_.shadow->name = mesh_.name;
  mesh_.shadow->skin = mesh_.skin;
}

// Cuts each surface into chunks, then makes the shadow, which a mesh of one surface does without, then what
// is drawn from afar.
bool Settling::go_on() {
  const std::size_t count = mesh_.surfaces.size(), step = step_++;
  if (step < count) {
    cut_in_chunks(mesh_.surfaces[step], SEEN);
  } else if (step < 2 * count) {
    if (count > 1) add_to_shadow(mesh_.surfaces[step - count]);
  } else if (step == 2 * count) {
    if (solid_.skin.empty()) drop_small_parts(solid_);
  } else if (step == 2 * count + 1) {
    finish_shadow();
  } else {
    for (Surface& s : mesh_.surfaces) add_clustered_details(s);
    return false;
  }
  return true;
}

void Mesh::settle() {
  Settling settling(*this);
  while (settling.go_on()) {
  }
}

}  // namespace zrv
