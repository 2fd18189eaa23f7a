/*
 * Lays the legs of a run clip over the pose that the skeleton already has, and turns the hips to
 * where he goes. follow() eases the weights and moves the clip's time on; modify() blends by them
 * and does nothing while the legs hardly count.
 */
#include "client/people/hero_legs.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "client/people/original_hero_look.h"
#include "client/people/skeleton_modifiers.h"

namespace zrv {
namespace {

constexpr std::array MOVED{"Hips",          "LeftUpperLeg",  "LeftLowerLeg", "LeftFoot", "LeftToes",
                           "RightUpperLeg", "RightLowerLeg", "RightFoot",    "RightToes"};

}  // namespace

void HeroLegs::follow(const Vec2f& way, double seconds) {
  constexpr float JOG = 4.8f;                   // m/s, as the clip runs
  constexpr double STARTS = 8.0, TURNS = 10.0;  // a second
  gait_ = gait_for(way, gait_);
  // The share of the gap still left, independent of the frame rate: at 8 a second, 0.1 s leaves
  // exp(-0.8) = 0.45.
  const auto rest = [seconds](double rate) { return static_cast<float>(std::exp(-rate * seconds)); };
  part_ = std::lerp(gait_.steps ? 1.0f : 0.0f, part_, rest(STARTS));
  turn_ = std::lerp(gait_.turn, turn_, rest(TURNS));
  // Time goes by distance, so the feet don't slide: at 2.4 m/s the clip runs at half speed, and
  // backwards in reverse.
  time_ += static_cast<float>(seconds) * glm::length(way) / JOG * (gait_.backwards ? -1.0f : 1.0f);
}

void HeroLegs::modify(Skeleton& skeleton) {
  constexpr float HARDLY = 0.01f;
  if (!run_ || part_ < HARDLY) return;
  run_.bind(skeleton.bones());
  pose_.clear(skeleton.bones().list.size());
  run_.sample(run_.clip().wrapped(time_), pose_);
  for (const char* name : MOVED) {
    const int bone = skeleton.bone(OriginalHeroLook::hero_bone(name));
    if (bone < 0) continue;
    const auto at = static_cast<std::size_t>(bone);
    BonePose pose = skeleton.pose(bone);
    if (pose_.set[at] & Pose::POSITION)
      pose.position = glm::mix(pose.position, pose_.bones[at].position, part_);
    if (pose_.set[at] & Pose::ROTATION)
      pose.rotation = glm::slerp(pose.rotation, pose_.bones[at].rotation, part_);
    skeleton.set_pose(bone, pose);
  }
  // Spine and chest each take back half of the hips' turn: 40 degrees below, then -20 and -20, so
  // the shoulders still face ahead.
  for (const auto& [name, part] : {std::pair{"Hips", 1.0f}, {"Spine", -0.5f}, {"Chest", -0.5f}})
    turn_bone(skeleton, OriginalHeroLook::hero_bone(name),
              glm::angleAxis(part * part_ * turn_, Vec3f(0, 1, 0)));
}

}  // namespace zrv
