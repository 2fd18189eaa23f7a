// Drive-bys, homies and snitches as the player of a running match sees and hears them.
#include "client/effects/call_in_presenter.h"

#include <gtest/gtest.h>

#include "tests/base/temporary_folder.h"
#include "tools/playthrough/played_game.h"

namespace zrv {
namespace {

class CallIns : public testing::Test {
 protected:
  void start(Mode mode = Mode::turf) {
    game.start_alone(mode);
    shown = game.app.display().scene().find<ZrvCallInPresenter>("CallIns");
    at_rest = shown->all().size();
    foe = game.match().spawn_human("foe", Team::blue);
    foe->place({40.0, 0.0, 0.0}, {}, true);
    own().place({-40.0, 0.0, 0.0}, {}, true);
    for (ZrvActor* actor : {foe, &own()}) actor->protection_until = 1'000'000;
    auto* narrator = game.app.display().scene().find<ZrvNarrator>("Narrator");
    shown->hear(narrator->line_started, [this](const std::string& id, const std::string&) {
      if (id.starts_with("voice_")) said += id.substr(6, id.rfind('_') - 6) + " ";
    });
  }
  ZrvActor& own() { return *game.match().get_actor(game.fighter().actor_id); }
  void call(ZrvActor& caller, CallIn kind) {
    caller.streak = 10;
    ASSERT_TRUE(game.match().call_in(caller, kind));
  }

  TemporaryFolder folder;
  PlayedGame game{folder.path()};
  ZrvCallInPresenter* shown = nullptr;
  ZrvActor* foe = nullptr;
  std::size_t at_rest = 0;  // nodes
  std::string said;
};

TEST_F(CallIns, ADrivebyFiresEveryVolleyAlsoAtSlowFramesAndLeavesNothing) {
  start();
  call(own(), CallIn::driveby);
  game.run(0.2);
  const DrivebyCar car = game.match().drivebys.at(0);
  const auto* view = shown->at<Node3D>("DriveBy" + std::to_string(car.id));
  ASSERT_TRUE(view);
  EXPECT_FALSE(view->shown()) << "still on the phone";
  const Node* flash = view->find("MuzzleFlash")->at("Fire");
  int volleys = 0;
  for (bool was = false; game.match().tick < car.end_tick - 1; was = flash->shown()) {
    game.frame(22);
    volleys += flash->shown() && !was;
  }
  EXPECT_EQ(volleys, 48);
  EXPECT_EQ(said, "driver_roll driver_fire driver_fire driver_fire driver_fire driver_exit ");
  game.run(0.2);
  const auto* last_word = shown->find<SoundPlayer3D>("Voice");
  EXPECT_TRUE(last_word && last_word->voice.playing()) << "cut off";
  game.run(2.0);
  EXPECT_EQ(shown->all().size(), at_rest);
}

TEST_F(CallIns, WithoutTeamsOnlyTheOwnDriverIsHeardFromAfar) {
  start(Mode::ffa);
  foe->team = own().team;  // which means nothing there
  own().place({-46.0, 0.0, 0.0}, {}, true);
  call(*foe, CallIn::driveby);
  game.run(10.0);
  EXPECT_EQ(shown->at("DriveBy" + std::to_string(game.match().drivebys.at(0).id))->find<Text3D>("Tag")->text,
            "⚠ DRIVE-BY");
  EXPECT_EQ(said, "");
  game.match().drivebys.clear();
  call(own(), CallIn::driveby);
  game.run(5.0);
  EXPECT_EQ(said, "driver_roll driver_fire ");
}

TEST_F(CallIns, OneCarBringsBothHomiesAndGoes) {
  start();
  call(own(), CallIn::homies);
  game.run(0.5);
  EXPECT_EQ(shown->all("HomieRide*").size(), 1u);
  EXPECT_TRUE(shown->all("Mark*").empty());
  game.run(1.5);
  EXPECT_EQ(shown->all("Mark*").size(), 2u);
  const auto* car = shown->at<Node3D>("HomieRide")->find<CallInCar>("CallInCar");
  const Vec3 seat = Vec3(car->world_position()) + UP;
  EXPECT_TRUE(shown->cars().box_overlaps(Vec3(0.1), 0.0, seat, WORLD_LAYER))
      << "who lies there looks elsewhere";
  game.run(6.0);
  EXPECT_FALSE(shown->cars().box_overlaps(Vec3(100.0), 0.0, seat, WORLD_LAYER));
  EXPECT_TRUE(shown->all("HomieRide*").empty());
  EXPECT_EQ(said, "homie_arrive ") << "on the phone, after the announcer";
}

TEST_F(CallIns, ASnitchMarksLivingEnemies) {
  start();
  call(own(), CallIn::snitch);
  game.run(0.1);
  const auto* mark = shown->find<Text3D>("Mark");
  ASSERT_TRUE(mark);
  EXPECT_EQ(mark->text, "◆ SNITCHED");
  EXPECT_NEAR(mark->world_position().x, foe->position().x, 0.1);
  EXPECT_EQ(shown->all("Ring*").size(), 1u) << "below the enemy";
  foe->health = 0;
  game.run(1.3);
  EXPECT_TRUE(shown->all("Mark*").empty());
  EXPECT_TRUE(shown->all("Ring*").empty());
  game.run(4.0);
  EXPECT_EQ(said, "snitch_call ") << "on the phone, after the announcer";
}

TEST(Driveby, ReducedMotionLeavesItsFlashesButNoTracers) {
  const TemporaryFolder folder;
  Files files(folder.path());
  ASSERT_TRUE(ZrvPresentationPreferences(files).apply_and_save({.ui = {.reduced_motion = true}}));
  PlayedGame game(folder.path());
  game.start_alone(Mode::turf);
  ZrvActor& caller = *game.match().get_actor(game.fighter().actor_id);
  caller.streak = 10;
  ASSERT_TRUE(game.match().call_in(caller, CallIn::driveby));
  game.run(0.1);
  const Node& view = *game.app.display().scene().find("MatchView");
  const std::string car = "DriveBy" + std::to_string(game.match().drivebys.at(0).id);
  const Node* flash = view.find(car)->find("MuzzleFlash")->at("Fire");
  const auto* tracers = view.find<Instances>("Tracers");
  bool flashed = false;
  while (!game.match().drivebys.empty()) {
    game.frame(30);
    flashed |= flash->shown();
    ASSERT_TRUE(tracers->instances.empty());
  }
  EXPECT_TRUE(flashed);
}

TEST(HomieRide, SlowsDownStandsAndSpeedsOff) {
  EXPECT_EQ(HomieRide::way(0.0), -24.0);
  EXPECT_EQ(HomieRide::way(0.5), -6.0);
  EXPECT_EQ(HomieRide::way(1.0), 0.0);
  EXPECT_EQ(HomieRide::way(1.8), 0.0);
  EXPECT_NEAR(HomieRide::way(2.8), 20.48, 1e-9);
}

}  // namespace
}  // namespace zrv
