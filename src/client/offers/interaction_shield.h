// Keeps fingers and keys from the game while something of the system lies before it.
#pragma once

#include "client/offers/optional_flows.h"
#include "engine/ui/control.h"

namespace zrv {

class InteractionShield : public Control {
 public:
  // `flows` outlive it. It fills its layer.
  explicit InteractionShield(ZrvOptionalFlows& flows) : Control("InteractionShield") {
    modal = true;
    show(flows.locked());
    hear(flows.interaction_lock_changed, [this](bool locked) { show(locked); });
  }

 protected:
  void on_ready() override { fill_parent(); }
};

}  // namespace zrv
