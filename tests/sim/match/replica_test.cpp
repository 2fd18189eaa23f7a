#include "sim/match/replica.h"

#include <gtest/gtest.h>

#include "tests/sim/shipped_content.h"
#include "tests/sim/wire/busy_snapshot.h"

namespace zrv {
namespace {

constexpr int MYSELF = 1;
constexpr int SOMEBODY = 2;

class ReplicaTest : public testing::Test {
 protected:
  ActorState& state(int id) { return sent.actors[static_cast<std::size_t>(id) - 1]; }
  ZrvActor& seen(int id) { return *view.get_actor(id); }
  void receive() { replica.apply(sent, MYSELF); }

  Snapshot sent = usual_snapshot();
  ZrvMatch view{shipped_content(), {}};
  Replica replica{view};
};

// Eight at once, some of them closer together than a match would ever place them.
TEST_F(ReplicaTest, EverybodyIsThereAtOnce) {
  for (ActorState& actor : sent.actors) actor.position = view.spawn_points(Team::red).front();
  receive();
  EXPECT_EQ(view.actors.size(), 8u);
  EXPECT_EQ(seen(SOMEBODY).position(), state(SOMEBODY).position);
}

TEST_F(ReplicaTest, TheOwnMovementIsLeftToPrediction) {
  receive();
  const Vec3 before = state(MYSELF).position;
  state(SOMEBODY).position = state(MYSELF).position = {1, 0, 1};
  state(SOMEBODY).cv = state(MYSELF).cv = 5;
  state(MYSELF).life_id = 40;
  receive();
  EXPECT_EQ(seen(SOMEBODY).position(), Vec3(1, 0, 1));
  EXPECT_EQ(seen(MYSELF).position(), before);
  EXPECT_EQ(seen(SOMEBODY).cover_id, 1);
  EXPECT_EQ(seen(MYSELF).cover_id, -1);
  EXPECT_NE(seen(MYSELF).life_id, 40);
}

TEST_F(ReplicaTest, OnlyNameAndLookOutliveTheRecordThatBroughtThem) {
  state(SOMEBODY).name = "Okapi";
  state(SOMEBODY).avatar = "3|c68642|1a1a1a|1|2|2b4c7e|00ff00|3";
  state(SOMEBODY).skin = 0;
  state(SOMEBODY).skf = 5;
  state(SOMEBODY).armor = 50;
  state(SOMEBODY).hero_id = "mural";
  receive();
  EXPECT_FALSE(seen(SOMEBODY).held_skin().empty());
  EXPECT_EQ(seen(SOMEBODY).held_style(), (SkinStyle{"matte", 1}));
  const int looks = seen(SOMEBODY).look_revision;

  sent = usual_snapshot();
  receive();
  EXPECT_EQ(seen(SOMEBODY).shown_name(), "Okapi");
  EXPECT_TRUE(seen(SOMEBODY).avatar);
  EXPECT_EQ(seen(SOMEBODY).look_revision, looks) << "nothing to draw anew";
  EXPECT_EQ(seen(SOMEBODY).held_skin(), "");
  EXPECT_EQ(seen(SOMEBODY).armor, 0);
  EXPECT_EQ(seen(SOMEBODY).hero_id, "");
}

TEST_F(ReplicaTest, WhoIsNotListedIsGone) {
  receive();
  sent.actors.erase(sent.actors.begin() + 1);
  receive();
  EXPECT_EQ(view.get_actor(SOMEBODY), nullptr);
  EXPECT_EQ(view.actors.size(), 7u);
}

// Prediction walks as slowly as the server does.
TEST_F(ReplicaTest, TheOwnArmourWeighsSomething) {
  replica.local_loadout.armor = Armor::armor_heavy;
  receive();
  EXPECT_DOUBLE_EQ(seen(MYSELF).speed_mult(), 0.93);
  EXPECT_DOUBLE_EQ(seen(SOMEBODY).speed_mult(), 1.0);
}

// The HUD counts down to both.
TEST_F(ReplicaTest, TellsWhenTheDeadReturnAndHomiesLeave) {
  state(SOMEBODY).homie_owner = MYSELF;
  state(SOMEBODY).spawn_tick = sent.tick - 10;
  receive();
  EXPECT_EQ(seen(SOMEBODY).expire_tick, ZrvRules::homies_leave(sent.tick - 10));
  state(MYSELF).health = 0;
  const int fell = ++sent.tick;
  receive();
  ++sent.tick;
  receive();
  EXPECT_EQ(seen(MYSELF).death_tick, fell);
}

TEST_F(ReplicaTest, CarsFindTheirSide) {
  sent.drivebys = {{.id = 1, .team = Team::blue, .owner = MYSELF}};
  receive();
  EXPECT_EQ(view.drivebys[0].side, Side(Team::blue));
  sent.mode = Mode::ffa;
  receive();
  EXPECT_TRUE(view.car_friendly(view.drivebys[0], seen(MYSELF)));
  EXPECT_FALSE(view.car_friendly(view.drivebys[0], seen(SOMEBODY)));
}

TEST_F(ReplicaTest, ShieldsTurnWithTheirGunners) {
  receive();
  const ZrvCombatSim::Turret& turret = view.combat.turrets.front();
  const double aim = wrap_angle(turret.yaw + 0.5);
  const auto plate = [&] { return view.arena.world().body(turret.plate).centre; };
  state(SOMEBODY).mounted = 1;
  state(SOMEBODY).yaw = aim;
  receive();
  EXPECT_EQ(plate(), ZrvHeavy::plate_center(turret.at, aim));
  state(SOMEBODY).mounted = 0;
  receive();
  EXPECT_EQ(plate(), ZrvHeavy::plate_center(turret.at, turret.yaw));
}

}  // namespace
}  // namespace zrv
