// Small bursts and streams: sparks, smoke, casings, moths. Each particle is a copy of the node's mesh; give
// it a material that faces the camera for flat ones.
#pragma once

#include <cstdint>
#include <vector>

#include "base/random.h"
#include "engine/scene/mesh_node.h"

namespace zrv {

class Particles : public Instances {
 public:
  struct Range {
    float low = 0.0f;
    float high = 0.0f;
  };
  struct Settings {
    int count = 8;
    float lifetime = 1.0f;       // seconds
    float explosiveness = 0.0f;  // 0: evenly over the lifetime, 1: all at once
    bool one_shot = false;       // ends after one round; then `finished` holds
    bool frees_itself = false;   // when finished
    float pre_run = 0.0f;        // seconds already passed when it is first seen
    bool local = false;          // particles move with the node
    float source_radius = 0.0f;  // born anywhere in a ball
    Vec3f source_box{0.0f};      // or in a box that reaches so far to each side
    Vec3f direction{0.0f, 1.0f, 0.0f};
    float spread = 45.0f;  // degrees around the direction; 180: everywhere
    Range speed{1.0f, 1.0f};
    Vec3f gravity{0.0f, -9.8f, 0.0f};
    Range damping{};  // m/s lost each second
    Range scale{1.0f, 1.0f};
    Range spin{};   // degrees a second, in the picture plane or about the particle's own axis
    Range orbit{};  // turns a second about the node's upright axis
    // Sizes over a particle's life, evenly spaced and mixed in between.
    std::vector<float> sizes{1.0f};
    std::vector<Color> colors{Color{}};
    std::vector<float> color_places{};  // 0 to 1, one for each colour, when they are not evenly spaced
  };

  // The particles start at once; where they wait for their moment call set_emitting(false), later restart().
  // Each node's fly otherwise than the last one's, unless it is given a seed.
  Particles(std::string name, MeshPtr particle, MaterialPtr worn, Settings settings, std::uint64_t seed = 0);

  const Settings& settings() const { return settings_; }
  void restart();  // from the beginning; what still flew is gone
  // A stream that is stopped lets its last particles live out.
  void set_emitting(bool emitting) { emitting_ = emitting; }
  bool finished() const { return !emitting_ && instances.empty(); }

  std::string_view type_name() const override { return "Particles"; }

 protected:
  std::unique_ptr<Node> copy_self() const override { return copy_as<Particles>(); }
  void on_enter() override;
  void on_frame(double seconds) override;

 private:
  struct Particle {
    Vec3f position, velocity, axis;
    float age = -1.0f;  // below 0: not born yet
    float scale = 1.0f, damping = 0.0f, spin = 0.0f, orbit = 0.0f, angle = 0.0f;
    bool done = false;
  };
  void start();
  void step(float seconds);
  void bear(Particle& particle);
  void move(Particle& particle, float seconds) const;
  void show();
  Color color_at(float part) const;
  float pick(const Range& range);
  Vec3f pick_direction();

  Settings settings_;
  Random random_;
  std::vector<Particle> particles_;
  bool emitting_ = true;
  bool started_ = false;
};

}  // namespace zrv
