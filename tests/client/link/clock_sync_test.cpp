#include "client/link/clock_sync.h"

#include <gtest/gtest.h>

#include <utility>
#include <vector>

#include "net/messages.h"

namespace zrv {
namespace {

constexpr const char* MATCH = "match";

TEST(ClockSync, LearnsFromRepliesThatAnswerAPing) {
  ZrvClockSync clock;
  EXPECT_EQ(clock.request(100), 1);
  EXPECT_FALSE(clock.accept({1, "other", 50}, 110, MATCH));
  EXPECT_FALSE(clock.accept({2, MATCH, 50}, 110, MATCH));
  EXPECT_TRUE(clock.accept({1, MATCH, 50}, 110, MATCH));
  EXPECT_FALSE(clock.accept({1, MATCH, 50}, 110, MATCH)) << "once";
  EXPECT_EQ(clock.rtt_ms, 10.0);
  EXPECT_EQ(clock.server_tick, 50);
  EXPECT_EQ(clock.received_ms, 110);

  EXPECT_EQ(clock.request(200), 2);
  EXPECT_FALSE(clock.accept({2, MATCH, 49}, 210, MATCH)) << "time doesn't go back";
  EXPECT_EQ(clock.request(300), 3);
  EXPECT_FALSE(clock.accept({3, MATCH, 60}, 2301, MATCH)) << "too old to tell anything";
  for (const int round_trip : {20, 30, 40}) {
    const auto nonce = clock.request(100 * round_trip);
    EXPECT_TRUE(clock.accept({nonce.value(), MATCH, 100}, 101 * round_trip, MATCH));
  }
  EXPECT_EQ(clock.rtt_ms, 30.0) << "the upper one in the middle of 10 20 30 40";
}

TEST(ClockSync, WaitsForSoManyRepliesAndNoMore) {
  ZrvClockSync clock;
  for (int i = 0; i < 24; ++i) EXPECT_TRUE(clock.request(80 * i));
  EXPECT_FALSE(clock.request(2000));
  EXPECT_TRUE(clock.request(2001)) << "the first one is lost";
}

// Phones meet it with every change of cell.
TEST(ClockSync, ALineThatHeldRepliesUpIsStillTheSame) {
  ZrvClockSync clock;
  std::vector<ClockPong> held;
  const auto ask = [&](std::int64_t now_ms) {
    held.push_back({clock.request(now_ms).value(), MATCH, (now_ms + 40) * 3 / 100});
  };
  const auto hear = [&](std::int64_t now_ms) {
    for (const ClockPong& pong : std::exchange(held, {})) EXPECT_TRUE(clock.accept(pong, now_ms, MATCH));
  };
  for (int i = 0; i < 30; ++i) {
    ask(100 * i);
    hear(100 * i + 80);
  }
  const double before = clock.arrival(3000);
  for (int i = 30; i < 45; ++i) ask(100 * i);
  hear(4500);
  EXPECT_NEAR(clock.arrival(4500), before + 45.0, 0.3);
}

// A server that was busy for long doesn't make up for it all.
TEST(ClockSync, SoonNoticesThatTheServerLeftOutTicks) {
  ZrvClockSync clock;
  const auto ask = [&](std::int64_t now_ms, std::int64_t left_out) {
    const auto nonce = clock.request(now_ms);
    EXPECT_TRUE(clock.accept({nonce.value(), MATCH, now_ms * 3 / 100 - left_out}, now_ms + 80, MATCH));
  };
  for (int i = 0; i < 30; ++i) ask(100 * i, 0);
  const double before = clock.arrival(3000);
  // While it was busy, the pings waited.
  std::vector<std::int64_t> waiting;
  for (int i = 30; i < 35; ++i) waiting.push_back(clock.request(100 * i).value());
  for (const std::int64_t nonce : waiting) EXPECT_TRUE(clock.accept({nonce, MATCH, 98}, 3600, MATCH));
  for (int i = 36; i < 39; ++i) ask(100 * i, 10);
  EXPECT_NEAR(clock.arrival(4000), before + 30.0 - 10.0, 1.0);
}

TEST(CommandClock, GivesEachCommandATickOfItsOwn) {
  using namespace ZrvCommandClock;
  EXPECT_EQ(arrival_tick(100, 0, 0), 100);
  EXPECT_EQ(arrival_tick(100, 40, 60), 103);
  EXPECT_EQ(arrival_tick(100, 251, 60), -1);
  EXPECT_EQ(arrival_tick(100, 40, 2001), -1);
  const struct {
    std::int64_t last_sent;
    std::int64_t tick;
  } cases[] = {{-1, 104}, {90, 104}, {103, 104}, {104, 105}, {105, -1}};
  for (const auto& c : cases) EXPECT_EQ(schedule(100, 40, 60, c.last_sent), c.tick) << c.last_sent;
}

TEST(CommandPace, FollowsTheLastTickWhileTheServerTakesIt) {
  const struct {
    double arrival;
    std::int64_t tick;
  } cases[] = {{60.0, 61},   {94.0, 95},   {96.0, -1},   {98.3, -1},  {98.5, 101},
               {100.6, 101}, {101.0, 102}, {107.4, 108}, {107.6, 109}};
  for (const auto& c : cases) {
    CommandPace pace;
    EXPECT_EQ(pace.next(99.0), 100);
    EXPECT_EQ(pace.next(c.arrival), c.tick) << c.arrival;
  }
}

}  // namespace
}  // namespace zrv
