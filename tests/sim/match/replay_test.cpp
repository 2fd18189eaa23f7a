// The same inputs give the same match, on every build and every machine.
#include <gtest/gtest.h>

#include <algorithm>

#include "base/hash.h"
#include "base/random.h"
#include "tests/sim/shipped_content.h"
#include "tests/sim/test_match.h"

namespace zrv {
namespace {

std::string state_text(const ZrvMatch& match) {
  JsonText out;
  out.begin_object();
  write_snapshot(match.snapshot(), out);
  out.end_object();
  return out.take();
}

double bearing(const ZrvMatch& match, const ZrvActor& actor) {
  for (const auto& other : match.actors) {
    const Vec3 to = other->position() - actor.position();
    if (other->alive() && match.hostile(actor, *other)) return std::atan2(-to.x, -to.z);
  }
  return actor.yaw;
}

// Runs at the first enemy, shoots, throws and changes weapons without a plan.
Command wild_command(Random& random, const ZrvMatch& match, const ZrvActor& actor) {
  Command command = ZrvRules::command(match.tick + 1, match.tick + 1);
  const double turn = std::clamp(wrap_angle(bearing(match, actor) - actor.yaw), -0.4, 0.4);
  command.yaw = wrap_angle(actor.yaw + turn);
  command.pitch = random.real(-0.1, 0.1);
  command.move_x = random.real(-1.0, 1.0);
  command.move_y = -1.0;
  command.fire = random.whole(0, 1) == 0;
  command.jump = random.whole(0, 30) == 0;
  command.sprint = !command.fire && random.whole(0, 2) == 0;
  command.grenade = random.whole(0, 40) > 3;
  command.interact = random.whole(0, 60) == 0;
  command.crouch = random.whole(0, 9) == 0;
  command.throwable = static_cast<Throwable>(random.whole(0, 1));
  command.weapon_slot = static_cast<int>(random.whole(0, 3));
  return command;
}

TEST(Replay, ARecordedMatchEndsWhereItAlwaysDid) {
  TestMatch test(Mode::tdm);
  test.match.match_id = "11111111-2222-4333-8444-555555555555";
  Random random(4);
  for (int i = 0; i < 6; ++i)
    test.add(i % 2 == 0 ? Team::red : Team::blue, {i * 4.0 - 10.0, 0, i * 2.0 - 5.0});
  std::string hashes;
  JsonText events;
  for (int tick = 1; tick <= 3000 && !test.match.result; ++tick) {
    for (const auto& actor : test.match.actors)
      test.match.submit(actor->actor_id, wild_command(random, test.match, *actor));
    test.step();
    for (const ConfirmedEvent& event : test.take_events()) write_event(event, events);
    if (tick % 100 == 0) hashes += sha256_hex(state_text(test.match)) + sha256_hex(events.take());
  }
  EXPECT_GT(test.match.red_score + test.match.blue_score, 5) << "too little happened to prove anything";
  EXPECT_EQ(sha256_hex(hashes), "6cdcdc475659583b927b76a1d5fef886464740c647435729cd36792792431e78")
      << "rules or movement changed: if that was meant, take the new value";
}

TEST(Replay, TwoBotMatchesWithOneSeedStayEqual) {
  for (const Mode mode : ZrvModes::IDS) {
    const auto start = [&] {
      auto match = std::make_unique<ZrvMatch>(shipped_content(), MatchOptions{.mode = mode});
      match->match_id = "same";
      match->spawn("", Team::red, true);
      match->fill_bots();
      match->phase = Phase::active;
      return match;
    };
    const auto one = start(), other = start();
    for (int tick = 1; tick <= 2500 && !one->result; ++tick) {
      one->step();
      other->step();
      if (tick % 25 != 0) continue;
      ASSERT_EQ(state_text(*one), state_text(*other)) << text(mode) << " at tick " << tick;
    }
  }
}

}  // namespace
}  // namespace zrv
