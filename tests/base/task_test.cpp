/*
 * Runs coroutines that wait for tasks, timers, signals, frames and promises, and checks when they
 * resume and what happens when they are destroyed midway. A Task starts at once and owns its
 * frame, so destroying it ends the whole chain of waits below it. Tasks holds flows whose result
 * nobody takes. Many tests read a log in which a Guard marks the end of a frame, so a missing or
 * second destruction shows as a wrong number of tildes.
 */
#include "base/task.h"

#include <gtest/gtest.h>

#include <functional>
#include <memory>
#include <string>

#include "base/clock.h"
#include "base/main_loop.h"

namespace zrv {
namespace {

class TaskTest : public testing::Test {
 protected:
  ManualClock clock;
  MainLoop loop{clock};
  std::string log;
};

// Notes when a frame that holds it is destroyed.
struct Guard {
  std::string& log;
  ~Guard() { log += '~'; }
};

struct Order {
  std::string item;
  int count = 0;
};

Task<int> add_later(MainLoop& loop, int a, int b) {
  co_await loop.wait_ms(100);
  co_return a + b;
}

// The item is taken by value, so the frame keeps it across the waits; the loop and the signal are
// references and must outlive the task.
Task<Order> collect(MainLoop& loop, std::string item, Signal<int, std::string>& signal) {
  const int sum = co_await add_later(loop, 1, 2);
  const auto [count, text] = co_await signal;
  co_await loop.next_frame();
  co_return {.item = item + text, .count = count + sum};
}

TEST_F(TaskTest, WaitsForTasksTimersSignalsAndFrames) {
  Signal<int, std::string> signal;
  // The long text needs memory of its own, which has to survive the moves into the frame and out
  // through the result.
  Task<Order> task = collect(loop, "a text that is too long for the string's own buffer", signal);
  clock.advance_ms(99);
  loop.turn();
  EXPECT_FALSE(signal.heard());
  clock.advance_ms(1);
  loop.turn();
  EXPECT_TRUE(signal.heard());
  signal.emit(4, "!");
  // A wait on a signal hears one emission and is gone by the time emit returns.
  EXPECT_FALSE(signal.heard());
  EXPECT_FALSE(task.done());
  loop.turn();
  ASSERT_TRUE(task.done());
  const Order order = task.take();
  EXPECT_EQ(order.item, "a text that is too long for the string's own buffer!");
  // The signal brought 4 and the inner task 1 + 2.
  EXPECT_EQ(order.count, 7);
}

Task<bool> refuse(bool& busy) {
  busy = true;
  co_return false;
}

// refuse() never suspends, so its result is ready at once and this flow runs to its end inside the
// call that starts it.
Task<> ask(bool& busy, std::string& log) {
  const bool allowed = co_await refuse(busy);
  log += allowed ? "allowed" : "refused";
}

TEST_F(TaskTest, RunsAtOnceAndThroughWhatIsReady) {
  bool busy = false;
  const Task<> task = ask(busy, log);
  EXPECT_TRUE(busy);
  EXPECT_TRUE(task.done());
  EXPECT_EQ(log, "refused");
}

// The frame owns the future, so destroying the frame also withdraws the wait, which the promise
// shows through wanted().
Task<> wait_with_guard(Future<int> answer, std::string& log) {
  const Guard guard{log};
  const int value = co_await answer;
  log += std::to_string(value);
}

Task<> wait_for_inner(Future<int> answer, std::string& log) {
  const Guard guard{log};
  co_await wait_with_guard(std::move(answer), log);
  log += "outer";
}

TEST_F(TaskTest, DestroyingAFlowEndsWhatItWaitsFor) {
  Promise<int> promise;
  {
    const Task<> outer = wait_for_inner(promise.future(), log);
    EXPECT_TRUE(promise.wanted());
  }
  // One tilde for each of the two frames and no number: the inner flow was ended, not resumed.
  EXPECT_EQ(log, "~~");
  EXPECT_FALSE(promise.wanted());
  // Nobody waits any more, so the answer goes nowhere.
  promise.resolve(1);
  EXPECT_EQ(log, "~~");
}

TEST_F(TaskTest, PromisesAnswerBeforeAndAfterTheWaitBegins) {
  Promise<int> early;
  Future<int> answer = early.future();
  early.resolve(1);
  Promise<int> late;
  Tasks tasks;
  tasks.run(wait_with_guard(std::move(answer), log));
  // The answer was there before the wait, so the flow ended inside run() without a turn of the
  // loop.
  EXPECT_EQ(log, "1~");
  tasks.run(wait_with_guard(late.future(), log));
  {
    Promise<int> given_up;
    // This promise dies without an answer. Its flow is not resumed and stays suspended until the
    // tasks are cleared.
    tasks.run(wait_with_guard(given_up.future(), log));
  }
  // The waiting flow follows the promise to its new place.
  Promise<int> moved = std::move(late);
  moved.resolve(2);
  EXPECT_EQ(log, "1~2~");
  EXPECT_FALSE(tasks.empty());
  tasks.clear();
  // The last tilde comes from the flow whose promise was given up.
  EXPECT_EQ(log, "1~2~~");
}

// A screen whose flow destroys it, directly or from within something that the flow awaits or tells.
struct Screen {
  // Refers to the very pointer that owns the screen, so resetting it destroys the screen, its
  // tasks and thereby the flow that is running.
  std::unique_ptr<Screen>& self;
  MainLoop& loop;
  std::string& log;
  Signal<> changed;
  Tasks tasks;

