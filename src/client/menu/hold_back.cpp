#include "client/menu/hold_back.h"

#include "engine/scene/timer.h"

namespace zrv {

void hold_back_presses(Control& panel) {
  constexpr double SECONDS = 1.0;
  auto& shield = panel.add<Control>("Shield");
  shield.modal = true;
  shield.fill_parent();
  auto& end = shield.add<Timer>("End", SECONDS);
  end.hear(end.timeout, [&shield] { shield.free_later(); });
}

}  // namespace zrv
