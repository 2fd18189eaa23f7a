#include "client/weapons/weapon_skins.h"

#include <algorithm>
#include <array>
#include <numbers>

#include "base/json.h"
#include "client/weapons/skin_shader.h"
#include "engine/scene/mesh_node.h"
#include "engine/scene/text3d.h"

namespace zrv {
namespace {

constexpr float QUARTER = std::numbers::pi_v<float> / 2.0f;
constexpr std::string_view STOCK_FINISH = "glossy";
constexpr std::array<std::string_view, 10> PATTERNS{"none",   "camo", "digital", "tiger",    "diamond",
                                                    "marble", "neon", "carbon",  "damascus", "pearl"};

struct Finish {
  float rough, rough_mix, metal_scale, metal_floor, coat, coat_rough, chrome, normal, albedo;
};
// clang-format off
constexpr Finish FINISHES[] = {  // in the order of ZrvCosmetics::FINISHES
    // rough  mix    metal  floor  coat   its rough chrome normal albedo
    {0.82f, 0.85f, 0.8f, 0.0f,  0.0f,  0.6f,  0.0f, 1.0f,  0.72f},
    {0.42f, 0.6f,  0.9f, 0.0f,  0.25f, 0.35f, 0.0f, 0.55f, 0.85f},
    {0.16f, 0.75f, 1.0f, 0.0f,  1.0f,  0.03f, 0.0f, 0.12f, 1.0f},
    {0.28f, 0.6f,  1.0f, 0.85f, 0.6f,  0.08f, 0.0f, 0.18f, 1.0f},
    {0.03f, 0.96f, 1.0f, 1.0f,  0.0f,  0.0f,  1.0f, 0.12f, 1.0f},
};
// clang-format on
static_assert(std::size(FINISHES) == ZrvCosmetics::FINISHES.size());

const Finish& finish_of(std::string_view name) {
  const auto* at = std::ranges::find(ZrvCosmetics::FINISHES, name);
  if (at == ZrvCosmetics::FINISHES.end()) at = std::ranges::find(ZrvCosmetics::FINISHES, STOCK_FINISH);
  return FINISHES[static_cast<std::size_t>(at - ZrvCosmetics::FINISHES.begin())];
}

const Json& look_of(const ZrvCosmetics& catalogue, std::string_view skin) {
  static const Json NONE;
  const CatalogItem* item = catalogue.item(skin);
  if (!item || item->kind != "weapon_skin") return NONE;
  const Json& look = field(*item->source, "skin");
  return look.is_object() && !look.empty() ? look : NONE;
}

float number(const Json& look, std::string_view key, float otherwise, float low, float high) {
  const auto value = read_real(field(look, key), -1e6, 1e6);
  return value ? std::clamp(static_cast<float>(*value), low, high) : otherwise;
}

std::string word(const Json& look, std::string_view key, std::string_view otherwise) {
  return read_text(field(look, key)).value_or(std::string(otherwise));
}

void set_textures(Material& m, Assets& assets, const std::string& which, const std::string& set) {
  for (const std::string map : {"albedo", "normal", "orm"})
    if (const TexturePtr found = assets.texture("Art/Skins/" + set + "_" + map + ".png"))
      m.set(which + "_" + map, found);
}

// A short list repeats its last colour.
void set_colors(Material& m, const Json& colors) {
  constexpr std::array KEYS{"color_a", "color_b", "color_c", "color_d"};
  if (!colors.is_array() || colors.empty()) return;
  for (std::size_t i = 0; i < KEYS.size(); ++i)
    m.set(KEYS[i], color_from(read_text(colors[std::min(i, colors.size() - 1)]).value_or(""))
                       .value_or(Color{0.5f, 0.5f, 0.5f}));
}

void set_finish(Material& m, const Finish& f) {
  m.set("rough_target", f.rough);
  m.set("rough_mix", f.rough_mix);
  m.set("metal_scale", f.metal_scale);
  m.set("metal_floor", f.metal_floor);
  m.set("coat", f.coat);
  m.set("coat_rough", f.coat_rough);
  m.set("chrome", f.chrome);
  m.set("finish_normal", f.normal);
  m.set("finish_albedo", f.albedo);
}

// What a mesh wore before its first skin; null may be what it wore.
constexpr std::string_view OWN = "skinned_override";

void wear(MeshNode& mesh, const Node3D& weapon, const MaterialPtr& skin) {
  if (skin) {
    if (!mesh.tags.has(OWN)) mesh.tags.set(OWN, mesh.material);
    mesh.material = skin;
    mesh.instance_value.x = glm::length(mesh.transform_in(weapon).basis[0]);
  } else if (const auto own = mesh.tags.get<MaterialPtr>(OWN)) {
    mesh.material = *own;
    mesh.tags.remove(OWN);
  }
}

Text3D& add_plate(Node3D& weapon, const char* name, float side) {
  const Vec3f muzzle = weapon.tags.get<Vec3f>("muzzle").value_or(Vec3f(0, 0.04f, -0.4f));
  auto& plate = weapon.add<Text3D>(name);
  plate.font.size = 32.0f;
  plate.pixel_size = 0.0005f;
  plate.outline = {.color = {0.05f, 0.03f, 0.0f, 0.9f}, .width = 4.0f};
  plate.color = Color::hex(0xffd27a);
  plate.facing = Material::Facing::fixed;
  plate.one_sided = true;
  plate.set_position({side * 0.024f, 0.35f * muzzle.y, 0.22f * muzzle.z});
  plate.set_rotation(side * QUARTER);
  return plate;
}

}  // namespace

std::vector<std::string> ZrvWeaponSkins::allowed_finishes(std::string_view skin, int tier) const {
  std::vector<std::string> allowed;
  const Json& look = look_of(catalogue_, skin);
  if (look.is_null()) return allowed;
  const auto add = [&](std::string_view finish) {
    if (!finish.empty() && catalogue_.valid_finish(skin, finish, tier)) allowed.emplace_back(finish);
  };
  if (const Json& own = field(look, "finishes"); own.is_array())
    for (const Json& finish : own) add(read_text(finish).value_or(""));
  else
    for (const std::string_view finish : ZrvCosmetics::FINISHES) add(finish);
  return allowed;
}

MaterialPtr ZrvWeaponSkins::material(std::string_view skin, const SkinStyle& style) {
  const Json& look = look_of(catalogue_, skin);
  if (look.is_null()) return nullptr;
  const int tier = std::clamp(style.tier, 1, ZrvCosmetics::MAX_TIER);
  const bool allowed = catalogue_.valid_finish(skin, style.finish, tier);
  const Key key{std::string(skin), allowed ? style.finish : std::string(), tier};
  MaterialPtr& made = made_[key];
  if (!made) made = make(look, key.finish, tier);
  return made;
}

MaterialPtr ZrvWeaponSkins::make(const Json& look, const std::string& finish, int tier) {
  MaterialPtr m = shader_material(skin_shader());
  set_textures(*m, assets_, "base", word(look, "set", "silver"));
  set_textures(*m, assets_, "wear", word(look, "wear_set", "scratched"));
  const auto* pattern = std::ranges::find(PATTERNS, word(look, "pattern", "none"));
  m->set("pattern", pattern == PATTERNS.end() ? 0 : static_cast<int>(pattern - PATTERNS.begin()));
  set_colors(*m, field(look, "colors"));
  m->set("tint", color_from(word(look, "tint", "")).value_or(Color{}));
  m->set("tint_amount", number(look, "tint_amount", 0.0f, 0.0f, 1.0f));
  m->set("flatten", number(look, "flatten", 0.0f, 0.0f, 1.0f));
  m->set("pattern_metal", number(look, "pattern_metal", -1.0f, -1.0f, 1.0f));
  m->set("tiling", number(look, "tiling", 7.0f, 1.0f, 40.0f));
  m->set("pattern_scale", number(look, "pattern_scale", 1.0f, 0.2f, 5.0f));
  m->set("normal_strength", number(look, "normal_strength", 1.0f, 0.0f, 3.0f));
  set_finish(*m, finish_of(finish.empty() ? word(look, "default_finish", STOCK_FINISH) : finish));
  m->set("wear", tier == 1 ? number(look, "wear", 0.6f, 0.0f, 1.0f) : 0.0f);
  m->set("accent", tier == ZrvCosmetics::MAX_TIER ? 1.0f : 0.0f);
  m->set("accent_color", color_from(word(look, "accent", "")).value_or(Color::hex(0xffc845)));
  return m;
}

bool ZrvWeaponSkins::apply(Node3D& weapon, std::string_view skin, const SkinStyle& style,
                           std::optional<int> kills) {
  const MaterialPtr worn = material(skin, style);
  for (MeshNode* mesh : weapon.all<MeshNode>()) wear(*mesh, weapon, worn);
  update_plate(weapon, !skin.empty() && style.tier >= ZrvCosmetics::MAX_TIER, kills);
  return worn != nullptr;
}

// Who holds it sees its left side, in a run; others see both.
void ZrvWeaponSkins::update_plate(Node3D& weapon, bool shown, std::optional<int> kills) {
  const int count = std::clamp(kills.value_or(0), 0, 99);
  const std::string text = kills ? (count < 10 ? "0" : "") + std::to_string(count) : "MK III";
  for (const auto& [name, side] : {std::pair("KillPlate", 1.0f), std::pair("KillPlateLeft", -1.0f)}) {
    auto* plate = weapon.find<Text3D>(name);
    if (!shown) {
      if (plate) plate->free_now();
      continue;
    }
    if (!plate) plate = &add_plate(weapon, name, side);
    if (plate->text != text) plate->text = text;
  }
}

}  // namespace zrv
