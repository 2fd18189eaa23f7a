#include "client/weapons/gun_grips.h"

#include "base/table.h"
#include "sim/rules/weapons.h"

namespace zrv {
namespace {

// clang-format off
constexpr auto CUP = GunGrip::Support::cup, UNDER = GunGrip::Support::under, POST = GunGrip::Support::post;
const Table<Model, GunGrip> GRIPS{{
    // sight  relief  rest                     support held_at                  magazine                  charged_at               heft  climb
    {0.074f, 0.42f, {0.11f, -0.135f, -0.42f},  CUP,   {0.0f, -0.035f, 0.02f},   {0.0f, -0.07f, 0.03f},    {0.0f, 0.05f, 0.03f},    0.15f, 0.060f},
    {0.080f, 0.42f, {0.11f, -0.140f, -0.42f},  CUP,   {0.0f, -0.045f, 0.02f},   {0.0f, -0.09f, 0.035f},   {0.0f, 0.05f, 0.03f},    0.35f, 0.150f},
    {0.080f, 0.40f, {0.11f, -0.140f, -0.40f},  CUP,   {0.0f, -0.035f, 0.02f},   {0.0f, -0.12f, -0.12f},   {-0.03f, 0.044f, -0.11f}, 0.25f, 0.022f},
    {0.090f, 0.27f, {0.12f, -0.150f, -0.32f},  UNDER, {0.0f, -0.004f, -0.26f},  {0.0f, -0.13f, -0.19f},   {0.035f, 0.038f, -0.08f}, 0.65f, 0.035f},
    {0.080f, 0.25f, {0.12f, -0.145f, -0.32f},  UNDER, {0.0f, 0.002f, -0.28f},   {0.0f, -0.14f, -0.145f},  {-0.02f, 0.04f, -0.03f},  0.50f, 0.020f},
    {0.088f, 0.26f, {0.12f, -0.150f, -0.32f},  POST,  {0.0f, -0.030f, -0.25f},  {0.0f, -0.15f, -0.16f},   {-0.025f, 0.04f, -0.06f}, 0.80f, 0.045f},
    {0.064f, 0.34f, {0.12f, -0.130f, -0.36f},  UNDER, {0.0f, -0.004f, -0.17f},  {0.0f, 0.03f, -0.03f},    {0.0f, 0.04f, -0.06f},    0.45f, 0.190f},
    {0.080f, 0.27f, {0.12f, -0.140f, -0.32f},  UNDER, {0.0f, -0.010f, -0.32f},  {0.0f, 0.0f, -0.07f},     {0.0f, -0.010f, -0.24f},  0.75f, 0.160f},
    {0.087f, 0.26f, {0.12f, -0.145f, -0.32f},  UNDER, {0.0f, -0.014f, -0.28f},  {0.0f, 0.0f, -0.07f},     {0.02f, 0.04f, -0.08f},   0.75f, 0.110f},
    {0.165f, 0.42f, {0.17f, -0.200f, -0.42f},  POST,  {0.0f, -0.035f, -0.12f},  {0.0f, 0.04f, -0.7f},     {0.0f, 0.04f, -0.6f},     1.00f, 0.220f},
    {0.155f, 0.34f, {0.14f, -0.220f, -0.34f},  UNDER, {0.0f, 0.005f, -0.30f},   {-0.02f, -0.12f, -0.08f}, {0.0f, 0.11f, -0.08f},    1.00f, 0.014f},
}};
// clang-format on

}  // namespace

const GunGrip& grip_of(const WeaponState& weapon) {
  return GRIPS[ZrvRules::model_for(weapon.id, weapon.model)];
}

}  // namespace zrv
