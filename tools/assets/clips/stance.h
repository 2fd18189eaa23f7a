// One moment of a movement as an animator would say it: where hips, hands and feet are and which way they
// point. `solved` works out the bones. All of it is numbers, which keys.h mixes.
#pragma once

#include <array>
#include <glm/gtc/quaternion.hpp>
#include <glm/vec3.hpp>
#include <vector>

namespace zrv::assets {

// Directions and places of arms are given as if the chest stood at rest; they move along with it.
struct ArmStance {
  glm::vec3 wrist{0.28f, 0.93f, 0.06f};
  glm::vec3 elbow{0.3f, -0.2f, -1};  // the way the elbow sticks out
  glm::vec3 fingers{0, -1, 0.1f};    // wrist to knuckles
  glm::vec3 palm{-1, 0, 0};
  glm::vec3 shoulder{0};  // metres the shoulder joint is pulled
  float curl = 0.35f;     // fingers: 0 flat, 1 fist
  float index = 0.3f;     // the same for the first finger
  float thumb = 0.3f;     // 0 spread, 1 laid across the palm
};

struct LegStance {
  glm::vec3 ankle{0.09f, 0.09f, -0.015f};
  glm::vec3 knee{0.12f, 0, 1};
  float pitch = 0;  // of the foot, toes down
  float yaw = 0;    // toes outwards
  float toes = 0;   // toes bent up
};

struct Stance {
  glm::vec3 hips{0};        // metres from rest
  glm::vec3 hips_turn{0};   // radians: nod forward, turn left, lean right; for all turns
  glm::vec3 chest_turn{0};  // on top of the hips, spread over the spine
  glm::vec3 head_turn{0};   // in the model: a fighter keeps looking ahead
  ArmStance right, left;    // both as for the left side: +x is outwards
  LegStance right_leg, left_leg;
};

struct Solved {
  std::vector<glm::quat> turns;  // of each bone against its parent
  glm::vec3 hips;
};
Solved solved(const Stance& stance);

}  // namespace zrv::assets
