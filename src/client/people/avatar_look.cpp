#include "client/people/avatar_look.h"

#include <algorithm>
#include <utility>

#include "client/people/avatar_shader.h"
#include "client/people/body_surfaces.h"
#include "client/people/head_wear.h"

namespace zrv::ZrvAvatarLook {
namespace {

MaterialPtr hidden(const MaterialPtr& own) {
  auto made = plain_material({0.0f, 0.0f, 0.0f, 0.0f});
  made->blend = Material::Blend::alpha;
  made->tags.set(OWN_MATERIAL, own);
  return made;
}

// The scalp takes the hair's colour from there on, in metres over the ground.
float head_height(const Skeleton* skeleton, const WornLook& look) {
  constexpr float USUAL = 1.55f, BELOW_BONE = 0.04f, NOWHERE = 9.0f;
  if (look.hair_style == "bald") return NOWHERE;
  const int head = skeleton ? skeleton->bone("Head") : -1;
  if (head < 0) return USUAL;
  return skeleton->bones().list[static_cast<std::size_t>(head)].global_rest.origin.y - BELOW_BONE;
}

// A copy of the body's own for each of its surfaces: pictures and what fades before the eye stay.
std::shared_ptr<Material> copied(const BodySurface& surface, const StockTones& tones) {
  auto made = std::make_shared<Material>(*surface.own);
  made->tags.set(OWN_MATERIAL, surface.own);
  made->roughness = 0.85f;
  made->shader = avatar_shader();
  made->set("source_skin", tones.skin);
  made->set("folds", std::exchange(made->roughness_texture, nullptr));  // of clothes; others have none
  return made;
}

// Lightens very dark skin a little: a face would lose its features by night.
Color seen_at_night(const Color& skin) {
  constexpr float DARK = 0.25f, MORE = 1.2f;
  const float missing = std::max(0.0f, 1.0f - (0.3f * skin.r + 0.59f * skin.g + 0.11f * skin.b) / DARK);
  return skin.scaled(1.0f + MORE * missing * missing);
}

MaterialPtr painted(const BodySurface& surface, const WornLook& look, const StockTones& tones, float scalp) {
  auto made = copied(surface, tones);
  if (made->color.a <= 0.0f) {
    made->color = {};
    made->blend = Material::Blend::opaque;
  }
  made->normal_strength = 0.8f;
  const auto paint = [&](std::string_view key, const std::string& text) {
    if (const auto color = color_from(text)) made->set(key, *color);
  };
  if (const auto skin = color_from(look.skin)) made->set("skin", seen_at_night(*skin));
  paint("hair", look.hair);
  paint("top", look.top);
  paint("bottom", look.bottom);
  paint("shoes", look.shoes);
  made->set("use_shoes", color_from(look.shoes) ? 1 : 0);
  made->set("cloth_pattern", look.pattern == "camo" ? 1 : look.pattern == "stripes" ? 2 : 0);
  made->set("part", static_cast<int>(surface.part));
  made->set("source_light", Vec3f(tones.hair, tones.top, tones.bottom));
  made->set("head_height", scalp);
  return made;
}

// Whether the hair stands higher than caps reach.
bool stands_high(const BodySurface& hair) {
  constexpr float CAP = 1.838f;
  return std::ranges::any_of(hair.shape().vertices, [](const Vertex& v) { return v.position.y > CAP; });
}

void hang_pieces(Skeleton& skeleton, const std::vector<BodySurface>& surfaces, const WornLook& look) {
  for (Socket* socket : skeleton.all<Socket>())
    if (socket->tags.has("avatar_attachment")) socket->free_now();
  WornPieces head(skeleton, "Head", shape_of(surfaces, BodyPart::head)),
      chest(skeleton, "UpperChest", shape_of(surfaces, BodyPart::body));
  add_wear(look, head, chest);
  head.hang(skeleton);
  chest.hang(skeleton);
}

}  // namespace

void apply(Node3D& model, Skeleton* skeleton, const WornLook& look) {
  if (!ZrvRules::avatar_valid(look)) return;
  const std::vector<BodySurface> surfaces = body_surfaces(model);
  const StockTones tones = stock_tones(surfaces);
  const float scalp = head_height(skeleton, look);
  const bool bare = std::ranges::any_of(surfaces, [&](const BodySurface& surface) {
    return surface.part == BodyPart::hair && hides_hair(look, stands_high(surface));
  });
  for (const BodySurface& surface : surfaces) {
    const bool skull = surface.own->color.a <= 0.0f;  // a body shows it only without its hair
    const bool hides = skull ? !bare : bare && surface.part == BodyPart::hair;
    surface.mesh->set_surface_material(surface.index,
                                       hides ? hidden(surface.own) : painted(surface, look, tones, scalp));
  }
  if (skeleton) hang_pieces(*skeleton, surfaces, look);
}

void keep_own(Node3D& model) {
  constexpr int OWN_COLORS = 3;  // the shader's
  const std::vector<BodySurface> surfaces = body_surfaces(model);
  const StockTones tones = stock_tones(surfaces);
  for (const BodySurface& surface : surfaces) {
    if (surface.part != BodyPart::body || !surface.own->roughness_texture) continue;
    const MaterialPtr made = copied(surface, tones);
    made->set("part", OWN_COLORS);
    surface.mesh->set_surface_material(surface.index, made);
  }
}

void stand_out(Node3D& model, const Color& team) {
  for (const BodySurface& surface : body_surfaces(model)) {
    const MaterialPtr worn = surface.mesh->active_material(surface.index);
    if (!worn || worn->shader != avatar_shader()) continue;
    worn->set("team", team);
    worn->set("standing_out", 1.0f);
  }
}

}  // namespace zrv::ZrvAvatarLook
