#include "client/world/facade_meshes.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "engine/scene/shapes.h"

namespace zrv {
namespace {

constexpr float LOW = -2.92f, HIGH = 2.92f;  // of the inner walls

// Corners in order round the edge; turned so that the front looks along `normal`.
void add_quad(Surface& s, std::array<Vec3f, 4> corners, const Vec3f& normal) {
  constexpr std::array<Vec2f, 4> UV{Vec2f(0, 0), Vec2f(1, 0), Vec2f(1, 1), Vec2f(0, 1)};
  if (glm::dot(glm::cross(corners[1] - corners[0], corners[2] - corners[0]), normal) < 0.0f)
    std::swap(corners[1], corners[3]);
  const auto first = static_cast<std::uint32_t>(s.vertices.size());
  for (std::size_t i = 0; i < 4; ++i) s.vertices.push_back({corners[i], normal, UV[i]});
  for (const std::uint32_t i : {0u, 1u, 2u, 0u, 2u, 3u}) s.indices.push_back(first + i);
}

struct Face {
  Vec3f along, outward;
  float width, distance;
};
const std::array<Face, 4> FACES{{{{1, 0, 0}, {0, 0, 1}, 12, 5},
                                 {{-1, 0, 0}, {0, 0, -1}, 12, 5},
                                 {{0, 0, -1}, {1, 0, 0}, 10, 6},
                                 {{0, 0, 1}, {-1, 0, 0}, 10, 6}}};

void add_wall(Surface& s, const Face& face, float distance, float from, float to, float low, float high) {
  const auto at = [&](float u, float y) { return face.along * u + Vec3f(0, y, 0) + face.outward * distance; };
  add_quad(s, {at(from, low), at(to, low), at(to, high), at(from, high)}, face.outward);
}

// Along the face in parts of its width, then heights.
constexpr std::array<std::array<float, 4>, 12> PIERS{{{-0.5f, -0.3f, -2.8f, -0.55f},
                                                      {0.3f, 0.5f, -2.8f, -0.55f},
                                                      {-0.5f, -0.34f, -0.55f, -0.26f},
                                                      {0.34f, 0.5f, -0.55f, -0.26f},
                                                      {-0.5f, -0.34f, -0.26f, 0.26f},
                                                      {0.34f, 0.5f, -0.26f, 0.26f},
                                                      {-0.5f, -0.34f, 0.26f, 0.65f},
                                                      {0.34f, 0.5f, 0.26f, 0.65f},
                                                      {-0.5f, -0.35f, 0.65f, 2.35f},
                                                      {-0.15f, 0.15f, 0.65f, 2.35f},
                                                      {0.35f, 0.5f, 0.65f, 2.35f},
                                                      {-0.5f, 0.5f, 2.35f, 2.8f}}};

Color glazing_at(int x, int y) {
  const float u = static_cast<float>(x) / 127.0f, v = static_cast<float>(y) / 127.0f;
  const auto lighter = [](const Color& c, float t) { return mix(c, {1, 1, 1}, t); };
  Color c = mix(Color::hex(0x7894a5), Color::hex(0x1c303a), v);
  c = lighter(c, 0.2f * std::max(0.0f, 1.0f - std::abs(u - (0.2f + 0.45f * v)) / 0.17f));
  constexpr std::array<std::uint32_t, 3> BAYS{0x3e4541, 0x57544a, 0x283d43};
  if (y > 57)
    c = mix(c, Color::hex(BAYS[static_cast<std::size_t>(std::min(2, static_cast<int>(3 * u)))]), 0.52f);
  if (y < 52 && y % 9 < 2) c = c.scaled(0.75f);
  if (std::abs(u - 0.5f) < 0.012f) c = Color::hex(0x8a938e);
  if (x < 4 || x > 123 || y < 3) c = Color::hex(0x182a30);
  const float dirt = std::clamp((v - 0.8f) * 4.0f, 0.0f, 0.65f);
  c = mix(c, Color::hex(0x514d3e), dirt * (0.65f + 0.35f * static_cast<float>((17 * x + 11) % 23) / 23.0f));
  return y > 123 ? Color::hex(0x252e2e) : c;
}

}  // namespace

MeshPtr facade_box() {
  Surface s = box_mesh(Vec3f(1.0f))->surfaces[0];
  for (Vertex& v : s.vertices) {
    const float shade = v.normal.y < -0.5f ? 0.58f : v.normal.y > 0.5f ? 1.0f : 0.86f;
    v.color = {shade, shade, shade};
  }
  return std::make_shared<Mesh>(std::move(s));
}

MeshPtr facade_shell() {
  Surface s;
  for (const Face& face : FACES) {
    const float inner = face.width / 2 - 0.24f;
    add_wall(s, face, face.distance - 0.7f, -inner, inner, LOW, HIGH);
  }
  add_quad(s,
           {Vec3f(-5.92f, 2.7f, -4.92f), {5.92f, 2.7f, -4.92f}, {5.92f, 2.7f, 4.92f}, {-5.92f, 2.7f, 4.92f}},
           {0, 1, 0});
  add_quad(s, {Vec3f(-5.92f, LOW, -4.92f), {5.92f, LOW, -4.92f}, {5.92f, LOW, 4.92f}, {-5.92f, LOW, 4.92f}},
           {0, -1, 0});
  for (const Face& face : FACES)
    for (const auto& [from, to, low, high] : PIERS)
      add_wall(s, face, face.distance, from * face.width, to * face.width, low, high);
  return std::make_shared<Mesh>(std::move(s));
}

MeshPtr facade_frame() {
  Surface s;
  constexpr float OUT = 0.5f, IN = 0.44f;
  for (const Vec3f& side : {Vec3f(0, -1, 0), Vec3f(1, 0, 0), Vec3f(0, 1, 0), Vec3f(-1, 0, 0)}) {
    const Vec3f along(-side.y, side.x, 0), front(0, 0, 0.5f);
    const auto edge = [&](float reach, float way, float z) {
      return side * reach + along * (reach * way) + front * z;
    };
    add_quad(s, {edge(OUT, -1, 1), edge(OUT, 1, 1), edge(IN, 1, 1), edge(IN, -1, 1)}, {0, 0, 1});
    add_quad(s, {edge(OUT, -1, 1), edge(OUT, 1, 1), edge(OUT, 1, -1), edge(OUT, -1, -1)}, side);
    add_quad(s, {edge(IN, -1, 1), edge(IN, 1, 1), edge(IN, 1, -1), edge(IN, -1, -1)}, -side);
  }
  return std::make_shared<Mesh>(std::move(s));
}

TexturePtr authored_glazing() {
  static const TexturePtr MADE = [] {
    Image image(128, 128, 3);
    for (int y = 0; y < 128; ++y)
      for (int x = 0; x < 128; ++x) {
        const Color c = glazing_at(x, y);
        const auto byte = [](float part) { return static_cast<std::uint8_t>(std::lround(part * 255.0f)); };
        image.at(x, y)[0] = byte(c.r);
        image.at(x, y)[1] = byte(c.g);
        image.at(x, y)[2] = byte(c.b);
      }
    return std::make_shared<Texture>(std::move(image), Texture::Options{}, "glazing");
  }();
  return MADE;
}

}  // namespace zrv
