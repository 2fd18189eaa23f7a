#include "engine/render/renderer.h"

#include <algorithm>
#include <cmath>

#include <gtest/gtest.h>

#include "base/resources.h"
#include "engine/anim/skeleton.h"
#include "engine/gl/device.h"
#include "engine/scene/light.h"
#include "engine/scene/mesh_node.h"
#include "engine/scene/panorama.h"
#include "engine/scene/reflected.h"
#include "engine/scene/shapes.h"
#include "engine/ui/drawn_picture.h"
#include "tests/engine/anim/arm.h"
#include "tests/engine/render/gl_fixture.h"

namespace zrv {
namespace {

// A dark room, looked into along -z; the picture is 320 x 180.
class RendererGlTest : public GlTest {
 protected:
  RendererGlTest() {
    stage.quality.fxaa = false;
    stage.environment->background = Environment::Background::color;
    stage.environment->ambient_energy = 0;
    stage.environment->reflection_energy = 0;
  }
  MeshNode& add_box(const Vec3f& at, const Vec3f& size, MaterialPtr worn) {
    auto& node = stage.add<MeshNode>("Box", box_mesh(size), std::move(worn));
    node.set_position(at);
    return node;
  }
  static MaterialPtr shining(const Color& color, float energy = 1.0f) {
    auto made = plain_material({0, 0, 0});
    made->emission = color;
    made->emission_energy = energy;
    return made;
  }
};

TEST_F(RendererGlTest, ALampLightsWhatIsNearAndFacesIt) {
  add_box({0, 0, -6}, {20, 8, 0.1f}, plain_material({1, 1, 1}));
  auto& lamp = stage.add<Light>("Lamp");
  lamp.set_position({-3, 0, -5});
  lamp.range = 3;
  lamp.energy = 2;
  const Image picture = draw("lamp");
  EXPECT_GT(brightness(picture.color(85, 90)), 0.4f);
  EXPECT_LT(brightness(picture.color(250, 90)), 0.02f) << "out of its range";
  lamp.set_position({-3, 0, -7});
  EXPECT_LT(brightness(draw("lamp-behind").color(85, 90)), 0.02f);
}

TEST_F(RendererGlTest, TheMoonStandsStillForWhoWalks) {
  Environment& e = *stage.environment;
  e.background = Environment::Background::sky;
  e.heavens.moon_energy = 4;
  e.heavens.to_moon = {0, 0, -1};
  camera.fov = 8;
  const Image here = draw("moon");
  int most = 0;
  for (int step = 1; step < 5; ++step) {
    camera.set_position(Vec3f(11.3f, 0.4f, -7.7f) * static_cast<float>(step));
    const Image there = draw("moon-elsewhere");
    for (std::size_t i = 0; i < here.pixels.size(); ++i)
      most = std::max(most, std::abs(here.pixels[i] - there.pixels[i]));
  }
  EXPECT_GT(brightness(here.color(160, 90)), 0.5f);
  EXPECT_LT(most, 4);
}

TEST_F(RendererGlTest, MeasuresTheDevice) {
  if (!device_has("GL_EXT_disjoint_timer_query")) GTEST_SKIP() << "it does not tell";
  renderer->measures_device = true;
  for (int i = 0; i < 8; ++i) draw("timed");
  EXPECT_GT(renderer->counters().gpu_ms, 0.0);
}

TEST_F(RendererGlTest, WhatIsBeforeAllReachesIntoNoWall) {
  add_box({0, 0, -2}, {20, 8, 0.1f}, shining({1, 0, 0}));
  auto& hands = camera.add<Node3D>("Hands");
  auto& far_part = hands.add<MeshNode>("Far", box_mesh({0.5f, 0.5f, 0.1f}), shining({0, 1, 0}));
  far_part.set_position({0, 0, -3});
  EXPECT_GT(draw("in-the-wall").color(160, 90).r, 0.5f);
  hands.before_all = true;
  EXPECT_GT(draw("before-the-wall").color(160, 90).g, 0.5f);
  // Among themselves the nearer part hides the farther one.
  hands.add<MeshNode>("Near", box_mesh({0.2f, 0.2f, 0.1f}), shining({0, 0, 1})).set_position({0, 0, -1});
  EXPECT_GT(draw("near-before-far").color(160, 90).b, 0.5f);
}

TEST_F(RendererGlTest, TheSunThrowsShadows) {
  camera.transform = Transform::looking({0, 6, 6}, {0, 0, 0});
  add_box({0, -0.5f, 0}, {20, 1, 20}, plain_material({0.7f, 0.7f, 0.7f}));
  add_box({0, 2, 0}, {2, 0.2f, 2}, plain_material({0.7f, 0.7f, 0.7f}));
  auto& sun = stage.add<Light>("Sun", Light::Kind::sun);
  sun.energy = 1.5f;
  sun.shadows = true;
  sun.look_at({3, -3, 0});
  const Image with = draw("sun-shadow");
  sun.shadows = false;
  const Image without = draw("sun-no-shadow");
  // The plate's shadow falls two metres to the right of it.
  EXPECT_LT(brightness(with.color(200, 96)), 0.3f * brightness(without.color(200, 96)));
  EXPECT_NEAR(brightness(with.color(60, 120)), brightness(without.color(60, 120)), 0.02f);
}

TEST_F(RendererGlTest, AGroundMayShowNothingButShadow) {
  camera.transform = Transform::looking({0, 6, 6}, {0, 0, 0});
  stage.environment->background_color = {0.8f, 0.8f, 0.8f};
  stage.add<MeshNode>("Ground", quad_mesh({20, 20}, true), shadow_material(0.85f));
  auto& lamp = stage.add<Light>("Lamp");
  lamp.set_position({4, 3, -3});
  lamp.color = {1, 0.6f, 0.2f};
  lamp.range = 12;
  lamp.energy = 8;
  add_box({0, 2, 0}, {2, 0.2f, 2}, plain_material({0.7f, 0.7f, 0.7f}));
  auto& sun = stage.add<Light>("Sun", Light::Kind::sun);
  sun.shadows = true;
  sun.look_at({3, -3, 0});
  const Image picture = draw("shadow-only");
  const float open = brightness(picture.color(60, 120));
  EXPECT_GT(open, 0.5f);
  const Color dark = picture.color(200, 96);
  EXPECT_LT(brightness(dark), 0.5f * open);
  EXPECT_EQ(dark.r, dark.b) << "lamps don't colour it";
}

// Beside the horizon a single pixel has the floor's picture in it thousands of times.
TEST_F(RendererGlTest, AFloorSeenFromItsEdgeIsDrawnAtOnce) {
  textures = std::make_unique<GlTextures>(false);
  renderer = std::make_unique<Renderer>(*textures);
  Image white(2048, 2048, 4);
  std::ranges::fill(white.pixels, std::uint8_t{255});
  auto worn = shining({0, 1, 0});
  worn->emission_texture = std::make_shared<Texture>(white, Texture::Options{.repeat = true});
  stage.add<MeshNode>("Floor", quad_mesh({200, 200}, true), worn).set_position({0, -0.1f, 0});
  const float half_pixel = std::tan(glm::radians(camera.fov) / 2) / 180;
  camera.transform = Transform::looking({0, 0, 0}, {0.6f, 0.999f * half_pixel, -0.8f});
  EXPECT_GT(draw("from-its-edge").color(160, 92).g, 0.5f);
}

TEST_F(RendererGlTest, BrightThingsGlow) {
  add_box({0, 0, -4}, {0.5f, 0.5f, 0.5f}, shining({1, 0.8f, 0.5f}, 8));
  EXPECT_LT(brightness(draw("glow-off").color(190, 90)), 0.01f);
  stage.environment->glow.on = true;
  EXPECT_GT(brightness(draw("glow").color(190, 90)), 0.03f);
}

TEST_F(RendererGlTest, OverlaysShowThroughWalls) {
  add_box({0, 0, -4}, {4, 4, 0.1f}, plain_material({0.1f, 0.1f, 0.1f}));
  auto& hidden = add_box({0, 0, -6}, {1, 1, 1}, plain_material({0.5f, 0.5f, 0.5f}));
  EXPECT_LT(draw("behind-wall").color(160, 90).r, 0.05f);
  auto red = glow_material({1, 0.1f, 0.1f});
  red->depth_test = false;
  hidden.overlay = red;
  const Color seen = draw("through-wall").color(160, 90);
  EXPECT_GT(seen.r, 0.5f);
  EXPECT_LT(seen.b, 0.5f * seen.r);
}

TEST_F(RendererGlTest, ShadersOfOurOwnSeeTheirValues) {
  const auto shader = std::make_shared<Shader>(Shader{"halves",
                                                      R"(
void shade(inout Surface s) {
  if (rest_position.x > 0.25) discard;
  s.emission = rest_position.x < 0.0 ? left_color.rgb : vec3(0.0, 0.0, 1.0);
})",
                                                      {{"left_color", Color{1, 1, 1}}}});
  auto made = shader_material(shader);
  made->set("left_color", Color{1, 0, 0});
  add_box({0, 0, -2}, {1, 1, 1}, made);
  const Image picture = draw("own-shader");
  EXPECT_GT(picture.color(130, 90).r, 0.5f);
  EXPECT_GT(picture.color(170, 90).b, 0.5f);
  EXPECT_LT(brightness(picture.color(205, 90)), 0.05f) << "discarded";
}

TEST_F(RendererGlTest, MaterialsOfOneShaderKeepTheirValuesApart) {
  const auto shader = std::make_shared<Shader>(Shader{"values",
                                                      R"(
void shade(inout Surface s) { s.emission = strength * texture(pattern, uv).rgb * instance_value.rgb; })",
                                                      {{"strength", 1.0f}, {"pattern", TexturePtr()}}});
  const auto plain = shader_material(shader), dark = shader_material(shader);
  for (const MaterialPtr& m : {plain, dark}) m->color = {0, 0, 0};
  dark->set("strength", 0);
  add_box({-1, 0, -3}, {0.5f, 0.5f, 0.1f}, dark).instance_value = Vec4f(1.0f);
  add_box({0, 0, -4}, {0.5f, 0.5f, 0.1f}, plain).instance_value = {1, 0, 0, 0};
  add_box({1, 0, -4}, {0.5f, 0.5f, 0.1f}, plain).instance_value = {0, 1, 0, 0};
  const Image picture = draw("shader-values");
  EXPECT_LT(brightness(picture.color(121, 90)), 0.05f);
  EXPECT_GT(picture.color(160, 90).r, 0.5f)
      << "what is not set is as the shader says, and no picture is white";
  EXPECT_GT(picture.color(189, 90).g, picture.color(189, 90).r + 0.2f);
}

