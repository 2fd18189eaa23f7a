#include "client/people/head_wear.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>

#include "client/people/hair_visuals.h"
#include "engine/scene/shapes.h"

namespace zrv {
namespace {

using Finish = WornPieces::Finish;

constexpr Color GOLD{1.0f, 0.78f, 0.25f}, BONE = Color::hex(0xe9e4d6), BLACK{0.02f, 0.02f, 0.02f};
constexpr Finish CLOTH{0.85f}, SILK{0.45f}, HAIR{0.9f, 0.0f, ZrvHairVisuals::Strands::straight},
    CURLS{0.9f, 0.0f, ZrvHairVisuals::Strands::curly}, GILT{0.3f, 0.5f};

Color color_of(const std::string& text) {
  return color_from(text).value_or(Color{});
}

// --- Places on a head, whose bone is at its lower end. Metres inside an area, less than 0 beside it.

// How thick hair is: above the forehead, before the ear and down to the nape.
float scalp(const Vec3f& p) {
  constexpr std::array<Vec2f, 6> LINE{{{-0.12f, 0.02f},
                                       {-0.05f, 0.05f},
                                       {-0.03f, 0.122f},
                                       {0.02f, 0.122f},
                                       {0.045f, 0.15f},
                                       {0.08f, 0.168f}}};
  const auto* to = std::ranges::find_if(LINE, [&](const Vec2f& corner) { return p.z < corner.x; });
  if (to == LINE.begin()) return p.y - LINE.front().y;
  if (to == LINE.end()) return p.y - LINE.back().y;
  const Vec2f &from = *(to - 1), way = *to - from;
  return p.y - from.y - way.y * (p.z - from.x) / way.x;
}

float oval(const Vec3f& p, const Vec2f& middle, const Vec2f& radii) {
  if (p.z < 0.0f) return -1.0f;
  const Vec2f away = (Vec2f(std::abs(p.x), p.y) - middle) / radii;
  return (1.0f - glm::length(away)) * std::min(radii.x, radii.y);
}
float face(const Vec3f& p) {
  return std::min(oval(p, {0, 0.085f}, {0.07f, 0.105f}), p.z - 0.015f);
}
float eye(const Vec3f& p) {
  return oval(p, {0.0325f, 0.1f}, {0.019f, 0.016f});
}

// How thick a beard is: from ear to ear below the cheeks, and around the lips.
float beard(const Vec3f& p) {
  const float aside = std::abs(p.x), cheek = 0.051f + std::max(0.0f, aside - 0.03f);
  const float lips = -oval(p, {0, 0.0325f}, {0.0245f, 0.008f});
  const float throat = p.y + 0.024f - 0.9f * std::max(0.0f, 0.05f - p.z);
  return std::min({cheek - p.y, p.z + 0.006f, throat, lips});
}

float full_at_chin(const Vec3f& p, float inside) {
  const float chin = std::clamp((0.025f - p.y) / 0.03f, 0.0f, 1.0f) *
                     std::clamp(1.3f - std::abs(p.x) / 0.04f, 0.0f, 1.0f) *
                     std::clamp(p.z / 0.05f, 0.0f, 1.0f);
  return std::min(inside, 0.006f + 0.010f * chin);
}

// Where caps end below.
float cap_edge(const Vec3f& p) {
  return 0.137f + 0.2f * p.z;
}

// --- What is worn there

// A cap lies over the hair, which shows below it only.
void add_hair(const WornLook& look, WornPieces& head) {
  const Color hair = color_of(look.hair);
  const bool capped = look.accessory == "cap";
  if (look.hair_style == "afro")
    head.cover(hair, CURLS, [capped](const Vec3f& p) {
      const float room = capped ? 0.017f + 1.5f * (cap_edge(p) - p.y) : 1.0f;
      return std::min({1.6f * scalp(p), 0.042f, room});
    });
  const bool dreads = look.hair_style.starts_with("dreads"), braids = look.hair_style == "braids";
  if (!dreads && !braids) return;
  head.cover(hair, HAIR, [](const Vec3f& p) { return std::min(scalp(p), 0.008f); });
  MeshPtr locks =
      braids ? ZrvHairVisuals::braids() : ZrvHairVisuals::dreadlocks(look.hair_style == "dreads_long");
  if (capped)
    locks = std::make_shared<Mesh>(layer_over(
        locks->surfaces[0], [](const Vec3f& p) { return std::min(0.0005f, cap_edge(p) + 0.012f - p.y); }));
  head.add(locks, hair, HAIR, {});
}

void add_beard(const WornLook& look, WornPieces& head) {
  const Color hair = color_of(look.hair);
  if (look.facial_hair == "beard")
    head.cover(hair, HAIR, [](const Vec3f& p) { return full_at_chin(p, beard(p)); });
  if (look.facial_hair == "goatee")
    head.cover(hair, HAIR,
               [](const Vec3f& p) { return full_at_chin(p, std::min(beard(p), 0.03f - std::abs(p.x))); });
}

void add_cap(WornPieces& head, const Color& cloth) {
  head.cover(cloth, CLOTH, [](const Vec3f& p) {
    return std::min(2.0f * (p.y - cap_edge(p)), 0.017f + 0.1f * std::abs(p.z));
  });
  head.add(sphere_mesh(0.078f, 0.014f), cloth, CLOTH,
           {Vec3f(0, 0.156f, 0.088f), glm::angleAxis(0.12f, Vec3f(1, 0, 0)), Vec3f(1, 1, 1.15f)});
}

void add_glasses(WornPieces& head) {
  constexpr Finish FRAME{0.3f, 0.3f};
  const auto bar = [&](const Vec3f& size, const Vec3f& at) {
    head.add(box_mesh(size), BLACK, FRAME, Transform(at));
  };
  for (const float side : {-1.0f, 1.0f}) {
    head.add(sphere_mesh(0.0215f, 0.036f), BLACK, FRAME,
             {Vec3f(side * 0.0335f, 0.099f, 0.094f), glm::angleAxis(side * 0.2f, Vec3f(0, 1, 0)),
              Vec3f(1, 1, 0.22f)});
    bar({0.003f, 0.005f, 0.095f}, {side * 0.0745f, 0.106f, 0.042f});
    bar({0.026f, 0.005f, 0.004f}, {side * 0.063f, 0.106f, 0.087f});
  }
  bar({0.022f, 0.005f, 0.004f}, {0, 0.105f, 0.1f});
}

void add_accessory(const WornLook& look, WornPieces& head, WornPieces& chest) {
  if (look.accessory == "cap") add_cap(head, color_of(look.top).scaled(0.8f));
  if (look.accessory == "glasses") add_glasses(head);
  if (look.accessory == "chain") chest.add_chain(GOLD, GILT, 0.0035f, 0.04f);
}

// --- Extras of characters

void add_skull_mask(const WornLook&, WornPieces& head, WornPieces&) {
  head.cover(BONE, CLOTH, [](const Vec3f& p) { return std::min(face(p), 0.007f); });
  head.cover(BLACK, CLOTH, [](const Vec3f& p) {
    const float nose = oval(p, {0, 0.062f}, {0.009f, 0.014f});
    return std::max(eye(p), nose) > 0.0f ? 0.0085f : -0.003f;
  });
}

void add_gold_grill(const WornLook&, WornPieces& head, WornPieces&) {
  head.cover(GOLD, GILT,
             [](const Vec3f& p) { return std::min(oval(p, {0, 0.034f}, {0.019f, 0.006f}), 0.003f); });
}

void add_durag(const WornLook& look, WornPieces& head, WornPieces&) {
  const Color silk = color_of(look.top).scaled(0.9f);
  head.cover(silk, SILK, [](const Vec3f& p) { return std::min(2.0f * (p.y - 0.09f - 0.65f * p.z), 0.009f); });
  for (const float side : {-1.0f, 1.0f})
    head.add(
        box_mesh({0.026f, 0.17f, 0.005f}), silk, SILK,
        {Vec3f(side * 0.016f, -0.035f, -0.1f),
         glm::angleAxis(0.15f, Vec3f(1, 0, 0)) * glm::angleAxis(side * 0.12f, Vec3f(0, 0, 1)), Vec3f(1)});
}

// A deep hood, and a pale mask in it.
void add_reaper(const WornLook&, WornPieces& head, WornPieces&) {
  head.cover({0.03f, 0.03f, 0.035f}, CLOTH, [](const Vec3f& p) { return std::min(-1.5f * face(p), 0.028f); });
  head.cover(BONE.scaled(0.92f), CLOTH,
             [](const Vec3f& p) { return std::min({face(p) + 0.006f, 0.006f, -2.0f * eye(p)}); });
}

void add_crown(const WornLook&, WornPieces& head, WornPieces&) {
  constexpr float SIDE = 0.9f, TILT = -0.12f;  // heads are longer than wide
  const Transform seat(Vec3f(0, 0.205f, -0.012f), glm::angleAxis(TILT, Vec3f(1, 0, 0)),
                       Vec3f(SIDE, 1, 1.08f));
  head.add(cylinder_mesh(0.098f, 0.092f, 0.045f, 20, false), GOLD, GILT, seat);
  constexpr int POINTS = 8;
  for (int k = 0; k < POINTS; ++k) {
    const float angle = static_cast<float>(k) * 2.0f * std::numbers::pi_v<float> / POINTS;
    head.add(prism_mesh({0.06f, 0.05f, 0.006f}), GOLD, GILT,
             seat * Transform(turn(angle), {0.095f * std::sin(angle), 0.045f, 0.095f * std::cos(angle)}));
  }
}

void add_gold_chain(const WornLook&, WornPieces&, WornPieces& chest) {
  constexpr float LOW = 0.0f;
  chest.add_chain(GOLD, GILT, 0.0065f, LOW);
  if (const auto ahead = chest.front({0, LOW - 0.02f}))
    chest.add(cylinder_mesh(0.028f, 0.028f, 0.008f, 20), GOLD, GILT,
              {Vec3f(0, LOW - 0.02f, *ahead + 0.008f), glm::angleAxis(1.57f, Vec3f(1, 0, 0)), Vec3f(1)});
}

struct Extra {
  std::string_view name;
  void (*add)(const WornLook& look, WornPieces& head, WornPieces& chest);
  bool covers_head;
};
constexpr std::array<Extra, 6> EXTRAS{{{"skull_mask", add_skull_mask, false},
                                       {"gold_grill", add_gold_grill, false},
                                       {"durag", add_durag, true},
                                       {"reaper_brox", add_reaper, true},
                                       {"crown", add_crown, true},
                                       {"gold_chain", add_gold_chain, false}}};

const Extra* extra_of(const WornLook& look) {
  const auto* extra = std::ranges::find(EXTRAS, look.extra, &Extra::name);
  return extra == EXTRAS.end() ? nullptr : extra;
}

}  // namespace

void add_wear(const WornLook& look, WornPieces& head, WornPieces& chest) {
  add_hair(look, head);
  add_beard(look, head);
  add_accessory(look, head, chest);
  if (const Extra* extra = extra_of(look)) extra->add(look, head, chest);
}

bool hides_hair(const WornLook& look, bool stands_high) {
  if (look.hair_style != "short" && look.hair_style != "fade") return true;
  const Extra* extra = extra_of(look);
  return stands_high && (look.accessory == "cap" || (extra && extra->covers_head));
}

}  // namespace zrv
