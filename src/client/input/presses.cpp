#include "client/input/presses.h"

#include <algorithm>

namespace zrv {

const Presses::Press* Presses::find(Switch one) const {
  const auto found = std::ranges::find(presses_, one, &Press::one);
  return found == presses_.end() ? nullptr : &*found;
}

void Presses::press(Switch one) {
  std::erase_if(presses_, [&](const Press& press) { return press.one == one; });
  presses_.push_back({one});
}

void Presses::release(Switch one) {
  for (Press& press : presses_)
    if (press.one == one) press.held = false;
  std::erase_if(presses_, [](const Press& press) { return !press.held && !press.fresh; });
}

bool Presses::down(Switch one) const {
  const Press* press = find(one);
  return press && press->counts;
}

bool Presses::fresh(Switch one) const {
  const Press* press = find(one);
  return press && press->fresh;
}

bool Presses::held(Switch one) const {
  const Press* press = find(one);
  return press && press->held;
}

void Presses::told() {
  std::erase_if(presses_, [](const Press& press) { return !press.held; });
  for (Press& press : presses_) press.fresh = false;
}

void Presses::clear() {
  told();
  for (Press& press : presses_) press.counts = false;
}

void Presses::forget(Switch::Of device) {
  std::erase_if(presses_, [=](const Press& press) { return press.one.of == device; });
}

}  // namespace zrv
