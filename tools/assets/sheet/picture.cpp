#include "assets/sheet/picture.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <glm/common.hpp>
#include <glm/geometric.hpp>
#include <glm/gtc/matrix_transform.hpp>
#include <limits>

#include "assets/lib/shapes.h"

namespace zrv::assets {
namespace {

const glm::vec3 SUN = glm::normalize(glm::vec3(-0.45f, 0.85f, 0.6f));
constexpr int SHADOW = 1024;
constexpr float SHADOW_REACH = 2.2f;  // metres around the target

struct Fragment {
  int x, y;
  float depth;
  glm::vec3 share;  // of the three corners
};

// Every pixel whose middle lies in the triangle; corners in pixels, z is the depth, w one over the distance.
void cover(const std::array<glm::vec4, 3>& p, int width, int height,
           const std::function<void(const Fragment&)>& paint) {
  const float area = (p[1].x - p[0].x) * (p[2].y - p[0].y) - (p[2].x - p[0].x) * (p[1].y - p[0].y);
  if (std::abs(area) < 1e-9f) return;
  const glm::vec4 low = glm::min(p[0], glm::min(p[1], p[2])), high = glm::max(p[0], glm::max(p[1], p[2]));
  for (int y = std::max(0, static_cast<int>(low.y)); y <= std::min(height - 1, static_cast<int>(high.y)); ++y)
    for (int x = std::max(0, static_cast<int>(low.x)); x <= std::min(width - 1, static_cast<int>(high.x));
         ++x) {
      const float px = static_cast<float>(x) + 0.5f, py = static_cast<float>(y) + 0.5f;
      const auto edge = [&](const glm::vec4& a, const glm::vec4& b) {
        return ((b.x - a.x) * (py - a.y) - (px - a.x) * (b.y - a.y)) / area;
      };
      const glm::vec3 share(edge(p[1], p[2]), edge(p[2], p[0]), edge(p[0], p[1]));
      if (share.x < 0 || share.y < 0 || share.z < 0) continue;
      const glm::vec3 near = share * glm::vec3(p[0].w, p[1].w, p[2].w);
      paint(
          {x, y, share.x * p[0].z + share.y * p[1].z + share.z * p[2].z, near / (near.x + near.y + near.z)});
    }
}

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
  const float x = uv.x * static_cast<float>(image.width) - 0.5f,
              y = uv.y * static_cast<float>(image.height) - 0.5f;
  const int x0 = static_cast<int>(std::floor(x)), y0 = static_cast<int>(std::floor(y));
  const float u = x - static_cast<float>(x0), v = y - static_cast<float>(y0);
  return glm::mix(glm::mix(image.get(x0, y0), image.get(x0 + 1, y0), u),
                  glm::mix(image.get(x0, y0 + 1), image.get(x0 + 1, y0 + 1), u), v);
}

// Sun, sky, ground light and a highlight: enough to judge shapes by.
glm::vec3 lit(glm::vec3 colour, glm::vec3 normal, glm::vec3 to_eye, const Material& m, float sun) {
  const float facing = std::max(0.0f, glm::dot(normal, SUN)) * sun;
  const glm::vec3 sky =
      glm::mix(glm::vec3(0.26f, 0.24f, 0.24f), glm::vec3(0.52f, 0.56f, 0.64f), normal.y * 0.5f + 0.5f);
  const float shine = std::pow(std::max(0.0f, glm::dot(normal, glm::normalize(SUN + to_eye))),
                               std::lerp(160.0f, 6.0f, m.roughness));
  const float edge = std::pow(1 - std::max(0.0f, glm::dot(normal, to_eye)), 4.0f);
  const glm::vec3 mirror = glm::mix(glm::vec3(0.04f), colour, m.metallic);
  return colour * (1 - 0.6f * m.metallic) * (sky + glm::vec3(1.9f, 1.8f, 1.65f) * facing) +
         mirror * (shine * sun * (1.2f - m.roughness) * 4 + m.metallic * sky * 0.8f) + sky * edge * 0.10f +
         m.glow;
}

float smoothstep(float from, float to, float v) {
  const float t = std::clamp((v - from) / (to - from), 0.0f, 1.0f);
  return t * t * (3 - 2 * t);
}

// What the game's shader for looks does to a texel; `at` and `normal` belong to the rest pose.
glm::vec3 recoloured(glm::vec3 c, glm::vec3 at, glm::vec3 normal, const std::string& material,
                     const Look& look, glm::vec3 stock) {
  const auto linear = [](std::uint32_t colour) { return to_linear(hex(colour)); };
  const float lum = glm::dot(c, glm::vec3(0.299f, 0.587f, 0.114f));
  const auto sum = [](glm::vec3 v) { return std::max(v.x + v.y + v.z, 0.001f); };
  float skin = (1 - smoothstep(0.04f, 0.08f, glm::distance(c / sum(c), stock / sum(stock)))) *
               (1 - smoothstep(0.22f, 0.38f, std::abs(sum(c) - sum(stock)) / 3));
  const glm::vec3 skin_shade = linear(look.skin) * std::clamp(lum / 0.42f, 0.25f, 1.6f);
  if (material.ends_with("_opacity")) return linear(look.hair) * std::clamp(lum / 0.25f, 0.3f, 1.8f);
  if (material.ends_with("_head")) {
    const float scalp = smoothstep(1.61f, 1.68f, at.y) *
                        std::max(smoothstep(0.2f, 0.7f, normal.y), smoothstep(0.1f, 0.65f, -normal.z));
    skin *= 1 - scalp;
    const float dark = std::max(1 - smoothstep(0.12f, 0.3f, lum), scalp);
    return glm::mix(glm::mix(c, linear(look.hair) * std::clamp(lum / 0.18f, 0.35f, 1.8f), dark * (1 - skin)),
                    skin_shade, skin);
  }
  const glm::vec3 cloth =
      linear(at.y >= 0.84f ? look.top : look.bottom) * std::clamp(0.35f + 1.35f * lum, 0.2f, 1.5f);
  return glm::mix(c, glm::mix(cloth, skin_shade, skin), smoothstep(0.08f, 0.13f, at.y));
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
      items_.push_back({placed(posed(model, pose, n, s), at), m,
                        m.albedo < 0 ? nullptr : &model.images[static_cast<std::size_t>(m.albedo)]});
      if (!look) continue;
      const Image& head = model.images.back();
      items_.back().rest = s.mesh.vertices;
      items_.back().look = *look;
      items_.back().stock_skin = glm::vec3(head.get(head.width / 2, head.height / 2));
    }
}

