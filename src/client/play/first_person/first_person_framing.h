// Arms and a weapon as a still picture shows them from the eye, by weapon and field of view.
#pragma once

#include <optional>
#include <string_view>

#include "engine/scene/node3d.h"
#include "sim/rules/gear.h"

namespace zrv::ZrvFirstPersonFraming {

struct Profile {
  Transform arms, weapon;      // before a camera at the origin
  std::string_view animation;  // how the name of the pose's clip ends
  float pose_time;             // seconds into it
  float field_of_view;         // degrees, from top to bottom
};

// Nothing for special weapons, and for views narrower than 60 or wider than 90 degrees.
std::optional<Profile> profile(Slot role, float fov = 75.0f);

// Places both and holds the pose. False, with nothing changed, without a profile or a clip for it below
// `arms`.
bool apply_to(Node3D* arms, Node3D* weapon, Slot role, float fov = 75.0f);

}  // namespace zrv::ZrvFirstPersonFraming
