// For what shows a state that moves by itself: does its work at once and in every frame after, for as long as
// the control that it was added to lives.
//   status.add<Upkeep>([&] { status.set_text(...); });
#pragma once

#include <functional>
#include <utility>

#include "engine/scene/node.h"

namespace zrv {

class Upkeep : public Node {
 public:
  explicit Upkeep(std::function<void()> keep) : Node("Upkeep"), keep_(std::move(keep)) { keep_(); }

 protected:
  void on_frame(double) override { keep_(); }

 private:
  std::function<void()> keep_;
};

}  // namespace zrv
