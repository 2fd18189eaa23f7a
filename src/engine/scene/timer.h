// Calls again and again, for as long as the node lives to which it was added. For what happens once a task
// waits (base/main_loop.h).
#pragma once

#include <cmath>
#include <memory>
#include <string>
#include <string_view>
#include <utility>

#include "engine/scene/node.h"

namespace zrv {

class Timer : public Node {
 public:
  explicit Timer(std::string name, double seconds) : Node(std::move(name)), seconds_(seconds) {}

  Signal<> timeout;
  // Counts from now on, with a whole wait before the first call. set_running(false) stops it.
  void restart() {
    passed_ = 0.0;
    set_running(true);
  }

  std::string_view type_name() const override { return "Timer"; }

 protected:
  std::unique_ptr<Node> copy_self() const override { return nullptr; }
  void on_frame(double seconds) override {
    passed_ += seconds;
    if (passed_ < seconds_) return;
    passed_ = std::fmod(passed_, seconds_);  // a long stall is made up for by one call
    timeout.emit();
  }

 private:
  double seconds_;
  double passed_ = 0.0;
};

}  // namespace zrv
