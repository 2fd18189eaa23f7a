#include "base/task.h"

#include <gtest/gtest.h>

#include <string>

#include "base/clock.h"
#include "base/main_loop.h"

namespace zrv {
namespace {

Task<int> add_later(MainLoop& loop, int a, int b) {
  co_await loop.wait_ms(100);
  co_return a + b;
}

Task<std::string> joined(MainLoop& loop, std::string text, Signal<int>& signal) {
  const int sum = co_await add_later(loop, 1, 2);
  text += std::to_string(sum);
  const int got = co_await signal;
  co_await loop.next_frame();
  co_return text + std::to_string(got);
}

TEST(Task, WaitsForTasksTimersSignalsAndFrames) {
  ManualClock clock;
  MainLoop loop(clock);
  Signal<int> signal;
  Task<std::string> task = joined(loop, "a string that is too long for its own buffer ", signal);
  clock.advance_ms(99);
  loop.turn();
  EXPECT_FALSE(signal.heard());
  clock.advance_ms(1);
  loop.turn();
  EXPECT_TRUE(signal.heard());
  signal.emit(4);
  EXPECT_FALSE(task.done());
  loop.turn();
  ASSERT_TRUE(task.done());
  EXPECT_EQ(task.take(), "a string that is too long for its own buffer 34");
}

}  // namespace
}  // namespace zrv
