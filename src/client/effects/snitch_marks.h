// What a snitch gives away: marks over the heads of enemies and pings under their feet. Also marks the
// player's own homies.
#pragma once

#include <map>

#include "client/effects/call_in_voices.h"
#include "client/services.h"
#include "engine/scene/mesh_node.h"
#include "engine/scene/text3d.h"

namespace zrv {

class SnitchMarks : public Node3D {
 public:
  // All of it outlives the node, which stands in the world's origin.
  SnitchMarks(const Services& services, const PlayedMatch& played, CallInVoices& voices);

  // Each frame, while the player has a fighter, at a moment between the match's ticks.
  void update(const ZrvActor& own, double tick);

 private:
  Text3D& make_mark(bool enemy);
  void show_marks(const ZrvActor& own, double tick);
  void hear_snitches(const ZrvActor& own);
  void ping(const ZrvActor& own);

  const Services services_;
  const PlayedMatch& played_;
  CallInVoices& voices_;
  const MaterialPtr ring_;
  const SoundPtr ping_;
  std::map<int, Text3D*> marks_;  // by the fighter's id
  std::map<Side, bool> talking_;  // whose snitches, in the last frame
  int next_ping_tick_ = 0;
};

}  // namespace zrv
