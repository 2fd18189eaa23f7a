#include "client/quality/quality_profiles.h"

#include <gtest/gtest.h>

#include "engine/scene/mesh_node.h"
#include "engine/scene/scene_tree.h"
#include "engine/scene/shapes.h"

namespace zrv {
namespace {

class QualityProfiles : public testing::Test {
 protected:
  MeshNode& add_box(Node& parent, float size, const char* name = "Box") {
    return parent.add<MeshNode>(name, box_mesh(Vec3f(size)));
  }

  SceneTree tree;
  Stage& world = tree.root().add<Stage>("World");
  ZrvQualityProfiles profiles;
};

TEST_F(QualityProfiles, LeanRangesBySizeAndPutsEverythingBack) {
  const struct {
    float size, range;
  } cases[] = {{1.0f, 18.0f}, {5.0f, 32.0f}, {20.0f, 50.0f}, {40.0f, 0.0f}};
  std::vector<MeshNode*> boxes;
  for (const auto& c : cases) boxes.push_back(&add_box(world, c.size));
  auto& marker = add_box(world, 1.0f, "Marker");
  marker.draw_distance = 90.0f;
  auto& hand = add_box(world.add<Node3D>("FirstPersonHands"), 0.2f);
  auto& lamp = world.add<Light>("Lamp");
  world.environment->fog = {.on = true, .density = 0.01f};

  ASSERT_TRUE(profiles.apply(world, QualityTier::low, true));
  EXPECT_TRUE(profiles.lean_active());
  for (std::size_t i = 0; i < boxes.size(); ++i) EXPECT_EQ(boxes[i]->draw_distance, cases[i].range);
  EXPECT_EQ(marker.draw_distance, 90.0f);
  EXPECT_EQ(hand.draw_distance, 0.0f);
  EXPECT_EQ(lamp.fade_begin, 10.0f);
  EXPECT_FALSE(world.environment->glow.on);
  EXPECT_EQ(world.environment->fog.end, 45.0f);
  EXPECT_EQ(profiles.apply_lean(world), 0) << "all of them are known";

  ASSERT_TRUE(profiles.apply(world, QualityTier::medium, true));
  EXPECT_FALSE(profiles.lean_active());
  for (const MeshNode* box : boxes) {
    EXPECT_EQ(box->draw_distance, 0.0f);
    EXPECT_TRUE(box->cast_shadow);
  }
  EXPECT_EQ(lamp.fade_begin, 36.0f);
  EXPECT_TRUE(world.environment->glow.on);
  EXPECT_EQ(world.environment->fog.end, 0.0f);
  EXPECT_EQ(world.quality.detail, 2.0f);
}

TEST_F(QualityProfiles, LeanTakesInWhatComesLaterAndEndsWithItsWorld) {
  profiles.apply(world, QualityTier::low, true);
  auto& plain = add_box(world, 1.0f);
  auto& far = add_box(world, 1.0f);
  far.draw_distance = 70.0f;
  auto& gone = add_box(world, 1.0f);
  gone.free_now();
  EXPECT_EQ(plain.draw_distance, 0.0f);
  tree.free_marked();
  EXPECT_EQ(plain.draw_distance, 18.0f);
  EXPECT_EQ(far.draw_distance, 70.0f);

  const auto kept = world.take_out();
  EXPECT_FALSE(profiles.lean_active());
  EXPECT_EQ(plain.draw_distance, 0.0f);
}

TEST_F(QualityProfiles, TheLowTierDrawsTheFirstInstances) {
  auto& facade = world.add<Instances>("Facade", box_mesh(Vec3f(1.0f)));
  facade.instances.resize(14);
  facade.tags.set("zrv_low_instance_count", 10);
  EXPECT_TRUE(profiles.apply(world, QualityTier::low));
  EXPECT_EQ(facade.shown_count(), 10u);
  EXPECT_TRUE(profiles.apply(world, QualityTier::medium));
  EXPECT_EQ(facade.shown_count(), 14u);
  facade.tags.set("zrv_low_instance_count", 15);
  EXPECT_FALSE(profiles.apply(world, QualityTier::low, true));
  EXPECT_FALSE(profiles.lean_active());
}

}  // namespace
}  // namespace zrv
