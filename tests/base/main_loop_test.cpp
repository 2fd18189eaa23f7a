/*
 * Drives a MainLoop turn by turn with a clock that moves only when told, which makes each order
 * and count exact. Signals, deferred calls and waiting coroutines note their moments in a shared
 * log string that the tests compare. The later tests cover the tick rate, stalls, timers, run()
 * with its sleeps, and a clock that counts frames instead of time.
 */
#include "base/main_loop.h"

#include <gtest/gtest.h>

#include <memory>
#include <string>
#include <vector>

#include "base/task.h"

namespace zrv {
namespace {

class MainLoopTest : public testing::Test {
 protected:
  void note(Signal<>& signal, const char* text) {
    connections.push_back(signal.connect([this, text] { log += text; }));
  }

  ManualClock clock;
  MainLoop loop{clock};
  std::string log;
  // Declared last and so destroyed first: the receivers end before the log and the loop they use.
  std::vector<Connection> connections;
};

struct Noisy {
  explicit Noisy(std::string& l) : log(l) {}
  std::string& log;
  ~Noisy() { log += "free "; }
};

Task<> note_moments(MainLoop& loop, std::string& log) {
  while (true) {
    co_await loop.next_frame();
    log += "next ";
    co_await loop.wait_ms(0);
    log += "timer ";
    co_await loop.end_of_frame();
    log += "end ";
  }
}

TEST_F(MainLoopTest, TurnsGoInOrder) {
  note(loop.draw, "draw ");
  note(loop.drawn, "drawn");
  note(loop.tick, "tick ");
  note(loop.input, "input ");
  connections.push_back(loop.frame.connect([this](double) { log += "frame "; }));
  // The object is handed over before the call is deferred, yet the log shows it freed after the
  // deferred calls, the nested one included.
  connections.push_back(loop.input.connect([this] {
    loop.free_later(std::make_unique<Noisy>(log));
    loop.defer([this] {
      log += "call ";
      loop.defer([this] { log += "inner "; });
    });
  }));
  const Task<> flow = note_moments(loop, log);
  // No time has passed at the first turn, so it has no tick. The wait of 0 ms begun there ends in
  // the second turn, which then also reaches the end of its frame.
  const char* turns[] = {"input next frame call inner free draw drawn",
                         "input tick timer frame call inner end free draw drawn",
                         "input tick next frame call inner free draw drawn"};
  for (const char* turn : turns) {
    log.clear();
    loop.turn();
    EXPECT_EQ(log, turn);
    // A tick lasts 33,333.3 us, so this step makes one tick due in each further turn.
    clock.advance_us(33'334);
  }
}

TEST_F(MainLoopTest, ThirtyTicksASecondUnderUnevenFrames) {
  clock.advance_ms(123'456);
  // The first turn sets the starting point; the time on the clock before it brings no ticks.
  loop.turn();
  EXPECT_EQ(loop.ticks(), 0);
  std::int64_t us = 0;
  // The steps jump about between 1 and 200,002 us, always in the same sequence, so a failure can
  // be repeated.
  for (std::int64_t step = 1; us < 100'000'000; step = step * 7919 % 200'003) {
    clock.advance_us(step);
    us += step;
    loop.turn();
    // The 29 makes a tick count from the whole microsecond in which it falls due. At 33,333 us the
    // sum is 1,000,019 and gives 1; at 33,332 us it is 999,989 and gives 0.
    ASSERT_EQ(loop.ticks(), (us * 30 + 29) / 1'000'000) << us;
    ASSERT_GE(loop.tick_fraction(), 0.0);
    ASSERT_LT(loop.tick_fraction(), 1.0);
  }
}

TEST_F(MainLoopTest, LeavesOutWhatAStallMissed) {
  loop.turn();
  clock.advance_ms(10'000);
  loop.turn();
  // Ten seconds are 300 ticks; what exceeds the limit for one turn is dropped, not made up for
  // later.
  EXPECT_EQ(loop.ticks(), MainLoop::MAX_TICKS_PER_TURN);
  // The whole division gives 33 ms, just short of a tick; the 1 ms further down completes it.
  clock.advance_ms(1000 / 30);
  loop.turn();
  EXPECT_EQ(loop.ticks(), MainLoop::MAX_TICKS_PER_TURN);
  clock.advance_ms(1);
  loop.turn();
  EXPECT_EQ(loop.ticks(), MainLoop::MAX_TICKS_PER_TURN + 1);
}

Task<> note_after(MainLoop& loop, std::int64_t ms, std::string& log, char name) {
  co_await loop.wait_ms(ms);
  log += name;
}

TEST_F(MainLoopTest, TimersEndInTheOrderTheyAreDue) {
  Tasks tasks;
  Task<> dropped = note_after(loop, 20, log, 'x');
  tasks.run(note_after(loop, 30, log, 'c'));
  tasks.run(note_after(loop, 20, log, 'a'));
  tasks.run(note_after(loop, 20, log, 'b'));
  tasks.run(note_after(loop, 31, log, 'd'));
  // Destroying the task ends its wait. It began before a with the same delay, so x would otherwise
  // head the log.
  dropped = {};
  clock.advance_ms(30);
  loop.turn();
  EXPECT_EQ(log, "abc");
  clock.advance_ms(1);
  loop.turn();
  EXPECT_EQ(log, "abcd");
  EXPECT_TRUE(tasks.empty());
}

TEST_F(MainLoopTest, RunsUntilStoppedAndSleepsUntilSomethingIsDue) {
  std::int64_t turns_at_timer = 0;
  // The references come in as parameters, which the coroutine's frame keeps; captures would stay
  // in the lambda object.
  const auto flow = [](MainLoop& l, std::int64_t& turns) -> Task<> {
    co_await l.wait_ms(995);
    turns = l.frames();
    co_await l.wait_ms(5);
    l.stop();
  };
  const Task<> task = flow(loop, turns_at_timer);
  loop.run([this](std::int64_t us) {
    // The callback stands in for sleeping. A wait of zero would leave the clock where it is and
    // the loop turning in place.
    ASSERT_GT(us, 0);
    clock.advance_us(us);
  });
  EXPECT_EQ(clock.ms(), 1000);
  EXPECT_EQ(loop.ticks(), 30);
  // At most 61 frames within 995 ms show that the loop slept between turns.
  EXPECT_LE(turns_at_timer, 61);
}

TEST_F(MainLoopTest, PresentationClockCountsFramesOfAMovie) {
  const ZrvClock live(clock);
  const ZrvClock movie(loop);
  clock.advance_ms(77);
  for (int i = 0; i < 89; ++i) loop.turn();
  EXPECT_EQ(live.ms(), 77);
  // 89 frames at 30 a second are 2966.67 ms, cut to whole milliseconds; the 90th makes it exactly
  // 3000.
  EXPECT_EQ(movie.ms(), 2966);
  loop.turn();
  EXPECT_EQ(movie.ms(), 3000);
}

}  // namespace
}  // namespace zrv
