// The roar of machine guns: one sound for each gunner, which runs on for as long as he fires.
#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <unordered_map>

#include "base/random.h"
#include "client/services.h"
#include "engine/scene/node3d.h"
#include "engine/sound/player.h"

namespace zrv {

class GunBursts : public Node3D {
 public:
  // Stands in the world's origin.
  explicit GunBursts(const Services& services) : Node3D("GunBursts"), services_(services) {}

  // One more shot. `pitch` is that of a rifle which sounds in place of a burst that is missing.
  struct Roar {
    std::string id;
    float volume_db, pitch;
  };
  void burst(int gunner, const Roar& roar, const Vec3f& at);

 protected:
  void on_frame(double seconds) override;

 private:
  struct Burst {
    SoundPlayer3D* voice;
    std::int64_t last_shot_ms;
  };
  void gun_sound(const Vec3f& at, float pitch);

  const Services services_;
  Random random_{1};
  std::unordered_map<int, Burst> bursts_;  // by the gunner's id
};

}  // namespace zrv
