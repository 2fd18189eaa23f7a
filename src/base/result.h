// The outcome of an operation that can fail for several reasons: a value or a short code.
//   Result<Seat> take_seat(...);   return seat;   or   return Failure{"busy"};
//   if (!result) return Failure{result.code()};
#pragma once

#include <cassert>
#include <optional>
#include <string_view>
#include <utility>

namespace zrv {

// The code is a snake-case string literal, so it can be kept and passed on without copying.
struct Failure {
  std::string_view code;
};

template <class T = void>
class [[nodiscard]] Result {
 public:
  Result(T value) : value_(std::move(value)) {}
  Result(Failure failure) : code_(failure.code) { assert(!code_.empty()); }

  explicit operator bool() const { return value_.has_value(); }
  // Empty on success.
  std::string_view code() const { return code_; }

  T& operator*() & { return get(); }
  const T& operator*() const& { return const_cast<Result*>(this)->get(); }
  T&& operator*() && { return std::move(get()); }
  T* operator->() { return &get(); }
  const T* operator->() const { return &**this; }

 private:
  T& get() {
    assert(value_);
    return *value_;
  }

  std::optional<T> value_;
  std::string_view code_;
};

template <>
class [[nodiscard]] Result<void> {
 public:
  Result() = default;
  Result(Failure failure) : code_(failure.code) { assert(!code_.empty()); }

  explicit operator bool() const { return code_.empty(); }
  std::string_view code() const { return code_; }

 private:
  std::string_view code_;
};

}  // namespace zrv
