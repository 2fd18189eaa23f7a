// What all bodies of a match share.
#pragma once

#include "client/weapons/gun_fx.h"
#include "engine/anim/clip.h"
#include "engine/resources/assets.h"
#include "engine/scene/mesh.h"

namespace zrv {

struct BodyKit {
  BodyKit(Assets& models, const ClipLibrary& movements, ZrvGunFx& guns);

  // All of them outlive the bodies.
  Assets& assets;
  const ClipLibrary& clips;
  ZrvGunFx& gun_fx;

  MeshPtr shade;      // the dark on the ground below somebody, facing up
  MaterialPtr xray;   // drawn over a body that is seen through walls
  int viewer_id = 0;  // of the fighter whose eyes the player looked out of last; 0: nobody's
};

}  // namespace zrv
