#include "client/people/body_surfaces.h"

#include <algorithm>
#include <cmath>

#include "client/people/avatar_from_photo.h"
#include "engine/render/linear_color.h"

namespace zrv {
namespace {

BodyPart part_of(const Material& own) {
  return own.name.ends_with("_head")      ? BodyPart::head
         : own.name.ends_with("_opacity") ? BodyPart::hair
                                          : BodyPart::body;
}

// The skin is in the middle of a head's picture.
Color skin_on(const Image& head) {
  constexpr int SIZE = 64, MIDDLE = SIZE / 4;
  return ZrvAvatarFromPhoto::median_color(head.resized(SIZE, SIZE), {MIDDLE, MIDDLE, SIZE / 2, SIZE / 2},
                                          true);
}

float light_at(const Image& picture, const Vec2f& uv) {
  const auto pixel = [](float part, int size) {
    return std::clamp(static_cast<int>(part * static_cast<float>(size)), 0, size - 1);
  };
  const Color c = picture.color(pixel(uv.x, picture.width), pixel(uv.y, picture.height));
  return glm::dot(to_linear(c), Vec3f(0.299f, 0.587f, 0.114f));
}

// The usual light where `counts` says so; `otherwise` when that is nowhere.
template <class Counts>
float usual_light(const BodySurface& surface, float otherwise, const Counts& counts) {
  std::vector<float> lights;
  for (const Vertex& v : surface.shape().vertices)
    if (counts(v)) lights.push_back(light_at(surface.own->texture->image(), v.uv));
  if (lights.empty()) return otherwise;
  const auto middle = lights.begin() + static_cast<std::ptrdiff_t>(lights.size() / 2);
  std::ranges::nth_element(lights, middle);
  return std::max(*middle, 0.002f);
}

}  // namespace

std::vector<BodySurface> body_surfaces(const Node3D& model) {
  std::vector<BodySurface> found;
  for (MeshNode* mesh : model.all<MeshNode>())
    for (std::size_t i = 0; mesh->mesh && mesh->mesh->skin && i < mesh->mesh->surfaces.size(); ++i) {
      const MaterialPtr worn = mesh->active_material(i);
      const MaterialPtr own = worn ? worn->tags.get<MaterialPtr>(OWN_MATERIAL).value_or(worn) : nullptr;
      if (own && !own->shader) found.push_back({mesh, i, own, part_of(*own)});
    }
  return found;
}

Surface shape_of(const std::vector<BodySurface>& surfaces, BodyPart part) {
  Surface all;
  for (const BodySurface& surface : surfaces)
    if (surface.part == part) all.append(surface.shape());
  return all;
}

// Each body is looked at once: its pictures are decoded anew for that.
StockTones stock_tones(const std::vector<BodySurface>& surfaces) {
  constexpr std::string_view KNOWN = "stock_tones";
  if (surfaces.empty()) return {};
  Tags& tags = surfaces.front().own->tags;
  if (const auto known = tags.get<StockTones>(KNOWN)) return *known;
  StockTones tones;
  for (const BodySurface& surface : surfaces) {
    const TexturePtr& picture = surface.own->texture;
    if (!picture || picture->image().empty()) continue;
    if (surface.part == BodyPart::head) tones.skin = skin_on(picture->image());
    if (surface.part == BodyPart::hair)
      tones.hair =
          usual_light(surface, tones.hair, [](const Vertex& v) { return v.uv.y < 0.5f; });  // no caps
    if (surface.part != BodyPart::body) continue;
    // Where every body wears them, sleeves and shorts or not.
    tones.top = usual_light(surface, tones.top, [](const Vertex& v) {
      const Vec3f& p = v.position;
      return std::abs(p.x) < 0.15f && p.y > 0.9f && p.y < 1.3f;
    });
    tones.bottom = usual_light(surface, tones.bottom,
                               [](const Vertex& v) { return v.position.y > 0.55f && v.position.y < 0.8f; });
  }
  tags.set(KNOWN, tones);
  return tones;
}

}  // namespace zrv
