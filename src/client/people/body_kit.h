// What all bodies of a match share.
#pragma once

#include "client/weapons/held_weapon.h"
#include "engine/anim/clip.h"
#include "engine/scene/mesh.h"

namespace zrv {

class ZrvFrameProfile;

// The dark on the ground below somebody, facing up. `darkest` is its middle; 1 is black.
MeshPtr make_shade(float darkest = 0.62f);

struct BodyKit {
  BodyKit(const ClipLibrary& movements, const HeldWeapon::Workshop& guns);

  // All of them outlive the bodies.
  const ClipLibrary& clips;
  HeldWeapon::Workshop workshop;

  MeshPtr bandana;
  MeshPtr shade;
  MaterialPtr xray;   // drawn over a body that is seen through walls
  int viewer_id = 0;  // of the player's fighter; 0: he has none yet

  ZrvFrameProfile* profile = nullptr;  // where bodies tell what they cost
};

}  // namespace zrv
