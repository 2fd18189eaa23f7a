#include "tools/match/surprises.h"

#include <gtest/gtest.h>

#include "tests/sim/shipped_content.h"

namespace zrv {
namespace {

// He looks north on an open street, and an enemy comes up to him.
struct Ambush {
  const char* name;
  double north;  // metres to the enemy
  int hits;      // of 25 points each, the last one kills
  int seconds;   // from the first sign of him to the first hit
  bool helpless;
};

TEST(Surprises, AreDeathsThatNobodyCouldHaveAnswered) {
  constexpr int DAMAGE = 25, PAUSE = 3;
  for (const Ambush& row : {
           Ambush{"shot from behind", -4.0, 4, 0, true},
           Ambush{"shot at a corner", 4.0, 4, 0, true},
           Ambush{"bullets went past before", -4.0, 4, 2, false},
           Ambush{"stood before him", 4.0, 4, 2, false},
           Ambush{"was nearly dead before", -4.0, 1, 0, false},
       }) {
    SCOPED_TRACE(row.name);
    ZrvMatch match(shipped_content(), {.mode = Mode::tdm, .map = "docks"});
    ZrvActor& own = *match.spawn_human("own", Team::red);
    ZrvActor& enemy = *match.spawn_human("enemy", Team::blue);
    const Vec3 at{0.0, 0.0, 19.0};
    own.place(at);
    own.yaw = 0.0;
    own.health = DAMAGE * row.hits;
    enemy.place(at - Vec3{0.0, 0.0, row.north});
    AveragePlayer player(match, own.actor_id, PlayerSkill::average, 0);
    Surprises surprises(match, player, own);
    ShotEvent shot{
        .actor_id = enemy.actor_id, .origin = enemy.position() + UP, .impact = own.position() + UP};
    match.tick = 1000;
    surprises.look();
    surprises.hear(shot);
    match.tick += row.seconds * ZrvRules::HZ;
    shot.hits = {own.actor_id};
    for (int hit = 1; hit < row.hits; ++hit) {
      own.health -= DAMAGE;
      surprises.hear(shot);
      match.tick += PAUSE;
      surprises.look();
    }
    own.health = 0;
    EXPECT_EQ(surprises.end_life({.killer = enemy.actor_id, .victim = own.actor_id}), row.helpless);
  }
}

}  // namespace
}  // namespace zrv
