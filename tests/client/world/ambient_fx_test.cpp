#include "client/world/ambient_fx.h"

#include <gtest/gtest.h>

#include "engine/scene/particles.h"
#include "engine/scene/scene_tree.h"
#include "engine/scene/shapes.h"
#include "tests/client/services.h"

namespace zrv {
namespace {

class AmbientFx : public testing::Test {
 protected:
  TestServices services;
  SceneTree tree;
  ZrvAmbientFx& shown = tree.root().add<ZrvAmbientFx>(services.all);
};

TEST_F(AmbientFx, EachBindingTakesThePlaceOfTheLast) {
  shown.bind({}, nullptr);
  shown.bind({.steam = {{1, 0, 2}}, .moths = {}}, nullptr);
  const auto swarms = shown.all<Particles>();
  ASSERT_EQ(swarms.size(), 1u);
  EXPECT_EQ(swarms[0]->transform.origin, Vec3f(1, 0, 2));
}

TEST_F(AmbientFx, TheSignFlickersAloneAndIsNeverDarkForLong) {
  const MaterialPtr neon = plain_material({});
  Node3D block("Block");
  auto& sign = block.add<MeshNode>("Neon_PAWN", box_mesh(Vec3f(1.0f)), neon);
  auto& far_light = block.add<Light>("FarLight");
  far_light.set_position({5, 0, 0});
  auto& light = block.add<Light>("Light");
  light.set_position({1, 0, 0});
  shown.bind({}, &block);
  int dark = 0, flips = 0;
  bool was_lit = true;
  for (int i = 0; i < 20'000; ++i) {
    tree.frame(0.02);
    const bool lit = light.shown();
    EXPECT_EQ(sign.material->emission_energy > 1.0f, lit);
    flips += lit != was_lit;
    dark += !lit;
    was_lit = lit;
  }
  EXPECT_GT(flips, 20);
  EXPECT_LT(dark, 10'000);
  EXPECT_TRUE(far_light.shown());
  EXPECT_EQ(neon->emission_energy, 1.0f) << "others wear it, too";
}

}  // namespace
}  // namespace zrv
