#include "client/link/prediction_state.h"

#include <gtest/gtest.h>

#include <functional>

#include "sim/actor/actor.h"
#include "sim/wire/snapshot.h"
#include "tests/sim/test_match.h"

namespace zrv {
namespace {

class PredictionTest : public testing::Test {
 protected:
  PredictionTest() { EXPECT_TRUE(prediction.reconcile(state())); }

  // What the server would say if it had come to the same.
  ActorState state() const {
    ActorState state{.actor_id = fighter.actor_id, .life_id = 1};
    state.tick = tick;
    state.sequence = sequence;
    state.position = fighter.position();
    state.velocity = fighter.velocity();
    state.grounded = fighter.grounded();
    state.health = 100;
    return state;
  }
  bool run() {
    Command command = ZrvRules::command(++tick, ++sequence);
    command.move_y = -1.0;
    return prediction.predict(command);
  }

  TestMatch arena;
  ZrvActor& fighter = arena.add(Team::red, {0, 0, 10});
  ZrvPredictionState prediction{fighter};
  int tick = 0;
  std::int64_t sequence = -1;
};

TEST_F(PredictionTest, StandsWhileTheServerAgrees) {
  EXPECT_TRUE(run());
  ActorState acknowledged = state();
  EXPECT_TRUE(run());
  const Vec3 here = fighter.position();
  acknowledged.position.x += 0.015;
  EXPECT_TRUE(prediction.reconcile(acknowledged));
  EXPECT_EQ(fighter.position(), here);
  EXPECT_EQ(prediction.replays_skipped(), 1);
  EXPECT_EQ(prediction.pending(), 1u);
}

TEST_F(PredictionTest, GoesOnFromWhereTheServerSaysHeIs) {
  const struct {
    const char* name;
    std::function<void(ActorState&)> change;
    double moved;
  } cases[] = {{"elsewhere", [](ActorState& s) { s.position.x += 0.5; }, 0.5},
               {"in the air", [](ActorState& s) { s.grounded = false; }, 0.0},
               {"faster", [](ActorState& s) { s.velocity.x += 0.1; }, 0.0}};
  for (const auto& c : cases) {
    SCOPED_TRACE(c.name);
    const int replays = prediction.replays_run();
    EXPECT_TRUE(run());
    ActorState told = state();
    EXPECT_TRUE(run());
    const Vec3 before = fighter.position();
    c.change(told);
    EXPECT_TRUE(prediction.reconcile(told));
    EXPECT_EQ(prediction.replays_run(), replays + 1);
    EXPECT_NEAR(fighter.position().x - before.x, c.moved, 0.01);
    EXPECT_NEAR(fighter.position().z, before.z, 0.01) << "the last command was run again";
  }
}

// The server goes on with the last command where one is missing, and so must the fighter.
TEST_F(PredictionTest, RunsOnThroughTicksThatWereLeftOut) {
  EXPECT_TRUE(run());
  ActorState told = state();
  EXPECT_TRUE(run());
  const Vec3 step = fighter.position() - told.position;
  tick += 3;
  EXPECT_TRUE(run());
  EXPECT_NEAR(glm::distance(fighter.position(), told.position + step * 5.0), 0.0, 0.001);
  told.tick += 3;
  told.sequence += 1;
  told.position += step * 3.0;
  EXPECT_TRUE(prediction.reconcile(told));
  EXPECT_LT(prediction.corrections().back(), 0.001);
}

TEST_F(PredictionTest, OldNewsAreIgnored) {
  EXPECT_TRUE(run());
  const ActorState old = state();
  EXPECT_TRUE(run());
  EXPECT_TRUE(prediction.reconcile(state()));
  EXPECT_FALSE(prediction.reconcile(old));
  ActorState reborn = state();
  reborn.life_id = 2;
  reborn.position = {5, 0, 5};
  EXPECT_TRUE(run());
  EXPECT_TRUE(prediction.reconcile(reborn));
  EXPECT_EQ(fighter.position(), reborn.position) << "what was sent before was for the last life";
  EXPECT_FALSE(prediction.reconcile(state()));
  EXPECT_TRUE(run());
}

TEST_F(PredictionTest, TheDeadAndTheForgottenStandStill) {
  for (int i = 0; i < 90; ++i) EXPECT_TRUE(run());
  EXPECT_FALSE(run()) << "three seconds without an answer";
  ActorState dead = state();
  dead.health = 0;
  EXPECT_TRUE(prediction.reconcile(dead));
  EXPECT_FALSE(run());
}

}  // namespace
}  // namespace zrv
