#include "engine/scene/tween.h"

namespace zrv {

void Tween::on_frame(double seconds) {
  if (freeing()) return;
  if (!std::exchange(fresh_, false)) passed_ += seconds;
  const bool done = passed_ >= seconds_;
  if (step_) step_(done ? 1.0f : static_cast<float>(passed_ / seconds_));
  if (!done || fresh_) return;  // `step` may have restarted it
  free_later();
  if (end_) end_();
}

}  // namespace zrv
