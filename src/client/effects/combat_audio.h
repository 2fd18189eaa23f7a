// The sounds of guns and of what they do, each from where it happens. A new one takes the place of the oldest
// when too many are heard.
#pragma once

#include <deque>
#include <string_view>

#include "base/random.h"
#include "client/services.h"
#include "engine/scene/node3d.h"
#include "engine/sound/player.h"
#include "sim/wire/events.h"

namespace zrv {

class ZrvCombatAudio : public Node3D {
 public:
  static constexpr std::size_t MAX_VOICES = 16;

  // Stands in the world's origin.
  explicit ZrvCombatAudio(const Services& services) : Node3D("CombatAudio"), services_(services) {}

  // Plays shots of weapons that are carried in the hand; mounted and heavy ones have voices of their own.
  bool confirmed_shot(const ShotEvent& shot);
  // False for an unknown cue, one without a sound, and after `shutdown`.
  bool play_cue(std::string_view id, const Vec3& at);
  // A bullet meets a wall. It is heard a moment after its gun, whose bang would cover it, and only nearby.
  void strike_wall(const Vec3& at);
  // Silence, for good.
  void shutdown();

 protected:
  void on_frame(double seconds) override;
  void on_leave() override { shutdown(); }

 private:
  struct Strike {
    Vec3 at;
    double wait;  // seconds
  };
  void make_room();

  const Services services_;
  Random random_{1};
  std::deque<NodeRef<SoundPlayer3D>> voices_;  // oldest first
  std::deque<Strike> strikes_;                 // that are not heard yet
  bool enabled_ = true;
};

}  // namespace zrv
