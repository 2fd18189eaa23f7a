// What players buy and wear, on its way into online play.
#include "client/play/match_view.h"
#include "engine/ui/text_field.h"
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

TEST_F(Gear, SendingWhatWasPutOnOfflineStopsNobodyWhoTypesACode) {
  constexpr const char* SKIN = "skin_p_9mm_mint";
  const auto equip = [&]() -> Button* {
    const auto* card = games.back()->app.display().ui().find<Control>(std::string("Item_") + SKIN);
    return card ? card->find<Button>("Equip") : nullptr;
  };
  press(ada, "Action_Play online");
  ASSERT_TRUE(shows(ada, "HOME"));
  const std::string id = records.all("player").front().first;
  Json record = records.find("player", id);
  record["profile"]["cosmetics"]["owned"] = Json::array({SKIN});
  records.save("player", id, record);
  ada.app.navigator().open("home");
  ada.app.navigator().open("cosmetics");
  ASSERT_TRUE(until(equip, 5.0));
  games.clear();

  PlayedGame& later = open("ada");
  later.app.navigator().open("cosmetics");
  ASSERT_TRUE(until(equip, 5.0));
  equip()->activate();
  run(0.1);
  later.app.navigator().open("friends");
  const auto code = [&] { return later.app.display().ui().find<TextField>("FriendCode"); };
  ASSERT_TRUE(until(code));
  const auto worn = [&] { return records.find("player", id)["profile"]["equipped"].dump(); };
  EXPECT_TRUE(until([&] { return worn().find(SKIN) != std::string::npos; })) << worn();
  run(0.1);
  EXPECT_TRUE(code()->has_focus());
}

}  // namespace
}  // namespace zrv