void Picture::take(const Camera& camera, int left, int top, int w, int h, bool ground) {
  left *= 2, top *= 2, w *= 2, h *= 2;
  std::vector<Item> items = std::move(items_);
  items_.clear();
  if (ground) {
    Mesh floor =
        shaded(placed(box({6, 0.02f, 6}), glm::translate(glm::mat4(1), glm::vec3(0, -0.0105f, 0))), 0.5f);
    Material grey;
    grey.colour = glm::vec4(to_linear(hex(0x8f959c)), 1);
    items.push_back({std::move(floor), grey, nullptr});
  }
  const glm::mat4 light = glm::ortho(-SHADOW_REACH, SHADOW_REACH, -SHADOW_REACH, SHADOW_REACH, 0.1f, 12.0f) *
                          glm::lookAt(camera.target + SUN * 6.0f, camera.target, glm::vec3(0, 1, 0));
  const auto on = [](const glm::mat4& m, glm::vec3 p, int width, int height) {
    const glm::vec4 q = m * glm::vec4(p, 1);
    return glm::vec4((q.x / q.w * 0.5f + 0.5f) * static_cast<float>(width),
                     (0.5f - q.y / q.w * 0.5f) * static_cast<float>(height), q.z / q.w, 1 / q.w);
  };
  std::vector<float> shadow(SHADOW * SHADOW, std::numeric_limits<float>::max());
  const auto corners = [&](const Mesh& mesh, std::size_t t, const glm::mat4& m, int width, int height) {
    std::array<glm::vec4, 3> p;
    for (std::size_t k = 0; k < 3; ++k)
      p[k] = on(m, mesh.vertices[mesh.triangles[t * 3 + k]].at, width, height);
    return p;
  };
  for (const Item& item : items)
    for (std::size_t t = 0; t < item.mesh.triangle_count(); ++t)
      cover(corners(item.mesh, t, light, SHADOW, SHADOW), SHADOW, SHADOW, [&](const Fragment& f) {
        float& d = shadow[static_cast<std::size_t>(f.y * SHADOW + f.x)];
        d = std::min(d, f.depth);
      });
  const auto sun_at = [&](glm::vec3 p) {
    const glm::vec4 q = on(light, p, SHADOW, SHADOW);
    float sum = 0;
    for (int dy = -1; dy <= 1; ++dy)
      for (int dx = -1; dx <= 1; ++dx) {
        const int x = static_cast<int>(q.x) + dx, y = static_cast<int>(q.y) + dy;
        const bool inside = x >= 0 && y >= 0 && x < SHADOW && y < SHADOW;
        sum += !inside || q.z < shadow[static_cast<std::size_t>(y * SHADOW + x)] + 0.0025f;
      }
    return sum / 9;
  };

  const glm::mat4 view = view_of(camera, static_cast<float>(w) / static_cast<float>(h));
  std::vector<float> depth(static_cast<std::size_t>(w) * static_cast<std::size_t>(h), 1.0f);
  for (const Item& item : items)
    for (std::size_t t = 0; t < item.mesh.triangle_count(); ++t) {
      const auto p = corners(item.mesh, t, view, w, h);
      // Nothing is cut at the camera: what reaches behind it is left out.
      if (std::ranges::any_of(p, [](const glm::vec4& q) { return q.w <= 0 || q.z < -1; })) continue;
      // Outsides turn one way on the screen; insides are left out as the game does.
      const float turn = (p[1].x - p[0].x) * (p[2].y - p[0].y) - (p[2].x - p[0].x) * (p[1].y - p[0].y);
      if (turn > 0 && !item.material.double_sided) continue;
      const Vertex& a = item.mesh.vertices[item.mesh.triangles[t * 3]];
      const Vertex& b = item.mesh.vertices[item.mesh.triangles[t * 3 + 1]];
      const Vertex& c = item.mesh.vertices[item.mesh.triangles[t * 3 + 2]];
      cover(p, w, h, [&](const Fragment& f) {
        float& d = depth[static_cast<std::size_t>(f.y) * static_cast<std::size_t>(w) +
                         static_cast<std::size_t>(f.x)];
        if (f.depth >= d || f.depth < -1) return;
        const auto mix = [&](auto Vertex::*v) {
          return a.*v * f.share.x + b.*v * f.share.y + c.*v * f.share.z;
        };
        glm::vec4 colour = item.material.colour * mix(&Vertex::colour);
        if (item.albedo) {
          const glm::vec4 texel = sampled(*item.albedo, mix(&Vertex::uv));
          if (item.material.alpha != Material::Alpha::opaque && texel.a < 0.5f) return;
          colour *= glm::vec4(to_linear(glm::vec3(texel)), 1);
        }
        if (!item.rest.empty()) {
          const auto was = [&](auto Vertex::*v) {
            glm::vec3 out(0);
            for (std::size_t k = 0; k < 3; ++k)
              out += item.rest[item.mesh.triangles[t * 3 + k]].*v * f.share[static_cast<int>(k)];
            return out;
          };
          colour =
              glm::vec4(recoloured(glm::vec3(colour), was(&Vertex::at), glm::normalize(was(&Vertex::normal)),
                                   item.material.name, item.look, item.stock_skin),
                        1);
        }
        d = f.depth;
        const glm::vec3 at = mix(&Vertex::at), normal = glm::normalize(mix(&Vertex::normal));
        pixel(left + f.x, top + f.y) = lit(glm::vec3(colour), normal, glm::normalize(camera.eye - at),
                                           item.material, sun_at(at + normal * 0.004f));
      });
    }
}

Image Picture::image() const {
  Image out(width_ / 2, height_ / 2);
  for (int y = 0; y < out.height; ++y)
    for (int x = 0; x < out.width; ++x) {
      glm::vec3 sum(0);
      for (int k = 0; k < 4; ++k) {
        const std::size_t row = static_cast<std::size_t>(y * 2 + k / 2) * static_cast<std::size_t>(width_);
        const glm::vec3 c = pixels_[row + static_cast<std::size_t>(x * 2 + k % 2)];
        sum += to_stored(c / (1.0f + c * 0.35f));  // soft shoulder, as a camera has
      }
      out.set(x, y, glm::vec4(sum / 4.0f, 1));
    }
  return out;
}

}  // namespace zrv::assets
