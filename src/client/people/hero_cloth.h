// Capes, coat tails and aprons of heroes: they hang from the body and swing after it, and no leg comes
// through.
#pragma once

#include <vector>

#include "engine/anim/skeleton.h"

namespace zrv {

class HeroCloth : public Node3D {
 public:
  // Stands below the skeleton with these bones and moves those that cloth hangs on, in strands from above:
  // "cloth_0_0", "cloth_0_1", then "cloth_1_0"...
  explicit HeroCloth(const Bones& bones);

  std::string_view type_name() const override { return "HeroCloth"; }

 protected:
  std::unique_ptr<Node> copy_self() const override { return copy_as<HeroCloth>(); }
  void on_frame(double seconds) override;

 private:
  struct Joint {
    Vec3f rest;                                 // in the skeleton's space
    Vec3f at{0.0f}, speed{0.0f}, before{0.0f};  // in the world
  };
  struct Strand {
    std::vector<int> bones;
    std::vector<Joint> joints;  // one more than bones: the last is the cloth's end
    Vec3f out;                  // away from the body, in the skeleton's space
    Vec3f top{0.0f};            // where the body has taken it, in the world
  };
  struct Limb {
    int from, to;  // bones
    float radius;
  };
  struct Ball {
    Vec3f middle;
    float radius;
  };
  std::vector<Ball> legs_of(const Skeleton& skeleton, const Transform& body) const;
  void fall(const Transform& body, float seconds);
  void hold_together(const Transform& body);
  void settle(const Transform& body, const std::vector<Ball>& legs, float seconds);
  static void show(const Strand& strand, Skeleton& skeleton, const Transform& body);

  std::vector<Strand> strands_;
  std::vector<Limb> legs_;
  float time_ = 0.0f;
  bool hangs_ = false;  // whether the joints are where they were a frame ago
};

}  // namespace zrv
