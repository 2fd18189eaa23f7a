#include <algorithm>
#include <memory>
#include <utility>

#include "engine/render/draw_list_view.h"
#include "engine/render/linear_color.h"
#include "engine/scene/shapes.h"

namespace zrv {
namespace {

// A letter's value is its place in the atlas; where it ends comes as its emission: see letter_of.
constexpr const char* LETTER_SHADER = R"(
void shade(inout Surface s) {
  vec2 at = instance_value.xy + uv * instance_value.zw;
  float edge = s.emission.r;
  vec2 texel = at * vec2(textureSize(letters, 0));
  float pixel = max(length(dFdx(texel)), length(dFdy(texel))) / (2.0 * reach);
  s.alpha *= clamp((texture(letters, at).r - edge) / min(pixel, 2.0 * edge) + 0.5, 0.0, 1.0);
  s.emission = vec3(0.0);
}
)";

DrawInstance letter_of(const TextShape::Letter& letter, const Transform& text, const Color& color,
                       float edge) {
  Transform at(text.point(Vec3f(letter.middle, 0.0f)));
  at.basis = {text.basis[0] * letter.size.x, text.basis[1] * letter.size.y, text.basis[2]};
  DrawInstance made(at);
  made.color = Vec4f(to_linear(color), color.a);
  made.surface = {0.0f, 0.0f, 0.0f, 1.0f};
  made.emission = {edge, 0.0f, 0.0f, 0.0f};
  made.value = Vec4f(letter.place, letter.extent);
  return made;
}

}  // namespace

void DrawList::add_text(const Text3D& text, const Transform& world, const View& view) {
  const float alpha = view.alpha_of(text, world.origin);
  if (!texts_ || text.text.empty() || alpha <= 0.0f) return;
  const TextShape& shape = texts_->of(text);
  Transform at = view.faced(world, text.facing, 0.0f);
  at.basis *= text.pixel_size;
  const float away = view.depth_of(at.origin) / view.camera.zoom();
  if (text.whole_from > 0.0f) at.basis *= std::clamp(away / text.whole_from, 0.0f, 1.0f);
  if (shape.letters.empty()) return;
  const Box3 box = at.box(shape.box);
  if (!view.frustum.sees(box) || (text.depth_test && !before_all_ && view.hidden.hides(box))) return;
  ++objects;

  const std::size_t first = blended_instances_.size();
  const auto write = [&](const Color& color, float edge) {
    for (const TextShape::Letter& letter : shape.letters)
      blended_instances_.push_back(letter_of(letter, at, color.alpha(color.a * alpha), edge));
  };
  // All rims are drawn first, so that none covers its neighbour's letter.
  const float rim = text.outline.width * 0.5f * Fonts::FIELD_SIZE / text.font.size;
  if (rim > 0.0f) write(text.outline.color, std::max(0.5f - rim * 0.5f / Fonts::FIELD_REACH, 0.04f));
  write(text.color, 0.5f);
  const auto place =
      text.facing != Material::Facing::fixed ? view.place_of_text(at, shape.box) : std::nullopt;
  if (place)
    written_.push_back(
        {&text, *place, text.font.size * place->size.y / shape.box.size().y, see_through_.size()});
  const MaterialPtr& material = text_material(text);
  see_through_.push_back({{.mesh = quad_mesh(Vec2f(1.0f)),
                           .material = material,
                           .blended = true,
                           .depth = view.depth_of(at.origin),
                           .before_all = before_all_},
                          look_of(material),
                          view.place_of(box),
                          first,
                          blended_instances_.size() - first});
}

void DrawList::fade_texts(const Stage& stage, const Camera& camera) {
  keep_texts_apart(written_, stage.covered, camera.aspect);
  for (const WrittenText& text : written_) {
    const Blended& drawn = see_through_[text.drawn];
    for (std::size_t i = 0; i < drawn.count; ++i) blended_instances_[drawn.first + i].color.w *= text.seen;
  }
  written_.clear();
}

// The material is shared by all texts that are drawn alike, so that they share a call.
const MaterialPtr& DrawList::text_material(const Text3D& text) {
  const Material::Faces faces = text.one_sided ? Material::Faces::front : Material::Faces::both;
  for (const MaterialPtr& known : text_materials_)
    if (known->faces == faces && known->depth_test == text.depth_test && known->priority == text.priority)
      return known;
  static const auto SHADER = std::make_shared<const Shader>(
      Shader{"letters", LETTER_SHADER, {{"letters", TexturePtr()}, {"reach", Fonts::FIELD_REACH}}});
  auto made = shader_material(SHADER);
  made->set("letters", texts_->atlas());
  made->blend = Material::Blend::alpha;
  made->lit = false;
  made->receives_shadow = false;
  made->faces = faces;
  made->depth_test = text.depth_test;
  made->priority = text.priority;
  return text_materials_.emplace_back(std::move(made));
}

}  // namespace zrv
