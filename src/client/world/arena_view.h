// What is seen of a match's arena: the map's scene, or its solid pieces as plain coloured boxes where it has
// none.
#pragma once

#include "engine/resources/assets.h"
#include "engine/scene/node3d.h"
#include "sim/map/arena.h"

namespace zrv {

// The walls that nobody sees through, as a Stage takes them.
std::vector<Transform> opaque_walls(const ZrvArena& arena);

class ArenaView : public Node3D {
 public:
  ArenaView(const ZrvArena& arena, Assets& assets);

 private:
  void add_pieces(const ZrvArena& arena);
};

}  // namespace zrv
