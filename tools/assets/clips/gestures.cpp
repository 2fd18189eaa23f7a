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

namespace {

Stance low_ready() {
  Stance s = aim_stance();
  s.right.wrist = {0.075f, 1.215f, 0.375f}, s.right.elbow = {0.55f, -1, -0.5f},
  s.right.fingers = {0.12f, -0.25f, 1};
  s.left.wrist = {-0.020f, 1.180f, 0.325f}, s.left.elbow = {0.8f, -0.9f, -0.5f},
  s.left.fingers = {-0.35f, -0.1f, 1};
  return s;
}

Stance shot(float t) {
  Stance kick = aim_stance();
  kick.right.wrist += glm::vec3(0.012f, 0.030f, -0.050f),
      kick.left.wrist += glm::vec3(0.012f, 0.028f, -0.048f);
  kick.right.shoulder.z -= 0.02f;
  kick.chest_turn.x = -0.035f, kick.head_turn.x = -0.02f;
  return along({{0, aim_stance()}, {0.05f, kick}, {0.35f, aim_stance()}}, t);
}

Stance flinch(float t) {
  Stance hit = aim_stance();
  hit.chest_turn = {0.24f, 0.22f, -0.05f}, hit.head_turn = {0.28f, 0.12f, 0.05f};
  hit.right.wrist += glm::vec3(0.03f, -0.10f, -0.09f), hit.left.wrist += glm::vec3(0.03f, -0.09f, -0.08f);
  hit.hips = {0, -0.06f, -0.04f};
  return along({{0, aim_stance()}, {0.10f, hit}, {0.45f, aim_stance()}}, t);
}

// The old magazine falls, a new one comes from the belt, the slide is pulled, and the gun is up again.
Stance reload(float t) {
  Stance tilt = aim_stance(), drop, fetch, meet, push, pull, let_go;
  tilt.right.wrist = {0.070f, 1.370f, 0.400f}, tilt.right.elbow = {0.9f, -1, -0.2f},
  tilt.right.fingers = {-0.10f, 0.45f, 1};
  tilt.right.palm = {-1, 0.35f, 0}, tilt.head_turn = {0.22f, -0.08f, 0};
  drop = tilt;
  drop.left.wrist = {0.080f, 1.230f, 0.330f}, drop.left.elbow = {1, -0.6f, -0.4f},
  drop.left.palm = {-0.3f, 1, 0}, drop.left.curl = 0.4f;
  fetch = tilt;
  fetch.left.wrist = {0.205f, 0.985f, 0.085f}, fetch.left.elbow = {0.8f, 0.2f, -1},
  fetch.left.fingers = {-0.2f, -1, 0.1f}, fetch.left.palm = {-1, 0, 0.2f}, fetch.left.curl = 0.7f;
  fetch.chest_turn = {0.03f, 0.08f, 0.03f};
  meet = tilt;
  meet.left.wrist = {-0.015f, 1.235f, 0.395f}, meet.left.elbow = {1, -0.8f, -0.2f},
  meet.left.fingers = {-0.45f, 0.75f, 0.4f}, meet.left.palm = {-0.5f, 0.3f, 0.9f}, meet.left.curl = 0.7f;
  push = meet;
  push.left.wrist.y += 0.055f, push.right.wrist.y += 0.012f;
  pull = tilt;
  pull.left.wrist = {0.015f, 1.430f, 0.400f}, pull.left.elbow = {1, 0.1f, -0.2f},
  pull.left.fingers = {-0.9f, -0.1f, 0.5f}, pull.left.palm = {0, -1, 0.2f}, pull.left.curl = 0.75f;
  let_go = pull;
  let_go.left.wrist += glm::vec3(0.030f, 0.010f, -0.085f);
  return along({{0, aim_stance()},
                {0.22f, tilt},
                {0.40f, drop},
                {0.72f, fetch},
                {1.02f, meet},
                {1.12f, push},
                {1.38f, pull},
                {1.54f, let_go},
                {1.95f, aim_stance()}},
               t);
}

// The arm is wound up at 0.28 s, where cooking holds it; the hand is empty 0.08 s later.
Stance throwing(float t) {
  Stance ready = low_ready(), wound, flung, through;
  wound = ready;
  wound.right.wrist = {0.290f, 1.640f, 0.200f}, wound.right.elbow = {1, -0.35f, -0.5f},
  wound.right.fingers = {-0.15f, 1, -0.25f}, wound.right.palm = {0, 0.25f, 1};
  wound.right.curl = 0.6f, wound.right.index = 0.6f, wound.right.thumb = 0.6f;
  wound.left.wrist = {0.060f, 1.430f, 0.440f}, wound.left.elbow = {1, -0.6f, 0},
  wound.left.fingers = {0, 0.2f, 1}, wound.left.palm = {-0.3f, -1, 0}, wound.left.curl = 0.2f;
  wound.chest_turn = {-0.10f, -0.40f, 0.06f}, wound.hips_turn = {0, -0.10f, 0},
  wound.head_turn = {-0.03f, 0, 0};
  flung = wound;
  flung.right.wrist = {0.100f, 1.620f, 0.540f}, flung.right.elbow = {1, 0.1f, -0.2f},
  flung.right.fingers = {-0.1f, 0.25f, 1}, flung.right.palm = {0, -1, 0.3f}, flung.right.curl = 0.1f,
  flung.right.index = 0.1f;
  flung.left.wrist = {0.170f, 1.200f, 0.220f}, flung.chest_turn = {0.16f, 0.32f, -0.05f},
  flung.hips_turn = {0.03f, 0.12f, 0};
  through = flung;
  through.right.wrist = {-0.060f, 1.180f, 0.420f}, through.right.fingers = {-0.4f, -0.7f, 0.7f},
  through.right.palm = {-0.3f, -0.7f, -0.6f}, through.right.curl = 0.3f;
  through.chest_turn = {0.30f, 0.42f, -0.06f};
  return along({{0, ready}, {0.28f, wound}, {0.38f, flung}, {0.56f, through}, {1.0f, ready}}, t);
}

// He falls backwards off his feet and onto his back.
Stance dying(float t) {
  Stance hit = aim_stance(), buckle, fall, down, still;
  hit.chest_turn = {-0.22f, -0.18f, 0.05f}, hit.head_turn = {-0.10f, 0, 0.05f},
  hit.hips = {0, -0.06f, -0.05f};
  hit.right.wrist = {0.300f, 1.380f, 0.300f}, hit.left.wrist = {0.300f, 1.300f, 0.320f};
  for (ArmStance* arm : {&hit.right, &hit.left})
    arm->elbow = {1, -0.5f, -0.3f}, arm->curl = 0.4f, arm->index = 0.3f, arm->fingers = {0.3f, -0.1f, 1},
    arm->palm = {-0.3f, -1, 0};
  buckle = hit;
  buckle.hips = {0.02f, -0.34f, -0.20f}, buckle.hips_turn = {-0.35f, 0.05f, 0},
  buckle.chest_turn = {0.15f, -0.12f, 0.08f}, buckle.head_turn = {-0.25f, 0, 0.1f};
  buckle.right.wrist = {0.420f, 1.260f, 0.180f}, buckle.left.wrist = {0.400f, 1.330f, 0.160f};
  buckle.left_leg = {.ankle = {0.14f, 0.10f, 0.14f}, .knee = {0.35f, 0.2f, 1}, .pitch = 0.1f, .yaw = 0.2f};
  buckle.right_leg = {.ankle = {0.17f, 0.11f, -0.06f}, .knee = {0.50f, 0.2f, 1}, .pitch = 0.3f, .yaw = 0.4f};
  fall = buckle;
  fall.hips = {0.03f, -0.76f, -0.42f}, fall.hips_turn = {-1.05f, 0.08f, 0},
  fall.chest_turn = {0.20f, -0.06f, 0.05f}, fall.head_turn = {-0.80f, 0.05f, 0.1f};
  fall.right.wrist = {0.560f, 1.330f, 0.120f}, fall.left.wrist = {0.540f, 1.250f, 0.100f};
  fall.left_leg = {.ankle = {0.16f, 0.12f, 0.20f}, .knee = {0.30f, 1, 0.5f}, .pitch = -0.3f, .yaw = 0.3f};
  fall.right_leg = {.ankle = {0.20f, 0.10f, 0.10f}, .knee = {0.60f, 1, 0.5f}, .pitch = -0.1f, .yaw = 0.6f};
  down = fall;
  down.hips = {0.03f, -0.835f, -0.50f}, down.hips_turn = {-1.56f, 0.10f, 0.03f},
  down.chest_turn = {0.02f, -0.04f, 0.05f}, down.head_turn = {-1.42f, 0.15f, 0.12f};
  down.right.wrist = {0.600f, 1.540f, -0.050f}, down.left.wrist = {0.520f, 1.120f, -0.040f};
  for (ArmStance* arm : {&down.right, &down.left})
    arm->elbow = {0.2f, -1, -0.3f}, arm->fingers = {1, 0.15f, 0}, arm->palm = {0, 0.2f, 1}, arm->curl = 0.45f,
    arm->index = 0.4f;
  down.left_leg = {.ankle = {0.17f, 0.10f, 0.24f}, .knee = {0.25f, 1, 0.2f}, .pitch = -0.55f, .yaw = 0.35f};
  down.right_leg = {
      .ankle = {0.24f, 0.09f, 0.28f}, .knee = {0.70f, 0.5f, 0.2f}, .pitch = -1.10f, .yaw = 0.7f};
  still = down;
  still.left_leg = {.ankle = {0.18f, 0.09f, 0.31f}, .knee = {0.30f, 1, 0.2f}, .pitch = -1.15f, .yaw = 0.45f};
  still.head_turn.y = 0.35f;
  return along({{0, aim_stance()},
                {0.12f, hit},
                {0.42f, buckle},
                {0.74f, fall},
                {0.98f, down},
                {1.45f, still},
                {1.6f, still}},
               t);
}

Stance phoning(float t) {
  Stance s = standing();
  s.right = {.wrist = {0.158f, 1.560f, 0.045f},
             .elbow = {0.8f, -1, 0.35f},
             .fingers = {-0.34f, 1, -0.06f},
             .palm = {-1, -0.25f, 0.1f},
             .curl = 0.42f,
             .index = 0.35f,
             .thumb = 0.45f};
  s.left.wrist = {0.200f, 1.060f, 0.150f}, s.left.fingers = {-0.3f, -0.6f, 0.8f};
  s.head_turn = {0.06f + 0.02f * std::sin(t / 3 * 2 * TURN), -0.04f, 0.07f};
  s.left.wrist.y += 0.02f * std::sin(t / 3 * TURN);
  return breathing(s, t, 3);
}

Stance texting(float t, float talk) {
  Stance s = standing();
  s.right = {.wrist = {0.060f, 1.270f, 0.290f},
             .elbow = {0.7f, -1, -0.3f},
             .fingers = {-0.15f, 0.65f, 0.75f},
             .palm = {-0.25f, 0.75f, -0.65f},
             .curl = 0.45f,
             .index = 0.40f,
             .thumb = 0.5f};
  const float tap = std::sin(t / 3 * 9 * TURN) * (1 - talk);
  s.right.thumb += 0.15f * tap;
  s.left.wrist = glm::mix(glm::vec3(0.220f, 1.000f, 0.120f),
                          glm::vec3(0.240f, 1.180f, 0.260f + 0.04f * std::sin(t / 3 * 2 * TURN)), talk);
  s.left.elbow = {0.7f, -0.6f, -0.8f}, s.left.fingers = {-0.1f, -0.7f + 0.8f * talk, 0.7f},
  s.left.palm = {-1, 0.6f * talk, 0};
  s.head_turn = {0.34f - 0.20f * talk, -0.10f, 0.03f * std::sin(t / 3 * TURN)};
  s.chest_turn.x += 0.04f;
  return breathing(s, t, 3);
}

Stance cheering(float t) {
  const float beat = std::sin(t * 2 * TURN);
  Stance s = standing();
  s.hips = {0, -0.045f + 0.03f * beat, 0}, s.hips_turn = {0, 0, 0};
  s.chest_turn = {-0.10f, 0, 0.02f}, s.head_turn = {-0.14f, 0, 0};
  s.left_leg.ankle = {0.16f, 0.09f, 0.03f}, s.right_leg.ankle = {0.16f, 0.09f, -0.02f};
  for (ArmStance* arm : {&s.left, &s.right}) {
    arm->wrist = {0.300f, 1.800f + 0.05f * beat, 0.060f + 0.03f * beat}, arm->elbow = {1, -0.2f, 0.5f};
    arm->fingers = {-0.05f, 1, 0.1f}, arm->palm = {-0.2f, 0, 1}, arm->curl = 0.95f, arm->index = 0.95f,
    arm->thumb = 0.9f;
    arm->shoulder = {-0.010f, 0.030f, 0};
  }
  return s;
}

Stance knocked_back(float t) {
  Stance hit = standing(), step, end;
  hit.hips = {0, -0.10f, -0.10f}, hit.hips_turn = {-0.12f, 0.10f, 0}, hit.chest_turn = {-0.34f, 0.20f, 0.05f},
  hit.head_turn = {0.10f, 0.15f, 0};
  for (ArmStance* arm : {&hit.left, &hit.right})
    arm->wrist = {0.360f, 1.250f, 0.330f}, arm->elbow = {1, -0.4f, -0.4f}, arm->fingers = {0.2f, 0.2f, 1},
    arm->palm = {-0.4f, -1, 0}, arm->curl = 0.15f;
  hit.left_leg = {.ankle = {0.13f, 0.12f, 0.10f}, .knee = {0.2f, 0, 1}, .pitch = -0.35f, .yaw = 0.1f};
  hit.right_leg = {
      .ankle = {0.15f, 0.16f, -0.28f}, .knee = {0.3f, 0, 1}, .pitch = 0.55f, .yaw = 0.2f, .toes = 0.4f};
  step = hit;
  step.hips = {0, -0.16f, -0.22f}, step.chest_turn = {0.10f, 0.10f, 0.03f},
  step.right_leg = {.ankle = {0.16f, 0.09f, -0.42f}, .knee = {0.3f, 0, 1}, .yaw = 0.3f};
  end = standing();
  end.hips += glm::vec3(0, -0.03f, -0.16f), end.left_leg.ankle.z -= 0.12f, end.right_leg.ankle.z -= 0.26f;
  return along({{0, standing()}, {0.13f, hit}, {0.36f, step}, {0.7f, end}}, t);
}

Stance driving(float t) {
  Stance s;
  s.hips = {0, -0.655f, 0}, s.hips_turn = {-0.22f, 0, 0}, s.chest_turn = {0.10f, 0, 0},
  s.head_turn = {0.02f, 0.06f * std::sin(t / 2 * TURN), 0};
  s.left_leg = {.ankle = {0.13f, 0.13f, 0.62f}, .knee = {0.25f, 1, 0.1f}, .pitch = -0.55f, .yaw = 0.1f};
  s.right_leg = {.ankle = {0.10f, 0.14f, 0.66f}, .knee = {0.12f, 1, 0.1f}, .pitch = -0.50f, .yaw = 0.05f};
  const float steer = 0.018f * std::sin(t / 2 * TURN);
  for (ArmStance* arm : {&s.left, &s.right}) {
    const float side = arm == &s.left ? 1.0f : -1.0f;
    arm->wrist = {0.175f, 1.270f + side * steer, 0.400f}, arm->elbow = {0.8f, -1, -0.2f},
    arm->fingers = {-0.25f, 0.55f, 0.8f}, arm->palm = {-0.75f, -0.25f, 0.45f};
    arm->curl = 0.85f, arm->index = 0.8f, arm->thumb = 0.6f;
  }
  return s;
}

Stance folded_arms(float t) {
  Stance s = standing();
  s.hips_turn.z = -0.05f, s.chest_turn = {-0.02f, -0.04f, 0.06f},
  s.head_turn = {0.02f, 0.10f * std::sin(t / 4 * TURN), -0.03f};
  s.right = {.wrist = {-0.075f, 1.235f, 0.200f},
             .elbow = {1, -0.7f, 0.15f},
             .fingers = {-1, 0.12f, -0.05f},
             .palm = {0, 0.1f, -1},
             .shoulder = {0, 0, 0.02f},
             .curl = 0.35f,
             .index = 0.3f,
             .thumb = 0.3f};
  s.left = {.wrist = {-0.060f, 1.195f, 0.235f},
            .elbow = {1, -0.7f, 0.15f},
            .fingers = {-1, 0.35f, -0.15f},
            .palm = {0.1f, -0.2f, -1},
            .shoulder = {0, 0, 0.02f},
            .curl = 0.35f,
            .index = 0.3f,
            .thumb = 0.3f};
  return breathing(s, t, 4);
}

Stance talking(float t) {
  const float a = t / 4 * TURN;
  Stance s = standing();
  s.head_turn = {0.03f + 0.04f * std::sin(2 * a), 0.12f * std::sin(a), 0.04f * std::sin(a + 1)};
  s.chest_turn.y += 0.05f * std::sin(a);
  s.right = {.wrist = {0.200f + 0.05f * std::sin(a * 2), 1.170f + 0.05f * std::sin(a * 3), 0.290f},
             .elbow = {0.6f, -1, -0.5f},
             .fingers = {-0.1f, 0.3f, 1},
             .palm = {-0.6f, 0.8f, 0},
             .curl = 0.25f,
             .index = 0.12f,
             .thumb = 0.1f};
  s.left = {.wrist = {0.230f, 1.080f + 0.06f * std::max(0.0f, std::sin(a * 2 + 2)), 0.210f},
            .elbow = {0.7f, -0.8f, -0.7f},
            .fingers = {-0.2f, 0.0f, 1},
            .palm = {-0.8f, 0.5f, 0},
            .curl = 0.3f,
            .index = 0.2f,
            .thumb = 0.2f};
  return breathing(s, t, 4);
}

// Two steps to each side, shoulders against the hips.
Stance dancing(float t) {
  const float a = t / 4 * 2 * TURN, beat = std::sin(a * 4), side = std::sin(a);
  Stance s = standing();
  s.hips = {0.075f * side, -0.075f + 0.022f * beat, 0}, s.hips_turn = {0.02f, 0.22f * side, 0.11f * side};
  s.chest_turn = {0.05f + 0.05f * beat, -0.34f * side, -0.15f * side},
  s.head_turn = {0.05f + 0.08f * beat, 0.12f * side, 0.05f * side};
  const auto leg = [&](LegStance& l, float out) {
    const float lift = std::max(0.0f, -out);
    l = {.ankle = {0.155f, 0.09f + 0.055f * lift, 0.02f},
         .knee = {0.25f + 0.25f * lift, 0, 1},
         .pitch = 0.45f * lift,
         .yaw = 0.22f,
         .toes = 0.4f * lift};
  };
  leg(s.left_leg, side);
  leg(s.right_leg, -side);
  const auto arm = [&](ArmStance& h, float phase) {
    const float up = std::sin(a * 2 + phase);
    h = {.wrist = {0.270f + 0.03f * up, 1.240f + 0.12f * up, 0.250f},
         .elbow = {1, -0.7f, -0.6f},
         .fingers = {-0.15f, 0.5f + 0.3f * up, 1},
         .palm = {-0.8f, -0.4f, 0},
         .curl = 0.6f,
         .index = 0.55f,
         .thumb = 0.5f};
  };
  arm(s.left, 0);
  arm(s.right, 3.14159265f);
  return s;
}

Stance jumping(float t) {
  Stance low = fighting_legs(standing()), up;
  low.hips.y = -0.22f, low.chest_turn.x = 0.25f;
  up = fighting_legs(standing());
  up.hips.y = 0.16f, up.left_leg = {.ankle = {0.10f, 0.36f, 0.10f}, .pitch = 0.5f},
  up.right_leg = {.ankle = {0.11f, 0.30f, -0.12f}, .pitch = 0.8f};
  for (ArmStance* arm : {&up.left, &up.right}) arm->wrist = {0.360f, 1.300f, 0.160f};
  return along({{0, fighting_legs(standing())},
                {0.15f, low},
                {0.40f, up},
                {0.68f, low},
                {0.9f, fighting_legs(standing())}},
               t);
}

}  // namespace