  Task<> close(bool after_a_frame) {
    if (after_a_frame) co_await loop.next_frame();
    self.reset();
  }
  Task<> flow(int way) {
    const Guard guard{log};
    co_await loop.next_frame();
    std::string& out = log;  // the screen may be gone
    if (way == 0) self.reset();
    if (way == 1) changed.emit();
    out += "run";
    if (way == 2) co_await close(false);
    if (way == 3) co_await close(true);
    Promise<> ready;
    Future<> answer = ready.future();
    ready.resolve();
    // The answer is ready, yet the flow must not go on: once its owner is gone, it ends at its
    // next co_await.
    co_await answer;
    out += "never";
  }
};

TEST_F(TaskTest, OwnerDestroyedInsideItsFlow) {
  for (int way = 0; way < 4; ++way) {
    SCOPED_TRACE(way);
    log.clear();
    std::unique_ptr<Screen> screen;
    screen.reset(new Screen{screen, loop, log, {}, {}});
    // The receiver destroys the screen together with the signal that is calling it.
    const Connection closes = screen->changed.connect([&] { screen.reset(); });
    screen->tasks.run(screen->flow(way));
    // The flow needs one turn to begin its work and close(true) one more.
    for (int i = 0; i < 3; ++i) loop.turn();
    EXPECT_FALSE(screen);
    // The single tilde shows that the frame was destroyed exactly once, after the code that was
    // still running in it.
    EXPECT_EQ(log, "run~");
  }
}

Task<> hear(Signal<>& signal, std::string& log, char name, std::function<void()> then) {
  while (true) {
    // Each round waits anew while the emission is still going on; the new wait must not hear that
    // same emission again.
    co_await signal;
    log += name;
    then();
  }
}

TEST_F(TaskTest, AllWaitersResumeInsideTheEmission) {
  Signal<> signal;
  Task<> second;
  Tasks tasks;
  tasks.run(hear(signal, log, 'a', [&] {
    // In the first round the log has 1 letter here. In the second it has 4, so b is destroyed just
    // before its turn, and abc is followed by ac.
    if (log.size() > 3) second = {};
  }));
  second = hear(signal, log, 'b', [] {});
  tasks.run(hear(signal, log, 'c', [] {}));
  signal.emit();
  EXPECT_EQ(log, "abc");
  signal.emit();
  EXPECT_EQ(log, "abcac");
  tasks.clear();
  EXPECT_FALSE(signal.heard());
}

// The way of a request gate: the first caller reads, later ones join it, all get the answer inside one call.
struct Gate {
  Promise<std::string> transfer;
  Signal<std::string> completed;
  bool reading = false;

  Task<std::string> read() {
    if (reading) {
      const std::string joined = co_await completed;
      co_return joined;
    }
    reading = true;
    Future<std::string> answer = transfer.future();
    const std::string code = co_await answer;
    // Cleared before the emission, since a joined caller may call read() again as it resumes and
    // would then join a reading that is already over.
    reading = false;
    completed.emit(code);
    co_return code;
  }
};

TEST_F(TaskTest, JoinedCallersAreAnsweredInsideTheAbort) {
  Gate gate;
  // The first caller waits for the transfer, the other two for completed; the braces guarantee
  // this order.
  Task<std::string> callers[] = {gate.read(), gate.read(), gate.read()};
  gate.transfer.resolve("cancelled");
  for (auto& caller : callers) {
    // No turn of the loop lies between, so all three were answered inside resolve().
    ASSERT_TRUE(caller.done());
    EXPECT_EQ(caller.take(), "cancelled");
  }
}

}  // namespace
}  // namespace zrv
