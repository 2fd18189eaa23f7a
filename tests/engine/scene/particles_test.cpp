#include "engine/scene/particles.h"

#include <gtest/gtest.h>

#include "engine/scene/scene_tree.h"
#include "engine/scene/shapes.h"

namespace zrv {
namespace {

class ParticlesTest : public testing::Test {
 protected:
  Particles& add(Particles::Settings settings) {
    return tree.root().add<Particles>("Sparks", quad_mesh({1, 1}), glow_material({1, 1, 1}),
                                      std::move(settings));
  }
  void pass(double seconds) {
    for (double t = 0; t < seconds - 1e-9; t += 0.05) {
      tree.frame(0.05);
      tree.free_marked();
    }
  }
  SceneTree tree;
};

TEST_F(ParticlesTest, ABurstFliesFadesAndFreesItself) {
  const NodeRef<Particles> burst = &add({.count = 20,
                                         .lifetime = 0.5f,
                                         .explosiveness = 1,
                                         .one_shot = true,
                                         .frees_itself = true,
                                         .spread = 10,
                                         .speed = {4, 4},
                                         .gravity = Vec3f(0.0f),
                                         .colors = {{1, 1, 1, 1}, {1, 1, 1, 0}}});
  pass(0.05);
  ASSERT_EQ(burst->instances.size(), 20u);
  pass(0.2);
  for (const Instances::Instance& spark : burst->instances) {
    EXPECT_NEAR(glm::length(spark.transform.origin), 1.0f, 0.01f);
    EXPECT_GT(spark.transform.origin.y, 0.9f) << "within the cone";
    EXPECT_NEAR(spark.color.a, 0.5f, 0.11f);
  }
  pass(0.4);
  EXPECT_FALSE(burst);
}

TEST_F(ParticlesTest, AStreamGoesOnUntilItIsStopped) {
  Particles& steam = add({.count = 10, .lifetime = 1, .pre_run = 1.5f});
  EXPECT_FALSE(steam.finished());
  pass(0.05);
  EXPECT_EQ(steam.instances.size(), 10u) << "it has been running";
  pass(3);
  EXPECT_EQ(steam.instances.size(), 10u);
  steam.set_emitting(false);
  pass(1.1);
  EXPECT_TRUE(steam.finished());
}

TEST_F(ParticlesTest, ShowAtOnceWhereTheyWerePut) {
  Particles& steam =
      add({.count = 10, .lifetime = 1, .pre_run = 1.5f, .speed = {0, 0}, .gravity = Vec3f(0.0f)});
  steam.set_position({3, 0, 0});
  tree.free_marked();  // the end of the frame in which it came
  ASSERT_EQ(steam.instances.size(), 10u);
  for (const Instances::Instance& puff : steam.instances)
    EXPECT_NEAR((steam.world_transform() * puff.transform).origin.x, 3.0f, 1e-4f);
}

TEST_F(ParticlesTest, ColoursMayStandAnywhereInTheLife) {
  Particles& trail = add({.count = 1,
                          .lifetime = 2,
                          .explosiveness = 1,
                          .colors = {{1, 0, 0}, {0, 1, 0}, {0, 1, 0, 0}},
                          .color_places = {0, 0.2f, 1}});
  pass(0.2);
  EXPECT_NEAR(trail.instances.at(0).color.g, 0.5f, 0.01f);
  pass(1);
  EXPECT_NEAR(trail.instances.at(0).color.a, 0.5f, 0.01f);
}

TEST_F(ParticlesTest, WaitsForItsMoment) {
  Particles& smoke = add({.count = 4, .lifetime = 0.5f, .explosiveness = 1, .one_shot = true});
  smoke.set_emitting(false);
  pass(0.1);
  EXPECT_TRUE(smoke.finished());
  smoke.restart();
  pass(0.1);
  EXPECT_EQ(smoke.instances.size(), 4u);
}

TEST_F(ParticlesTest, OnlyLocalParticlesMoveWithTheNode) {
  for (const bool local : {false, true}) {
    Particles& smoke =
        add({.count = 1, .explosiveness = 1, .local = local, .speed = {0, 0}, .gravity = Vec3f(0.0f)});
    pass(0.05);
    smoke.set_position({5, 0, 0});
    pass(0.05);
    const Vec3f at = (smoke.world_transform() * smoke.instances.at(0).transform).origin;
    EXPECT_NEAR(at.x, local ? 5.0f : 0.0f, 1e-4f);
  }
}

}  // namespace
}  // namespace zrv
