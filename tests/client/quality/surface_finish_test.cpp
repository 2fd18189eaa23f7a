#include "client/quality/surface_finish.h"

#include <gtest/gtest.h>

namespace zrv {
namespace {

using Detail = ZrvSurfaceFinish::Detail;

MeshPtr block(std::string_view material, const Color& color = {}) {
  Surface surface{.material = plain_material(color)};
  surface.material->name = material;
  surface.add_triangle({.position = {-1.0f, 0.0f, 2.0f}}, {.position = {1.0f, 0.0f, 2.0f}},
                       {.position = {1.0f, 3.0f, 7.0f}});
  return std::make_shared<Mesh>(std::move(surface));
}

struct Model {
  MeshNode& add(std::string name, const MeshPtr& mesh) { return root.add<MeshNode>(std::move(name), mesh); }
  Node root;
  ZrvSurfaceFinish finish;
};

TEST(SurfaceFinish, Patterns) {
  struct Case {
    Detail detail;
    float first, other;  // at (0, 0) and (1, 2)
  };
  ZrvSurfaceFinish finish;
  for (const Case& c : {Case{Detail::plain, 0.88f, 0.963f}, Case{Detail::cloth, 0.8f, 0.879f},
                        Case{Detail::cuff, 0.74f, 0.865f}, Case{Detail::metal, 0.78f, 0.970f},
                        Case{Detail::skin, 0.94f, 0.982f}, Case{Detail::skin_rough, 0.9f, 0.947f}}) {
    const Image& image = finish.texture(c.detail)->image();
    EXPECT_NEAR(image.color(0, 0).g, c.first, 0.004f);
    EXPECT_NEAR(image.color(1, 2).g, c.other, 0.004f);
  }
}

TEST(SurfaceFinish, KnowsMaterialsByName) {
  struct Case {
    const char *node, *material;
    std::optional<Color> color;  // none: it stays as it is
  };
  const Color own = Color::hex(0x808080);
  for (const Case& c :
       {Case{"FirstPersonHands", "Skin", own}, Case{"Body", "Skin", {}},
        Case{"Body", "Polymer", Color::hex(0x242a2c)}, Case{"Body", "Polymers", {}},
        Case{"Body", "TeamBroxie_red", Color::hex(0x722731)},
        Case{"Body", "TeamBroxie", Color::hex(0x243e77)}, Case{"Body", "AuthoredRibbedCuff2", own}}) {
    Model model;
    const MeshPtr mesh = block(c.material, own);
    const MeshNode& node = model.add(c.node, mesh);
    EXPECT_EQ(model.finish.apply(model.root), c.color ? 1 : 0) << c.node << " " << c.material;
    EXPECT_EQ(node.active_material(0)->color, c.color.value_or(own)) << c.node << " " << c.material;
    EXPECT_EQ(node.active_material(0) != mesh->surfaces[0].material, c.color.has_value());
    EXPECT_EQ(mesh->surfaces[0].material->color, own) << "others wear this material, too";
  }
}

TEST(SurfaceFinish, SharesWhatIsAlike) {
  Model model;
  const MeshNode& first = model.add("A", block("Polymer"));
  const MeshNode& same = model.add("B", block("Polymer"));
  const MeshNode& other = model.add("C", block("Polymer", Color::hex(0xff0000)));
  EXPECT_EQ(model.finish.apply(model.root), 3);
  EXPECT_EQ(first.active_material(0), same.active_material(0));
  EXPECT_NE(first.active_material(0), other.active_material(0));
}

TEST(SurfaceFinish, MachinesThePartsOfWeapons) {
  ZrvSurfaceFinish finish;
  const MeshPtr source = block("Steel");
  for (const auto& [part, triangles] : {std::pair{"ShoulderStock", 108u},
                                        {"StockPlate", 108u},
                                        {"Stock", 76u},
                                        {"Slide", 284u},
                                        {"Handguard", 284u}}) {
    const MeshPtr made = finish.machined(source, part);
    EXPECT_EQ(made->triangle_count(), triangles) << part;
    EXPECT_EQ(made->name, std::string("ZrvMachined") + part);
    EXPECT_EQ(made->surfaces[0].material, source->surfaces[0].material);
    EXPECT_EQ(finish.machined(source, part), made) << "it is made once";
    EXPECT_EQ(finish.machined(made, part), made) << "and not from itself";
    EXPECT_LT(glm::distance(made->bounds().low, source->bounds().low), 1e-4f) << part;
    EXPECT_LT(glm::distance(made->bounds().high, source->bounds().high), 1e-4f) << part;
  }
  // By the volume that its triangles enclose: they all look outwards.
  const Surface& slide = finish.machined(source, "Slide")->surfaces[0];
  double volume = 0.0;
  for (std::size_t i = 0; i < slide.indices.size(); i += 3) {
    const auto at = [&](std::size_t corner) { return slide.vertices[slide.indices[i + corner]].position; };
    volume += glm::dot(at(0), glm::cross(at(1), at(2))) / 6.0;
  }
  EXPECT_GT(volume, 0.9 * 2.0 * 3.0 * 5.0);
  EXPECT_LT(volume, 2.0 * 3.0 * 5.0);

  EXPECT_EQ(finish.machined(source, "Barrel"), source);
  source->surfaces.push_back(source->surfaces[0]);
  EXPECT_EQ(finish.machined(source, "Slide"), source) << "two surfaces";
}

}  // namespace
}  // namespace zrv
