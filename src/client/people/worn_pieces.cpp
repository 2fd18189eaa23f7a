#include "client/people/worn_pieces.h"

#include <algorithm>
#include <cmath>

#include "engine/scene/mesh_node.h"
#include "engine/scene/shapes.h"

namespace zrv {

// Its edge dips below the surface, which cuts it cleanly wherever the corners lie.
Surface layer_over(const Surface& under, const Thickness& thickness) {
  constexpr float LOWEST = -0.003f;
  std::vector<float> over;
  for (const Vertex& v : under.vertices) over.push_back(thickness(v.position));
  Surface layer;
  for (std::size_t i = 0; i + 2 < under.indices.size(); i += 3) {
    const std::uint32_t* corners = &under.indices[i];
    if (std::none_of(corners, corners + 3, [&](std::uint32_t c) { return over[c] > 0.0f; })) continue;
    const auto corner = [&](std::uint32_t c) {
      Vertex v = under.vertices[c];
      v.position += v.normal * std::max(over[c], LOWEST);
      v.color = {};
      return v;
    };
    layer.add_triangle(corner(corners[0]), corner(corners[1]), corner(corners[2]));
  }
  layer.make_normals();
  return layer;
}

WornPieces::WornPieces(const Skeleton& skeleton, std::string bone, const Surface& under)
    : bone_(std::move(bone)) {
  const int index = skeleton.bone(bone_);
  if (index < 0) return;
  const Transform& rest = skeleton.bones().list[static_cast<std::size_t>(index)].global_rest;
  under_.append(under, rest.inverse());
}

void WornPieces::append(const Surface& made, const Color& color, const Finish& finish, const Transform& at) {
  if (made.indices.empty()) return;
  Surface& surface = surfaces_[finish];
  const std::size_t first = surface.vertices.size();
  surface.append(made, at);
  for (std::size_t i = first; i < surface.vertices.size(); ++i) surface.vertices[i].color = color;
}

void WornPieces::add(const MeshPtr& shape, const Color& color, const Finish& finish, const Transform& at) {
  append(shape->surfaces[0], color, finish, at);
}

void WornPieces::cover(const Color& color, const Finish& finish, const Thickness& thickness) {
  append(layer_over(under_, thickness), color, finish, {});
}

std::optional<float> WornPieces::front(const Vec2f& at) const {
  std::optional<float> found;
  for (std::size_t i = 0; i + 2 < under_.indices.size(); i += 3) {
    const auto corner = [&](std::size_t k) { return under_.vertices[under_.indices[i + k]].position; };
    const Vec3f a = corner(0), ab = corner(1) - a, ac = corner(2) - a;
    const float area = ab.x * ac.y - ab.y * ac.x;
    if (std::abs(area) < 1e-9f) continue;
    const Vec2f to = at - Vec2f(a);
    const float u = (to.x * ac.y - to.y * ac.x) / area, v = (ab.x * to.y - ab.y * to.x) / area;
    if (u < 0.0f || v < 0.0f || u + v > 1.0f) continue;
    found = std::max(found.value_or(-1.0f), a.z + u * ab.z + v * ac.z);
  }
  return found;
}

void WornPieces::add_chain(const Color& color, const Finish& finish, float radius, float low) {
  constexpr int LINKS = 18;
  constexpr float HALF_WIDTH = 0.072f, HIGH = 0.185f;
  std::optional<Vec3f> last;
  for (int i = 0; i <= LINKS; ++i) {
    const float part = 2.0f * static_cast<float>(i) / LINKS - 1.0f;
    const Vec2f at(HALF_WIDTH * std::sin(part * 1.57f), low + (HIGH - low) * part * part);
    const auto ahead = front(at);
    const std::optional<Vec3f> place =
        ahead ? std::optional(Vec3f(at, *ahead + 0.6f * radius)) : std::nullopt;
    if (last && place)
      add(cylinder_mesh(1, 1, 1, 6, false), color, finish, Transform::between(*last, *place, radius));
    last = place;
  }
}

void WornPieces::hang(Skeleton& skeleton) const {
  if (surfaces_.empty()) return;
  auto& socket = skeleton.add<Socket>("Worn" + bone_, bone_);
  socket.tags.set("avatar_attachment");
  for (const auto& [finish, surface] : surfaces_)
    socket.add<MeshNode>("Piece", std::make_shared<Mesh>(surface),
                         plain_material({}, finish.metallic, finish.roughness));
}

}  // namespace zrv