TEST_F(RendererGlTest, WhatIsNoNumberIsDark) {
  const auto faulty = shader_material(std::make_shared<Shader>(
      Shader{"faulty", "void shade(inout Surface s) { s.albedo = vec3(none / none); }", {{"none", 0.0f}}}));
  faulty->lit = false;
  add_box({0, 0, -2}, {1, 1, 0.1f}, faulty);
  EXPECT_LT(brightness(draw("no-number").color(160, 90)), 0.05f);
}

// Painting programs save roughness and the like in one channel; in the red one alone walls would be mirrors.
TEST_F(RendererGlTest, PicturesOfOneChannelAreGrey) {
  Image half(1, 1, 1);
  half.pixels = {128};
  auto worn = plain_material({1, 1, 1});
  worn->lit = false;
  worn->texture = std::make_shared<Texture>(half, Texture::Options{.repeat = true});
  add_box({0, 0, -2}, {1, 1, 0.1f}, worn);
  const Color seen = draw("grey").color(160, 90);
  EXPECT_GT(seen.r, 0.2f);
  EXPECT_NEAR(seen.b, seen.r, 0.02f);
}

// Between corners that face opposite ways, as simplified meshes have them, normals are short or none.
TEST_F(RendererGlTest, PicturesLaidOnByPlaceReachAcrossSharpBends) {
  Image half(1, 1, 1);
  half.pixels = {128};
  auto worn = plain_material({1, 1, 1});
  worn->lit = false;
  worn->texture = std::make_shared<Texture>(half, Texture::Options{.repeat = true});
  worn->triplanar = Material::Triplanar::object;
  Surface bent = box_mesh({1, 1, 0.1f})->surfaces[0];
  for (Vertex& v : bent.vertices) v.normal = {v.position.x < 0 ? -1 : 1, 0, 0};
  stage.add<MeshNode>("Bend", std::make_shared<Mesh>(std::move(bent)), worn).set_position({0, 0, -2});
  const Image picture = draw("bend");
  EXPECT_NEAR(brightness(picture.color(160, 90)), brightness(picture.color(130, 90)), 0.02f);
}

