#include "client/effects/call_in_voices.h"

#include "sim/match/match.h"

namespace zrv {

bool CallInVoices::hears(const Vec3f& at, Side of) const {
  constexpr float EARSHOT = 45.0f;
  const ZrvActor* fighter = played_.fighter();
  return fighter && (of == played_.match().side(*fighter) ||
                     glm::distance(at, Vec3f(played_.whereabouts().of(*fighter).position)) < EARSHOT);
}

const VoiceLine* CallInVoices::say(std::string_view role, std::string_view prefix, Node3D& from, Side of) {
  const VoiceLine* line = pick_line(role, prefix, random_);
  if (line && hears(from.world_position(), of)) narrator_.character_line(*line, &from);
  return line;
}

void CallInVoices::call(std::string_view role, std::string_view prefix) {
  if (const VoiceLine* line = pick_line(role, prefix, random_)) narrator_.character_line(*line);
}

}  // namespace zrv
