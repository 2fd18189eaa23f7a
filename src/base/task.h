// Flows that wait without blocking: C++20 coroutines on the main thread.
//
//   Task<bool> ZrvSomething::refresh(std::string id) {       // runs at once, up to its first wait
//     const int generation = generation_;
//     const Answer answer = co_await api_.get(std::move(id)); // also another task, a signal, next_frame()
//     if (generation != generation_) co_return false;         // flows give up, nobody kills them
//     ...
//
// Take parameters by value, and don't make a lambda with captures a coroutine: what the caller owned may
// be gone after the first wait. Give each `co_await` a statement of its own, without braces in it: g++ 12
// destroys records and lambdas that are built there twice, and jumps astray from conditions.
// The owner of a flow still lives after each `co_await`: a flow that lost it stops there.
#pragma once

#include <cassert>
#include <coroutine>
#include <exception>
#include <optional>
#include <tuple>
#include <type_traits>
#include <utility>
#include <vector>

#include "base/signal.h"
#include "base/task_frame.h"

namespace zrv {

template <class T>
class TaskResult : public TaskFrame {
 public:
  void return_value(T value) { value_.emplace(std::move(value)); }
  T take() { return std::move(*value_); }

 private:
  std::optional<T> value_;
};

template <>
class TaskResult<void> : public TaskFrame {
 public:
  void return_void() {}
  void take() {}
};

// Owns its coroutine: destroying the task ends the flow and everything it waits for. Await it
// (`co_await flow()`, or `co_await std::move(task)` for one that has a name), keep it, or give it to `Tasks`.
template <class T = void>
class [[nodiscard]] Task {
 public:
  class promise_type : public TaskResult<T> {
   public:
    struct End {
      bool await_ready() noexcept { return false; }
      void await_suspend(std::coroutine_handle<promise_type> handle) noexcept {
        handle.promise().pause(false);
      }
      void await_resume() noexcept {}
    };
    Task get_return_object() {
      this->set_handle(std::coroutine_handle<promise_type>::from_promise(*this));
      return Task(this);
    }
    std::suspend_never initial_suspend() noexcept { return {}; }
    End final_suspend() noexcept { return {}; }
    void unhandled_exception() { std::terminate(); }
  };

  class Awaiter {
   public:
    explicit Awaiter(Task task) : task_(std::move(task)) {}
    bool await_ready() const { return false; }  // `await_suspend` decides
    template <class Coroutine>
    bool await_suspend(std::coroutine_handle<Coroutine> handle) {
      TaskFrame& frame = handle.promise();
      if (!frame.pause(task_.done())) return false;
      task_.frame_->set_waiter(&frame);
      return true;
    }
    T await_resume() { return task_.take(); }

   private:
    Task task_;
  };

  Task() = default;
  Task(Task&& other) noexcept : frame_(std::exchange(other.frame_, nullptr)) {}
  Task& operator=(Task&& other) noexcept {
    Task old(std::move(*this));
    frame_ = std::exchange(other.frame_, nullptr);
    return *this;
  }
  ~Task() {
    if (frame_) frame_->drop();
  }

  // True also for a task that never was.
  bool done() const { return !frame_ || frame_->done(); }
  // The result of a flow that is done; once.
  T take() {
    assert(frame_ && done());
    return frame_->take();
  }

  Awaiter operator co_await() && {
    assert(frame_);
    return Awaiter(std::move(*this));
  }

 private:
  friend class Tasks;
  explicit Task(promise_type* frame) : frame_(frame) {}
  promise_type* frame_ = nullptr;
};

// Flows that nobody waits for. A member of their owner, declared last: they use the others.
class Tasks {
 public:
  Tasks() = default;
  Tasks(const Tasks&) = delete;
  Tasks& operator=(const Tasks&) = delete;
  ~Tasks() { clear(); }

  template <class T>
  void run(Task<T> task) {
    if (!task.done()) keep(std::exchange(task.frame_, nullptr));
  }
  // Ends all that still wait.
  void clear();
  bool empty() const { return frames_.empty(); }

 private:
  friend TaskFrame;
  void keep(TaskFrame* frame);
  void forget(TaskFrame* frame);

  std::vector<TaskFrame*> frames_;
};

// `co_await signal` sleeps until the next emission and gives what it carried: nothing, the value, or a tuple.
template <class... Args>
class SignalWait {
 public:
  explicit SignalWait(Signal<Args...>& signal) : signal_(&signal) {}
  SignalWait(const SignalWait&) = delete;
  SignalWait& operator=(const SignalWait&) = delete;

  bool await_ready() const { return false; }
  template <class Coroutine>
  void await_suspend(std::coroutine_handle<Coroutine> handle) {
    TaskFrame& frame = handle.promise();
    frame.pause(false);
    connection_ = signal_->connect([this, &frame](const Args&... args) {
      values_.emplace(args...);
      frame.resume();
    });
  }
  auto await_resume() {
    if constexpr (sizeof...(Args) == 1) {
      return std::get<0>(std::move(*values_));
    } else if constexpr (sizeof...(Args) > 1) {
      return std::move(*values_);
    }
  }

 private:
  Signal<Args...>* signal_;
  Connection connection_;
  std::optional<std::tuple<std::decay_t<Args>...>> values_;
};

template <class... Args>
SignalWait<Args...> operator co_await(Signal<Args...>& signal) {
  return SignalWait<Args...>(signal);
}

}  // namespace zrv
