#include "engine/render/draw_list.h"

#include <algorithm>

#include <gtest/gtest.h>

#include "engine/render/frame_data.h"
#include "engine/scene/reflected.h"
#include "engine/scene/scene_tree.h"
#include "engine/scene/shapes.h"
#include "engine/scene/text3d.h"
#include "tests/engine/ui/screen.h"

namespace zrv {
namespace {

class DrawListTest : public testing::Test {
 protected:
  DrawListTest() { camera.make_current(); }
  MeshNode& add_box(const Vec3f& at, const Vec3f& size = Vec3f(1.0f), MaterialPtr worn = nullptr) {
    auto& node = stage.add<MeshNode>("Box", box_mesh(size), worn ? worn : plain_material({0.5f, 0.5f, 0.5f}));
    node.set_position(at);
    return node;
  }
  DrawList& build() {
    list.build(stage, camera, {1280, 720});
    return list;
  }

  SceneTree tree;
  Stage& stage = tree.root().add<Stage>("Stage");
  Camera& camera = stage.add<Camera>("Camera");  // at the origin, looking along -z
  DrawList list;
};

TEST_F(DrawListTest, PlainPartsOfOneShapeShareACall) {
  for (int i = 0; i < 20; ++i)
    add_box({0, 0, -3.0f - static_cast<float>(i)}, Vec3f(0.1f * static_cast<float>(i + 1)),
            plain_material({0.05f * static_cast<float>(i), 0, 0}, 0.3f));
  auto glowing = plain_material({1, 1, 1});
  glowing->emission = {1, 0, 0};
  add_box({0, 0, -5}, Vec3f(1.0f), glowing);
  ASSERT_EQ(build().opaque.size(), 1u);
  EXPECT_EQ(list.opaque[0].count, 21u);
  EXPECT_FLOAT_EQ(list.instances[1].rows[0].x, 0.2f) << "the size lies in the transform";
}

TEST_F(DrawListTest, LeavesOutWhatIsNotSeen) {
  add_box({0, 0, 5});
  add_box({0, 0, -5}).hide();
  add_box({0, 0, -50}).draw_distance = 40;
  EXPECT_EQ(build().objects, 0);
  const auto clear = plain_material({0, 0, 0, 0});
  clear->blend = Material::Blend::alpha;
  add_box({0, 0, -5}, Vec3f(1.0f), clear).set_name("Clear");
  EXPECT_TRUE(build().blended.empty());
  tree.root().find("Clear")->free_now();
  // A thing of another stage belongs to that one.
  auto& other = stage.add<Stage>("Preview", 64, 64);
  other.add<MeshNode>("Gun", box_mesh(Vec3f(1.0f))).set_position({0, 0, -3});
  other.add<Light>("Sun", Light::Kind::sun);
  EXPECT_EQ(build().objects, 0);
  EXPECT_FALSE(list.sun);
}

TEST_F(DrawListTest, OutOfSightNothingIsLookedAtButWhatIsFeltInIt) {
  auto& body = stage.add<Node3D>("Body");
  body.cull_radius = 2.0f;
  auto& light = body.add<Light>("Flash");
  light.range = 30.0f;
  body.add<MeshNode>("Hat", box_mesh(Vec3f(1.0f)), plain_material({}));
  body.set_position({0, 0, 1.5f});  // behind the camera, but it may reach into the picture
  EXPECT_EQ(build().lamps.lamps().size(), 1u);
  body.set_position({0, 0, 5});
  EXPECT_TRUE(build().lamps.lamps().empty());
  // Its shadow is seen all the same.
  auto& sun = stage.add<Light>("Sun", Light::Kind::sun);
  sun.transform = Transform::looking({0, 4, 5}, {0, 0, 0});
  sun.shadows = true;
  stage.quality.sun_shadows = true;
  build();
  EXPECT_FALSE(list.shadows[0].empty() && list.shadows[1].empty());
}

TEST_F(DrawListTest, WhatFacesTheCameraStaysUntilItHasLeftThePicture) {
  auto glow = plain_material({1, 1, 1});
  glow->facing = Material::Facing::camera;
  auto& card = stage.add<MeshNode>("Glow", quad_mesh(Vec2f(2.0f)), glow);
  camera.set_rotation(1.5708f);  // along -x, where the card at rest is seen from its edge
  camera.fov = 20.0f;
  const float half = 2.0f / camera.projection()[0][0];  // metres to the picture's edge
  for (const float over : {0.5f, 0.9f}) {
    card.set_position({-2, 0, half + over});
    EXPECT_EQ(build().objects, 1) << over << " m beyond the edge";
  }
  card.set_position({-2, 0, half + 4});
  EXPECT_EQ(build().objects, 0);
}

TEST_F(DrawListTest, TextsShrinkBeforeTheyFillTheView) {
  DrawList written(&shared_fonts());
  auto& sign = stage.add<Text3D>("Sign", "A");
  sign.whole_from = 10.0f;
  const auto width_at = [&](float metres) {
    sign.set_position({0, 0, -metres});
    written.build(stage, camera, {1280, 720});
    return written.instances.at(written.blended.at(0).first).rows[0].x;
  };
  const float whole = width_at(10.0f);
  EXPECT_GT(whole, 0.0f);
  EXPECT_FLOAT_EQ(width_at(30.0f), whole);
  EXPECT_NEAR(width_at(5.0f), whole / 2.0f, 0.001f * whole);
  camera.fov = 41.98f;  // everything is seen twice as large
  EXPECT_NEAR(width_at(10.0f), whole / 2.0f, 0.001f * whole);
}

TEST_F(DrawListTest, TextsThatNobodyCouldReadFade) {
  DrawList written(&shared_fonts());
  auto& name = stage.add<Text3D>("Name", "NAME");
  name.set_position({0, 0, -5});
  const auto seen = [&] {
    written.build(stage, camera, {1280, 720});
    return written.instances.at(written.blended.at(0).first).color.w;  // of the name: signs are drawn last
  };
  EXPECT_EQ(seen(), 1.0f);
  stage.covered = {{{0.2f, 0.0f}, {0.6f, 0.4f}}};
  EXPECT_EQ(seen(), 1.0f) << "beside it";
  stage.covered = {{{0.2f, 0.0f}, {0.6f, 0.5f}}};
  EXPECT_EQ(seen(), 0.0f) << "half below it";
  name.facing = Material::Facing::fixed;
  EXPECT_EQ(seen(), 1.0f) << "painted on a wall";
  name.facing = Material::Facing::camera;
  name.gives_way = false;
  EXPECT_EQ(seen(), 1.0f) << "a warning";
  name.gives_way = true;
  stage.covered.clear();

  auto& sign = stage.add<Text3D>("Sign", "SIGN");
  sign.depth_test = false;
  sign.set_position({0.1f, 0, -6});
  EXPECT_EQ(seen(), 0.0f) << "a sign would be written over it";
  sign.set_position({0.1f, 0, -30});
  EXPECT_EQ(seen(), 1.0f) << "a small one";
  sign.set_position({0, 2, -6});
  EXPECT_EQ(seen(), 1.0f) << "above it";
}

TEST_F(DrawListTest, BodiesSeenThroughWallsShareCalls) {
  const auto shader = std::make_shared<Shader>(Shader{"x-ray", "", {{"strength", 1.0f}}});
  const auto glow = [&](float strength) {
    auto made = shader_material(shader);
    made->blend = Material::Blend::add;
    made->depth_test = false;
    made->set("strength", strength);
    return made;
  };
  for (int i = 0; i < 6; ++i)  // two kinds of parts at mixed distances, each with a material of its own
    add_box({0, 0, -3.0f - static_cast<float>(i)}, Vec3f(i % 2 == 0 ? 1.0f : 0.5f)).overlay = glow(1);
  EXPECT_EQ(build().blended.size(), 2u);
  add_box({0, 0, -4}).overlay = glow(0.5f);
  EXPECT_EQ(build().blended.size(), 3u) << "another strength is another look";
}

TEST_F(DrawListTest, BlendedThingsGoFarToNearWithinTheirPriority) {
  const auto glass = [](int priority) {
    auto made = plain_material({1, 1, 1, 0.5f});
    made->blend = Material::Blend::alpha;
    made->priority = priority;
    return made;
  };
  add_box({0, 0, -3}, Vec3f(1.0f), glass(0));
  add_box({0, 0, -9}, Vec3f(1.0f), glass(1));
  add_box({0, 0, -6}, Vec3f(1.0f), glass(0));
  add_box({0, 0, -4}).transparency = 0.5f;
  build();
  std::vector<float> depths;
  for (const Batch& batch : list.blended)
    for (std::size_t i = 0; i < batch.count; ++i)
      depths.push_back(-list.instances[batch.first + i].rows[2].w);
  EXPECT_EQ(depths, (std::vector<float>{6, 4, 3, 9}));
}

TEST_F(DrawListTest, BlendedThingsShareCallsWhereNobodySeesTheirOrder) {
  const auto glass = plain_material({1, 1, 1, 0.5f}), smoke = plain_material({0, 0, 0, 0.5f});
  glass->blend = smoke->blend = Material::Blend::alpha;
  smoke->lit = false;  // another look
  const auto calls = [&](std::array<Vec3f, 4> places) {
    for (std::size_t i = 0; i < places.size(); ++i)
      add_box(places[i], Vec3f(0.5f), i % 2 == 0 ? glass : smoke).set_name("Pane" + std::to_string(i));
    const std::size_t count = build().blended.size();
    for (std::size_t i = 0; i < places.size(); ++i) tree.root().find("Pane" + std::to_string(i))->free_now();
    return count;
  };
  EXPECT_EQ(calls({{{-3, 0, -9}, {-1, 0, -8}, {1, 0, -7}, {3, 0, -6}}}), 2u) << "side by side";
  EXPECT_EQ(calls({{{0, 0, -9}, {0, 0, -8}, {0, 0, -7}, {0, 0, -6}}}), 4u) << "one behind the other";
  EXPECT_EQ(calls({{{0, 0, -9}, {0, 0, -8}, {0, 0, -7}, {3, 0, -6}}}), 3u) << "the last beside them";
}

MeshPtr street_of_crates(float side = 1.0f, MaterialPtr worn = nullptr) {
  Surface street;
  street.material = std::move(worn);
  const MeshPtr crate = box_mesh(Vec3f(side));
  for (int x = -40; x <= 40; x += 4)
    for (int z = -40; z <= 40; z += 4) street.append(crate->surfaces[0], Transform(Vec3f(x, 0, z)));
  auto mesh = std::make_shared<Mesh>(std::move(street));
  mesh->settle();
  return mesh;
}

TEST_F(DrawListTest, WideMeshesAreDrawnWhereTheCameraLooks) {
  const MeshPtr mesh = street_of_crates();
  const std::size_t whole = mesh->surfaces[0].indices.size();
  ASSERT_EQ(whole, 21u * 21u * 36u);
  stage.add<MeshNode>("Street", mesh);
  build();
  ASSERT_EQ(list.opaque.size(), 1u);
  std::size_t drawn = 0;
  for (const auto& [first, count] : list.opaque[0].parts) drawn += count;
  EXPECT_GT(drawn, 0u);
  EXPECT_LT(drawn, whole * 3 / 4);
}

TEST_F(DrawListTest, NoPieceOfAWideMeshIsDrawnInTwoVersions) {
  const MeshPtr mesh = street_of_crates();
  stage.add<MeshNode>("Street", mesh);
  const Surface& surface = mesh->surfaces[0];
  int simple = 0;
  for (int step = 0; step < 16; ++step) {
    camera.set_position({static_cast<float>(step % 4) * 12.0f - 20.0f, 1.7f, 20.0f});
    camera.set_rotation(static_cast<float>(step) * 0.4f);
    build();
    ASSERT_EQ(list.opaque.size(), 1u);
    const auto draws = [&](std::size_t index) {
      return std::ranges::any_of(list.opaque[0].parts, [=](const auto& part) {
        return index >= part.first && index < part.first + part.second;
      });
    };
    int both = 0;
    for (const Chunk& chunk : surface.chunks) {
      const bool is_simple = chunk.simple_count > 0 && draws(surface.indices.size() + chunk.simple_first);
      simple += is_simple;
      both += is_simple && draws(chunk.first);
    }
    EXPECT_EQ(both, 0) << "from place " << step;
  }
  EXPECT_GT(simple, 0);
}

TEST_F(DrawListTest, NeonAndSheetsOfPicturesKeepTheirEdgesFarAway) {
  auto neon = plain_material({0, 0, 0}), pictures = plain_material({1, 1, 1});
  neon->emission = {1, 0, 1};
  neon->emission_energy = 3.0f;
  pictures->blend = Material::Blend::cut;
  const auto far_away = [](const MaterialPtr& worn) {
    return street_of_crates(0.1f, worn)->surfaces[0].details.at(0).indices.size();
  };
  EXPECT_EQ(far_away(neon), 21u * 21u * 36u);
  EXPECT_EQ(far_away(pictures), 21u * 21u * 36u);
  EXPECT_LT(far_away(nullptr), 21u * 21u * 36u);
}

TEST_F(DrawListTest, WhatIsStackedKeepsItsColoursFarAway) {
  Surface street;
  for (const bool upper : {false, true}) {
    Surface crate = box_mesh(Vec3f(1.0f))->surfaces[0];
    for (Vertex& v : crate.vertices) v.color = upper ? Color{0.6f, 0.2f, 0.1f} : Color{0.1f, 0.3f, 0.25f};
    for (int x = -40; x <= 40; x += 2) street.append(crate, Transform(Vec3f(x, upper, 0)));
  }
  Mesh mesh(std::move(street));
  mesh.settle();
  const Surface& s = mesh.surfaces[0];
  const std::vector<std::uint32_t>& far_away = s.details.at(0).indices;
  ASSERT_FALSE(far_away.empty());
  for (std::size_t i = 0; i < far_away.size(); ++i)
    EXPECT_EQ(s.vertices[far_away[i]].color, s.vertices[far_away[i - i % 3]].color);
}

TEST_F(DrawListTest, FarFiguresAreSimpler) {
  auto mesh = std::make_shared<Mesh>(box_mesh(Vec3f(1.0f))->surfaces[0]);
  mesh->surfaces[0].details = {{{0, 1, 2}, 0.01f}, {{0, 1, 2}, 0.05f}};
  auto& figure = stage.add<MeshNode>("Figure", mesh);
  const auto detail_at = [&](float distance) {
    figure.set_position({0, 0, -distance});
    return build().opaque.at(0).detail;
  };
  EXPECT_EQ(detail_at(1.5f), 0u);
  EXPECT_EQ(detail_at(8), 1u);
  EXPECT_EQ(detail_at(60), 2u);
}

TEST_F(DrawListTest, SmallThingsHaveSimplerVersionsThatStayNearTheirShape) {
  auto gun = std::make_shared<Mesh>(sphere_mesh(0.15f, 0.3f, 48, 24)->surfaces[0]);
  gun->settle();
  const std::vector<Detail>& details = gun->surfaces[0].details;
  ASSERT_EQ(details.size(), 2u);
  EXPECT_LT(details[0].indices.size(), gun->surfaces[0].indices.size());
  EXPECT_LT(details[1].indices.size(), details[0].indices.size());
  EXPECT_GT(details[1].indices.size(), 0u);
  EXPECT_LT(details[1].error, 0.1f);
}

TEST_F(DrawListTest, TheSunThrowsShadowsOfThingsBehindTheCamera) {
  auto& sun = stage.add<Light>("Sun", Light::Kind::sun);
  sun.shadows = true;
  sun.look_at({0, -1, -1});
  add_box({0, 2, 2});
  build();
  ASSERT_TRUE(list.sun && list.sun->shadows);
  EXPECT_EQ(list.objects, 0);
  EXPECT_EQ(list.shadows[0].size(), 1u);
  sun.look_at({0, -1, 1});
  EXPECT_TRUE(build().shadows[0].empty()) << "that shadow falls where nobody looks";
  sun.look_at({0, -1, -1});
  stage.quality.sun_shadows = false;
  EXPECT_TRUE(build().shadows[0].empty());
}

TEST_F(DrawListTest, ShadowsOfSolidSurfacesAreOneAndLeaveOutCrumbs) {
  auto leaves = plain_material({0, 1, 0});
  leaves->blend = Material::Blend::cut;
  auto sheet = plain_material({0, 0, 1});
  sheet->faces = Material::Faces::both;
  auto mesh = std::make_shared<Mesh>();
  for (const MaterialPtr& worn : {plain_material({1, 0, 0}), sheet, leaves}) {
    Surface s = box_mesh({1, 1, 1.01f})->surfaces[0];
    s.append(box_mesh(Vec3f(0.05f))->surfaces[0], Transform(Vec3f(2, 0, 0)));
    s.material = worn;
    mesh->surfaces.push_back(std::move(s));
  }
  mesh->settle();
  ASSERT_TRUE(mesh->shadow);
  EXPECT_EQ(mesh->shadow->surfaces[0].indices.size(), 3u * 36u) << "sheets throw them from both sides";
  stage.add<MeshNode>("Tree", mesh).set_position({0, 0, -4});
  auto& sun = stage.add<Light>("Sun", Light::Kind::sun);
  sun.shadows = true;
  sun.look_at({0, -1, -1});
  ASSERT_EQ(build().shadows[0].size(), 2u);
  EXPECT_EQ(std::ranges::count(list.shadows[0], leaves, &Batch::material), 1) << "holes are seen";
}

// Hair that gives way to a cap would leave a dark patch on the bald head below.
TEST_F(DrawListTest, HiddenSurfacesThrowNoShadow) {
  auto mesh = std::make_shared<Mesh>();
  for (const float height : {0.0f, 1.0f}) {
    Surface s;
    s.append(box_mesh(Vec3f(1.0f))->surfaces[0], Transform(Vec3f(0, height, 0)));
    s.material = plain_material({1, 0, 0});
    mesh->surfaces.push_back(std::move(s));
  }
  mesh->settle();
  ASSERT_TRUE(mesh->shadow);
  auto& body = stage.add<MeshNode>("Body", mesh);
  body.set_position({0, 0, -4});
  auto& sun = stage.add<Light>("Sun", Light::Kind::sun);
  sun.shadows = true;
  sun.look_at({0, -1, -1});
  auto hidden = plain_material({0, 0, 0, 0});
  hidden->blend = Material::Blend::alpha;
  body.set_surface_material(1, hidden);
  ASSERT_EQ(build().shadows[0].size(), 1u);
  EXPECT_EQ(list.shadows[0][0].mesh->surfaces.size(), 2u) << "the mesh itself, not the shadow of all of it";
  EXPECT_EQ(list.shadows[0][0].surface, 0u);
}

TEST_F(DrawListTest, WetGroundMirrorsShapesOfItsOwnAndLights) {
  camera.transform = Transform::looking({0, 2, 0}, {0, 0, -6});
  auto shining = plain_material({0, 0, 0});
  shining->emission = {1, 1, 1};
  auto& lamp = add_box({0, 9, -9}, Vec3f(1.0f), shining);  // above the picture, but its image is in it
  set_reflected(lamp, Reflected::lights);
  set_reflected(add_box({0, 9, -12}), Reflected::lights);
  add_box({2, 9, -9});
  build();
  EXPECT_TRUE(list.opaque.empty());
  ASSERT_EQ(list.reflected.size(), 1u);
  EXPECT_EQ(list.reflected[0].count, 1u) << "what doesn't shine stays dark";

  add_reflection(stage, {{.transform = Transform(Vec3f(0, 1, -6))}});
  build();
  EXPECT_TRUE(list.opaque.empty()) << "nobody sees the shape itself";
  ASSERT_EQ(list.reflected.size(), 1u) << "all boxes share a call";
  EXPECT_EQ(list.reflected[0].count, 2u);
}

TEST(LightGrid, EachPlaceKnowsTheLampsThatReachIt) {
  LightGrid grid;
  grid.fill({{.position = {-10, 3, 0}, .range = 5, .light = {1, 1, 1}},
             {.position = {10, 3, 0}, .range = 8, .light = {2, 2, 2}}},
            {0, 0, 0}, 8);
  const auto x_at = [&](const Vec3f& place) {
    std::vector<float> found;
    for (const int i : grid.lamps_at(place))
      found.push_back(grid.lamps()[static_cast<std::size_t>(i)].position.x);
    return found;
  };
  EXPECT_EQ(x_at({-10, 0, 1}), std::vector<float>{-10});
  EXPECT_EQ(x_at({12, 0, 2}), std::vector<float>{10});
  EXPECT_TRUE(x_at({-2, 0, 0}).empty());
  EXPECT_TRUE(x_at({500, 0, 0}).empty());
}

TEST(LightGrid, SurfacesWithBakedLightFindTheOtherLampsApart) {
  LightGrid grid;
  grid.fill({{.position = {0, 3, 0}, .range = 5, .light = Vec3f(2), .baked = true},
             {.position = {0, 3, 0}, .range = 5, .light = Vec3f(1)}},
            {0, 0, 0}, 8);
  const auto& cell = grid.cells()[GRID_SIDE / 2 * GRID_SIDE + GRID_SIDE / 2];
  EXPECT_EQ(cell, (std::array<std::uint32_t, 4>{0x0201, 0, 0x02, 0}));
}

TEST(LightGrid, TheBrightestStayWhenTooManyMeet) {
  std::vector<Lamp> lamps;
  for (int i = 0; i < 100; ++i)
    lamps.push_back({.position = {0, 2, 0}, .range = 6, .light = Vec3f(static_cast<float>(i))});
  LightGrid grid;
  grid.fill(lamps, {0, 0, 0}, 4);
  const std::vector<int> kept = grid.lamps_at({0, 0, 0});
  ASSERT_EQ(kept.size(), 4u);
  for (const int i : kept) EXPECT_GT(grid.lamps()[static_cast<std::size_t>(i)].light.x, 95.0f);
}

TEST(LightGrid, APlaceKeepsTheLampThatLightsItRatherThanOneNearTheCamera) {
  LightGrid grid;
  grid.fill({{.position = {0, 3, 0}, .range = 14, .light = Vec3f(2)},
             {.position = {14, 3, 0}, .range = 6, .light = Vec3f(1)}},
            {0, 0, 0}, 1);
  const std::vector<int> kept = grid.lamps_at({13, 0, 1});
  ASSERT_EQ(kept.size(), 1u);
  EXPECT_EQ(grid.lamps()[static_cast<std::size_t>(kept[0])].position.x, 14);
}

TEST_F(DrawListTest, ShadersHaveFineTimeAlsoAfterWeeks) {
  const double weeks = 4e6;
  const auto time = [&](double seconds) { return frame_block(stage, camera, build(), seconds).eye.w; };
  EXPECT_NEAR(time(weeks + 0.02) - time(weeks), 0.02f, 0.001f);
}

TEST(SunShadow, MapsMoveInWholeTexels) {
  Camera camera("Camera");
  const Vec3f to_sun = glm::normalize(Vec3f(1, 2, 0.5f));
  const SunShadow first = place_sun_shadow(camera, to_sun, 34);
  camera.transform.origin = {0.37f, 0.01f, -0.83f};
  const SunShadow next = place_sun_shadow(camera, to_sun, 34);
  for (std::size_t map = 0; map < 2; ++map) {
    const Vec4f moved = next.matrices[map] * Vec4f(1, 0, 1, 1) - first.matrices[map] * Vec4f(1, 0, 1, 1);
    const Vec2f texels = Vec2f(moved) * 0.5f * static_cast<float>(SunShadow::SIZE);
    EXPECT_LT(glm::distance(texels, glm::round(texels)), 0.02f) << texels.x << " " << texels.y;
  }
}

}  // namespace
}  // namespace zrv
