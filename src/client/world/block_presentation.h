// Finishes the block's scene: gives its playable buildings their facades.
#pragma once

#include <map>
#include <string>

#include "engine/resources/assets.h"
#include "engine/scene/material.h"
#include "engine/scene/node3d.h"

namespace zrv {

class ZrvBlockPresentation {
 public:
  // Adds to `scene`, an instance of the block's model.
  ZrvBlockPresentation(Node3D& scene, Assets& assets);

  // By name ("brick", "facade_trim"); one object for all that wear it.
  std::map<std::string, MaterialPtr, std::less<>> materials;

 private:
  void make_materials(Assets& assets);
  void add_facades(Node3D& scene);
  static void add_lettering(Node3D& scene);
  static void add_cables(Node3D& scene);
};

}  // namespace zrv
