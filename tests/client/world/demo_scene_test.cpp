#include "client/world/demo_scene.h"

#include <gtest/gtest.h>

#include "engine/scene/mesh_node.h"
#include "engine/scene/node3d.h"

namespace zrv {
namespace {

TEST(DemoScene, HidesTheBoardsWithBrands) {
  Node3D scene("Block");
  Node3D& street = scene.add<Node3D>("Street");
  const MeshNode& boards = street.add<MeshNode>("Batch_brands");
  const MeshNode& more = scene.add<MeshNode>("Batch_brands_2");
  const MeshNode& walls = scene.add<MeshNode>("Batch_walls");
  EXPECT_EQ(ZrvClientEdition::prepare_presentation(scene, false), 0);
  EXPECT_TRUE(boards.shown());
  EXPECT_EQ(ZrvClientEdition::prepare_presentation(scene, true), 2);
  EXPECT_FALSE(boards.shown() || more.shown());
  EXPECT_TRUE(walls.shown());
}

}  // namespace
}  // namespace zrv
