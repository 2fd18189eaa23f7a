// What the people of the call-ins say, and who hears them.
#pragma once

#include "base/random.h"
#include "client/narrator/narrator.h"
#include "client/played/played_match.h"
#include "sim/rules/side.h"

namespace zrv {

class CallInVoices {
 public:
  // Both outlive it.
  CallInVoices(const PlayedMatch& played, ZrvNarrator& narrator) : played_(played), narrator_(narrator) {}

  // The player hears his own side everywhere, others when they are near.
  bool hears(const Vec3f& at, Side of) const;
  // Any of the role's lines that begin like that, from where somebody of that side is. Answers the line also
  // when the player is too far to hear it.
  const VoiceLine* say(std::string_view role, std::string_view prefix, Node3D& from, Side of);
  // On the phone.
  void call(std::string_view role, std::string_view prefix);

 private:
  const PlayedMatch& played_;
  ZrvNarrator& narrator_;
  Random random_{1};
};

}  // namespace zrv
