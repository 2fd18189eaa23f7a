// From the store into a match, with nothing but the mouse.
#include "client/play/match_view.h"
#include "tests/client/online_game/windows.h"

namespace zrv {
namespace {

struct Gear : Windows {
  Gear() { start(pooled()); }
  PlayedGame& ada = open("ada");
};

TEST_F(Gear, WhatIsBoughtIsFiredInTheNextMatch) {
  press(ada, "HomeMoreToggle");
  press(ada, "Action_Store & gear");
  const auto buy = [&](const char* button, const char* name) {
    press(ada, button);
    const std::string bought = std::string("Bought ") + name + ".";
    EXPECT_TRUE(until([&] { return text(ada, "ScreenDescription").ends_with(bought); }));
  };
  buy("Buy_r_m4_brox_points", "M4 Carbine");
  buy("Buy_armor_heavy_cash", "Heavy vest");
  press(ada, "Action_Set my loadout");
  press(ada, "Choose_rifle_r_m4");
  press(ada, "Choose_armor_armor_heavy");
  press(ada, "Action_Save loadout");
  ASSERT_TRUE(shows(ada, "STORE & GEAR"));
  press(ada, "Action_Back");
  press(ada, "Action_Play online");
  press(ada, "Action_Find public match");
  ASSERT_TRUE(until([&] { return ada.app.match(); }));
  const ZrvActor& fighter = *ada.app.match()->fighter();
  EXPECT_EQ(fighter.weapon.model, Model::r_m4);
  EXPECT_EQ(fighter.loadout.armor, Armor::armor_heavy);
  EXPECT_EQ(fighter.armor, 100);
}

}  // namespace
}  // namespace zrv
