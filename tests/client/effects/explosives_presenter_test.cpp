// What is thrown and explodes, as the player of a running match sees and hears it.
#include "client/effects/explosives_presenter.h"

#include <gtest/gtest.h>

#include <utility>
#include <vector>

#include "engine/scene/light.h"
#include "engine/scene/particles.h"
#include "engine/sound/player.h"
#include "sim/match/match.h"
#include "tests/base/temporary_folder.h"
#include "tools/playthrough/played_game.h"

namespace zrv {
namespace {

class Explosives : public testing::Test {
 protected:
  Explosives() {
    game.start_alone();
    game.match().get_actor(game.fighter().actor_id)->place({-25.0, 0.0, 0.0}, {}, true);
    game.app.input().set_view(-PI / 2.0, 0.0);
    game.run(0.2);
    shown = game.app.display().scene().find<ZrvExplosivesPresenter>("Explosives");
  }
  float shaken() { return glm::length(game.app.display().scene().find<Camera>("Camera")->view_offset); }
  // Everything has burnt out, and its sounds have ended.
  bool over() {
    game.run(ExplosionFx::LIFETIME + 0.2);
    std::vector<float> played(10 * 2 * 44100);
    game.app.display().sound().mix(played);
    game.run(0.1);
    return shown->children().empty();
  }
  // Frames until there is one, for at most so many seconds.
  const Node3D* await(std::string_view name, int seconds) {
    for (int i = 0; i < seconds * 60 && !shown->find(name); ++i) game.frame();
    return shown->find<Node3D>(name);
  }

  TemporaryFolder folder;
  PlayedGame game{folder.path()};
  ZrvExplosivesPresenter* shown = nullptr;
};

TEST_F(Explosives, AGrenadeFliesExplodesAndLeavesNothing) {
  game.tap('G');
  const Node3D* grenade = await("HeldGrenade", 2);
  ASSERT_TRUE(grenade);
  const Vec3f hand = grenade->world_position();
  game.run(0.3);
  EXPECT_GT(grenade->world_position().x - hand.x, 2.0f);
  float last_step = 0.0f;
  for (int i = 0; i < 12; ++i) {
    const Vec3f before = grenade->world_position();
    game.frame();
    const float step = glm::distance(before, grenade->world_position());
    if (i == 0) last_step = step;
    EXPECT_NEAR(step / std::exchange(last_step, step), 1.0f, 0.3f) << "evenly, although it moves in ticks";
  }

  const Node3D* explosion = await("Explosion", 5);
  ASSERT_TRUE(explosion);
  EXPECT_FALSE(shown->find("HeldGrenade"));
  const auto* heard = shown->find<SoundPlayer3D>("explosion");
  ASSERT_TRUE(heard);
  EXPECT_TRUE(heard->voice.playing());
  game.frame();
  EXPECT_GT(explosion->at<Light>("Flash")->energy, 5.0f);
  for (const Particles* burst : explosion->all<Particles>()) EXPECT_GT(burst->shown_count(), 0u);

  EXPECT_TRUE(over());
}

TEST_F(Explosives, ARocketExplodesWhereItArrivesAndShakesTheView) {
  ZrvMatch& match = game.match();
  const Vec3 impact = game.fighter().position() + Vec3(11.0, 0.0, 0.0);
  match.emit(RocketEvent{.actor_id = 1, .origin = impact + UP * 35.0, .impact = impact});
  match.emit(ExplosionEvent{.cause = Cause::rpg, .position = impact});
  game.run(0.1);
  EXPECT_TRUE(shown->find("Rocket"));
  EXPECT_FALSE(shown->find("Explosion"));
  const Node3D* explosion = await("Explosion", 1);
  ASSERT_TRUE(explosion);
  EXPECT_LT(glm::distance(explosion->world_position(), Vec3f(impact)), 0.01f);
  EXPECT_NEAR(shown->camera_shake(), 0.625f, 0.1f);
  game.frame();
  EXPECT_GT(shaken(), 0.0f);
  game.run(0.4);
  EXPECT_EQ(shaken(), 0.0f);
  EXPECT_TRUE(over());
}

TEST_F(Explosives, FiresBurnUntilTheirTimeAndDieDown) {
  ZrvMatch& match = game.match();
  match.fire_sim.ignite({-10.0, 0.0, 0.0}, 0, {});
  game.run(0.1);
  EXPECT_TRUE(shown->find("GroundFire"));
  game.run(ZrvFireSim::DURATION * ZrvRules::TICK_SECONDS + 0.3);
  const Node* fire = shown->find("GroundFire");
  ASSERT_TRUE(fire) << "it went out in one frame";
  EXPECT_LT(fire->find<Light>("Light")->energy, 7.0f);
  game.run(0.7);
  EXPECT_FALSE(shown->find("GroundFire"));
}

}  // namespace
}  // namespace zrv
