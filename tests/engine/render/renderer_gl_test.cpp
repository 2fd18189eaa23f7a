#include "engine/render/renderer.h"

#include <gtest/gtest.h>

#include "engine/scene/light.h"
#include "engine/scene/mesh_node.h"
#include "engine/scene/shapes.h"
#include "tests/engine/render/gl_fixture.h"

namespace zrv {
namespace {

class RendererGlTest : public GlTest {
 protected:
  RendererGlTest() {
    stage.quality.fxaa = false;
    stage.environment->background = Environment::Background::color;
  }
};

TEST_F(RendererGlTest, Street) {
  stage.quality = {};
  stage.environment->background = Environment::Background::sky;
  stage.environment->fog.on = true;
  stage.environment->glow.on = true;
  camera.transform = Transform::looking({6, 2.2f, 10}, {0, 1, 0});
  stage.add<MeshNode>("Ground", box_mesh({60, 1, 60}), plain_material({0.25f, 0.25f, 0.28f}, 0, 0.35f))
      .set_position({0, -0.5f, 0});
  for (int i = 0; i < 6; ++i) {
    auto& house = stage.add<MeshNode>("House", box_mesh({5, 4.0f + static_cast<float>(i % 3) * 2, 5}),
                                      plain_material({0.6f, 0.35f, 0.28f}));
    house.set_position({-15.0f + static_cast<float>(i) * 6.0f, 2, -8});
    auto& lamp = stage.add<Light>("Lamp");
    lamp.set_position({-15.0f + static_cast<float>(i) * 6.0f, 3, -3});
    lamp.color = {1, 0.75f, 0.45f};
    lamp.energy = 3;
    lamp.range = 8;
    auto bulb = plain_material({1, 1, 1});
    bulb->emission = {1, 0.8f, 0.5f};
    bulb->emission_energy = 5;
    stage.add<MeshNode>("Bulb", sphere_mesh(0.12f, 0.24f), bulb).set_position(lamp.transform.origin);
  }
  stage.add<MeshNode>("Ball", sphere_mesh(1, 2), plain_material({0.9f, 0.9f, 0.9f}, 1, 0.2f))
      .set_position({2, 1, 2});
  stage.add<MeshNode>("Tube", cylinder_mesh(0.3f, 0.6f, 2), plain_material({0.2f, 0.6f, 0.9f}))
      .set_position({-1, 1, 3});
  stage.add<MeshNode>("Ring", torus_mesh(0.6f, 1), plain_material({0.9f, 0.7f, 0.1f}))
      .set_position({4, 0.3f, 5});
  stage.add<MeshNode>("Roof", prism_mesh({2, 1, 2}), plain_material({0.5f, 0.7f, 0.3f}))
      .set_position({-4, 0.5f, 3});
  auto& moon = stage.add<Light>("Moon", Light::Kind::sun);
  moon.color = {0.6f, 0.7f, 1};
  moon.energy = 0.8f;
  moon.shadows = true;
  moon.look_at({-1, -2, -1});
  draw("street");
}

}  // namespace
}  // namespace zrv
