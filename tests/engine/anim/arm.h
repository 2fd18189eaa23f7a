// An arm of three bones, each one metre up from the last, and clips that turn it.
#pragma once

#include <memory>
#include <string>

#include <glm/gtc/constants.hpp>

#include "engine/anim/clip.h"
#include "engine/anim/skeleton.h"

namespace zrv {

inline std::shared_ptr<Bones> make_arm() {
  auto bones = std::make_shared<Bones>();
  const BonePose up{Transform(Vec3f(0, 1, 0))};
  const int upper = bones->add("Upper", -1, up);
  const int lower = bones->add("Lower", upper, up);
  bones->add("Hand", lower, up);
  return bones;
}

inline Quat bend(float degrees) {
  return glm::angleAxis(glm::radians(degrees), Vec3f(0, 0, 1));
}
inline float bend_of(const BonePose& pose) {
  return glm::degrees(2.0f * std::atan2(pose.rotation.z, pose.rotation.w));
}

// Turns the bone from one angle to the other over the clip's length.
inline ClipPtr make_clip(const std::string& bone, float from, float to, float length = 1.0f,
                         bool loop = false) {
  auto clip = std::make_shared<Clip>();
  clip->name = bone;
  clip->length = length;
  clip->loop = loop;
  Clip::Track track{"Arm", bone, Clip::Track::Kind::rotation, {}, {}};
  for (int i = 0; i <= 20; ++i) {
    const float part = static_cast<float>(i) / 20.0f;
    track.times.push_back(part * length);
    track.keys.push_back(key_of(bend(from + (to - from) * part)));
  }
  clip->tracks.push_back(std::move(track));
  return clip;
}

}  // namespace zrv