TEST_F(RendererGlTest, ChromeMirrorsThePictureAround) {
  stage.environment->reflection_energy = 1;
  stage.environment->mirrored =
      make_panorama([](const Vec3f& d) { return d.x < 0 ? Vec3f(0.5f, 0, 0) : Vec3f(0, 0.5f, 0); });
  const auto chrome = plain_material({1, 1, 1}, 1, 0.1f);
  add_box({-0.5f, 0, -3}, {0.8f, 1, 0.01f}, chrome).set_rotation(-0.5f);
  add_box({0.5f, 0, -3}, {0.8f, 1, 0.01f}, chrome).set_rotation(0.5f);
  const Image picture = draw("chrome");
  const Color left = picture.color(134, 90), right = picture.color(186, 90);
  EXPECT_GT(left.r, left.g + 0.2f);
  EXPECT_GT(right.g, right.r + 0.2f) << "what stands to the right is seen on the right";
}

TEST_F(RendererGlTest, WetGroundMirrorsTheStreet) {
  camera.transform = Transform::looking({0, 2, 6}, {0, 0, -2});
  stage.environment->reflection_energy = 1;
  auto wet = plain_material({0.1f, 0.1f, 0.1f}, 0, 0.1f);
  Image open_sky(1, 1, 4);
  open_sky.pixels = {0, 0, 0, 255};
  wet->baked_light = std::make_shared<Texture>(open_sky, Texture::Options{});
  stage.add<MeshNode>("Ground", quad_mesh({40, 40}, true), wet);
  const Image dark = draw("wet-without");
  const auto stands_at = [](float x) {
    return Instances::Instance{Transform({x, 1, -4}, NO_ROTATION, {1, 2, 1})};
  };
  add_reflection(stage, {stands_at(-2)}, {1, 0, 0});
  const Image picture = draw("wet");
  const Vec2i image(137, 88);  // where it stands on its head
  EXPECT_GT(picture.color(image.x, image.y).r, dark.color(image.x, image.y).r + 0.2f);
  const Color aside = picture.color(320 - image.x, image.y), before = dark.color(320 - image.x, image.y);
  EXPECT_NEAR(aside.r, before.r, 0.02f);
  EXPECT_NEAR(picture.color(image.x, 62).r, dark.color(image.x, 62).r, 0.02f) << "nobody sees the box itself";
}

