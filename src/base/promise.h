// One answer that comes later: whoever does the work keeps the promise, a task waits for the future.
#pragma once

#include <cassert>
#include <coroutine>
#include <optional>
#include <type_traits>
#include <utility>
#include <variant>

#include "base/task_frame.h"

namespace zrv {

template <class T>
class Promise;

// `co_await` it once. Destroying it ends the wait.
template <class T = void>
class [[nodiscard]] Future {
 public:
  Future(Future&& other) noexcept
      : promise_(std::exchange(other.promise_, nullptr)), value_(std::move(other.value_)) {
    assert(!other.waiter_);
    if (promise_) promise_->future_ = this;
  }
  Future& operator=(Future&&) = delete;
  ~Future() {
    if (promise_) promise_->future_ = nullptr;
  }

  bool ready() const { return value_.has_value(); }

  bool await_ready() const { return false; }  // `await_suspend` decides
  template <class Coroutine>
  bool await_suspend(std::coroutine_handle<Coroutine> handle) {
    TaskFrame& frame = handle.promise();
    if (!frame.pause(ready())) return false;
    waiter_ = &frame;
    return true;
  }
  T await_resume() {
    if constexpr (!std::is_void_v<T>) return std::move(*value_);
  }

 private:
  friend Promise<T>;
  using Value = std::conditional_t<std::is_void_v<T>, std::monostate, T>;

  explicit Future(Promise<T>& promise) : promise_(&promise) { promise.future_ = this; }

  Promise<T>* promise_;
  TaskFrame* waiter_ = nullptr;
  std::optional<Value> value_;
};

// Resolve it on the main thread. One that is destroyed unresolved leaves its waiter asleep until that
// one's owner goes, so answer "cancelled" instead where somebody counts on an answer.
template <class T = void>
class Promise {
 public:
  Promise() = default;
  Promise(Promise&& other) noexcept : future_(std::exchange(other.future_, nullptr)) {
    if (future_) future_->promise_ = this;
  }
  Promise& operator=(Promise&& other) noexcept {
    if (this == &other) return *this;
    if (future_) future_->promise_ = nullptr;
    future_ = std::exchange(other.future_, nullptr);
    if (future_) future_->promise_ = this;
    return *this;
  }
  ~Promise() {
    if (future_) future_->promise_ = nullptr;
  }

  // Once, before `resolve`.
  Future<T> future() {
    assert(!future_);
    return Future<T>(*this);
  }

  // False when nobody waits for the answer any more, so that the work can be given up.
  bool wanted() const { return future_ != nullptr; }

  // Resumes the waiting task inside the call, which may destroy this promise. Does nothing when unwanted.
  template <class... Value>
  void resolve(Value&&... value) {
    Future<T>* future = std::exchange(future_, nullptr);
    if (!future) return;
    future->promise_ = nullptr;
    future->value_.emplace(std::forward<Value>(value)...);
    if (future->waiter_) future->waiter_->resume();
  }

 private:
  friend Future<T>;
  Future<T>* future_ = nullptr;
};

}  // namespace zrv
