#include "client/weapons/weapon_visuals.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "client/weapons/heavy_models.h"
#include "engine/scene/mesh_node.h"

namespace zrv {
namespace {

struct WeaponVisuals : testing::Test {
  const Resources files = shipped_resources();
  Assets assets{files};

  std::unique_ptr<Node3D> gun(Slot slot, Model model = Model::none, Mag mag = Mag::none) {
    return ZrvWeaponVisuals::instantiate(assets, slot, model, mag);
  }
};

TEST_F(WeaponVisuals, AreAsLongAsTheySayAndEndAtTheMuzzle) {
  for (int i = 0; i < static_cast<int>(Model::none); ++i) {
    const Model model = static_cast<Model>(i);
    SCOPED_TRACE(text(model));
    const Slot slot = ZrvRules::row(model).slot;
    if (slot == Slot::special) continue;
    const auto made = gun(slot, model);
    const Box3 box = bounds_below(*made, *made);
    EXPECT_NEAR(box.size().z, made->tags.get<float>("length").value_or(0.0f), 1e-3f);
    EXPECT_NEAR(ZrvWeaponVisuals::muzzle_offset(slot, *made).z, box.low.z, 1e-3f);
  }
  EXPECT_EQ(gun(Slot::rifle, Model::p_9mm)->tags.get<float>("length"), 0.88f) << "no rifle: the slot's own";
}

TEST_F(WeaponVisuals, BoughtMagazinesSitWhereTheGunsOwnDoes) {
  for (const Model model :
       {Model::p_9mm, Model::p_deagle, Model::p_auto, Model::r_ak, Model::r_m4, Model::r_scar}) {
    const Slot slot = ZrvRules::row(model).slot;
    const auto bare = gun(slot, model);
    const Box3 own = bounds_below(*bare->find<Node3D>("Magazine"), *bare);
    for (std::size_t i = 0; i < ZrvRules::MAGS.size(); ++i) {
      const Mag mag = static_cast<Mag>(i);
      if (ZrvRules::MAGS[mag].slot != slot) continue;
      SCOPED_TRACE(std::string(text(model)) + " " + std::string(text(mag)));
      const auto made = gun(slot, model, mag);
      EXPECT_FALSE(made->find("Magazine")->shown());
      const Box3 box = bounds_below(*made->find<Node3D>("Mag"), *made);
      EXPECT_GT(box.high.y, own.low.y + 0.02f) << "it reaches into the gun";
      EXPECT_LT(box.low.y, own.low.y - 0.01f) << "and is longer";
      EXPECT_NEAR(box.centre().z, own.centre().z, 0.04f);
    }
  }
}

TEST_F(WeaponVisuals, ShareTheFinerSurfaceOfTheirPolymer) {
  const auto polymer = [](const Node3D& made) {
    for (const MeshNode* node : made.all<MeshNode>())
      for (std::size_t i = 0; i < node->mesh->surfaces.size(); ++i)
        if (node->mesh->surfaces[i].name == "Polymer") return node->active_material(i);
    return MaterialPtr();
  };
  const auto one = gun(Slot::rifle, Model::r_m4), other = gun(Slot::rifle, Model::r_m4);
  ASSERT_TRUE(polymer(*one));
  EXPECT_EQ(polymer(*one)->triplanar, Material::Triplanar::object);
  EXPECT_EQ(polymer(*one), polymer(*other));
}

TEST_F(WeaponVisuals, HeavyGunsAreSimplerFromAfarAndLookTheSame) {
  const auto length = [](const Box3& box) {
    const Vec3f size = box.size();
    return std::max({size.x, size.y, size.z});
  };
  std::vector<std::unique_ptr<Node3D>> guns;
  guns.push_back(ZrvWeaponVisuals::build_mounted_mg().root);
  guns.push_back(ZrvWeaponVisuals::build_belt_mg());
  guns.push_back(ZrvWeaponVisuals::build_rpg());
  for (const auto& gun : guns) {
    std::size_t whole = 0, simplest = 0;
    for (const MeshNode* part : gun->all<MeshNode>()) {
      const Surface& surface = part->mesh->surfaces[0];
      ASSERT_FALSE(surface.details.empty()) << gun->name() << " " << part->name();
      const Detail& far = surface.details.back();
      whole += surface.indices.size();
      simplest += far.indices.size();
      Box3 near_box, far_box;
      for (const std::uint32_t i : surface.indices) near_box.add(surface.vertices[i].position);
      for (const std::uint32_t i : far.indices) far_box.add(surface.vertices[i].position);
      EXPECT_GT(length(far_box), 0.8f * length(near_box)) << gun->name() << " " << part->name();
    }
    EXPECT_LT(simplest, whole / 5) << gun->name();
  }
}

}  // namespace
}  // namespace zrv
