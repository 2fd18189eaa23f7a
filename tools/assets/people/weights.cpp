/*
 * Decides which bones move a point, from its position in the rest pose alone. A weight of 1 is
 * split between arms, legs and trunk by smooth ramps; the limb functions pass their part down a
 * chain of joints and append (bone, weight) pairs to one list. A bone may turn up there more than
 * once, so bind adds the pairs up, keeps the four strongest and scales them to a sum of 1.
 * Positive x is the left side.
 */
#include "assets/people/weights.h"

#include <algorithm>
#include <cmath>
#include <glm/common.hpp>
#include <glm/geometric.hpp>
#include <map>

#include "assets/people/skeleton.h"

namespace zrv::assets {
namespace {

using Shares = std::vector<std::pair<int, float>>;

// Smooth ramp from 0 to 1. It falls when `from` is the larger: step(1.00, 0.82, y) is 0 at y =
// 1.00 and 1 at 0.82. The two must differ, since their distance is the divisor.
float step(float from, float to, float v) {
  const float t = std::clamp((v - from) / (to - from), 0.0f, 1.0f);
  return t * t * (3 - 2 * t);
}

int side_bone(bool left, const std::string& name) {
  return bone((left ? "Left" : "Right") + name);
}

// Passes the weight that reaches each joint of a chain on to the next bone: `width` metres of blend around
// every joint.
struct Link {
  int bone;
  float joint, width;
};

// A link keeps what has not crossed into the next one and the last keeps the remainder, so the
// parts add up to `whole`. Links must be listed in the order of growing `at`. With an elbow at
// 0.465 and a width of 0.025, a point at 0.4525 gives 0.84 to the upper arm and 0.16 to the lower.
void chain(Shares& out, float whole, float at, std::initializer_list<Link> links) {
  float rest = whole;
  for (auto link = links.begin(); link != links.end(); ++link) {
    const auto next = link + 1;
    const float on = next == links.end() ? 0 : step(next->joint - next->width, next->joint + next->width, at);
    out.emplace_back(link->bone, rest * (1 - on));
    rest *= on;
  }
}

void hand(Shares& out, float whole, glm::vec3 p, bool left) {
  static constexpr const char* FINGERS[] = {"Index", "Middle", "Ring", "Little", "Thumb"};
  const float x = std::abs(p.x);
  // The nearest finger takes the point.
  std::string finger;
  float nearest = 1;
  for (const char* name : FINGERS) {
    const bool thumb = std::string_view(name) == "Thumb";
    const auto& a = bones()[static_cast<std::size_t>(
                                side_bone(true, std::string(name) + (thumb ? "Metacarpal" : "Proximal")))]
                        .at;
    const auto& b = bones()[static_cast<std::size_t>(side_bone(true, std::string(name) + "Distal"))].at;
    const glm::vec3 q(x, p.y, p.z), along = b - a;
    // Running on to 1.8 times the way to the Distal joint lets the fingertip beyond it still count
    // as near.
    const float t = std::clamp(glm::dot(q - a, along) / glm::dot(along, along), 0.0f, 1.8f);
    const float d = glm::distance(q, a + along * t);
    if (d < nearest) nearest = d, finger = name;
  }
  const auto joint = [&](const std::string& name) {
    return bones()[static_cast<std::size_t>(side_bone(true, name))].at;
  };
  const int palm = side_bone(left, "Hand");
  if (finger == "Thumb") {
    const glm::vec3 root = joint("ThumbMetacarpal"), tip = joint("ThumbDistal"),
                    along = glm::normalize(tip - root);
    const auto at = [&](const std::string& name) { return glm::dot(joint(name) - root, along); };
    const float side = step(0.022f, 0.036f, p.z);  // the ball of the thumb hangs on the palm
    out.emplace_back(palm, whole * (1 - side));
    chain(out, whole * side, glm::dot(glm::vec3(x, p.y, p.z) - root, along),
          {{palm, 0, 0},
           {side_bone(left, "ThumbMetacarpal"), 0.004f, 0.012f},
           {side_bone(left, "ThumbProximal"), at("ThumbProximal"), 0.007f},
           {side_bone(left, "ThumbDistal"), at("ThumbDistal"), 0.006f}});
    return;
  }
  chain(out, whole, x,
        {{palm, 0, 0},
         {side_bone(left, finger + "Proximal"), joint(finger + "Proximal").x, 0.008f},
         {side_bone(left, finger + "Intermediate"), joint(finger + "Intermediate").x, 0.006f},
         {side_bone(left, finger + "Distal"), joint(finger + "Distal").x, 0.005f}});
}

void arm(Shares& out, float whole, glm::vec3 p, bool left) {
  const float x = std::abs(p.x), beyond = step(0.700f, 0.732f, x);
  chain(out, whole * (1 - beyond), x,
        {{side_bone(left, "UpperArm"), 0, 0}, {side_bone(left, "LowerArm"), 0.465f, 0.025f}});
  if (beyond > 0) hand(out, whole * beyond, p, left);
}

void leg(Shares& out, float whole, glm::vec3 p, bool left) {
  // The toes carry `foot` as a factor, so foot - toes cannot fall below zero.
  const float foot = step(0.135f, 0.075f, p.y), toes = step(0.095f, 0.135f, p.z) * foot;
  // Heights are negated because chain wants values that grow along the limb; the knee is at y =
  // 0.50.
  chain(out, whole * (1 - foot), -p.y,
        {{side_bone(left, "UpperLeg"), 0, 0}, {side_bone(left, "LowerLeg"), -0.50f, 0.05f}});
  out.emplace_back(side_bone(left, "Foot"), whole * (foot - toes));
  out.emplace_back(side_bone(left, "Toes"), whole * toes);
}

Shares shares(glm::vec3 p) {
  Shares out;
  const float x = std::abs(p.x);
  const float to_arm = step(0.135f, 0.235f, x) * step(1.15f, 1.3f, p.y);
  if (to_arm > 0) arm(out, to_arm, p, p.x > 0);
  // Only where they meet do both legs move a point: wide trousers would hang between them like a sail.
  const float seam = std::lerp(0.001f, 0.03f, step(0.76f, 0.86f, p.y));
  const float to_leg = step(1.00f, 0.82f, p.y), left = step(-seam, seam, p.x);
  if (to_leg > 0) {
    if (left > 0) leg(out, to_leg * left, p, true);
    if (left < 1) leg(out, to_leg * (1 - left), p, false);
  }
  // Arms start above y = 1.15 and legs end at 1.00, so one of the two is zero and the shares still
  // add up to 1.
  const float trunk = (1 - to_arm) * (1 - to_leg);
  // The shoulder takes at most three quarters of the trunk's weight, and nothing within 3 cm of
  // the middle, where the change of side would show as a jump.
  const float collar = 0.75f * step(0.03f, 0.13f, x) * step(1.28f, 1.42f, p.y) * step(1.56f, 1.50f, p.y);
  if (collar > 0) out.emplace_back(side_bone(p.x > 0, "Shoulder"), trunk * collar);
  chain(out, trunk * (1 - collar), p.y,
        {{bone("Hips"), 0, 0},
         {bone("Spine"), 1.04f, 0.05f},
         {bone("Chest"), 1.16f, 0.05f},
         {bone("UpperChest"), 1.29f, 0.05f},
         {bone("Neck"), 1.49f, 0.035f},
         {bone("Head"), 1.575f, 0.03f}});
  return out;
}

}  // namespace

void bind(Vertex& vertex) {
  std::map<int, float> sums;
  for (const auto& [index, share] : shares(vertex.at)) sums[index] += share;
  Shares all(sums.begin(), sums.end());
  std::ranges::sort(all, std::greater(), &std::pair<int, float>::second);
  float sum = 0;
  for (std::size_t k = 0; k < 4 && k < all.size(); ++k) sum += all[k].second;
  vertex.joints = {};
  vertex.weights = glm::vec4(0);
  for (std::size_t k = 0; k < 4 && k < all.size(); ++k) {
    // Leaving out tiny shares makes the sum fall short of 1, which the last division mends: 0.6,
    // 0.397 and 0.003 become 0.6 / 0.997 and 0.397 / 0.997.
    const float share = all[k].second / sum;
    if (share < 0.004f) continue;
    vertex.joints[k] = static_cast<std::uint8_t>(all[k].first);
    vertex.weights[static_cast<int>(k)] = share;
  }
  vertex.weights /= vertex.weights.x + vertex.weights.y + vertex.weights.z + vertex.weights.w;
}

// A carrier that is itself a bone name is taken as it is. Otherwise the sign of x puts Left or
// Right before it, and x = 0 counts as right.
void hang(Vertex& vertex, const std::string& carrier) {
  const bool one = std::ranges::any_of(bones(), [&](const Bone& b) { return b.name == carrier; });
  vertex.joints = {static_cast<std::uint8_t>(one ? bone(carrier) : side_bone(vertex.at.x > 0, carrier))};
  vertex.weights = {1, 0, 0, 0};
}

}  // namespace zrv::assets
