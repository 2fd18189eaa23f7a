// Barrels and the fire engine as the player of a running match sees them.
#include "client/effects/environment_presenter.h"

#include <gtest/gtest.h>

#include "client/effects/fire_response.h"
#include "client/effects/water_stream.h"
#include "engine/anim/player.h"
#include "sim/match/match.h"
#include "tests/base/temporary_folder.h"
#include "tools/playthrough/played_game.h"

namespace zrv {
namespace {

class Environment : public testing::Test {
 protected:
  Environment() {
    game.start_alone();
    shown = game.app.display().scene().find<Node3D>("Environment");
    response = shown->find<FireResponse>("FireResponse");
    match().get_actor(game.fighter().actor_id)->place({-30.0, 0.0, 0.0}, {}, true);
  }
  // The engine has arrived at a fire beside its street.
  void call_engine() {
    match().environment_sim.dispatch_chance = 1.0;
    match().fire_sim.ignite({6.5, 0.0, -2.0}, 0, {});
    while (match().environment_sim.truck && match().environment_sim.truck->phase == TruckPhase::enter)
      game.frame();
    game.run(0.3);
  }
  std::size_t water() { return response->at<MeshNode>("Water")->mesh->surfaces[0].vertices.size(); }
  Node3D& firefighter(int number) { return *response->all<Node3D>("Firefighter*")[number]; }

  TemporaryFolder folder;
  PlayedGame game{folder.path()};
  ZrvMatch& match() { return game.match(); }
  Node3D* shown = nullptr;
  FireResponse* response = nullptr;
};

TEST_F(Environment, BarrelsWarnAndAreGoneOnceBlown) {
  const auto views = shown->all<Node3D>("ExplosiveBarrel*");
  auto& barrels = match().environment_sim.barrels;
  ASSERT_EQ(views.size(), barrels.size());
  EXPECT_LT(glm::distance(views[1]->transform.origin, Vec3f(barrels[1].position)), 0.01f);
  EXPECT_FALSE(views[0]->at("Warning")->on_screen());
  barrels[0].fuse = match().tick + 30;
  game.run(0.1);
  EXPECT_TRUE(views[0]->at("Warning")->on_screen());
  game.run(1.0);
  EXPECT_FALSE(views[0]->shown());
  EXPECT_TRUE(views[1]->shown());
}

TEST_F(Environment, TheFireEngineComesWithLightsSirenAndWaterAndLeavesNothing) {
  EXPECT_FALSE(response->shown());
  call_engine();
  EXPECT_TRUE(response->shown());
  EXPECT_TRUE(response->find<SoundPlayer3D>("Siren")->voice.playing());
  EXPECT_EQ(water(), 2u * 48u * 3u) << "of two people";
  EXPECT_TRUE(firefighter(0).at<Skeleton>("GeneralSkeleton")->at("HoseSocket")->shown());
  match().environment_sim.damage_firefighter(match().environment_sim.firefighters[0].id, 100, nullptr,
                                             Cause::rifle);
  game.run(0.1);
  EXPECT_EQ(water(), 48u * 3u);
  EXPECT_EQ(firefighter(0).at<AnimationPlayer>("CrewAnimation")->current(), "Death01");
  while (match().environment_sim.truck) game.frame();
  game.frame();
  EXPECT_FALSE(response->shown());
  EXPECT_FALSE(response->find<SoundPlayer3D>("Siren")->voice.playing());
}

TEST(Siren, JoinsAtItsEnds) {
  const SoundPtr siren = FireResponse::siren_stream();
  ASSERT_EQ(siren->frames(), 44100u);
  EXPECT_NEAR(siren->samples.back(), 0.0f, 0.001f) << "whole cycles, so the next one begins at zero";
}

TEST(WaterStream, StaysAnArchBetweenItsEnds) {
  Surface water;
  add_water_stream(water, {0, 1, 0}, {10, 0, 0}, 0.0f, 1);
  float highest = 0.0f;
  for (const Vertex& v : water.vertices) highest = std::max(highest, v.position.y);
  EXPECT_GT(highest, 1.05f);
  EXPECT_LT(highest, 1.4f);
  add_water_stream(water, {0, 1, 0}, {0, 0, 0}, 0.0f, 1);
  EXPECT_EQ(water.vertices.size(), 48u * 3u) << "straight down there is no side to spread to";
}

}  // namespace
}  // namespace zrv
