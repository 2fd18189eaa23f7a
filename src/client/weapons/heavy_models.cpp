#include "client/weapons/heavy_models.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <span>
#include <tuple>
#include <vector>

#include "base/table.h"
#include "client/quality/surface_finish.h"
#include "client/weapons/welded_pieces.h"
#include "engine/scene/mesh_node.h"
#include "sim/heavy/geometry.h"

namespace zrv {

using ZrvWeaponVisuals::heavy_material;
using ZrvWeaponVisuals::HeavyPaint;

namespace {

constexpr float Q = std::numbers::pi_v<float> / 2.0f;

struct Finish {
  Color color;
  float metallic, roughness;
};
// clang-format off
constexpr Table<HeavyPaint, Finish> FINISHES{{
    {{0.24f, 0.25f, 0.27f}, 0.35f, 0.5f},  {{0.5f, 0.51f, 0.54f},  0.45f, 0.42f},
    {{0.42f, 0.46f, 0.28f}, 0.05f, 0.72f}, {{0.85f, 0.66f, 0.28f}, 0.6f,  0.35f},
    {{0.36f, 0.2f, 0.1f},   0.0f,  0.75f}, {{0.24f, 0.27f, 0.18f}, 0.35f, 0.6f},
    {{0.42f, 0.24f, 0.11f}, 0.0f,  0.7f},  {{0.18f, 0.18f, 0.2f},  0.8f,  0.35f},
    {{0.33f, 0.36f, 0.25f}, 0.4f,  0.5f},  {{0.06f, 0.06f, 0.07f}, 0.0f,  0.8f},
}};
constexpr HeavyPaint GUN = HeavyPaint::gun, STEEL = HeavyPaint::steel, OLIVE = HeavyPaint::olive,
                     BRASS = HeavyPaint::brass, RPG_OLIVE = HeavyPaint::rpg_olive,
                     RPG_WOOD = HeavyPaint::rpg_wood, RPG_STEEL = HeavyPaint::rpg_steel,
                     WARHEAD = HeavyPaint::warhead, GAP = HeavyPaint::gap;

// A box by its three sizes, or a tube: lower radius, height, upper radius (below 0: the same).
struct Piece {
  bool tube;
  Vec3f size;
  HeavyPaint paint;
  Vec3f at;
  Vec3f turned{0.0f};  // about x, y, z; z first, then x, then y
};
constexpr bool BOX = false, TUBE = true;

const std::array<Piece, 36> RPG{{
    {TUBE, {0.042f, 0.95f, -1},     RPG_OLIVE, {0, 0.04f, 0},       {Q, 0, 0}},
    {TUBE, {0.05f, 0.3f, -1},       RPG_WOOD,  {0, 0.04f, 0.02f},   {Q, 0, 0}},
    {TUBE, {0.042f, 0.16f, 0.075f}, RPG_STEEL, {0, 0.04f, 0.53f},   {Q, 0, 0}},
    {BOX,  {0.03f, 0.11f, 0.04f},   RPG_WOOD,  {0, -0.04f, 0.06f},  {0.25f, 0, 0}},
    {BOX,  {0.03f, 0.09f, 0.035f},  RPG_WOOD,  {0, -0.035f, -0.12f}, {0.2f, 0, 0}},
    {BOX,  {0.012f, 0.05f, 0.02f},  RPG_STEEL, {0, 0.1f, -0.25f}},
    {TUBE, {0.034f, 0.16f, -1},     WARHEAD,   {0, 0.04f, -0.55f},  {Q, 0, 0}},
    {TUBE, {0.075f, 0.18f, 0.03f},  WARHEAD,   {0, 0.04f, -0.7f},   {-Q, 0, 0}},
    {TUBE, {0.008f, 0.07f, -1},     RPG_STEEL, {0, 0.04f, -0.82f},  {Q, 0, 0}},
    // Bands on the tube, and grooves in the wood that keeps a cheek from burning.
    {TUBE, {0.0525f, 0.012f, -1},   STEEL,     {0, 0.04f, -0.132f}, {Q, 0, 0}},
    {TUBE, {0.0525f, 0.012f, -1},   STEEL,     {0, 0.04f, 0.172f},  {Q, 0, 0}},
    {TUBE, {0.0506f, 0.004f, -1},   RPG_STEEL, {0, 0.04f, -0.07f},  {Q, 0, 0}},
    {TUBE, {0.0506f, 0.004f, -1},   RPG_STEEL, {0, 0.04f, -0.01f},  {Q, 0, 0}},
    {TUBE, {0.0506f, 0.004f, -1},   RPG_STEEL, {0, 0.04f, 0.05f},   {Q, 0, 0}},
    {TUBE, {0.0506f, 0.004f, -1},   RPG_STEEL, {0, 0.04f, 0.11f},   {Q, 0, 0}},
    {TUBE, {0.0465f, 0.035f, -1},   RPG_STEEL, {0, 0.04f, -0.458f}, {Q, 0, 0}},
    {TUBE, {0.0455f, 0.02f, -1},    RPG_STEEL, {0, 0.04f, 0.4f},    {Q, 0, 0}},
    {TUBE, {0.0455f, 0.014f, -1},   STEEL,     {0, 0.04f, -0.3f},   {Q, 0, 0}},
    {TUBE, {0.067f, 0.004f, -1},    GAP,       {0, 0.04f, 0.6095f}, {Q, 0, 0}},
    // The warhead's joints, its stripe and its vanes.
    {TUBE, {0.0765f, 0.008f, -1},   RPG_STEEL, {0, 0.04f, -0.62f},  {Q, 0, 0}},
    {TUBE, {0.0655f, 0.012f, 0.0605f}, BRASS,  {0, 0.04f, -0.645f}, {-Q, 0, 0}},
    {TUBE, {0.036f, 0.01f, -1},     RPG_STEEL, {0, 0.04f, -0.52f},  {Q, 0, 0}},
    {TUBE, {0.013f, 0.02f, 0.009f}, RPG_STEEL, {0, 0.04f, -0.795f}, {-Q, 0, 0}},
    // A telescope on its arm.
    {BOX,  {0.012f, 0.05f, 0.03f},  RPG_STEEL, {-0.046f, 0.07f, -0.19f}},
    {BOX,  {0.03f, 0.034f, 0.07f},  RPG_STEEL, {-0.056f, 0.108f, -0.19f}},
    {TUBE, {0.014f, 0.06f, 0.017f}, RPG_STEEL, {-0.056f, 0.108f, -0.25f}, {-Q, 0, 0}},
    {TUBE, {0.0145f, 0.02f, -1},    GAP,       {-0.056f, 0.108f, -0.147f}, {Q, 0, 0}},
    {TUBE, {0.008f, 0.014f, -1},    STEEL,     {-0.056f, 0.13f, -0.19f}},
    // What fires it, under its guard.
    {BOX,  {0.022f, 0.014f, 0.1f},  RPG_STEEL, {0, -0.004f, 0.03f}},
    {BOX,  {0.006f, 0.026f, 0.006f}, STEEL,    {0, -0.02f, 0.016f}, {0.2f, 0, 0}},
    {BOX,  {0.006f, 0.004f, 0.05f}, RPG_STEEL, {0, -0.04f, 0.014f}},
    {BOX,  {0.006f, 0.034f, 0.004f}, RPG_STEEL, {0, -0.024f, -0.012f}},
    {BOX,  {0.02f, 0.014f, 0.012f}, STEEL,     {0, 0.004f, 0.088f}, {-0.5f, 0, 0}},
    {TUBE, {0.0035f, 0.034f, -1},   STEEL,     {0, -0.02f, 0.062f}, {0, 0, Q}},
    {TUBE, {0.0035f, 0.034f, -1},   STEEL,     {0, -0.07f, 0.05f},  {0, 0, Q}},
    {TUBE, {0.0035f, 0.039f, -1},   STEEL,     {0, -0.035f, -0.12f}, {0, 0, Q}},
}};

const std::array<Piece, 46> BELT_MG{{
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
    // Its end, where the stock begins: plate, buffer and bolts.
    {BOX,  {0.06f, 0.085f, 0.006f}, STEEL, {0, 0.04f, 0.162f}},
    {TUBE, {0.024f, 0.012f, -1},    GUN,   {0, 0.035f, 0.168f},     {Q, 0, 0}},
    {TUBE, {0.015f, 0.006f, -1},    GAP,   {0, 0.035f, 0.1725f},    {Q, 0, 0}},
    {TUBE, {0.009f, 0.012f, -1},    STEEL, {0, 0.035f, 0.172f},     {Q, 0, 0}},
    {TUBE, {0.004f, 0.006f, -1},    GUN,   {-0.022f, 0.074f, 0.166f}, {Q, 0, 0}},
    {TUBE, {0.004f, 0.006f, -1},    GUN,   {0.022f, 0.074f, 0.166f}, {Q, 0, 0}},
    {TUBE, {0.004f, 0.006f, -1},    GUN,   {-0.022f, 0.006f, 0.166f}, {Q, 0, 0}},
    {TUBE, {0.004f, 0.006f, -1},    GUN,   {0.022f, 0.006f, 0.166f}, {Q, 0, 0}},
    // Rivets and a rail along the receiver, the slot of the handle.
    {TUBE, {0.0035f, 0.073f, -1},   STEEL, {0, 0.005f, 0.14f},      {0, 0, Q}},
    {TUBE, {0.0035f, 0.073f, -1},   STEEL, {0, 0.005f, 0.08f},      {0, 0, Q}},
    {TUBE, {0.0035f, 0.073f, -1},   STEEL, {0, 0.005f, -0.2f},      {0, 0, Q}},
    {TUBE, {0.0035f, 0.073f, -1},   STEEL, {0, 0.07f, 0.14f},       {0, 0, Q}},
    {BOX,  {0.0712f, 0.006f, 0.2f}, GAP,   {0, 0.055f, 0.03f}},
    {BOX,  {0.073f, 0.01f, 0.4f},   GUN,   {0, 0.025f, -0.05f}},
    {BOX,  {0.0765f, 0.002f, 0.24f}, GAP,  {0, 0.0885f, -0.1f}},
    {TUBE, {0.005f, 0.079f, -1},    GUN,   {0, 0.096f, -0.215f},    {0, 0, Q}},
    // The box: ribs, a catch and its lid's seam.
    {BOX,  {0.113f, 0.006f, 0.143f}, OLIVE, {-0.02f, -0.05f, -0.08f}},
    {BOX,  {0.113f, 0.006f, 0.143f}, OLIVE, {-0.02f, -0.11f, -0.08f}},
    {BOX,  {0.02f, 0.035f, 0.006f}, STEEL, {-0.02f, -0.025f, -0.008f}},
    // Holes in the jacket, and the muzzle's bore.
    {BOX,  {0.0615f, 0.008f, 0.03f}, GAP,  {0, 0.035f, -0.322f}},
    {BOX,  {0.0615f, 0.008f, 0.03f}, GAP,  {0, 0.035f, -0.412f}},
    {BOX,  {0.0615f, 0.008f, 0.03f}, GAP,  {0, 0.035f, -0.502f}},
    {TUBE, {0.014f, 0.004f, -1},    GAP,   {0, 0.035f, -0.8895f},   {Q, 0, 0}},
}};
const std::array<Piece, 2> BELT_MG_STOCK{{
    {BOX,  {0.05f, 0.06f, 0.25f},   GUN,   {0, 0.02f, 0.28f}},
    {BOX,  {0.055f, 0.12f, 0.04f},  GUN,   {0, -0.005f, 0.41f}},
}};

const std::array<Piece, 46> MOUNTED_GUN{{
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
    {TUBE, {0.007f, 0.01f, -1},     STEEL, {-0.052f, 0.072f, 0.322f}, {Q, 0, 0}},
    {TUBE, {0.007f, 0.01f, -1},     STEEL, {0.052f, 0.072f, 0.322f}, {Q, 0, 0}},
    {TUBE, {0.007f, 0.01f, -1},     STEEL, {-0.052f, -0.032f, 0.322f}, {Q, 0, 0}},
    {TUBE, {0.007f, 0.01f, -1},     STEEL, {0.052f, -0.032f, 0.322f}, {Q, 0, 0}},
    {TUBE, {0.016f, 0.016f, -1},    STEEL, {0, 0.045f, 0.334f},     {Q, 0, 0}},
    {TUBE, {0.009f, 0.004f, -1},    GAP,   {0, 0.045f, 0.3425f},    {Q, 0, 0}},
    {BOX,  {0.21f, 0.022f, 0.022f}, GUN,   {0, 0.045f, 0.4f}},
    {BOX,  {0.036f, 0.012f, 0.036f}, STEEL, {-0.09f, 0.042f, 0.42f}},
    {BOX,  {0.036f, 0.012f, 0.036f}, STEEL, {0.09f, 0.042f, 0.42f}},
    {BOX,  {0.034f, 0.01f, 0.034f}, STEEL, {-0.09f, -0.08f, 0.42f}},
    {BOX,  {0.034f, 0.01f, 0.034f}, STEEL, {0.09f, -0.08f, 0.42f}},
    // Seams, rivets, the slot of the bolt and its handle.
    {BOX,  {0.1765f, 0.003f, 0.5f}, GAP,   {0, 0.1035f, 0.02f}},
    {BOX,  {0.1725f, 0.014f, 0.26f}, GAP,  {0, 0.055f, 0.08f}},
    {BOX,  {0.175f, 0.014f, 0.56f}, GUN,   {0, -0.03f, 0.02f}},
    {TUBE, {0.009f, 0.05f, -1},     STEEL, {0.105f, 0.055f, 0.13f}, {0, 0, Q}},
    {TUBE, {0.015f, 0.026f, -1},    GUN,   {0.138f, 0.055f, 0.13f}, {0, 0, Q}},
    {TUBE, {0.006f, 0.177f, -1},    STEEL, {0, 0.02f, 0.27f},       {0, 0, Q}},
    {TUBE, {0.006f, 0.177f, -1},    STEEL, {0, 0.02f, -0.22f},      {0, 0, Q}},
    {TUBE, {0.006f, 0.177f, -1},    STEEL, {0, -0.052f, 0.27f},     {0, 0, Q}},
    {TUBE, {0.006f, 0.177f, -1},    STEEL, {0, -0.052f, -0.22f},    {0, 0, Q}},
    {TUBE, {0.01f, 0.18f, -1},      GUN,   {0, 0.115f, -0.2f},      {0, 0, Q}},
    // The box: ribs, lid and catch.
    {BOX,  {0.144f, 0.008f, 0.304f}, OLIVE, {-0.17f, -0.09f, 0.02f}},
    {BOX,  {0.144f, 0.008f, 0.304f}, OLIVE, {-0.17f, -0.01f, 0.02f}},
    {BOX,  {0.146f, 0.014f, 0.306f}, GUN,  {-0.17f, 0.058f, 0.02f}},
    {BOX,  {0.03f, 0.05f, 0.008f},  STEEL, {-0.17f, 0.035f, 0.173f}},
}};
// clang-format on

const Color& color_of(HeavyPaint paint) {
  return FINISHES[paint].color;
}

void weld(WeldedPieces& onto, const Piece& piece, const Color& color) {
  const Vec3f& s = piece.size;
  const Transform at{turn(piece.turned.y, piece.turned.x, piece.turned.z), piece.at};
  if (piece.tube)
    onto.add_tube(s.x, s.z < 0 ? s.x : s.z, s.y, at, color);
  else
    onto.add_box(s, at, color);
}

// What wears all paints at once, by the colours of its corners.
const MaterialPtr& painted_metal() {
  static const MaterialPtr MADE = [] {
    MaterialPtr made = plain_material({}, 0.35f, 0.5f);
    made->texture = surface_finish().texture(ZrvSurfaceFinish::Detail::plain);
    made->triplanar = Material::Triplanar::object;
    made->uv_scale = Vec2f(8.0f);
    return made;
  }();
  return MADE;
}

MeshPtr welded(std::span<const Piece> pieces) {
  WeldedPieces all;
  for (const Piece& piece : pieces) weld(all, piece, color_of(piece.paint));
  return all.join(painted_metal());
}

using Pieces = std::vector<Piece>;

void add(Pieces& pieces, std::span<const Piece> more) {
  pieces.insert(pieces.end(), more.begin(), more.end());
}

// Rings around a barrel, from its back to its front.
void add_rings(Pieces& pieces, int count, Piece ring, float apart) {
  for (int i = 0; i < count; ++i, ring.at.z -= apart) pieces.push_back(ring);
}

// Three legs with a post on them, up to the swivel.
MeshPtr tripod(float pivot) {
  WeldedPieces all;
  const Color& steel = color_of(STEEL);
  for (int i = 0; i < 3; ++i) {
    const float angle = static_cast<float>(TAU) * static_cast<float>(i) / 3.0f + Q / 3.0f;
    const Vec3f foot(0.62f * std::sin(angle), 0.02f, 0.62f * std::cos(angle));
    all.add_tube(0.022f, 0.022f, 1.0f, Transform::between(foot, {0, pivot - 0.3f, 0}), steel);
    weld(all, {BOX, {0.08f, 0.03f, 0.08f}, STEEL, foot}, steel);
  }
  weld(all, {TUBE, {0.04f, 0.32f, -1}, STEEL, {0, pivot - 0.2f, 0}}, steel);
  weld(all, {TUBE, {0.055f, 0.03f, -1}, GUN, {0, pivot - 0.3f, 0}}, color_of(GUN));
  return all.join(painted_metal());
}

// The shield has two halves, with a gap for the barrel, and the block that it turns on.
MeshPtr shield(const Vec3f& size, const Vec3f& swivel) {
  const auto& [w, h, t] = std::tie(size.x, size.y, size.z);
  Pieces pieces{{BOX, {0.2f * w, h - 0.2f, t}, OLIVE, {0, -0.1f, 0}},
                {BOX, {0.7f * w, 0.04f, 0.02f}, STEEL, {0, 0.32f * h, -0.045f}},
                {BOX, {0.9f * w, 0.05f, 0.03f}, OLIVE, {0, -0.28f * h, 0.05f}},  // a rib behind it
                {BOX, {0.18f, 0.08f, 0.22f}, STEEL, swivel}};
  for (const float side : {-1.0f, 1.0f}) {
    pieces.push_back({BOX, {0.05f, 0.92f * h, 0.03f}, OLIVE, {0.38f * w * side, 0, 0.05f}});
    pieces.push_back({BOX, {0.4f * w, 0.015f, t + 0.01f}, STEEL, {0.3f * w * side, 0.5f * h, 0}});
    pieces.push_back({BOX, {0.4f * w, h, t}, OLIVE, {0.3f * w * side, 0, 0}});
    pieces.push_back(
        {BOX, {0.3f, 0.9f * h, t}, OLIVE, {(0.5f * w + 0.12f) * side, 0, 0.07f}, {0, 0.55f * side, 0}});
    // Bolts that hold the ribs.
    for (const float up : {-0.4f, -0.28f, -0.1f, 0.1f, 0.28f, 0.4f})
      pieces.push_back({TUBE, {0.011f, t + 0.074f, -1}, STEEL, {0.38f * w * side, up * h, 0}, {Q, 0, 0}});
  }
  return welded(pieces);
}

MeshPtr belt_mg() {
  Pieces pieces;
  add(pieces, BELT_MG);
  add_rings(pieces, 6, {TUBE, {0.034f, 0.012f, -1}, STEEL, {0, 0.035f, -0.3f}, {Q, 0, 0}}, 0.045f);
  for (int i = 0; i < 5; ++i) {
    const float x = static_cast<float>(i);
    pieces.push_back({BOX,
                      {0.012f, 0.022f, 0.03f},
                      BRASS,
                      {-0.04f + 0.018f * x, 0.035f + 0.008f * std::abs(x - 2), -0.02f},
                      {0, 0, 0.25f}});
  }
  return welded(pieces);
}

// Steel glows when it is hot, so it comes apart from the rest.
std::pair<MeshPtr, MeshPtr> mounted_gun() {
  Pieces pieces;
  add(pieces, MOUNTED_GUN);
  add_rings(pieces, 7, {TUBE, {0.054f, 0.014f, -1}, STEEL, {0, 0.02f, -0.3f}, {Q, 0, 0}}, 0.055f);
  for (int i = 0; i < 6; ++i) {
    const float x = static_cast<float>(i);
    pieces.push_back(
        {BOX, {0.016f, 0.03f, 0.036f}, BRASS, {-0.095f + 0.012f * x, 0.06f - 0.004f * x, 0}, {0, 0, 0.5f}});
  }
  const auto steel = std::stable_partition(pieces.begin(), pieces.end(),
                                           [](const Piece& piece) { return piece.paint != STEEL; });
  WeldedPieces hot;
  for (auto piece = steel; piece != pieces.end(); ++piece) weld(hot, *piece, {});
  const auto others = static_cast<std::size_t>(steel - pieces.begin());
  return {hot.join(), welded(std::span(pieces).first(others))};
}

}  // namespace

const MaterialPtr& ZrvWeaponVisuals::heavy_material(HeavyPaint paint) {
  static const Table<HeavyPaint, MaterialPtr> MADE = [] {
    Table<HeavyPaint, MaterialPtr> made;
    std::ranges::transform(FINISHES, made.begin(), [](const Finish& finish) {
      return plain_material(finish.color, finish.metallic, finish.roughness);
    });
    return made;
  }();
  return MADE[paint];
}

std::unique_ptr<Node3D> ZrvWeaponVisuals::build_rpg() {
  static const MeshPtr MESH = welded(RPG);
  auto gun = std::make_unique<Node3D>("RPG");
  gun->add<MeshNode>("Whole", MESH);
  return gun;
}

std::unique_ptr<Node3D> ZrvWeaponVisuals::build_belt_mg() {
  static const MeshPtr MESH = belt_mg(), BUTT = welded(BELT_MG_STOCK);
  auto gun = std::make_unique<Node3D>("BeltMg");
  gun->add<MeshNode>("Whole", MESH);
  gun->add<MeshNode>("Butt", BUTT);
  return gun;
}

ZrvWeaponVisuals::MountedMg ZrvWeaponVisuals::build_mounted_mg() {
  const auto pivot = static_cast<float>(ZrvHeavy::PIVOT_HEIGHT);
  const Vec3f plate = Vec3f(ZrvHeavy::plate_center(Vec3(0.0), 0.0)) - Vec3f(0, pivot, 0);
  static const MeshPtr TRIPOD = tripod(pivot),
                       SHIELD = shield(Vec3f(ZrvHeavy::PLATE_SIZE), Vec3f(0, -0.07f, 0) - plate);
  static const auto [STEEL_PARTS, REST] = mounted_gun();
  auto root = std::make_unique<Node3D>("MountedMg");
  root->add<MeshNode>("Tripod", TRIPOD);
  auto& yaw = root->add<Node3D>("Yaw");
  yaw.set_position({0, pivot, 0});
  yaw.add<MeshNode>("Plate", SHIELD).set_position(plate);

  auto& gun = yaw.add<Node3D>("Gun");
  gun.add<MeshNode>("Steel", STEEL_PARTS, heavy_material(STEEL));
  gun.add<MeshNode>("Rest", REST);
  auto& muzzle = gun.add<Node3D>("Muzzle");
  muzzle.set_position({0, 0.02f, -1.43f});
  return {std::move(root), &yaw, &gun, &muzzle};
}

}  // namespace zrv
