// Hair, beards, caps and jewellery are made on the body that wears them: layers over its skin and simple
// bodies on its bones.
#pragma once

#include <functional>
#include <map>
#include <optional>
#include <string>

#include "client/people/hair_visuals.h"
#include "engine/anim/skeleton.h"
#include "engine/scene/mesh.h"

namespace zrv {

// So far above a surface at each place, in metres; where it is less than 0 there is nothing.
using Thickness = std::function<float(const Vec3f& at)>;
Surface layer_over(const Surface& under, const Thickness& thickness);

// Gathers what hangs on one bone. All of one finish becomes one mesh, so that jewellery costs few draw calls.
// Places are in the bone's space, in metres.
class WornPieces {
 public:
  struct Finish {
    float roughness = 0.8f, metallic = 0.0f;
    ZrvHairVisuals::Strands strands = ZrvHairVisuals::Strands::none;
    auto operator<=>(const Finish&) const = default;
  };

  // `under` is the skin or cloth below, as the body at rest has it.
  WornPieces(const Skeleton& skeleton, std::string bone, const Surface& under);

  void add(const MeshPtr& shape, const Color& color, const Finish& finish, const Transform& at);
  // A layer over what is below.
  void cover(const Color& color, const Finish& finish, const Thickness& thickness);
  // From one shoulder to the other around the neck, down to `low`.
  void add_chain(const Color& color, const Finish& finish, float radius, float low);
  // How far ahead the surface below is there; nothing beside it.
  std::optional<float> front(const Vec2f& at) const;

  // On a socket of its own, tagged "avatar_attachment". Nothing without pieces.
  void hang(Skeleton& skeleton) const;

 private:
  void append(const Surface& made, const Color& color, const Finish& finish, const Transform& at);

  std::string bone_;
  Surface under_;
  std::map<Finish, Surface> surfaces_;
};

}  // namespace zrv
