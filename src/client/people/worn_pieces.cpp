/*
 * Builds what a person wears on one bone, from layers grown out of the surface below and from
 * ready shapes. The constructor brings that surface into the bone's space, where cover and front
 * work on it. Everything made goes through append, which sorts it by finish; hang comes last and
 * turns each finish into one mesh on a socket.
 */
#include "client/people/worn_pieces.h"

#include <algorithm>
#include <cmath>

#include "engine/scene/mesh_node.h"
#include "engine/scene/shapes.h"

namespace zrv {

namespace {

// Where the layer ends between a corner that has it and one that hasn't.
Vertex edge_between(Vertex in, Vertex out, const Thickness& thickness) {
  // `in` has to start where the thickness is above 0 and stays there, so the result lies on the
  // covered side, within 1/64 of the edge: under 0.8 mm for one of 5 cm. Triangles that share an
  // edge both start from its covered corner and meet in the same point.
  constexpr int HALVINGS = 6;
  for (int i = 0; i < HALVINGS; ++i) {
    Vertex middle = in;
    middle.position = glm::mix(in.position, out.position, 0.5f);
    middle.normal = glm::mix(in.normal, out.normal, 0.5f);
    (thickness(middle.position) > 0.0f ? in : out) = middle;
  }
  return in;
}

}  // namespace

Surface layer_over(const Surface& under, const Thickness& thickness) {
  std::vector<float> over;
  for (const Vertex& v : under.vertices) over.push_back(thickness(v.position));
  Surface layer;
  std::vector<Vertex> shape;  // what is left of a triangle
  for (std::size_t i = 0; i + 2 < under.indices.size(); i += 3) {
    shape.clear();
    for (std::size_t k = 0; k < 3; ++k) {
      const std::uint32_t from = under.indices[i + k], to = under.indices[i + (k + 1) % 3];
      const Vertex &a = under.vertices[from], &b = under.vertices[to];
      // Walks around the triangle and keeps its covered part. One covered corner leaves 3 points,
      // two leave 4 and so two triangles in the fan below, none leaves nothing. Only corners are
      // tested, so a gap inside a triangle goes unnoticed.
      if (over[from] > 0.0f) shape.push_back(a);
      if (over[from] > 0.0f && over[to] <= 0.0f) shape.push_back(edge_between(a, b, thickness));
      if (over[from] <= 0.0f && over[to] > 0.0f) shape.push_back(edge_between(b, a, thickness));
    }
    for (Vertex& v : shape) {
      v.position += v.normal * std::max(thickness(v.position), 0.0f);
      v.color = {};
    }
    for (std::size_t k = 2; k < shape.size(); ++k) layer.add_triangle(shape[0], shape[k - 1], shape[k]);
  }
  layer.make_normals();
  return layer;
}

WornPieces::WornPieces(const Skeleton& skeleton, std::string bone, const Surface& under)
    : bone_(std::move(bone)) {
  const int index = skeleton.bone(bone_);
  // The surface below stays empty then: cover adds nothing and front finds nothing.
  if (index < 0) return;
  const Transform& rest = skeleton.bones().list[static_cast<std::size_t>(index)].global_rest;
  under_.append(under, rest.inverse());
}

void WornPieces::append(const Surface& made, const Color& color, const Finish& finish, const Transform& at) {
  // Returns before surfaces_ gets an entry, since hang takes an entry as something to show.
  if (made.indices.empty()) return;
  Surface& surface = surfaces_[finish];
  const std::size_t first = surface.vertices.size();
  surface.append(made, at);
  // The colour goes into the new vertices alone, so pieces of many colours can share one mesh.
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
    // Seen edge-on from the front, it has no area to divide by.
    if (std::abs(area) < 1e-9f) continue;
    const Vec2f to = at - Vec2f(a);
    // Shares of ab and ac at that place. With ab = (0.1, 0), ac = (0, 0.1) and `to` = (0.025,
    // 0.05) they are 0.25 and 0.5. Dividing by the signed area makes either winding count, so the
    // largest z decides which surface is in front.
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
    // Runs from -1 to 1. For low = 0.05 the chain is at y = 0.185 at both ends, at 0.05 in the
    // middle and at about 0.084 for a part of 0.5.
    const float part = 2.0f * static_cast<float>(i) / LINKS - 1.0f;
    const Vec2f at(HALF_WIDTH * std::sin(part * 1.57f), low + (HIGH - low) * part * part);
    const auto ahead = front(at);
    const std::optional<Vec3f> place =
        ahead ? std::optional(Vec3f(at, *ahead + 0.6f * radius)) : std::nullopt;
    // A point with nothing below it leaves out the links on both its sides, instead of one that
    // spans the gap.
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
                         finish.strands == ZrvHairVisuals::Strands::none
                             ? plain_material({}, finish.metallic, finish.roughness)
                             : ZrvHairVisuals::material(finish.strands, finish.roughness));
}

}  // namespace zrv
