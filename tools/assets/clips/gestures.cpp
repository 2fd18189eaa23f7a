#include <cmath>
#include <numbers>

#include "assets/clips/clips.h"
#include "assets/clips/keys.h"

namespace zrv::assets {
namespace {

constexpr float TURN = 2 * std::numbers::pi_v<float>;

// Chest and shoulders rise once in `every` seconds.
Stance breathing(Stance s, float seconds, float every, float strength = 1) {
  const float breath = std::sin(seconds / every * TURN) * strength;
  s.chest_turn.x -= 0.012f * breath;
  s.left.shoulder.y += 0.004f * breath;
  s.right.shoulder.y += 0.004f * breath;
  s.hips.y -= 0.003f * breath;
  return s;
}

Stance standing() {
  Stance s;
  s.hips = {0.018f, -0.012f, 0};
  s.hips_turn = {0, 0.05f, -0.035f};
  s.chest_turn = {0.02f, -0.05f, 0.045f};
  s.left_leg = {.ankle = {0.115f, 0.09f, 0.01f}, .knee = {0.12f, 0, 1}, .yaw = 0.16f};
  s.right_leg = {.ankle = {0.125f, 0.09f, 0.05f}, .knee = {0.22f, 0, 1}, .yaw = 0.24f};
  for (ArmStance* arm : {&s.left, &s.right}) {
    arm->wrist = {0.255f, 0.945f, 0.055f};
    arm->elbow = {0.45f, 0, -1};
    arm->fingers = {0.02f, -1, 0.18f};
    arm->palm = {-1, 0, -0.25f};
    arm->shoulder = {-0.008f, -0.012f, 0.0f};
  }
  return s;
}

Stance fighting_legs(Stance s) {
  s.hips = {0, -0.045f, 0};
  s.hips_turn = s.head_turn = s.chest_turn = glm::vec3(0);
  s.left_leg = {.ankle = {0.13f, 0.09f, 0.12f}, .knee = {0.12f, 0, 1}, .yaw = 0.05f};
  s.right_leg = {.ankle = {0.15f, 0.09f, -0.16f}, .knee = {0.25f, 0, 1}, .yaw = 0.35f};
  return s;
}

Stance crouching(Stance s) {
  s.hips = {0, -0.40f, -0.04f};
  s.left_leg = {.ankle = {0.15f, 0.09f, 0.22f}, .knee = {0.20f, 0, 1}, .yaw = 0.12f};
  s.right_leg = {
      .ankle = {0.15f, 0.185f, -0.26f}, .knee = {0.35f, 0, 1}, .pitch = 0.80f, .yaw = 0.15f, .toes = 0.78f};
  return s;
}

}  // namespace

Stance aim_stance() {
  Stance s = fighting_legs({});
  s.right = {.wrist = {0.045f, 1.46f, 0.53f},
             .elbow = {-1, 0.45f, 0},
             .fingers = {0.22f, -0.08f, 1},
             .palm = {-1, 0, 0.2f},
             .shoulder = {0, 0, 0.025f},
             .curl = 0.88f,
             .index = 0.55f,
             .thumb = 0.75f};
  s.left = {.wrist = {-0.005f, 1.43f, 0.48f},
            .elbow = {0.9f, -1, 0},
            .fingers = {-0.25f, 0.05f, 1},
            .palm = {-0.85f, 0.55f, 0.2f},
            .shoulder = {0, 0, 0.025f},
            .curl = 0.75f,
            .index = 0.7f,
            .thumb = 0.5f};
  return s;
}

std::vector<Movement> gestures() {
  return {
      {"Idle", 3, [](float t) { return breathing(standing(), t, 3); }},
      {"Pistol_Aim_Neutral", 2, [](float t) { return breathing(aim_stance(), t, 2, 0.4f); }},
      {"Crouch_Idle", 3, [](float t) { return breathing(crouching(aim_stance()), t, 3, 0.6f); }},
  };
}

}  // namespace zrv::assets
