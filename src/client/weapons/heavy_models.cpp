#include "client/weapons/heavy_models.h"

#include <array>
#include <span>

#include "engine/scene/mesh_node.h"
#include "engine/scene/shapes.h"

namespace zrv {
namespace {

constexpr float Q = std::numbers::pi_v<float> / 2.0f;

struct Paint {
  Color color;
  float metallic, roughness;
};
enum Coat { GUN, STEEL, OLIVE, BRASS, RPG_OLIVE, RPG_WOOD, RPG_STEEL, WARHEAD };
// clang-format off
constexpr std::array<Paint, 8> PAINTS{{
    {{0.24f, 0.25f, 0.27f}, 0.35f, 0.5f},  {{0.5f, 0.51f, 0.54f},  0.45f, 0.42f},
    {{0.42f, 0.46f, 0.28f}, 0.05f, 0.72f}, {{0.85f, 0.66f, 0.28f}, 0.6f,  0.35f},
    {{0.24f, 0.27f, 0.18f}, 0.35f, 0.6f},  {{0.42f, 0.24f, 0.11f}, 0.0f,  0.7f},
    {{0.18f, 0.18f, 0.2f},  0.8f,  0.35f}, {{0.33f, 0.36f, 0.25f}, 0.4f,  0.5f},
}};

// A box by its three sizes, or a tube: lower radius, height, upper radius (below 0: the same).
struct Piece {
  bool tube;
  Vec3f size;
  Coat coat;
  Vec3f at;
  Vec3f turned{0.0f};  // about x, y, z; z first, then x, then y
  int segments = 16;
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

const std::array<Piece, 15> BELT_MG{{
    {BOX,  {0.07f, 0.1f, 0.42f},    GUN,   {0, 0.04f, -0.05f}},
    {BOX,  {0.075f, 0.025f, 0.26f}, STEEL, {0, 0.1f, -0.1f}},
    {TUBE, {0.018f, 0.62f, -1},     STEEL, {0, 0.035f, -0.55f},     {Q, 0, 0}},
    {TUBE, {0.03f, 0.34f, 0.03f},   GUN,   {0, 0.035f, -0.42f},     {Q, 0, 0}, 10},
    {TUBE, {0.026f, 0.06f, 0.03f},  STEEL, {0, 0.035f, -0.86f},     {Q, 0, 0}, 10},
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
}};
const std::array<Piece, 2> BELT_MG_STOCK{{
    {BOX,  {0.05f, 0.06f, 0.25f},   GUN,   {0, 0.02f, 0.28f}},
    {BOX,  {0.055f, 0.12f, 0.04f},  GUN,   {0, -0.005f, 0.41f}},
}};
// clang-format on

const MaterialPtr& paint(Coat coat) {
  static const std::array<MaterialPtr, PAINTS.size()> MADE = [] {
    std::array<MaterialPtr, PAINTS.size()> made;
    for (std::size_t i = 0; i < made.size(); ++i)
      made[i] = plain_material(PAINTS[i].color, PAINTS[i].metallic, PAINTS[i].roughness);
    return made;
  }();
  return MADE[coat];
}

void add(Node3D& parent, const Piece& piece) {
  const Vec3f& s = piece.size;
  const MeshPtr mesh =
      piece.tube ? cylinder_mesh(s.z < 0 ? s.x : s.z, s.x, s.y, piece.segments) : box_mesh(s);
  auto& made = parent.add<MeshNode>("", mesh, paint(piece.coat));
  made.transform = {turn(piece.turned.y, piece.turned.x, piece.turned.z), piece.at};
}

}  // namespace

void add_rpg(Node3D& holder) {
  auto& gun = holder.add<Node3D>("RPG");
  for (const Piece& piece : RPG) add(gun, piece);
  holder.tags.set("muzzle", Vec3f(0, 0.04f, -0.62f));
  holder.tags.set("port", Vec3f(0, 0.04f, 0.45f));
}

void add_belt_mg(Node3D& holder) {
  auto& gun = holder.add<Node3D>("BeltMg");
  for (const Piece& piece : BELT_MG) add(gun, piece);
  auto& stock = gun.add<Node3D>("Stock");
  for (const Piece& piece : BELT_MG_STOCK) add(stock, piece);
  for (int i = 0; i < 6; ++i)
    add(gun, {TUBE,
              {0.034f, 0.012f, -1},
              STEEL,
              {0, 0.035f, -0.3f - 0.045f * static_cast<float>(i)},
              {Q, 0, 0},
              10});
  for (int i = 0; i < 5; ++i) {
    const float x = static_cast<float>(i);
    add(gun, {BOX,
              {0.012f, 0.022f, 0.03f},
              BRASS,
              {-0.04f + 0.018f * x, 0.035f + 0.008f * std::abs(x - 2), -0.02f},
              {0, 0, 0.25f}});
  }
  holder.tags.set("muzzle", Vec3f(0, 0.03f, -0.86f));
  holder.tags.set("port", Vec3f(0.05f, 0.05f, -0.02f));
  holder.tags.set("length", 1.2f);
}

}  // namespace zrv
