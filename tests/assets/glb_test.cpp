#include "assets/lib/glb.h"

#include <gtest/gtest.h>

#include <array>
#include <set>

#include "base/json.h"

namespace zrv {
namespace {

// A written model as any other program reads it.
class Written {
 public:
  explicit Written(const assets::Model& model) {
    const assets::Bytes file = assets::glb(model);
    const std::size_t length = file[12] | std::size_t(file[13]) << 8 | std::size_t(file[14]) << 16;
    const std::string text(file.begin() + 20, file.begin() + 20 + std::ptrdiff_t(length));
    json = parse_json(text).value_or(Json());
    data.assign(file.begin() + 28 + std::ptrdiff_t(length), file.end());
  }

  const Json& attributes() const { return json["meshes"][0]["primitives"][0]["attributes"]; }
  // Four bytes for each corner.
  std::array<int, 4> bytes(const char* attribute, std::size_t corner) const {
    const Json& accessor = json["accessors"][attributes()[attribute].get<std::size_t>()];
    const Json& view = json["bufferViews"][accessor["bufferView"].get<std::size_t>()];
    const std::size_t at = view["byteOffset"].get<std::size_t>() + 4 * corner;
    return {data[at], data[at + 1], data[at + 2], data[at + 3]};
  }

  Json json;
  assets::Bytes data;
};

assets::Mesh triangle() {
  assets::Mesh mesh;
  for (const glm::vec3& at : {glm::vec3(0, 0, 0), glm::vec3(1, 0, 0), glm::vec3(0, 1, 0)})
    mesh.vertices.push_back({.at = at, .normal = {0, 0, 1}});
  mesh.triangles = {0, 1, 2};
  return mesh;
}

TEST(Glb, CornersNameEachBoneOnceAndWeighOneInAll) {
  using Four = std::array<int, 4>;
  const struct {
    const char* name;
    std::array<std::uint8_t, 4> joints;
    glm::vec4 weights;
    Four bones, shares;
  } corners[] = {
      {"halves, which both round up", {3, 5, 0, 0}, {0.5f, 0.5f, 0, 0}, {3, 5, 0, 0}, {128, 127, 0, 0}},
      {"one bone twice", {3, 5, 3, 5}, {0.2f, 0.4f, 0.2f, 0.2f}, {3, 5, 0, 0}, {102, 153, 0, 0}},
      {"bones that weigh nothing", {3, 5, 7, 9}, {0, 0.999f, 0, 0.001f}, {0, 5, 0, 0}, {0, 255, 0, 0}},
  };
  assets::Model model;
  assets::Mesh mesh = triangle();
  for (std::size_t i = 0; i < 3; ++i) {
    mesh.vertices[i].joints = corners[i].joints;
    mesh.vertices[i].weights = corners[i].weights;
  }
  model.add(assets::Material{});
  const int bone = model.add(assets::Node{.name = "Bone"});
  model.skins.push_back({"skin", std::vector<int>(10, bone)});
  model.add(assets::Node{.name = "Body", .surfaces = {{mesh, 0}}, .skin = 0});
  const Written written(model);
  for (std::size_t i = 0; i < 3; ++i) {
    SCOPED_TRACE(corners[i].name);
    EXPECT_EQ(written.bytes("JOINTS_0", i), corners[i].bones);
    EXPECT_EQ(written.bytes("WEIGHTS_0", i), corners[i].shares);
  }
}

TEST(Glb, NormalsAreLeftOutWhereThereAreNone) {
  assets::Model model;
  model.add(assets::Material{});
  assets::Mesh mesh = triangle();
  model.add(assets::Node{.name = "Wall", .surfaces = {{mesh, 0}}});
  EXPECT_TRUE(Written(model).attributes().contains("NORMAL"));
  for (assets::Vertex& v : model.nodes[0].surfaces[0].mesh.vertices) v.normal = glm::vec3(0);
  EXPECT_FALSE(Written(model).attributes().contains("NORMAL"));
}

// Others refuse a model that needs more than they know, and misread one that doesn't say so.
TEST(Glb, SaysWhatReadersHaveToKnow) {
  using Names = std::set<std::string>;
  const auto named = [](const assets::Model& model, const char* list) {
    return Written(model).json.value(list, Names());
  };
  assets::Model model;
  model.add(assets::Material{.unlit = true});
  model.add(assets::Node{.name = "Wall", .surfaces = {{triangle(), 0}}});
  EXPECT_EQ(named(model, "extensionsUsed"), Names{"KHR_materials_unlit"});
  EXPECT_EQ(named(model, "extensionsRequired"), Names());

  model.small_vertices = true;
  model.add(assets::Image(2, 2, {1, 0, 0, 1}));
  EXPECT_EQ(named(model, "extensionsRequired"), (Names{"EXT_texture_webp", "KHR_mesh_quantization"}));
  EXPECT_EQ(named(model, "extensionsUsed").size(), 3u);
}

}  // namespace
}  // namespace zrv
