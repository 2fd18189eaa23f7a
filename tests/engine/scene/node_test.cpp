#include "engine/scene/node.h"

#include <gtest/gtest.h>

#include "engine/scene/light.h"
#include "engine/scene/mesh_node.h"
#include "engine/scene/node3d.h"

namespace zrv {
namespace {

TEST(Node, TakenNamesGetANumber) {
  Node root("Root");
  EXPECT_EQ(root.add<Node>("Facade").name(), "Facade");
  EXPECT_EQ(root.add<Node>("Facade").name(), "Facade2");
  EXPECT_EQ(root.add<Node>("Facade").name(), "Facade3");
  root.add<Node>("Facade5");
  root.add<Node>("Facade04");
  EXPECT_EQ(root.add<Node>("Facade").name(), "Facade4");
  EXPECT_EQ(root.add<Node>("Facade").name(), "Facade6");
  Node& other = root.add<Node>("Sign");
  other.set_name("Facade2");
  EXPECT_EQ(other.name(), "Facade22");
}

TEST(Node, FindsByNameWayPatternAndKind) {
  Node root("Root");
  Node& layout = root.add<Node>("Layout");
  Node& actions = layout.add<Node>("Actions");
  Node& cancel = actions.add<Node>("Cancel");
  Light& neon = actions.add<Light>("Neon_PAWN");
  Node& late = root.add<Node>("Cancel");

  EXPECT_EQ(root.find("Cancel"), &cancel) << "depth first";
  EXPECT_EQ(root.at("Cancel"), &late);
  EXPECT_EQ(root.at("Layout/Actions/Cancel"), &cancel);
  EXPECT_EQ(root.at("Layout/Cancel"), nullptr);
  EXPECT_EQ(root.find<Light>("Neon_PAWN"), &neon);
  EXPECT_EQ(root.all("*a*c*").size(), 2u);
  EXPECT_EQ(root.all("Neon_????"), std::vector<Node*>{&neon});
  EXPECT_EQ(root.all<Light>(), std::vector<Light*>{&neon});
}

TEST(Node, ReferencesReadAsNullOnceTheNodeIsGone) {
  Node root("Root");
  Node& screen = root.add<Node>("Screen");
  Node3D& deep = screen.add<Node3D>("Deep");
  NodeRef<Node3D> ref(deep);
  const NodeRef<Node3D> same = ref;
  ASSERT_EQ(ref.get(), &deep);
  screen.free_now();
  EXPECT_FALSE(ref);
  EXPECT_FALSE(same);
  EXPECT_FALSE(NodeRef<>());
}

TEST(Node, MovesAmongSiblingsAndToOtherParents) {
  Node root("Root");
  Node& a = root.add<Node>("a");
  Node& b = root.add<Node>("b");
  Node& c = root.add<Node>("c");
  c.move_to_index(0);
  EXPECT_EQ(c.index(), 0);
  EXPECT_EQ(b.index(), 2);
  c.move_to_index(99);
  EXPECT_EQ(c.index(), 2);
  b.move_to(a);
  EXPECT_EQ(b.parent(), &a);
  EXPECT_TRUE(b.is_inside(root));
  EXPECT_EQ(root.children().size(), 2u);
}

TEST(Node, ACopyOwnsItsNodesAndSharesMeshes) {
  Node3D car("Car", Transform(Vec3f(1, 0, 0)));
  car.tags.set("length", 4.8);
  auto mesh = std::make_shared<Mesh>();
  MeshNode& body = car.add<MeshNode>("Body", mesh, plain_material({1, 0, 0}));
  body.hide();
  const std::unique_ptr<Node> copy = car.copy();
  auto* copied = copy->find<MeshNode>("Body");
  ASSERT_TRUE(copied);
  EXPECT_EQ(copied->mesh, mesh);
  EXPECT_EQ(copied->parent(), copy.get());
  EXPECT_FALSE(copied->shown());
  EXPECT_EQ(copy->tags.get<float>("length"), 4.8f);
  EXPECT_FLOAT_EQ(dynamic_cast<Node3D&>(*copy).transform.origin.x, 1.0f);

  struct Presenter : Node3D {};
  car.add<Presenter>();
  EXPECT_EQ(car.copy(), nullptr) << "a class that cannot be copied must not turn into its base";
}

TEST(Node3D, PlacesInTheWorldSkipPlainNodes) {
  Node3D car("Car", Transform(Vec3f(10, 0, 0), glm::angleAxis(1.5707963f, Vec3f(0, 1, 0))));
  Node& parts = car.add<Node>("Parts");
  Node3D& wheel = parts.add<Node3D>("Wheel", Transform(Vec3f(0, 0, 2)));
  EXPECT_LT(glm::distance(wheel.world_position(), Vec3f(12, 0, 0)), 1e-5f);
  EXPECT_LT(glm::distance(wheel.transform_in(car).origin, Vec3f(0, 0, 2)), 1e-5f);

  wheel.set_world_transform(Transform(Vec3f(10, 5, 0)));
  EXPECT_LT(glm::distance(wheel.transform.origin, Vec3f(0, 5, 0)), 1e-5f);
  wheel.free_standing = true;
  EXPECT_LT(glm::distance(wheel.world_position(), wheel.transform.origin), 1e-6f);
}

TEST(Node3D, SpinsWithoutChangingItsSize) {
  Node3D prop("Prop");
  prop.set_rotation(0.3f, 0.2f);
  prop.set_scale({1, 2, 3});
  const Vec3f up = prop.transform.basis[1];
  for (int i = 0; i < 1000; ++i) prop.turn_by(0.01f);
  EXPECT_LT(glm::distance(prop.transform.scale(), Vec3f(1, 2, 3)), 1e-3f);
  EXPECT_LT(glm::distance(prop.transform.basis[1], up), 1e-3f) << "about its own upright axis";
}

TEST(Tags, KeepNumbersAndTextsWhateverTheirType) {
  Tags tags;
  tags.set("tier", 2);
  tags.set("skin", "gold");
  tags.set("exempt");
  EXPECT_EQ(tags.get<int>("tier"), 2);
  EXPECT_EQ(tags.get<double>("tier"), 2.0);
  EXPECT_EQ(tags.get<std::string>("skin"), "gold");
  EXPECT_EQ(tags.get<bool>("exempt"), true);
  EXPECT_EQ(tags.get<std::string>("tier"), std::nullopt);
  tags.remove("tier");
  EXPECT_FALSE(tags.has("tier"));
}

}  // namespace
}  // namespace zrv
