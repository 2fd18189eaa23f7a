// The fire engine that answers a fire, with its siren, its crew and their water. Hidden while none is out.
#pragma once

#include <array>
#include <memory>

#include "client/played/played_match.h"
#include "client/played/smooth_tick.h"
#include "client/services.h"
#include "engine/anim/clip.h"
#include "engine/scene/light.h"
#include "engine/scene/mesh_node.h"
#include "engine/scene/particles.h"
#include "engine/sound/player.h"
#include "sim/hazards/environment.h"

namespace zrv {

class FireResponse : public Node3D {
 public:
  // All of it outlives the node, which stands in the world's origin.
  FireResponse(const Services& services, const ZrvMatch& match, std::shared_ptr<const ClipLibrary> clips);

  // Two seconds that join at their ends; made once.
  static SoundPtr siren_stream();

 protected:
  void on_frame(double seconds) override;

 private:
  using Truck = ZrvEnvironmentSim::Truck;
  using Firefighter = ZrvEnvironmentSim::Firefighter;
  struct Beacon {
    MeshNode* lamp;
    Light* light;
    float phase;
  };

  void add_beacon(const char* name, float phase, const Color& color);
  void come(const Truck& truck);
  void go();
  void drive(const Truck& truck, float seconds);
  void flash();
  void sound(TruckPhase phase, float seconds);
  void show_crew(const Truck& truck, float seconds);
  void act(Node3D& shown, const Firefighter& one, const Truck& truck, float seconds) const;
  void spray(const Node3D& nozzle, int id);

  const ZrvMatch& match_;
  Node3D& engine_;
  SoundPlayer3D& siren_;
  std::array<Beacon, 2> beacons_{};
  std::array<Node3D*, 2> crew_;  // in the match's order; a response has no more
  MeshNode& water_;
  Particles& steam_;
  Vec3f aim_{0.0f};
  SmoothTick smooth_tick_;
  SmoothPlace place_;  // of the engine
  float heading_ = 0.0f;
  float clock_ = 0.0f;
};

}  // namespace zrv
