#include "base/main_loop.h"

#include <algorithm>
#include <chrono>
#include <thread>
#include <utility>

namespace zrv {
namespace {

constexpr std::int64_t SECOND_US = 1'000'000;
// Sockets and waits for the next frame are served in every turn, so a headless program never sleeps longer.
constexpr std::int64_t MAX_TURN_US = SECOND_US / 60 + 1;  // two of them reach the next tick

// Tick n is due n/30 s after the start, cut to whole microseconds.
std::int64_t tick_us(std::int64_t n) {
  return n * SECOND_US / MainLoop::TICKS_PER_SECOND;
}
std::int64_t ticks_until(std::int64_t us) {
  return ((us + 1) * MainLoop::TICKS_PER_SECOND - 1) / SECOND_US;
}

bool later(const auto& a, const auto& b) {
  return a.due_us != b.due_us ? a.due_us > b.due_us : a.order > b.order;
}

}  // namespace

void MainLoop::turn() {
  const std::int64_t now_us = clock_.us();
  if (frames_ == 0) start_us_ = turn_us_ = now_us;
  const double seconds = static_cast<double>(now_us - turn_us_) * 1e-6;
  turn_us_ = now_us;
  ++frames_;
  // Waits that begin from here on last until the next turn.
  std::vector<Promise<>> waits = std::exchange(next_frame_, {});
  const std::int64_t new_timers = timer_count_;

  input.emit();
  run_ticks();
  end_waits(std::move(waits), new_timers);
  frame.emit(seconds);
  end_frame();
  draw.emit();
  drawn.emit();
}

void MainLoop::run_ticks() {
  const std::int64_t elapsed_us = turn_us_ - start_us_;
  const std::int64_t due = ticks_until(elapsed_us);
  const std::int64_t count = std::min<std::int64_t>(due - due_ticks_, MAX_TICKS_PER_TURN);
  due_ticks_ = due;
  const double position = static_cast<double>(elapsed_us) * TICKS_PER_SECOND / SECOND_US;
  tick_fraction_ = std::max(0.0, position - static_cast<double>(due));
  for (std::int64_t i = 0; i < count; ++i) {
    ++ticks_;
    tick.emit();
  }
}

void MainLoop::end_waits(std::vector<Promise<>> waits, std::int64_t new_timers) {
  for (Promise<>& wait : waits) wait.resolve();

  const auto due = [&](const Timer& timer) { return timer.due_us <= turn_us_ && timer.order < new_timers; };
  while (!timers_.empty() && due(timers_.front())) {
    std::pop_heap(timers_.begin(), timers_.end(), later<Timer, Timer>);
    Promise<> promise = std::move(timers_.back().promise);
    timers_.pop_back();
    promise.resolve();
  }
}

void MainLoop::end_frame() {
  run_deferred();
  for (Promise<>& wait : std::exchange(end_of_frame_, {})) wait.resolve();
  run_deferred();
  while (!frees_.empty()) std::exchange(frees_, {}).clear();
}

void MainLoop::run_deferred() {
  while (!deferred_.empty()) {
    for (const auto& call : std::exchange(deferred_, {})) call();
  }
}

Future<> MainLoop::end_of_frame() {
  return end_of_frame_.emplace_back().future();
}

Future<> MainLoop::next_frame() {
  return next_frame_.emplace_back().future();
}

Future<> MainLoop::wait_ms(std::int64_t ms) {
  Promise<> promise;
  Future<> future = promise.future();
  timers_.push_back({clock_.us() + ms * 1000, timer_count_++, std::move(promise)});
  std::push_heap(timers_.begin(), timers_.end(), later<Timer, Timer>);
  return future;
}

void MainLoop::run(const std::function<void(std::int64_t us)>& idle) {
  while (!stopped_) {
    turn();
    const std::int64_t left_us = next_turn_us() - clock_.us();
    if (left_us > 0 && !stopped_) idle(left_us);
  }
}

std::int64_t MainLoop::next_turn_us() const {
  std::int64_t next = std::min(turn_us_ + MAX_TURN_US, start_us_ + tick_us(due_ticks_ + 1));
  if (!timers_.empty()) next = std::min(next, timers_.front().due_us);
  return next;
}

void MainLoop::sleep_us(std::int64_t us) {
  std::this_thread::sleep_for(std::chrono::microseconds(us));
}

}  // namespace zrv
