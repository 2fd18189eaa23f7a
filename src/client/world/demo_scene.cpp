#include "client/world/demo_scene.h"

#include "engine/scene/mesh_node.h"

namespace zrv::ZrvClientEdition {

int prepare_presentation(Node& presentation, bool demo) {
  int hidden = 0;
  if (!demo) return hidden;
  for (const char* name : {"Batch_brands", "Batch_brands_*"}) {
    for (MeshNode* board : presentation.all<MeshNode>(name)) {
      board->hide();
      ++hidden;
    }
  }
  return hidden;
}

}  // namespace zrv::ZrvClientEdition
