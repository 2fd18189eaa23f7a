// The edge of the screen: red while the player is hurt or nearly dead, blue when his armour breaks, orange
// while enemies see him.
#pragma once

#include <string_view>

#include "base/clock.h"
#include "client/hud/vitals.h"
#include "engine/ui/pictures.h"

namespace zrv {

class Vignettes : public Control {
 public:
  explicit Vignettes(const Clock& clock);
  std::string_view type_name() const override { return "Vignettes"; }

  // The player has just lost life.
  void hurt();
  void break_armor();
  // Each tick.
  void update(const Vitals& vitals, bool snitched);

 protected:
  void on_frame(double seconds) override;

 private:
  static void set_strength(Control& flash, float strength);

  const Clock& clock_;
  Vignette& damage_;
  Control& armor_;
  Vignette& snitched_;
  std::int64_t hurt_until_ms_ = 0;
  std::int64_t broken_until_ms_ = 0;
  bool low_ = false;
  bool seen_ = false;
};

}  // namespace zrv
