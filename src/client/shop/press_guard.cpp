#include "client/shop/press_guard.h"

#include <utility>

#include "client/menu/upkeep.h"

namespace zrv {

PressGuard::Turn PressGuard::begin(std::string what) {
  constexpr std::int64_t DOUBLE_CLICK_MS = 500;
  const bool again = !what.empty() && what == last_ && clock_.ms() < ended_ms_ + DOUBLE_CLICK_MS;
  if (taken_ || again) return nullptr;
  taken_ = true;
  last_ = std::move(what);
  return Turn(this);
}

void PressGuard::end() {
  taken_ = false;
  ended_ms_ = clock_.ms();
}

void keep_off(Button& button, std::function<std::string()> reason) {
  button.add<Upkeep>([&button, reason = std::move(reason)] {
    button.notes.disabled_reason = reason();
    button.set_disabled(!button.notes.disabled_reason.empty());
  });
}

}  // namespace zrv
