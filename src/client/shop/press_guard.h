// One request at a time on the pages of the shop: who presses twice pays once.
//
//   PressGuard::Turn turn = requests_.begin(item_id);
//   if (!turn) co_return;
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>

#include "base/clock.h"
#include "engine/ui/button.h"

namespace zrv {

class PressGuard {
 public:
  explicit PressGuard(const Clock& clock) : clock_(clock) {}

  struct End {
    void operator()(PressGuard* guard) const { guard->end(); }
  };
  // Ends with the flow that holds it, or when that resets it.
  using Turn = std::unique_ptr<PressGuard, End>;

  // Null while another turn lasts, and for the second click of a pair, which asks for the same `what`: it
  // often comes when the first has been answered, and may meet another button. An empty `what` has no pairs.
  Turn begin(std::string what);
  bool taken() const { return taken_; }

 private:
  void end();

  const Clock& clock_;
  bool taken_ = false;
  std::string last_;
  std::int64_t ended_ms_ = 0;
};

// The button is off for as long as there is a reason, which is told.
void keep_off(Button& button, std::function<std::string()> reason);

}  // namespace zrv
