// Text in the world, seen from near and from far.
#include "engine/scene/text3d.h"

#include "base/resources.h"
#include "engine/scene/mesh_node.h"
#include "engine/scene/shapes.h"
#include "tests/engine/render/gl_fixture.h"

namespace zrv {
namespace {

class Text3DGlTest : public GlTest {
 protected:
  Text3DGlTest() : GlTest(640, 360) {
    if (window) renderer = std::make_unique<Renderer>(*textures, &fonts);
    stage.quality.fxaa = false;
    stage.environment->background = Environment::Background::color;
    stage.environment->background_color = {0.1f, 0.1f, 0.14f};
    camera.fov = 60;
  }
  Text3D& add_text(const std::string& text, const Vec3f& at, float size = 40.0f) {
    auto& node = stage.add<Text3D>("Text", text);
    node.set_position(at);
    node.font.size = size;
    return node;
  }

  Resources files = shipped_resources();
  Fonts fonts{files};
};

TEST_F(Text3DGlTest, IsSeenWhereItShouldBe) {
  auto wall = plain_material({0, 0, 0});
  wall->lit = false;
  stage.add<MeshNode>("Wall", box_mesh({4, 4, 0.1f}), wall).set_position({0, 0, -3});
  const struct {
    const char* name;
    void (*change)(Text3D&);
    bool seen;
  } cases[] = {
      {"before the wall", [](Text3D&) {}, true},
      {"behind it", [](Text3D& t) { t.set_position({0, 0, -4}); }, false},
      {"through it", [](Text3D& t) { t.set_position({0, 0, -4}), t.depth_test = false; }, true},
      {"turned away, still facing the camera", [](Text3D& t) { t.set_rotation(3.14f); }, true},
      {"fixed, from behind", [](Text3D& t) { t.set_rotation(3.14f), t.facing = Material::Facing::fixed; },
       true},
      {"one-sided, from behind",
       [](Text3D& t) { t.set_rotation(3.14f), t.facing = Material::Facing::fixed, t.one_sided = true; },
       false},
      {"too far away", [](Text3D& t) { t.draw_distance = 1.5f; }, false},
      {"faded", [](Text3D& t) { t.transparency = 1.0f; }, false},
  };
  for (const auto& [name, change, seen] : cases) {
    auto& text = add_text("■", {0, 0, -2}, 120);
    change(text);
    EXPECT_EQ(brightness(draw("text3d-case").color(320, 180)) > 0.4f, seen) << name;
    text.free_now();
  }
}

TEST_F(Text3DGlTest, EdgesAreSharpHoweverNear) {
  for (const float distance : {0.3f, 1.0f, 4.0f}) {
    auto& text = add_text("I", {0, 0, -distance}, 72);
    const Image picture = draw("text3d-near");
    const float bright = brightness(picture.color(320, 180));
    EXPECT_GT(bright, 0.4f) << distance;
    int soft = 0;
    for (int x = 0; x < picture.width; ++x) {
      const float here = brightness(picture.color(x, 180));
      soft += here > 0.15f && here < bright - 0.05f;
    }
    EXPECT_LE(soft, 4) << distance;
    text.free_now();
  }
}

// For the eye; and however many they are, texts of a kind take one call.
TEST_F(Text3DGlTest, AStreetFullOfTextTakesFewCalls) {
  auto brick = plain_material({0.25f, 0.12f, 0.1f});
  brick->lit = false;
  stage.add<MeshNode>("Wall", box_mesh({16, 3, 0.1f}), brick).set_position({0, 1, -8});
  const int empty = (draw("text3d-empty"), renderer->counters().draws);

  auto& sign = add_text("JUNCTION RECORDS", {-1.5f, 1.5f, -7.9f}, 72);
  sign.font.face = Face::display;
  sign.pixel_size = 0.012f;
  sign.facing = Material::Facing::fixed;
  sign.color = Color::hex(0xdfd5ac);
  auto& tag = add_text("NIGHTSHIFT ▼ ◆ ⚠", {0, -0.5f, -3});
  tag.font.bold = true;
  tag.outline.width = 10;
  tag.color = Color::hex(0xffc845);
  auto& bubble = add_text("Nobody scratch my doors! Coming through, mind your toes.", {2.2f, 0.3f, -4}, 72);
  bubble.width = 520;
  bubble.pixel_size = 0.004f;
  bubble.outline.width = 18;
  for (int i = 0; i < 12; ++i)
    add_text("Player " + std::to_string(i),
             {-2 + 0.25f * static_cast<float>(i), -0.3f, -3.0f - static_cast<float>(i) * 0.4f})
        .outline.width = 8;
  draw("text3d");
  EXPECT_EQ(renderer->counters().draws, empty + 1);
}

}  // namespace
}  // namespace zrv
