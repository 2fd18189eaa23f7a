#include "engine/resources/model_reader.h"

#include <gtest/gtest.h>

#include "assets/lib/glb.h"
#include "assets/lib/shapes.h"
#include "base/log.h"
#include "engine/anim/skeleton.h"
#include "engine/scene/light.h"
#include "engine/scene/mesh_node.h"
#include "tests/sim/resource_folder.h"

namespace zrv {
namespace {

assets::Mesh triangle(std::uint8_t joint) {
  assets::Mesh mesh;
  for (const glm::vec3& at : {glm::vec3(0, 1, 0), glm::vec3(1, 1, 0), glm::vec3(0, 2, 0)})
    mesh.vertices.push_back({.at = at, .normal = {0, 0, 1}, .joints = {joint}, .weights = {1, 0, 0, 0}});
  mesh.triangles = {0, 1, 2};
  return mesh;
}

// A figure with two bones, a cap held by the second one, a lamp, and a clip.
std::string figure() {
  assets::Model m;
  m.add(assets::Material{.name = "skin", .colour = {0.5f, 0.5f, 0.5f, 1}, .metallic = 0.25f});
  const int root = m.add(assets::Node{.name = "Figure"});
  const int rig = m.add(assets::Node{.name = "GeneralSkeleton", .parent = root});
  const int hips = m.add(assets::Node{.name = "Hips", .parent = rig, .at = {0, 1, 0}});
  const int head = m.add(assets::Node{.name = "Head", .parent = hips, .at = {0, 1, 0}});
  m.skins.push_back({"skin", {hips, head}});
  m.add(assets::Node{.name = "Body", .parent = root, .surfaces = {{triangle(1), 0}}, .skin = 0});
  m.add(assets::Node{.name = "Cap", .parent = head, .at = {0, 0.5f, 0}, .surfaces = {{triangle(0), 0}}});
  m.add(assets::Node{
      .name = "Lamp", .parent = root, .light = assets::Light{.kind = assets::Light::Kind::spot, .range = 7}});
  m.clips.push_back({"nod", 30, {{head, {glm::quat(1, 0, 0, 0), glm::quat(0, 1, 0, 0)}, {}}}});
  const auto bytes = assets::glb(m);
  return {bytes.begin(), bytes.end()};
}

TEST(ReadModel, BonesSkinsThingsHeldLampsAndClips) {
  const ModelPtr model = read_model(figure(), "figure");
  ASSERT_TRUE(model);
  const auto copy = model->instance();
  auto* skeleton = copy->find<Skeleton>("GeneralSkeleton");
  ASSERT_TRUE(skeleton);
  EXPECT_EQ(skeleton->size(), 2);
  skeleton->update();
  EXPECT_FLOAT_EQ(skeleton->global_pose(skeleton->bone("Head")).origin.y, 2);

  auto* body = copy->find<MeshNode>("Body");
  ASSERT_TRUE(body && body->mesh->skin);
  EXPECT_EQ(body->parent(), skeleton);
  EXPECT_EQ(body->mesh, model->root().find<MeshNode>("Body")->mesh) << "copies share meshes";
  EXPECT_EQ(body->mesh->surfaces[0].skin[0].bones[0], 1);
  EXPECT_EQ(body->active_material(0)->name, "skin");
  EXPECT_NEAR(body->active_material(0)->color.r, 0.735f, 0.01f) << "from light to screen colours";
  EXPECT_FLOAT_EQ(copy->find<MeshNode>("Cap")->world_position().y, 2.5f);
  EXPECT_EQ(copy->find<Light>("Lamp")->kind, Light::Kind::spot);

  ASSERT_EQ(model->clips().size(), 1u);
  const Clip::Track& nod = model->clips()[0]->tracks.at(0);
  EXPECT_EQ(nod.node, "Figure/GeneralSkeleton");
  EXPECT_EQ(nod.bone, "Head");
  EXPECT_NEAR(model->clips()[0]->length, 1.0f / 30, 1e-6f);
}

TEST(ReadModel, SmallVerticesLookTheSame) {
  assets::Model m;
  assets::Mesh mesh = triangle(0);
  const glm::vec3 way = glm::normalize(glm::vec3(0.3f, -0.8f, 0.5f));
  for (assets::Vertex& v : mesh.vertices) v.normal = way, v.uv = {0.25f, 0.7f};
  m.add(assets::Material{});
  m.add(assets::Node{.name = "Wall", .surfaces = {{mesh, 0}}});
  m.small_vertices = true;
  const auto bytes = assets::glb(m);
  const ModelPtr model = read_model({reinterpret_cast<const char*>(bytes.data()), bytes.size()}, "wall");
  ASSERT_TRUE(model);
  for (const Vertex& v : model->root().find<MeshNode>("Wall")->mesh->surfaces[0].vertices) {
    EXPECT_GT(glm::dot(v.normal, Vec3f(way)), 0.9999f);
    EXPECT_NEAR(v.uv.x, 0.25f, 1e-4f);
    EXPECT_NEAR(v.uv.y, 0.7f, 1e-4f);
  }
}

TEST(ReadModel, FindsItsPicturesInsideAndBesideIt) {
  assets::Image grey(2, 2, {0.4f, 0.4f, 0.4f, 1}), red(2, 2, {1, 0, 0, 1});
  grey.quality = 80;
  red.file = "Art/red.webp";
  const assets::Bytes beside = assets::webp(red);
  ResourceFolder folder;
  folder.write("Art/red.webp", std::string(beside.begin(), beside.end()));
  assets::Model m;
  m.add(assets::Material{.albedo = m.add(grey), .glow_map = m.add(red)});
  m.add(assets::Node{.name = "Wall", .surfaces = {{triangle(0), 0}}});
  const assets::Bytes bytes = assets::glb(m);
  const std::string file(bytes.begin(), bytes.end());

  KnownPictures pictures;
  const auto read = [&](const Resources* files) {
    ModelReader reader(file, "wall", pictures, files);
    while (reader.read_on()) {
    }
    return reader.model();
  };
  const ModelPtr first = read(&folder.resources()), second = read(&folder.resources());
  ASSERT_TRUE(first && second);
  const auto material = [](const ModelPtr& model) {
    return model->root().find<MeshNode>("Wall")->active_material(0);
  };
  ASSERT_TRUE(material(first)->texture && material(first)->emission_texture);
  EXPECT_EQ(material(first)->texture->image().channels, 1) << "one byte for grey";
  EXPECT_EQ(material(first)->emission_texture->image().color(1, 1).g, 0.0f);
  EXPECT_EQ(material(second)->emission_texture, material(first)->emission_texture);
  EXPECT_FALSE(material(read(nullptr))->emission_texture);
}

TEST(ModelReader, ComesToTheSameModelInSteps) {
  const std::string file = figure();
  KnownPictures pictures;
  ModelReader reader(file, "figure", pictures);
  int steps = 0;
  while (reader.read_on()) ++steps;
  EXPECT_GE(steps, 3) << "the frame, a body and a cap";
  const ModelPtr model = reader.model(), whole = read_model(file, "figure");
  ASSERT_TRUE(model);
  const auto names = [](const ModelPtr& of) {
    std::vector<std::string> all;
    for (const Node3D* node : of->root().all<Node3D>()) all.push_back(node->name());
    return all;
  };
  EXPECT_EQ(names(model), names(whole));
  EXPECT_EQ(model->clips().size(), 1u);

  const LogCapture log;
  ModelReader damaged(file.substr(0, file.size() / 2), "damaged", pictures);
  while (damaged.read_on()) {
  }
  EXPECT_FALSE(damaged.model());
}

// Whatever is broken in a file ends in a refusal or a whole model, never in a read outside of it.
TEST(ReadModel, DamagedFilesAreRefusedOrHarmless) {
  const LogCapture log;
  const std::string whole = figure();
  for (std::size_t cut = 0; cut < whole.size(); cut += 97)
    EXPECT_FALSE(read_model(whole.substr(0, cut), "cut"));
  std::string boneless = whole;
  boneless.replace(boneless.find("\"joints\""), 8, "\"nobody\"");
  EXPECT_FALSE(read_model(boneless, "a skin without bones"));
  unsigned random = 1;
  for (int round = 0; round < 2000; ++round) {
    std::string broken = whole;
    for (int i = 0; i < 4; ++i) {
      random = random * 1664525u + 1013904223u;
      const std::size_t at = 20 + (random >> 8) % (broken.size() - 20);
      broken[at] = static_cast<char>("0123456789-,[]"[(random >> 4) % 14]);
    }
    if (const ModelPtr model = read_model(broken, "broken")) model->instance();
  }
}

}  // namespace
}  // namespace zrv
