// Something that changes evenly over a short time: a fade, a flight, a growing ring. Add it to the node that
// it belongs to; it ends with that node. For what must keep step with a clock, work from the clock instead.
#pragma once

#include <functional>
#include <utility>

#include "engine/scene/node.h"

namespace zrv {

class Tween : public Node {
 public:
  // `step` is called at once with 0, then in every frame with the part of the time that has passed, lastly
  // with 1. The first frame counts nothing, as its time passed before. Then `end` is called, and the tween
  // frees itself; `end` may free the parent with free_later.
  Tween(double seconds, std::function<void(float part)> step, std::function<void()> end = {})
      : Node("Tween"), seconds_(seconds), step_(std::move(step)), end_(std::move(end)) {}

  // Begins again. To hold a caption for a while, restart the tween that will hide it.
  void restart() {
    passed_ = 0.0;
    fresh_ = true;
  }

  std::string_view type_name() const override { return "Tween"; }

 protected:
  std::unique_ptr<Node> copy_self() const override { return nullptr; }
  void on_ready() override {
    if (step_) step_(0.0f);
  }
  void on_frame(double seconds) override;

 private:
  double seconds_;
  double passed_ = 0.0;
  bool fresh_ = true;
  std::function<void(float)> step_;
  std::function<void()> end_;
};

}  // namespace zrv
