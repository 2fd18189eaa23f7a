#include "client/hud/hud_model.h"

#include <functional>

#include <gmock/gmock.h>

#include "client/menu/colors.h"
#include "engine/text/text_catalog.h"
#include "tests/client/input/player.h"
#include "tests/sim/test_match.h"

namespace zrv {
namespace {

using testing::ElementsAre;

struct Hud {
  explicit Hud(Mode mode = Mode::turf) : play(mode) {}

  HudModel model(bool touch_device = false) const {
    return make_hud_model({.match = play.match,
                           .fighter = fighter,
                           .router = player.router,
                           .texts = texts,
                           .now_ms = now_ms,
                           .practice = true,
                           .touch_device = touch_device,
                           .shown_ammo = shown_ammo,
                           .shown_offhand_ammo = -1});
  }

  TestMatch play;
  ZrvActor& fighter = play.add(Team::red, {0, 0, 12});
  ZrvActor& enemy = play.add(Team::blue, {0, 0, -12});
  TestPlayer player;
  ZrvTextCatalog texts;
  std::int64_t now_ms = 0;
  int shown_ammo = -1;
};

// Brings the match into a state and reads one text of the HUD.
struct Case {
  const char* name;
  std::function<void(Hud&)> given;
  std::function<std::string(const HudModel&)> text;
  const char* expected;
};

void check(std::initializer_list<Case> cases, Mode mode = Mode::turf) {
  for (const Case& one : cases) {
    Hud hud(mode);
    one.given(hud);
    EXPECT_EQ(one.text(hud.model()), one.expected) << one.name;
  }
}

TEST(HudModel, TellsTheScoreOfEachMode) {
  const auto whole = [](const HudModel& hud) {
    return hud.left.text + " | " + hud.clock + " | " + hud.right.text + " | " + hud.goal;
  };
  check({{"warm-up", [](Hud& hud) { hud.play.match.phase = Phase::warmup; }, whole,
          "RED 0 | Warmup | 0 BLUE | Turf War · First to 200"},
         {"seconds have two digits",
          [](Hud& hud) {
            hud.play.match.red_score = 12;
            hud.play.match.active_ticks = 9000 - 65 * 30;
          },
          whole, "RED 12 | 1:05 | 0 BLUE | Turf War · First to 200"}});
  check({{"the best fighter",
          [](Hud& hud) {
            hud.fighter.kills = 2;
            hud.enemy.kills = 9;
          },
          whole, "YOU 2 | 8:00 | 9 TOP | Free For All · First to 20"}},
        Mode::ffa);
}

TEST(HudModel, ZonesSayWhoHasThemAndWhoComes) {
  const auto b = [](const HudModel& hud) { return hud.zones[1].text; };
  const auto zone = [](ZoneState state) { return [=](Hud& hud) { hud.play.match.zones[1] = state; }; };
  check({{"neutral", zone({}), b, "B\nNeutral"},
         {"owned", zone({.owner = Team::blue}), b, "B\nBLUE"},
         {"being taken", zone({.owner = Team::blue, .capturing_team = Team::red, .capture_ticks = 3}), b,
          "B\nBLUE · Capturing"},
         {"contested", zone({.capturing_team = Team::red, .capture_ticks = 3, .contested = true}), b,
          "B\nNeutral · Contested"}});
}

TEST(HudModel, AZonePulsesWhileItIsTaken) {
  Hud hud;
  const Color resting = hud.model().zones[0].fill;
  hud.now_ms = 220;  // near the pulse's height
  EXPECT_EQ(hud.model().zones[0].fill, resting);
  hud.play.match.zones[0] = {.capturing_team = Team::red, .capture_ticks = 1};
  const Color taken = hud.model().zones[0].fill;
  EXPECT_GT(taken.r, resting.r + 0.1f);
  EXPECT_LT(taken.g, resting.g - 0.1f);
}

TEST(HudModel, AmmunitionIsWhatThePlayerHasFired) {
  const auto text = [](const HudModel& hud) { return hud.ammunition; };
  check({{"as the match says", [](Hud& hud) { hud.fighter.weapon.ammo = 9; }, text, "Block AK · 9 / 30"},
         {"predicted", [](Hud& hud) { hud.shown_ammo = 0; }, text, "Block AK · 0 / 30"},
         {"both hands", [](Hud& hud) { hud.fighter.begin_dual(hud.play.match.tick); }, text,
          "Block AK · L 30 | R 30"},
         {"mounted", [](Hud& hud) { hud.fighter.mounted = 0; }, text, "Mounted MG · belt-fed"}});
  Hud hud;
  hud.shown_ammo = 8;
  const Color enough = hud.model().ammunition_color;
  hud.shown_ammo = 7;
  EXPECT_NE(hud.model().ammunition_color, enough);
}

TEST(HudModel, PowerupsAndDeathCountDown) {
  const auto effects = [](const HudModel& hud) { return hud.effects; };
  const auto respawn = [](const HudModel& hud) { return hud.respawn; };
  const auto die = [](int ticks_ago) {
    return [=](Hud& hud) {
      hud.fighter.health = 0;
      hud.fighter.death_tick = hud.play.match.tick - ticks_ago;
    };
  };
  check({{"both",
          [](Hud& hud) {
            hud.fighter.shoes_until = hud.play.match.tick + 31;
            hud.fighter.dual_until = hud.play.match.tick + 30;
          },
          effects, "SHOES 2s · DUAL 1s"},
         {"alive", [](Hud&) {}, respawn, ""},
         {"just now", die(0), respawn, "DROPPED · BACK IN 5"},
         {"late", die(1000), respawn, "DROPPED · BACK IN 0"},
         {"nobody comes back once the match is over",
          [=](Hud& hud) {
            die(0)(hud);
            hud.play.match.phase = Phase::finishing;
          },
          respawn, ""}});
}

TEST(HudModel, GunsAndGearShowWhatIsCarried) {
  Hud hud;
  hud.fighter.weapon = ZrvRules::weapon(Slot::rifle, Model::r_scar);
  HudModel model = hud.model();
  EXPECT_EQ(model.guns[Slot::sidearm].text, "NINE");
  EXPECT_EQ(model.guns[Slot::rifle].text, "SCAR");
  EXPECT_TRUE(model.guns[Slot::rifle].selected);
  EXPECT_EQ(model.guns[Slot::rifle].accessible_name, "Heavy SCAR · weapon slot 2");
  EXPECT_EQ(model.guns[Slot::special].text, "");
  EXPECT_EQ(model.grenade.caption, "F×2");
  EXPECT_TRUE(model.medkit.disabled);
  hud.fighter.special = ZrvRules::weapon(Slot::special, Model::belt_mg);
  hud.fighter.throwable = Throwable::molotov;
  hud.fighter.molotovs = 0;
  hud.fighter.medkits = 1;
  hud.fighter.health = 40;
  model = hud.model();
  EXPECT_EQ(model.guns[Slot::special].text, "MG");
  EXPECT_EQ(model.grenade.caption, "M×0");
  EXPECT_TRUE(model.grenade.disabled);
  EXPECT_FALSE(model.medkit.disabled);
}

TEST(HudModel, CallsFillUpWithTheStreak) {
  Hud hud;
  hud.fighter.streak = 3;
  HudModel model = hud.model();
  EXPECT_EQ(model.calls[CallIn::snitch].caption, "SNITCH 3");
  EXPECT_TRUE(model.calls[CallIn::snitch].ready);
  EXPECT_FLOAT_EQ(model.calls[CallIn::homies].progress, 0.6f);
  EXPECT_FALSE(model.calls[CallIn::homies].ready);
  EXPECT_FALSE(model.calls[CallIn::hero].shown);
  hud.fighter.streak = 10;
  hud.fighter.streak_used = ZrvRules::call_in_mask(CallIn::snitch);
  model = hud.model();
  EXPECT_EQ(model.calls[CallIn::snitch].caption, "SNITCH ✓");
  EXPECT_FALSE(model.calls[CallIn::snitch].ready);
  EXPECT_EQ(model.calls[CallIn::hero].caption, "CALL HERO");
  EXPECT_TRUE(model.calls[CallIn::hero].shown);
  hud.play.match.phase = Phase::warmup;
  EXPECT_FALSE(hud.model().calls[CallIn::homies].ready);
}

TEST(HudModel, InteractOffersWhatIsAtHand) {
  Hud hud;
  EXPECT_FALSE(hud.model().interact);
  hud.fighter.place({0, 0, 0});
  EXPECT_TRUE(hud.model().interact) << "in a zone";
  EXPECT_EQ(hud.model().prompt, "");
  hud.fighter.place(ZrvHeavy::seat({0, 0, -20}, 0.0));
  EXPECT_EQ(hud.model().prompt, "MOUNT");
}

TEST(CallStatus, HostileCallsComeFirst) {
  Hud hud;
  const auto texts = [&] {
    std::vector<std::string> all;
    for (const CallStatusRow& row : hud.model().call_status) all.push_back(row.text);
    return all;
  };
  EXPECT_TRUE(texts().empty());
  hud.fighter.streak = 7;
  ASSERT_TRUE(hud.play.match.call_in(hud.fighter, CallIn::homies));
  EXPECT_THAT(texts(), ElementsAre("HOMIES PULLING UP…"));
  hud.play.match.snitch_until = {{hud.play.match.side(hud.enemy), hud.play.match.tick + 600}};
  hud.play.match.tick += ZrvRules::PHONE_TICKS;
  EXPECT_THAT(texts(), ElementsAre("YOU GOT SNITCHED ON · THEY SEE YOU  19", "HOMIES ROLLING WITH YOU  60"));
  hud.play.match.drivebys = {{.side = hud.play.match.side(hud.fighter), .end_tick = 1000},
                             {.side = hud.play.match.side(hud.enemy), .end_tick = 1000},
                             {.side = hud.play.match.side(hud.enemy), .start_tick = 900, .end_tick = 1000}};
  EXPECT_EQ(texts()[1], "DRIVE-BY! GET OFF THE STREET");
  EXPECT_EQ(texts().size(), 4u);
  hud.fighter.health = 0;
  EXPECT_TRUE(texts().empty()) << "on phones they would cover who did it";
}

TEST(Objective, IsNamedAsThePlayerSeesIt) {
  struct Row {
    const char* name;
    Vec3 at;
    double yaw;
    const char* bearing;
  };
  // Zone B lies in the middle, A 20 metres to the west.
  const Row rows[] = {
      {"ahead", {0, 0, 8}, 0.0, "Ahead · 8 m"},
      {"to the right", {-9, 0, 0}, 0.0, "Right · 9 m"},
      {"turned to the left", {9, 0, 0}, PI / 2, "Ahead · 9 m"},
      {"behind, from either side", {0.01, 0, -8}, 0.0, "Behind · 8 m"},
      {"behind, from the other", {-0.01, 0, -8}, 0.0, "Behind · 8 m"},
      {"a little more than an eighth", {-5, 0, 12}, 0.0, "Ahead right · 13 m"},
      {"on it", {0.8, 0, 0}, 0.0, "Here · 1 m"},
  };
  Hud hud;
  for (const Row& row : rows) {
    hud.fighter.place(row.at);
    const auto found = nearest_objective(hud.play.match, hud.fighter, row.yaw, hud.texts);
    ASSERT_TRUE(found) << row.name;
    EXPECT_EQ(found->index, 1) << row.name;
    EXPECT_EQ(found->bearing, row.bearing) << row.name;
  }
  hud.fighter.health = 0;
  EXPECT_FALSE(nearest_objective(hud.play.match, hud.fighter, 0.0, hud.texts));
}

TEST(Vitals, ArmorIsMeasuredAgainstItsCap) {
  struct Row {
    const char* name;
    int armor, received;
    Armor vest;
    int cap;
  };
  const Row rows[] = {
      {"nothing known", 30, 0, Armor::none, 100},
      {"own vest", 30, 0, Armor::armor_light, 50},
      {"as received", 30, 150, Armor::none, 150},
      {"more than the cap", 150, 0, Armor::none, 150},
  };
  Hud hud;
  for (const Row& row : rows) {
    hud.fighter.armor = row.armor;
    hud.fighter.armor_max = row.received;
    hud.fighter.loadout.armor = row.vest;
    EXPECT_EQ(hud.model().vitals.armor_cap, row.cap) << row.name;
  }
}

TEST(Vitals, TheGrenadeRingStartsWithTheHold) {
  Hud hud;
  EXPECT_LT(hud.model().vitals.cook_left, 0.0f);
  hud.player.router.set_grenade_hold(true);
  EXPECT_FLOAT_EQ(hud.model().vitals.cook_left, 1.0f);
  hud.fighter.cook_tick = 0;
  hud.play.match.tick = 45;
  EXPECT_FLOAT_EQ(hud.model().vitals.cook_left, 0.5f);
  hud.fighter.throwable = Throwable::molotov;
  EXPECT_LT(hud.model().vitals.cook_left, 0.0f);
}

}  // namespace
}  // namespace zrv
