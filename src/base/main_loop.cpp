#include "base/main_loop.h"

#include <algorithm>
#include <chrono>
#include <cmath>
#include <thread>

namespace zrv {
namespace {

constexpr std::int64_t SECOND_US = 1'000'000;
// Sockets and waits for the next frame are served in every turn, so a headless program never sleeps longer.
constexpr std::int64_t MAX_TURN_US = SECOND_US / 60;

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
  // A wait that begins from here on lasts until the next turn.
  frame_waits_.swap(next_frame_);

  input.emit();
  run_ticks();
  end_waits();
  frame.emit(seconds);
  run_deferred();
  run_frees();
  draw.emit();
  drawn.emit();
}

void MainLoop::run_ticks() {
  const std::int64_t elapsed_us = turn_us_ - start_us_;
  const std::int64_t due = ticks_until(elapsed_us);
  const std::int64_t count = std::min<std::int64_t>(due - due_ticks_, MAX_TICKS_PER_TURN);
  due_ticks_ = due;
  const double position = static_cast<double>(elapsed_us) * TICKS_PER_SECOND / SECOND_US;
  tick_fraction_ = std::clamp(position - static_cast<double>(due), 0.0, std::nextafter(1.0, 0.0));
  for (std::int64_t i = 0; i < count; ++i) {
    ++ticks_;
    tick.emit();
  }
}

void MainLoop::end_waits() {
  for (std::size_t i = 0; i < frame_waits_.size(); ++i) frame_waits_[i].resolve();
  frame_waits_.clear();

  while (!timers_.empty() && timers_.front().due_us <= turn_us_) {
    std::pop_heap(timers_.begin(), timers_.end(), later<Timer, Timer>);
    Promise<> promise = std::move(timers_.back().promise);
    timers_.pop_back();
    promise.resolve();
  }
}

// With the calls that these calls defer.
void MainLoop::run_deferred() {
  while (!deferred_.empty()) {
    for (auto& call : std::exchange(deferred_, {})) {
      if (auto* promise = std::get_if<Promise<>>(&call)) {
        promise->resolve();
      } else {
        std::get<std::function<void()>>(call)();
      }
    }
  }
}

void MainLoop::run_frees() {
  while (!frees_.empty()) {
    for (auto& object : std::exchange(frees_, {})) object.reset();
  }
}

Future<> MainLoop::end_of_frame() {
  Promise<> promise;
  Future<> future = promise.future();
  deferred_.emplace_back(std::move(promise));
  return future;
}

Future<> MainLoop::next_frame() {
  return next_frame_.emplace_back().future();
}

Future<> MainLoop::wait_ms(std::int64_t ms) {
  Promise<> promise;
  Future<> future = promise.future();
  timers_.push_back({clock_.us() + ms * 1000, timer_order_++, std::move(promise)});
  std::push_heap(timers_.begin(), timers_.end(), later<Timer, Timer>);
  return future;
}

void MainLoop::run(const std::function<void(std::int64_t us)>& idle) {
  stopped_ = false;
  while (true) {
    turn();
    if (stopped_) return;
    const std::int64_t left_us = next_turn_us() - clock_.us();
    if (left_us > 0) idle(left_us);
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
