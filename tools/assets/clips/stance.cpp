#include "assets/clips/stance.h"

#include <algorithm>
#include <cmath>
#include <glm/common.hpp>
#include <glm/geometric.hpp>
#include <string>

#include "assets/people/skeleton.h"

namespace zrv::assets {
namespace {

// Turns every part of a stance is made of are applied in this order: lean, nod, turn.
glm::quat turned(glm::vec3 v) {
  return glm::angleAxis(v.y, glm::vec3(0, 1, 0)) * glm::angleAxis(v.x, glm::vec3(1, 0, 0)) *
         glm::angleAxis(-v.z, glm::vec3(0, 0, 1));
}

// The turn that brings `along` and, as well as it can, `side` from one pair of directions to another.
glm::quat between(glm::vec3 along0, glm::vec3 side0, glm::vec3 along1, glm::vec3 side1) {
  const auto frame = [](glm::vec3 a, glm::vec3 b) {
    a = glm::normalize(a);
    b = b - a * glm::dot(a, b);
    b = glm::length(b) > 1e-4f ? glm::normalize(b)
                               : glm::normalize(glm::cross(a, glm::vec3(0.3f, 0.5f, 0.8f)));
    return glm::mat3(a, b, glm::cross(a, b));
  };
  return glm::quat_cast(frame(along1, side1) * glm::transpose(frame(along0, side0)));
}

glm::vec3 flip(glm::vec3 v, float side) {
  return {v.x * side, v.y, v.z};
}

// The middle joint of a chain of two bones.
glm::vec3 bend(glm::vec3 from, glm::vec3& to, float upper, float lower, glm::vec3 pole) {
  const glm::vec3 gap = to - from;
  const float reach =
      std::clamp(glm::length(gap), std::abs(upper - lower) + 0.002f, (upper + lower) * 0.9995f);
  const glm::vec3 along = glm::normalize(gap);
  to = from + along * reach;
  const float forward = (upper * upper - lower * lower + reach * reach) / (2 * reach);
  const glm::vec3 out = glm::normalize(pole - along * glm::dot(pole, along));
  return from + along * forward + out * std::sqrt(std::max(0.0f, upper * upper - forward * forward));
}

class Solver {
 public:
  explicit Solver(const Stance& stance) : turn_(bones().size(), glm::quat(1, 0, 0, 0)), at_(bones().size()) {
    const glm::quat hips = turned(stance.hips_turn);
    turn_[0] = hips;
    at_[0] = bones()[0].at + stance.hips;
    const std::array spine{"Spine", "Chest", "UpperChest"};
    for (std::size_t i = 0; i < 3; ++i)
      put(spine[i], hips * turned(stance.chest_turn * (static_cast<float>(i + 1) / 3)));
    const glm::quat chest = turn("UpperChest"), head = turned(stance.head_turn);
    put("Neck", glm::slerp(chest, head, 0.5f));
    put("Head", head);
    arm("Left", stance.left, 1);
    arm("Right", stance.right, -1);
    leg("Left", stance.left_leg, 1);
    leg("Right", stance.right_leg, -1);
  }

  Solved result() const {
    Solved out{{}, at_[0]};
    for (std::size_t i = 0; i < bones().size(); ++i) {
      const int parent = bones()[i].parent;
      const glm::quat own = turn_[i] * bones()[i].frame;
      out.turns.push_back(glm::normalize(parent < 0
                                             ? own
                                             : glm::inverse(turn_[static_cast<std::size_t>(parent)] *
                                                            bones()[static_cast<std::size_t>(parent)].frame) *
                                                   own));
    }
    return out;
  }

 private:
  static std::size_t index(const std::string& name) { return static_cast<std::size_t>(bone(name)); }
  glm::quat turn(const std::string& name) const { return turn_[index(name)]; }
  glm::vec3 at(const std::string& name) const { return at_[index(name)]; }

  // Parents come first, so a bone's place follows from its parent's.
  void put(const std::string& name, glm::quat turn) {
    const std::size_t i = index(name), parent = static_cast<std::size_t>(bones()[i].parent);
    at_[i] = at_[parent] + turn_[parent] * (bones()[i].at - bones()[parent].at);
    turn_[i] = turn;
  }

  float length(const std::string& from, const std::string& to) const {
    return glm::distance(bones()[index(from)].at, bones()[index(to)].at);
  }

