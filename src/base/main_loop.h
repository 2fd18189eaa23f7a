// The program's turns: what happens when, and the moments that tasks can wait for.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <utility>
#include <vector>

#include "base/clock.h"
#include "base/promise.h"
#include "base/signal.h"

namespace zrv {

class MainLoop {
 public:
  static constexpr int TICKS_PER_SECOND = 30;
  // Ticks that a turn makes up for at most; what a longer stall missed is left out, or the next turn
  // would take longer still.
  static constexpr int MAX_TICKS_PER_TURN = 8;

  explicit MainLoop(const Clock& clock) : clock_(clock) {}
  MainLoop(const MainLoop&) = delete;
  MainLoop& operator=(const MainLoop&) = delete;

  // The order of a turn: input, the ticks that are due, the ends of `next_frame` and `wait_ms`, frame,
  // the deferred calls, the deferred frees, draw, drawn.
  Signal<> input;
  Signal<> tick;         // 30 a second: none, one or several in a turn
  Signal<double> frame;  // seconds since the last turn
  Signal<> draw;
  Signal<> drawn;

  // One turn, at the clock's time. A browser calls it once per frame.
  void turn();

  // Turns until `stop`, for programs that no display paces. Between turns `idle` sleeps, or waits on a
  // socket, at most for the microseconds it is given.
  void run(const std::function<void(std::int64_t us)>& idle = sleep_us);
  // The first call decides the program's exit code.
  void stop(int exit_code = 0) {
    if (!stopped_) exit_code_ = exit_code;
    stopped_ = true;
  }
  bool stopped() const { return stopped_; }
  int exit_code() const { return exit_code_; }
  static void sleep_us(std::int64_t us);

  // Calls at the end of this frame, before it is drawn, in the order given; calls deferred by such a call
  // follow in the same frame. What a call uses must still live then, or be looked up anew; a task that
  // awaits `end_of_frame` ends with its owner instead.
  void defer(std::function<void()> call) { deferred_.push_back(std::move(call)); }
  // Destroys after this frame's deferred calls, so that an object can be removed from inside its own calls.
  template <class T>
  void free_later(std::unique_ptr<T> object) {
    frees_.emplace_back(object.release(), [](void* p) { delete static_cast<T*>(p); });
  }

  // After the deferred calls.
  Future<> end_of_frame();
  // In the next turn, after this one has been drawn.
  Future<> next_frame();
  // In real time, and not before the next turn.
  Future<> wait_ms(std::int64_t ms);

  const Clock& clock() const { return clock_; }
  // Turns and ticks since the start, with the one that is running.
  std::int64_t frames() const { return frames_; }
  std::int64_t ticks() const { return ticks_; }
  // How far this turn is from its last tick to the next one, in [0, 1).
  double tick_fraction() const { return tick_fraction_; }

 private:
  struct Timer {
    std::int64_t due_us;
    std::int64_t order;
    Promise<> promise;
  };

  void run_ticks();
  void end_waits(std::vector<Promise<>> waits, std::int64_t new_timers);
  void end_frame();
  void run_deferred();
  std::int64_t next_turn_us() const;

  const Clock& clock_;
  std::int64_t start_us_ = 0;
  std::int64_t turn_us_ = 0;
  std::int64_t frames_ = 0;
  std::int64_t ticks_ = 0;
  std::int64_t due_ticks_ = 0;  // by the clock, those that were left out included
  double tick_fraction_ = 0.0;
  bool stopped_ = false;
  int exit_code_ = 0;

  std::vector<std::function<void()>> deferred_;
  std::vector<std::unique_ptr<void, void (*)(void*)>> frees_;
  std::vector<Promise<>> end_of_frame_;
  std::vector<Promise<>> next_frame_;
  std::vector<Timer> timers_;     // a heap, the next one first
  std::int64_t timer_count_ = 0;  // ever started
};

}  // namespace zrv
