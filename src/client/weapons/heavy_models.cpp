#include "client/weapons/heavy_models.h"

#include <array>
#include <cmath>
#include <numbers>
#include <span>
#include <tuple>

#include "engine/scene/mesh_node.h"
#include "engine/scene/shapes.h"
#include "sim/heavy/geometry.h"

namespace zrv {

using ZrvWeaponVisuals::HeavyPaint;

namespace {

constexpr float Q = std::numbers::pi_v<float> / 2.0f;

struct Finish {
  Color color;
  float metallic, roughness;
};
// clang-format off
constexpr std::array<Finish, 9> FINISHES{{  // in the order of HeavyPaint
    {{0.24f, 0.25f, 0.27f}, 0.35f, 0.5f},  {{0.5f, 0.51f, 0.54f},  0.45f, 0.42f},
    {{0.42f, 0.46f, 0.28f}, 0.05f, 0.72f}, {{0.85f, 0.66f, 0.28f}, 0.6f,  0.35f},
    {{0.36f, 0.2f, 0.1f},   0.0f,  0.75f}, {{0.24f, 0.27f, 0.18f}, 0.35f, 0.6f},
    {{0.42f, 0.24f, 0.11f}, 0.0f,  0.7f},  {{0.18f, 0.18f, 0.2f},  0.8f,  0.35f},
    {{0.33f, 0.36f, 0.25f}, 0.4f,  0.5f},
}};
constexpr HeavyPaint GUN = HeavyPaint::gun, STEEL = HeavyPaint::steel, OLIVE = HeavyPaint::olive,
                     BRASS = HeavyPaint::brass, RPG_OLIVE = HeavyPaint::rpg_olive,
                     RPG_WOOD = HeavyPaint::rpg_wood, RPG_STEEL = HeavyPaint::rpg_steel,
                     WARHEAD = HeavyPaint::warhead;

// A box by its three sizes, or a tube: lower radius, height, upper radius (below 0: the same).
struct Piece {
  bool tube;
  Vec3f size;
  HeavyPaint paint;
  Vec3f at;
  Vec3f turned{0.0f};  // about x, y, z; z first, then x, then y
};
constexpr bool BOX = false, TUBE = true;

const std::array<Piece, 9> RPG{{
    {TUBE, {0.042f, 0.95f, -1},     RPG_OLIVE, {0, 0.04f, 0},       {Q, 0, 0}},
    {TUBE, {0.05f, 0.3f, -1},       RPG_WOOD,  {0, 0.04f, 0.02f},   {Q, 0, 0}},
    {TUBE, {0.042f, 0.16f, 0.075f}, RPG_STEEL, {0, 0.04f, 0.53f},   {-Q, 0, 0}},
    {BOX,  {0.03f, 0.11f, 0.04f},   RPG_WOOD,  {0, -0.04f, 0.06f},  {0.25f, 0, 0}},
    {BOX,  {0.03f, 0.09f, 0.035f},  RPG_WOOD,  {0, -0.035f, -0.12f}, {0.2f, 0, 0}},
    {BOX,  {0.012f, 0.05f, 0.02f},  RPG_STEEL, {0, 0.1f, -0.25f}},
    {TUBE, {0.034f, 0.16f, -1},     WARHEAD,   {0, 0.04f, -0.55f},  {Q, 0, 0}},
    {TUBE, {0.075f, 0.18f, 0.03f},  WARHEAD,   {0, 0.04f, -0.7f},   {-Q, 0, 0}},
    {TUBE, {0.008f, 0.07f, -1},     RPG_STEEL, {0, 0.04f, -0.82f},  {Q, 0, 0}},
}};

const std::array<Piece, 23> BELT_MG{{
    {BOX,  {0.07f, 0.1f, 0.42f},    GUN,   {0, 0.04f, -0.05f}},
    {BOX,  {0.075f, 0.025f, 0.26f}, STEEL, {0, 0.1f, -0.1f}},
    {TUBE, {0.018f, 0.62f, -1},     STEEL, {0, 0.035f, -0.55f},     {Q, 0, 0}},
    {TUBE, {0.03f, 0.34f, 0.03f},   GUN,   {0, 0.035f, -0.42f},     {Q, 0, 0}},
    {TUBE, {0.026f, 0.06f, 0.03f},  STEEL, {0, 0.035f, -0.86f},     {Q, 0, 0}},
    {BOX,  {0.012f, 0.07f, 0.012f}, STEEL, {0, 0.09f, -0.82f}},
    {BOX,  {0.02f, 0.012f, 0.16f},  STEEL, {0, 0.14f, -0.28f}},
    {BOX,  {0.012f, 0.05f, 0.012f}, STEEL, {0, 0.115f, -0.22f}},
    {BOX,  {0.012f, 0.05f, 0.012f}, STEEL, {0, 0.115f, -0.34f}},
    {BOX,  {0.11f, 0.15f, 0.14f},   OLIVE, {-0.02f, -0.08f, -0.08f}},
    {BOX,  {0.115f, 0.02f, 0.145f}, GUN,   {-0.02f, -0.005f, -0.08f}},
    {BOX,  {0.03f, 0.1f, 0.045f},   GUN,   {0, -0.05f, 0.08f},      {0.28f, 0, 0}},
    {BOX,  {0.012f, 0.02f, 0.05f},  STEEL, {0, -0.02f, 0.03f}},
    {TUBE, {0.008f, 0.3f, -1},      STEEL, {-0.03f, 0, -0.62f},     {Q - 0.12f, 0, -0.15f}},
    {TUBE, {0.008f, 0.3f, -1},      STEEL, {0.03f, 0, -0.62f},      {Q - 0.12f, 0, 0.15f}},
    // What its owner sees of it: cover, latch, sight and handle.
    {BOX,  {0.05f, 0.006f, 0.008f}, GUN,   {0, 0.115f, -0.19f}},
    {BOX,  {0.05f, 0.006f, 0.008f}, GUN,   {0, 0.115f, -0.165f}},
    {BOX,  {0.05f, 0.006f, 0.008f}, GUN,   {0, 0.115f, -0.14f}},
    {BOX,  {0.04f, 0.016f, 0.03f},  GUN,   {0, 0.098f, 0.045f}},
    {BOX,  {0.008f, 0.024f, 0.012f}, GUN,  {-0.014f, 0.122f, -0.03f}},
    {BOX,  {0.008f, 0.024f, 0.012f}, GUN,  {0.014f, 0.122f, -0.03f}},
    {TUBE, {0.006f, 0.05f, -1},     STEEL, {0.055f, 0.055f, 0.05f}, {0, 0, Q}},
    {TUBE, {0.011f, 0.018f, -1},    GUN,   {0.085f, 0.055f, 0.05f}, {0, 0, Q}},
}};
const std::array<Piece, 2> BELT_MG_STOCK{{
    {BOX,  {0.05f, 0.06f, 0.25f},   GUN,   {0, 0.02f, 0.28f}},
    {BOX,  {0.055f, 0.12f, 0.04f},  GUN,   {0, -0.005f, 0.41f}},
}};

const std::array<Piece, 21> MOUNTED_GUN{{
    {BOX,  {0.17f, 0.17f, 0.58f},   GUN,   {0, 0.02f, 0.02f}},
    {BOX,  {0.175f, 0.03f, 0.4f},   STEEL, {0, 0.12f, -0.02f}},
    {TUBE, {0.026f, 1.15f, -1},     STEEL, {0, 0.02f, -0.82f},      {Q, 0, 0}},
    {TUBE, {0.05f, 0.42f, -1},      GUN,   {0, 0.02f, -0.48f},      {Q, 0, 0}},
    {TUBE, {0.038f, 0.09f, 0.03f},  STEEL, {0, 0.02f, -1.38f},      {Q, 0, 0}},
    {BOX,  {0.14f, 0.2f, 0.3f},     OLIVE, {-0.17f, -0.04f, 0.02f}},
    {TUBE, {0.018f, 0.14f, -1},     GUN,   {-0.09f, 0, 0.36f},      {Q, 0, 0}},
    {TUBE, {0.018f, 0.14f, -1},     GUN,   {0.09f, 0, 0.36f},       {Q, 0, 0}},
    {BOX,  {0.03f, 0.12f, 0.03f},   GUN,   ZrvWeaponVisuals::LEFT_HANDLE},
    {BOX,  {0.03f, 0.12f, 0.03f},   GUN,   ZrvWeaponVisuals::LEFT_HANDLE * Vec3f(-1, 1, 1)},
    {BOX,  {0.012f, 0.09f, 0.012f}, STEEL, {0, 0.17f, -0.12f}},
    // What the gunner sees of it: cover, latch, back plate, trigger and sight.
    {BOX,  {0.12f, 0.008f, 0.014f}, GUN,   {0, 0.138f, -0.14f}},
    {BOX,  {0.12f, 0.008f, 0.014f}, GUN,   {0, 0.138f, -0.09f}},
    {BOX,  {0.12f, 0.008f, 0.014f}, GUN,   {0, 0.138f, -0.04f}},
    {BOX,  {0.07f, 0.02f, 0.06f},   GUN,   {0, 0.112f, 0.23f}},
    {BOX,  {0.13f, 0.13f, 0.012f},  OLIVE, {0, 0.02f, 0.314f}},
    {BOX,  {0.05f, 0.09f, 0.02f},   GUN,   {0, 0.02f, 0.325f}},
    {BOX,  {0.09f, 0.016f, 0.02f},  BRASS, {0, 0.005f, 0.345f}},
    {BOX,  {0.008f, 0.06f, 0.01f},  GUN,   {-0.026f, 0.16f, 0.1f}},
    {BOX,  {0.008f, 0.06f, 0.01f},  GUN,   {0.026f, 0.16f, 0.1f}},
    {BOX,  {0.06f, 0.008f, 0.01f},  GUN,   {0, 0.19f, 0.1f}},
}};
// clang-format on

void add(Node3D& parent, const Piece& piece) {
  const Vec3f& s = piece.size;
  const MeshPtr mesh = piece.tube ? cylinder_mesh(s.z < 0 ? s.x : s.z, s.x, s.y) : box_mesh(s);
  auto& made = parent.add<MeshNode>("", mesh, heavy_material(piece.paint));
  made.transform = {turn(piece.turned.y, piece.turned.x, piece.turned.z), piece.at};
}

void add(Node3D& parent, std::span<const Piece> pieces) {
  for (const Piece& piece : pieces) add(parent, piece);
}

// Rings around a barrel, from its back to its front.
void add_rings(Node3D& parent, int count, const Piece& first, float apart) {
  Piece ring = first;
  for (int i = 0; i < count; ++i, ring.at.z -= apart) add(parent, ring);
}

// Three legs with a post on them, up to the swivel.
void add_tripod(Node3D& root, float pivot) {
  for (int i = 0; i < 3; ++i) {
    const float angle = static_cast<float>(TAU) * static_cast<float>(i) / 3.0f + Q / 3.0f;
    const Vec3f foot(0.62f * std::sin(angle), 0.02f, 0.62f * std::cos(angle));
    root.add<MeshNode>("", cylinder_mesh(0.022f, 0.022f, 1.0f), heavy_material(STEEL)).transform =
        Transform::between(foot, {0, pivot - 0.3f, 0});
    add(root, {BOX, {0.08f, 0.03f, 0.08f}, STEEL, foot});
  }
  add(root, {TUBE, {0.04f, 0.32f, -1}, STEEL, {0, pivot - 0.2f, 0}});
}

// In two halves, with a gap for the barrel.
void add_plate(Node3D& plate, const Vec3f& size) {
  const auto& [w, h, t] = std::tie(size.x, size.y, size.z);
  add(plate, {BOX, {0.2f * w, h - 0.2f, t}, OLIVE, {0, -0.1f, 0}});
  add(plate, {BOX, {0.7f * w, 0.04f, 0.02f}, STEEL, {0, 0.32f * h, -0.045f}});
  add(plate, {BOX, {0.9f * w, 0.05f, 0.03f}, OLIVE, {0, -0.28f * h, 0.05f}});  // a rib behind it
  for (const float side : {-1.0f, 1.0f}) {
    add(plate, {BOX, {0.05f, 0.92f * h, 0.03f}, OLIVE, {0.38f * w * side, 0, 0.05f}});
    add(plate, {BOX, {0.4f * w, 0.015f, t + 0.01f}, STEEL, {0.3f * w * side, 0.5f * h, 0}});
    add(plate, {BOX, {0.4f * w, h, t}, OLIVE, {0.3f * w * side, 0, 0}});
    add(plate,
        {BOX, {0.3f, 0.9f * h, t}, OLIVE, {(0.5f * w + 0.12f) * side, 0, 0.07f}, {0, 0.55f * side, 0}});
  }
}

}  // namespace

const MaterialPtr& ZrvWeaponVisuals::heavy_material(HeavyPaint paint) {
  static const std::array<MaterialPtr, FINISHES.size()> MADE = [] {
    std::array<MaterialPtr, FINISHES.size()> made;
    for (std::size_t i = 0; i < made.size(); ++i)
      made[i] = plain_material(FINISHES[i].color, FINISHES[i].metallic, FINISHES[i].roughness);
    return made;
  }();
  return MADE[static_cast<std::size_t>(paint)];
}

std::unique_ptr<Node3D> ZrvWeaponVisuals::build_rpg() {
  auto gun = std::make_unique<Node3D>("RPG");
  add(*gun, RPG);
  return gun;
}

std::unique_ptr<Node3D> ZrvWeaponVisuals::build_belt_mg() {
  auto gun = std::make_unique<Node3D>("BeltMg");
  add(*gun, BELT_MG);
  add(gun->add<Node3D>("Stock"), BELT_MG_STOCK);
  add_rings(*gun, 6, {TUBE, {0.034f, 0.012f, -1}, STEEL, {0, 0.035f, -0.3f}, {Q, 0, 0}}, 0.045f);
  for (int i = 0; i < 5; ++i) {
    const float x = static_cast<float>(i);
    add(*gun, {BOX,
               {0.012f, 0.022f, 0.03f},
               BRASS,
               {-0.04f + 0.018f * x, 0.035f + 0.008f * std::abs(x - 2), -0.02f},
               {0, 0, 0.25f}});
  }
  return gun;
}

ZrvWeaponVisuals::MountedMg ZrvWeaponVisuals::build_mounted_mg() {
  const auto pivot = static_cast<float>(ZrvHeavy::PIVOT_HEIGHT);
  const Vec3f plate_size(ZrvHeavy::PLATE_SIZE);
  auto root = std::make_unique<Node3D>("MountedMg");
  add_tripod(*root, pivot);
  auto& yaw = root->add<Node3D>("Yaw");
  yaw.set_position({0, pivot, 0});
  add(yaw, {BOX, {0.18f, 0.08f, 0.22f}, STEEL, {0, -0.07f, 0}});
  auto& plate = yaw.add<Node3D>("Plate");
  plate.set_position(Vec3f(ZrvHeavy::plate_center(Vec3(0.0), 0.0)) - yaw.transform.origin);
  add_plate(plate, plate_size);

  auto& gun = yaw.add<Node3D>("Gun");
  add(gun, MOUNTED_GUN);
  add_rings(gun, 7, {TUBE, {0.054f, 0.014f, -1}, STEEL, {0, 0.02f, -0.3f}, {Q, 0, 0}}, 0.055f);
  for (int i = 0; i < 6; ++i) {
    const float x = static_cast<float>(i);
    add(gun,
        {BOX, {0.016f, 0.03f, 0.036f}, BRASS, {-0.095f + 0.012f * x, 0.06f - 0.004f * x, 0}, {0, 0, 0.5f}});
  }
  auto& muzzle = gun.add<Node3D>("Muzzle");
  muzzle.set_position({0, 0.02f, -1.43f});
  return {std::move(root), &yaw, &gun, &muzzle};
}

}  // namespace zrv