std::vector<Movement> gestures() {
  constexpr bool LOOP = true;
  return {
      {"Idle", 3, [](float t) { return breathing(standing(), t, 3); }, LOOP},
      {"Pistol_Idle", 3, [](float t) { return breathing(low_ready(), t, 3); }, LOOP},
      {"Pistol_Aim_Neutral", 2, [](float t) { return breathing(aim_stance(), t, 2, 0.3f); }, LOOP},
      {"Pistol_Shoot", 0.35f, shot},
      {"Pistol_Reload", 2, reload},
      {"Crouch_Idle", 3, [](float t) { return breathing(crouching(low_ready()), t, 3, 0.6f); }, LOOP},
      {"Hit_Chest", 0.45f, flinch},
      {"Hit_Knockback", 0.7f, knocked_back},
      {"Death01", 1.6f, dying},
      {"OverhandThrow", 1, throwing},
      {"Idle_TalkingPhone", 3, phoning, LOOP},
      {"Phone_Text", 3, [](float t) { return texting(t, 0); }, LOOP},
      {"Phone_Talk", 3, [](float t) { return texting(t, 1); }, LOOP},
      {"Cheer", 1, cheering, LOOP},
      {"Driving", 2, driving, LOOP},
      {"Idle_FoldArms", 4, folded_arms, LOOP},
      {"Idle_Talking", 4, talking, LOOP},
      {"Dance", 4, dancing, LOOP},
      {"Jump", 0.9f, jumping},
  };
}

}  // namespace zrv::assets
