// Time, handed in to whoever needs it, so that tests and recorded runs decide what time it is.
#pragma once

#include <cstdint>

namespace zrv {

class MainLoop;

class Clock {
 public:
  virtual ~Clock() = default;
  // Since some moment before the program's start; never goes back.
  virtual std::int64_t us() const = 0;
  // Since 1970, with fraction; jumps when somebody sets the device's clock.
  virtual double unix_seconds() const = 0;

  std::int64_t ms() const { return us() / 1000; }
};

class SystemClock : public Clock {
 public:
  std::int64_t us() const override;
  double unix_seconds() const override;
};

// Stands still until it is told to go on.
class ManualClock : public Clock {
 public:
  std::int64_t us() const override { return us_; }
  double unix_seconds() const override { return start_unix_seconds_ + static_cast<double>(us_) * 1e-6; }

  void advance_us(std::int64_t us) { us_ += us; }
  void advance_ms(std::int64_t ms) { us_ += ms * 1000; }
  void set_unix_seconds(double seconds) { start_unix_seconds_ = seconds - static_cast<double>(us_) * 1e-6; }

 private:
  std::int64_t us_ = 0;
  double start_unix_seconds_ = 0.0;
};

// The clock of everything that is shown: real time, or 30 frames a second while a movie is recorded.
class ZrvClock {
 public:
  explicit ZrvClock(const Clock& clock) : clock_(&clock) {}
  explicit ZrvClock(const MainLoop& recorded) : recorded_(&recorded) {}

  std::int64_t ms() const;

 private:
  const Clock* clock_ = nullptr;
  const MainLoop* recorded_ = nullptr;
};

}  // namespace zrv
