#include "client/world/ground_light.h"

#include <gtest/gtest.h>

#include "engine/resources/assets.h"
#include "engine/scene/light.h"
#include "engine/scene/mesh_node.h"

namespace zrv {
namespace {

TEST(GroundLight, LiesOnTheGroundInPlaceOfItsLamps) {
  const Resources files = shipped_resources();
  Assets assets(files);
  const ModelPtr block = assets.model("Art/Block01/BroxBlock.scn");
  ASSERT_TRUE(block);
  const auto scene = block->instance();
  lay_ground_light(*scene);
  EXPECT_FALSE(scene->find("GroundLight"));
  for (const Light* lamp : scene->all<Light>())
    EXPECT_EQ(lamp->baked, lamp->kind != Light::Kind::sun && lamp->name() != "NeonPAWN") << lamp->name();

  const MaterialPtr ground = scene->find<MeshNode>("Ground")->active_material(0);
  ASSERT_TRUE(ground->baked_light);
  const auto at = [&](float x, float z) {
    const Vec2f part =
        (Vec2f(x, z) - Vec2f(ground->baked_place)) * Vec2f(ground->baked_place.z, ground->baked_place.w);
    const Image& light = ground->baked_light->image();
    return light.color(static_cast<int>(part.x * static_cast<float>(light.width)),
                       static_cast<int>(part.y * static_cast<float>(light.height)));
  };
  EXPECT_LT(at(-30.9f, 5).a, 0.5f) << "beside a high wall";
  EXPECT_GT(at(0, 5).a, 0.8f) << "in the middle of the street";
  EXPECT_GT(at(0, 0.5f).r, at(-38, 22).r) << "below a lantern";

  Node3D bare("Bare");
  bare.add<Light>("Lamp");
  lay_ground_light(bare);
  EXPECT_FALSE(bare.find<Light>("Lamp")->baked)
      << "without the picture its lamps light the ground themselves";
}

}  // namespace
}  // namespace zrv
