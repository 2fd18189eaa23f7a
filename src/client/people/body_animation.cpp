#include "client/people/body_animation.h"

#include <array>
#include <string>

namespace zrv {
namespace {

constexpr float ANIM_NEAR = 12.0f;
constexpr float ANIM_FAR = 25.0f;

BoneFilter upper_bones() {
  std::vector<std::string> names{"Spine", "Chest", "UpperChest", "Neck", "Head"};
  constexpr std::array ARM{
      "Shoulder",          "UpperArm",           "LowerArm",         "Hand",
      "ThumbMetacarpal",   "ThumbProximal",      "ThumbDistal",      "IndexProximal",
      "IndexIntermediate", "IndexDistal",        "MiddleProximal",   "MiddleIntermediate",
      "MiddleDistal",      "RingProximal",       "RingIntermediate", "RingDistal",
      "LittleProximal",    "LittleIntermediate", "LittleDistal"};
  for (const std::string side : {"Left", "Right"})
    for (const char* bone : ARM) names.push_back(side + bone);
  return BoneFilter(std::move(names));
}

}  // namespace

BodyAnimation::BodyAnimation(const ClipLibrary& clips)
    : loco(tree_.add_space({{0.0f, find_clip(clips, "Idle")},
                            {1.6f, find_clip(clips, "Walk")},
                            {4.8f, find_clip(clips, "Jog_Fwd")},
                            {7.5f, find_clip(clips, "Sprint")}})),
      crouch_loco(tree_.add_space(
          {{0.0f, find_clip(clips, "Crouch_Idle")}, {2.75f, find_clip(clips, "Crouch_Fwd")}})),
      stance(tree_.add<Transition>(0.18f)),
      throw_seek(tree_.add<TimeSeek>(tree_.add<ClipNode>(find_clip(clips, "OverhandThrow")))),
      throw_speed(tree_.add<TimeScale>(throw_seek)),
      upper(tree_.add<Transition>(0.15f)),
      mix(tree_.add<Blend>(stance, upper, upper_bones())),
      shoot(tree_.add<OneShot>(mix, tree_.add<ClipNode>(find_clip(clips, "Pistol_Shoot")),
                               OneShot::Fades{0.03f, 0.12f}, upper_bones())),
      hit(tree_.add<OneShot>(shoot, tree_.add<ClipNode>(find_clip(clips, "Hit_Chest")),
                             OneShot::Fades{0.04f, 0.18f}, upper_bones())),
      life(tree_.add<Transition>(0.12f)) {
  stance.input("stand", loco).input("crouch", crouch_loco);
  upper.input("aim", tree_.add<ClipNode>(find_clip(clips, "Pistol_Aim_Neutral")))
      .input("reload", tree_.add<ClipNode>(find_clip(clips, "Pistol_Reload")))
      .input("phone", tree_.add<ClipNode>(find_clip(clips, "Idle_TalkingPhone")))
      .input("throw", throw_speed);
  life.input("alive", hit).input("dead", tree_.add<ClipNode>(find_clip(clips, "Death01")));
  tree_.set_output(life);
}

void BodyAnimation::advance(double seconds, double interval, Skeleton& skeleton) {
  waited_ += seconds;
  if (waited_ < interval) return;
  tree_.advance(waited_, skeleton);
  waited_ = 0.0;
}

double animation_interval(const Camera* camera, const Vec3f& feet, bool shown) {
  if (!shown) return BodyAnimation::UNSEEN;
  if (!camera) return 0.0;
  if (!camera->sees(feet + Vec3f(0, 1, 0))) return BodyAnimation::UNSEEN;
  const float distance = glm::distance(camera->world_position(), feet);
  return distance < ANIM_NEAR ? 0.0 : distance < ANIM_FAR ? 1.0 / 30.0 : 1.0 / 15.0;
}

}  // namespace zrv
