// Lamps and the sun. Only the sun throws shadows.
#pragma once

#include "engine/color.h"
#include "engine/scene/node3d.h"

namespace zrv {

class Light : public Node3D {
 public:
  enum class Kind { sun, omni, spot };  // sun and spot shine along -z

  explicit Light(std::string name = {}, Kind what = Kind::omni) : Node3D(std::move(name)), kind(what) {}

  Kind kind;
  Color color{};
  float energy = 1.0f;
  float range = 5.0f;   // metres; nothing beyond
  float angle = 45.0f;  // spot: degrees from the middle to the edge
  bool shadows = false;
  // The lamp fades out over `fade_length` metres beyond `fade_begin` from the camera; 0: never. The sun never
  // fades.
  float fade_begin = 0.0f;
  float fade_length = 0.0f;
  bool baked = false;  // lies already on the surfaces that have baked light, and is not added there

  Drawn drawn() const override { return Drawn::light; }
  std::string_view type_name() const override { return "Light"; }

 protected:
  std::unique_ptr<Node> copy_self() const override { return copy_as<Light>(); }
};

}  // namespace zrv