// A box that hangs on the hand of the arm.
MeshPtr make_glove(const MaterialPtr& worn) {
  Surface cloth = box_mesh({0.5f, 0.5f, 0.5f})->surfaces[0];
  for (Vertex& v : cloth.vertices) v.position.y += 3;
  cloth.skin.assign(cloth.vertices.size(), {.bones = {0}});
  cloth.material = worn;
  auto mesh = std::make_shared<Mesh>(std::move(cloth));
  mesh->skin = std::make_shared<Skin>(Skin{{"Hand"}, {Transform(Vec3f(0, -3, 0))}});
  return mesh;
}

TEST_F(RendererGlTest, ShadersTurnDirectionsAsBonesAndNodesDo) {
  const auto worn = shader_material(std::make_shared<Shader>(Shader{"directions", R"(
void shade(inout Surface s) {
  s.albedo = vec3(0.0);
  s.emission = distance(to_world(rest_normal), s.normal) < 0.05 ? vec3(0.0, 1.0, 0.0) : vec3(1.0, 0.0, 0.0);
})"}));
  auto& arm = stage.add<Skeleton>("Arm", make_arm());
  arm.set_position({0, -3, -5});
  arm.set_rotation(0.7f);
  arm.set_animated(2, BonePose(Transform({0, 1, 0}, bend(30))));
  arm.add<MeshNode>("Glove", make_glove(worn));
  auto& box = add_box({1, 0, -4}, {0.5f, 0.5f, 0.5f}, worn);
  box.set_rotation(0.5f, 0.5f);
  box.set_scale({1, 1, 1.5f});
  const Image picture = draw("directions");
  for (const int x : {160, 190}) EXPECT_GT(picture.color(x, 90).g, 0.5f) << x;
}

TEST_F(RendererGlTest, SkinsFollowTheirBones) {
  const MeshPtr mesh = make_glove(shining({1, 1, 1}));
  auto& arm = stage.add<Skeleton>("Arm", make_arm());
  arm.set_position({0, -3, -5});
  arm.add<MeshNode>("Glove", mesh);
  EXPECT_GT(brightness(draw("skin-rest").color(160, 90)), 0.5f);
  BonePose turned = arm.animated(0);
  turned.rotation = bend(-90);
  arm.set_animated(0, turned);
  const Image picture = draw("skin-bent");
  EXPECT_LT(brightness(picture.color(160, 90)), 0.05f);
  EXPECT_GT(brightness(picture.color(160 + 47, 90 + 47)), 0.5f) << "two metres to the right and down";
}

TEST_F(RendererGlTest, PreparedThingsAppearWithoutNewShaders) {
  auto& sun = stage.add<Light>("Sun", Light::Kind::sun);
  sun.shadows = true;
  add_box({0, 0, -9}, {1, 1, 1}, plain_material({1, 1, 1}));
  auto& arm = stage.add<Skeleton>("Arm", make_arm());
  arm.set_position({0, -3, -5});
  arm.add<MeshNode>("Glove", make_glove(shining({0.2f, 0.2f, 0.2f})));
  draw("before-shot");

  const auto effects = std::make_unique<Node3D>("Effects");
  effects->hide();
  const auto add = [&](const MeshPtr& mesh, const MaterialPtr& worn) -> MeshNode& {
    return effects->add<MeshNode>("Effect", mesh, worn);
  };
  const MeshPtr box = box_mesh({1, 1, 1});
  add(box, glow_material({1, 1, 0}));
  add(box, shadow_material(0.5f));
  add(box, shining({1, 0, 0})).transparency = 0.5f;
  add(box, plain_material({1, 1, 1}, 1, 0.1f)).overlay =
      glow_material({1, 0, 0}, std::make_shared<Texture>(Image(1, 1, 4), Texture::Options{}));
  add(make_glove(nullptr), glow_material({1, 1, 1}));
  int frames = 1;
  while (!renderer->prepare(*effects, stage)) ++frames;
  EXPECT_GT(frames, 2) << "a few in each";

  effects->show();
  effects->set_position({0, 0, -5});
  arm.adopt(effects->copy());
  draw("shot");
  EXPECT_EQ(renderer->counters().new_shaders, 0);
}

TEST_F(RendererGlTest, AStageOfItsOwnIsAPictureForOthers) {
  auto& preview = stage.add<Stage>("Preview", 64, 64);
  preview.environment->background = Environment::Background::color;
  preview.environment->background_color = {0, 0.5f, 0};
  preview.add<Camera>("Camera").make_current();
  preview.add<MeshNode>("Lid", box_mesh({9, 4, 0.1f}), shining({0, 0, 0.6f})).set_position({0, 4, -3});
  auto screen = plain_material({1, 1, 1});
  screen->lit = false;
  screen->texture = preview.picture();
  add_box({0, 0, -2}, {1, 1, 0.1f}, screen);
  const Color seen = draw("screen").color(160, 90);
  EXPECT_GT(seen.g, 0.2f);
  EXPECT_LT(seen.r, 0.7f * seen.g);
  const Color above = draw("screen").color(160, 60);
  EXPECT_GT(above.b, above.g) << "up is up";
}

// Half-clear white, shown over white, is white.
TEST_F(RendererGlTest, APreviewWithoutBackgroundLeavesNoDarkRims) {
  auto white = plain_material({1, 1, 1});
  white->lit = false;
  auto glass = std::make_shared<Material>(*white);
  glass->blend = Material::Blend::alpha;
  glass->color.a = 0.5f;
  auto& preview = stage.add<Stage>("Preview", 64, 64);
  preview.quality.fxaa = false;
  preview.environment->background = Environment::Background::clear;
  preview.add<Camera>("Camera").make_current();
  preview.add<MeshNode>("Pane", box_mesh({1, 9, 0.1f}), glass).set_position({-0.5f, 0, -2});
  auto screen = std::make_shared<Material>(*white);
  screen->blend = Material::Blend::alpha;
  screen->texture = preview.picture();
  add_box({0, 0, -2.2f}, {4, 2, 0.1f}, white);
  add_box({0, 0, -2}, {1, 1, 0.1f}, screen);
  const Image picture = draw("clear-preview");
  const float wall = brightness(picture.color(60, 90));
  EXPECT_NEAR(brightness(picture.color(145, 90)), wall, 0.06f) << "through the pane";
  EXPECT_NEAR(brightness(picture.color(185, 90)), wall, 0.02f) << "through nothing";
}

TEST_F(RendererGlTest, ACanvasBecomesAPicture) {
  const Resources files = shipped_resources();
  const Fonts fonts(files);
  renderer = std::make_unique<Renderer>(*textures, &fonts);
  auto& phone = stage.add<DrawnPicture>("Screen", 64, 64, [](Canvas& canvas) {
    canvas.rect({{0, 0}, {64, 32}}, {0.8f, 0, 0});
    canvas.rect({{0, 32}, {64, 32}}, {0, 0, 0.8f});
  });
  auto glass = plain_material({1, 1, 1});
  glass->lit = false;
  glass->texture = phone.picture();
  add_box({0, 0, -2}, {1, 1, 0.1f}, glass);
  const Image picture = draw("phone");
  EXPECT_GT(picture.color(160, 70).r, 0.4f) << "up is up";
  EXPECT_GT(picture.color(160, 110).b, 0.4f);

  int times = 0;
  stage.add<DrawnPicture>("Off", 64, 64, [&](Canvas&) { ++times; }).drawing = false;
  draw("phone");
  draw("phone");
  EXPECT_EQ(times, 1) << "or the device would be made ready for it in the middle of a match";
}

}  // namespace
}  // namespace zrv
