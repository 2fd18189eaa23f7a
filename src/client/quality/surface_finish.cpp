#include "client/quality/surface_finish.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "client/quality/machined_parts.h"

namespace zrv {
namespace {

using Detail = ZrvSurfaceFinish::Detail;

constexpr int SIDE = 64;  // pixels of a pattern
constexpr float REPEATS = 8.0f;

struct Finish {
  std::string_view name;
  std::optional<Color> color;
  std::optional<float> metallic;
  float roughness;
  std::optional<Detail> texture, roughness_texture;
  bool begins = false;  // the name is only how it begins
  float coat = 0.0f;    // what handles are rubbed to: without it grips are black at night
};
constexpr Finish SKIN{"Skin", {},           0.0f,
                      0.62f,  Detail::skin, Detail::skin_rough};  // of the player's own hands
constexpr Color RED_CLOTH = Color::hex(0x722731), BLUE_CLOTH = Color::hex(0x243e77);
constexpr std::array<Finish, 7> FINISHES{{
    {"ParkerizedSteel", Color::hex(0x303a43), 0.86f, 0.36f, {}, Detail::metal},
    {"SidearmSlide", Color::hex(0x39434c), 0.86f, 0.36f, {}, Detail::metal},
    {"Handguard", Color::hex(0x6b482d), 0.03f, 0.65f, Detail::cuff, {}},
    {"Polymer", Color::hex(0x242a2c), {}, 0.86f, Detail::cloth, {}, false, 1.0f},
    {"DarkDenim", {}, 0.0f, 0.96f, Detail::cloth, {}},
    {"TeamBroxie", BLUE_CLOTH, 0.0f, 0.96f, Detail::cloth, {}, true},
    {"AuthoredRibbedCuff", {}, 0.0f, 0.96f, Detail::cuff, {}, true},
}};

const Finish* finish_for(std::string_view name, bool own_hands) {
  if (name == SKIN.name) return own_hands ? &SKIN : nullptr;
  const auto* found = std::ranges::find_if(
      FINISHES, [&](const Finish& f) { return f.begins ? name.starts_with(f.name) : name == f.name; });
  return found != FINISHES.end() ? found : nullptr;
}

// The part of a whole that is left over.
double rest(int value, int whole) {
  return static_cast<double>(value % whole) / whole;
}

double grey(Detail detail, int x, int y) {
  const double grain = rest(17 * x + 31 * y + 3 * x * y, 23);
  switch (detail) {
    case Detail::cloth:
      return 0.8 + 0.07 * rest(5 * x + 2 * y, 7) + 0.06 * rest(3 * x + 7 * y, 5) + 0.05 * grain;
    case Detail::cuff:
      return 0.74 + 0.16 * (1.0 - std::abs(x % 6 - 2.5) / 2.5) + 0.05 * rest(y, 3) + 0.04 * grain;
    case Detail::metal:
      return 0.9 + 0.1 * grain - ((x + 3 * y) % 61 == 0 ? 0.12 : 0.0);
    case Detail::skin:
      return 0.94 + 0.06 * grain;
    case Detail::skin_rough:
      return 0.9 + 0.05 * rest(13 * x + 7 * y + 5 * (x / 4) + 3 * (y / 4), 29);
    case Detail::plain:
      break;
  }
  return 0.88 + 0.12 * grain;
}

}  // namespace

int ZrvSurfaceFinish::apply(const Node& model) {
  int count = 0;
  for (MeshNode* node : model.all<MeshNode>()) {
    if (!node->mesh) continue;
    node->mesh = machined(node->mesh, node->name());
    for (std::size_t i = 0; i < node->mesh->surfaces.size(); ++i) {
      const MaterialPtr worn = node->active_material(i);
      const MaterialPtr fine = worn ? finished(*worn, node->name() == "FirstPersonHands") : nullptr;
      if (!fine) continue;
      node->set_surface_material(i, fine);
      ++count;
    }
  }
  return count;
}

const TexturePtr& ZrvSurfaceFinish::texture(Detail detail) {
  TexturePtr& made = textures_[detail];
  if (made) return made;
  Image image(SIDE, SIDE, 3);
  for (int y = 0; y < SIDE; ++y)
    for (int x = 0; x < SIDE; ++x) {
      const auto value = static_cast<float>(grey(detail, x, y));
      image.set_color(x, y, {value, value, value});
    }
  made = std::make_shared<Texture>(std::move(image), Texture::Options{.repeat = true}, "SurfaceDetail");
  return made;
}

MaterialPtr ZrvSurfaceFinish::finished(const Material& source, bool own_hands) {
  const Finish* finish = source.shader ? nullptr : finish_for(source.name, own_hands);
  if (!finish) return nullptr;
  const Color& color = source.color;
  MaterialPtr& made = materials_[{source.name, {color.r, color.g, color.b, color.a}, own_hands}];
  if (made) return made;
  made = std::make_shared<Material>(source);
  made->vertex_colors = true;
  made->triplanar = Material::Triplanar::object;
  made->uv_scale = Vec2f(REPEATS);
  made->color = finish->color.value_or(color);
  if (finish->color == BLUE_CLOTH && source.name.ends_with("red")) made->color = RED_CLOTH;
  made->metallic = finish->metallic.value_or(source.metallic);
  made->roughness = finish->roughness;
  made->clear_coat = std::max(source.clear_coat, finish->coat);
  if (finish->texture) made->texture = texture(*finish->texture);
  if (finish->roughness_texture) made->roughness_texture = texture(*finish->roughness_texture);
  return made;
}

MeshPtr ZrvSurfaceFinish::machined(const MeshPtr& source, std::string_view part) {
  const MachinedPart* shape = machined_part(part);
  if (!shape || source->surfaces.size() != 1 || source->name.starts_with(MACHINED)) return source;
  MeshPtr& made = meshes_[{std::string(part), source->id()}];
  if (!made) made = machine(*source, *shape);
  return made;
}

ZrvSurfaceFinish& surface_finish() {
  static ZrvSurfaceFinish shared;
  return shared;
}

}  // namespace zrv
