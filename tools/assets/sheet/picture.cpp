/*
 * Draws models on the processor alone, into a grid of linear colour samples twice as wide and high
 * as the finished image. Models are first queued as posed meshes; each shot then empties the
 * queue, builds a shadow map from it, and fills one rectangle of the grid through a depth buffer
 * of its own. Reading the image out brings every four samples down to one pixel. A sheet is
 * therefore made by repeating "add, then take" for each cell and asking for the image at the end.
 */
#include "assets/sheet/picture.h"

#include <algorithm>
#include <cmath>
#include <glm/common.hpp>
#include <glm/geometric.hpp>
#include <glm/gtc/matrix_transform.hpp>
#include <utility>

#include "assets/lib/shapes.h"
#include "assets/sheet/raster.h"

namespace zrv::assets {
namespace {

// A vertex's value at a place on a triangle.
template <class T>
T between(const std::vector<Vertex>& vertices, const Mesh& mesh, std::size_t triangle, glm::vec3 share,
          T Vertex::* value) {
  const auto corner = [&](std::size_t k) { return vertices[mesh.triangles[triangle * 3 + k]].*value; };
  return corner(0) * share.x + corner(1) * share.y + corner(2) * share.z;
}

// The opening angle follows from the height wanted at the target: 2 m seen from 4 m away gives 2 *
// atan(0.25), about 28 degrees. Near and far planes grow with the distance, so moving the eye also
// moves what is cut off in front. Eye and target must differ, and the line between them must not
// be vertical, or lookAt has no sideways direction.
glm::mat4 view_of(const Camera& c, float aspect) {
  const float distance = glm::distance(c.eye, c.target);
  const glm::mat4 look = glm::lookAt(c.eye, c.target, glm::vec3(0, 1, 0));
  if (c.flat)
    return glm::ortho(-c.height * aspect / 2, c.height * aspect / 2, -c.height / 2, c.height / 2, 0.01f,
                      distance * 3) *
           look;
  return glm::perspective(2 * std::atan(c.height / 2 / distance), aspect, distance * 0.05f, distance * 4) *
         look;
}

glm::vec4 sampled(const Image& image, glm::vec2 uv) {
  // Texel middles lie at halves, hence the shift. With a width of 4, uv.x = 0.5 gives x = 1.5, an
  // even mix of texels 1 and 2; uv.x = 0 gives x0 = -1, so get is also asked for places outside
  // the image.
  const float x = uv.x * static_cast<float>(image.width) - 0.5f,
              y = uv.y * static_cast<float>(image.height) - 0.5f;
  const int x0 = static_cast<int>(std::floor(x)), y0 = static_cast<int>(std::floor(y));
  const float u = x - static_cast<float>(x0), v = y - static_cast<float>(y0);
  return glm::mix(glm::mix(image.get(x0, y0), image.get(x0 + 1, y0), u),
                  glm::mix(image.get(x0, y0 + 1), image.get(x0 + 1, y0 + 1), u), v);
}

// Sun, sky, ground light and a highlight: enough to judge shapes by.
glm::vec3 lit(glm::vec3 colour, glm::vec3 normal, glm::vec3 to_eye, const Material& m, float sun) {
  const float facing = std::max(0.0f, glm::dot(normal, Sunlight::DIRECTION)) * sun;
  const glm::vec3 sky =
      glm::mix(glm::vec3(0.26f, 0.24f, 0.24f), glm::vec3(0.52f, 0.56f, 0.64f), normal.y * 0.5f + 0.5f);
  // The exponent falls from 160 at roughness 0 to 6 at roughness 1: a small hard glint becomes a
  // wide soft one.
  const float shine = std::pow(std::max(0.0f, glm::dot(normal, glm::normalize(Sunlight::DIRECTION + to_eye))),
                               std::lerp(160.0f, 6.0f, m.roughness));
  const float edge = std::pow(1 - std::max(0.0f, glm::dot(normal, to_eye)), 4.0f);
  // Metals reflect in their own colour, everything else a colourless 4 percent.
  const glm::vec3 mirror = glm::mix(glm::vec3(0.04f), colour, m.metallic);
  return colour * (1 - 0.6f * m.metallic) * (sky + glm::vec3(1.9f, 1.8f, 1.65f) * facing) +
         mirror * (shine * sun * (1.2f - m.roughness) * 4 + m.metallic * sky * 0.8f) + sky * edge * 0.10f +
         m.glow;
}

Mesh street() {
  return shaded(placed(box({6, 0.02f, 6}), glm::translate(glm::mat4(1), glm::vec3(0, -0.0105f, 0))), 0.5f);
}

}  // namespace

Picture::Picture(int width, int height, glm::vec3 background)
    : width_(width * 2),
      height_(height * 2),
      pixels_(static_cast<std::size_t>(width_) * static_cast<std::size_t>(height_), to_linear(background)) {}

void Picture::add(const Model& model, const Pose& pose, const glm::mat4& at, const Look* look) {
  for (std::size_t n = 0; n < model.nodes.size(); ++n)
    for (const Surface& s : model.nodes[n].surfaces) {
      const Material& m = model.materials[static_cast<std::size_t>(s.material)];
      // Only the address of the albedo is kept, so the model must stay alive and unchanged until
      // the next take.
      items_.push_back({placed(posed(model, pose, n, s), at), m,
                        m.albedo < 0 ? nullptr : &model.images[static_cast<std::size_t>(m.albedo)]});
      if (!look) continue;
      // With a look, the model's last image must be the head's: the texel in its middle stands for
      // the stock skin colour.
      const Image& head = model.images.back();
      // Recolouring goes by places on the unposed body, so that a raised arm keeps the colours it
      // has at rest.
      items_.back().rest = s.mesh.vertices;
      items_.back().look = *look;
      items_.back().stock_skin = to_linear(glm::vec3(head.get(head.width / 2, head.height / 2)));
    }
}

std::optional<glm::vec3> Picture::colour_of(const Item& item, std::size_t triangle, glm::vec3 share) {
  const std::vector<Vertex>& vertices = item.mesh.vertices;
  glm::vec4 colour = item.material.colour * between(vertices, item.mesh, triangle, share, &Vertex::colour);
  if (item.albedo) {
    const glm::vec4 texel = sampled(*item.albedo, between(vertices, item.mesh, triangle, share, &Vertex::uv));
    if (item.material.alpha != Material::Alpha::opaque && texel.a < 0.5f) return std::nullopt;
    colour *= glm::vec4(to_linear(glm::vec3(texel)), 1);
  }
  if (item.rest.empty()) return glm::vec3(colour);
  // The triangles of the posed mesh index the rest vertices too, which works as long as posing
  // keeps their number and order.
  return recoloured(glm::vec3(colour), between(item.rest, item.mesh, triangle, share, &Vertex::at),
                    glm::normalize(between(item.rest, item.mesh, triangle, share, &Vertex::normal)),
                    item.material.name, item.look, item.stock_skin);
}

void Picture::take(const Camera& camera, int left, int top, int w, int h, bool ground) {
  left *= 2, top *= 2, w *= 2, h *= 2;
  // The queue is emptied here, so a model wanted in two shots has to be added twice.
  const std::vector<Item> items = std::exchange(items_, {});
  Sunlight sun(camera.target);
  // Every caster must be in the map before the first pixel is lit, or early items would miss the
  // shade of later ones.
  for (const Item& item : items) sun.add(item.mesh);
  const glm::mat4 view = view_of(camera, static_cast<float>(w) / static_cast<float>(h));
  // Depth 1 is the far plane, so whatever lies beyond it fails the first comparison.
  std::vector<float> depth(static_cast<std::size_t>(w) * static_cast<std::size_t>(h), 1.0f);
  const auto draw = [&](const Item& item, std::size_t t) {
    const Corners corners = on_screen(item.mesh, t, view, w, h);
    // Triangles are not cut at the camera: those that reach behind it are left out, as are insides.
    if (std::ranges::any_of(corners, [](const glm::vec4& q) { return q.w <= 0 || q.z < -1; })) return;
    if (winding(corners) > 0 && !item.material.double_sided) return;
    cover(corners, w, h, [&](const Fragment& f) {
      float& nearest =
          depth[static_cast<std::size_t>(f.y) * static_cast<std::size_t>(w) + static_cast<std::size_t>(f.x)];
      if (f.depth >= nearest) return;
      const auto colour = colour_of(item, t, f.share);
      if (!colour) return;
      // Depth is stored only once a colour is known; a cut-out texel leaves it alone and what lies
      // behind still shows.
      nearest = f.depth;
      const glm::vec3 at = between(item.mesh.vertices, item.mesh, t, f.share, &Vertex::at);
      const glm::vec3 normal =
          glm::normalize(between(item.mesh.vertices, item.mesh, t, f.share, &Vertex::normal));
      // The rectangle must lie inside the picture: cover keeps to w and h, but nothing compares
      // left and top with the size of the grid.
      const std::size_t pixel = static_cast<std::size_t>(top + f.y) * static_cast<std::size_t>(width_) +
                                static_cast<std::size_t>(left + f.x);
      // The place is lifted 4 mm along its normal before the shadow lookup, to keep a surface out
      // of its own shade.
      pixels_[pixel] =
          lit(*colour, normal, glm::normalize(camera.eye - at), item.material, sun.at(at + normal * 0.004f));
    });
  };
  for (const Item& item : items)
    for (std::size_t t = 0; t < item.mesh.triangle_count(); ++t) draw(item, t);
  if (!ground) return;
  // The ground was never added to the sun's map: it receives shadows but casts none.
  const Item floor{street(), {.colour = glm::vec4(to_linear(hex(0x8f959c)), 1)}, nullptr};
  for (std::size_t t = 0; t < floor.mesh.triangle_count(); ++t) draw(floor, t);
}

Image Picture::image() const {
  Image out(width_ / 2, height_ / 2);
  for (int y = 0; y < out.height; ++y)
    for (int x = 0; x < out.width; ++x) {
      glm::vec3 sum(0);
      for (int k = 0; k < 4; ++k) {
        // k runs over the two by two samples: k = 2 is row 1, column 0.
        const std::size_t row = static_cast<std::size_t>(y * 2 + k / 2) * static_cast<std::size_t>(width_);
        const glm::vec3 c = pixels_[row + static_cast<std::size_t>(x * 2 + k % 2)];
        // Each sample is bent and encoded before the averaging, so one glaring sample can't swamp
        // a pixel at an edge. Linear 1 becomes 1 / 1.35, about 0.74, and the background goes
        // through the same curve.
        sum += to_stored(c / (1.0f + c * 0.35f));  // soft shoulder, as a camera has
      }
      out.set(x, y, glm::vec4(sum / 4.0f, 1));
    }
  return out;
}

}  // namespace zrv::assets
