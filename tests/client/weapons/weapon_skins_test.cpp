#include "client/weapons/weapon_skins.h"

#include <gtest/gtest.h>

#include "client/weapons/weapon_visuals.h"
#include "engine/scene/mesh_node.h"
#include "engine/scene/text3d.h"

namespace zrv {
namespace {

struct WeaponSkins : testing::Test {
  const Resources files = shipped_resources();
  Assets assets{files};
  const ZrvCosmetics catalogue{files};
  ZrvWeaponSkins skins{assets, catalogue};
  std::unique_ptr<Node3D> gun = ZrvWeaponVisuals::instantiate(assets, Slot::rifle);

  std::string plate() const {
    const auto* shown = gun->find<Text3D>("KillPlate");
    return shown ? shown->text : "none";
  }
};

TEST_F(WeaponSkins, BetterTiersAllowMoreFinishes) {
  const std::string skin = "skin_all_alleycat";  // satin by itself, and all five
  EXPECT_EQ(skins.allowed_finishes(skin), (std::vector<std::string>{"matte", "satin"}));
  EXPECT_EQ(skins.allowed_finishes(skin, 2).size(), 5u);
  EXPECT_TRUE(skins.allowed_finishes("outfit_night_run", 3).empty());
  EXPECT_EQ(skins.material(skin, {"chrome", 1}), skins.material(skin)) << "not allowed: the skin's own";
  EXPECT_NE(skins.material(skin, {"chrome", 2}), skins.material(skin, {"", 2}));
  EXPECT_EQ(skins.material(skin, {"", 7}), skins.material(skin, {"", 3}));
}

TEST_F(WeaponSkins, EveryPartWearsItAndGetsItsOwnLookBack) {
  std::vector<MaterialPtr> before;
  for (const MeshNode* mesh : gun->all<MeshNode>()) before.push_back(mesh->active_material(0));
  ASSERT_TRUE(skins.apply(*gun, "skin_all_concrete"));
  ASSERT_TRUE(skins.apply(*gun, "skin_all_corner_gold"));
  for (const MeshNode* mesh : gun->all<MeshNode>())
    EXPECT_EQ(mesh->active_material(0), skins.material("skin_all_corner_gold"));
  EXPECT_FALSE(skins.apply(*gun, ""));
  std::size_t i = 0;
  for (const MeshNode* mesh : gun->all<MeshNode>()) EXPECT_EQ(mesh->active_material(0), before[i++]);
}

TEST_F(WeaponSkins, TheHighestTierCountsKills) {
  const std::string skin = "skin_all_concrete";
  skins.apply(*gun, skin, {"", 2}, 7);
  EXPECT_EQ(plate(), "none");
  skins.apply(*gun, skin, {"", 3}, 7);
  EXPECT_EQ(plate(), "07");
  ZrvWeaponSkins::update_plate(*gun, true, 123);
  EXPECT_EQ(plate(), "99");
  skins.apply(*gun, skin, {"", 3});
  EXPECT_EQ(plate(), "MK III");
  skins.apply(*gun, "");
  EXPECT_EQ(plate(), "none");
}

}  // namespace
}  // namespace zrv