  void arm(const std::string& s, const ArmStance& a, float side) {
    const glm::quat chest = turn("UpperChest");
    const glm::vec3 along0(side, 0, 0), front(0, 0, 1);
    // The shoulder blade turns about the breastbone until the joint is where it was pulled.
    const glm::vec3 root = bones()[index(s + "Shoulder")].at, joint = bones()[index(s + "UpperArm")].at;
    put(s + "Shoulder", chest * between(joint - root, front, joint + flip(a.shoulder, side) - root, front));
    put(s + "UpperArm", chest);
    const glm::vec3 shoulder = at(s + "UpperArm"), pivot = at("UpperChest"),
                    rest = bones()[index("UpperChest")].at;
    glm::vec3 wrist = pivot + chest * (flip(a.wrist, side) - rest);
    const glm::vec3 pole = chest * flip(a.elbow, side);
    const float upper = length(s + "UpperArm", s + "LowerArm"), lower = length(s + "LowerArm", s + "Hand");
    const glm::vec3 elbow = bend(shoulder, wrist, upper, lower, pole);
    // Upper and lower arm turn about the elbow's hinge, however far it is bent.
    const glm::vec3 hinge = glm::normalize(glm::cross(pole, wrist - shoulder));
    turn_[index(s + "UpperArm")] =
        between(along0, front, elbow - shoulder, glm::cross(hinge, elbow - shoulder));
    const glm::quat straight = between(along0, front, wrist - elbow, glm::cross(hinge, wrist - elbow));
    // In the T the palms look down.
    const glm::quat hand =
        between(along0, {0, -1, 0}, chest * flip(a.fingers, side), chest * flip(a.palm, side));
    put(s + "LowerArm", rolled(straight, hand, wrist - elbow));
    put(s + "Hand", hand);
    fingers(s, a, hand, side);
  }

  // Half of the roll between forearm and hand happens in the forearm, as in life.
  static glm::quat rolled(glm::quat forearm, glm::quat hand, glm::vec3 along) {
    along = glm::normalize(along);
    const glm::quat rest = hand * glm::inverse(forearm);
    const float angle = 2 * std::atan2(glm::dot(glm::vec3(rest.x, rest.y, rest.z), along), rest.w);
    return glm::angleAxis(std::remainder(angle, 2 * 3.14159265f) * 0.5f, along) * forearm;
  }

  void fingers(const std::string& s, const ArmStance& a, glm::quat hand, float side) {
    // In the T a finger curls down, about the axis that points back on the left and ahead on the right.
    const glm::vec3 hinge(0, 0, -side);
    const std::array names{"Index", "Middle", "Ring", "Little"};
    for (std::size_t f = 0; f < 4; ++f) {
      const float curl = f == 0 ? a.index : a.curl * (1 + 0.05f * static_cast<float>(f));
      glm::quat turn = hand;
      for (const auto& [part, angle] :
           {std::pair{"Proximal", 1.25f}, {"Intermediate", 1.55f}, {"Distal", 0.95f}}) {
        turn = turn * glm::angleAxis(angle * curl, hinge);
        put(s + names[f] + part, turn);
      }
    }
    // The thumb swings under the palm, then bends towards the fingers.
    const glm::vec3 swing(side, 0, 0), close(0, side, 0);
    glm::quat thumb =
        hand * glm::angleAxis(0.9f * a.thumb * side, swing) * glm::angleAxis(0.25f * a.thumb, close);
    put(s + "ThumbMetacarpal", thumb);
    thumb = thumb * glm::angleAxis(0.35f * a.thumb, close);
    put(s + "ThumbProximal", thumb);
    put(s + "ThumbDistal", thumb * glm::angleAxis(0.6f * a.thumb, close));
  }

  void leg(const std::string& s, const LegStance& l, float side) {
    put(s + "UpperLeg", turn("Hips"));
    const glm::vec3 hip = at(s + "UpperLeg");
    glm::vec3 ankle = flip(l.ankle, side);
    const glm::vec3 pole = flip(l.knee, side);
    const glm::vec3 knee =
        bend(hip, ankle, length(s + "UpperLeg", s + "LowerLeg"), length(s + "LowerLeg", s + "Foot"), pole);
    const auto rest = [&](const std::string& name) { return bones()[index(s + name)].at; };
    const glm::vec3 front(0, 0, 1);
    const glm::vec3 hinge = glm::normalize(glm::cross(pole, ankle - hip));
    turn_[index(s + "UpperLeg")] =
        between(rest("LowerLeg") - rest("UpperLeg"), front, knee - hip, glm::cross(knee - hip, hinge));
    put(s + "LowerLeg",
        between(rest("Foot") - rest("LowerLeg"), front, ankle - knee, glm::cross(ankle - knee, hinge)));
    const glm::quat foot = turned({l.pitch, l.yaw * side, 0});
    put(s + "Foot", foot);
    put(s + "Toes", foot * turned({-l.toes, 0, 0}));
  }

  std::vector<glm::quat> turn_;  // of each bone in the model, against the rest pose
  std::vector<glm::vec3> at_;    // of each joint in the model
};

}  // namespace

Solved solved(const Stance& stance) {
  return Solver(stance).result();
}

}  // namespace zrv::assets
