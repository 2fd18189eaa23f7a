// Armour, the heat of a mounted gun and the fuse of a grenade in the hand, drawn over the whole HUD.
#pragma once

#include <string_view>

#include "base/clock.h"
#include "client/hud/bar.h"
#include "client/hud/vitals.h"
#include "engine/ui/label.h"

namespace zrv {

// Life and armour share one lane.
struct VitalsLane {
  Rect health;
  Rect armor;
};
VitalsLane split_vitals(const Rect& lane);

class ZrvCombatHud : public Control {
 public:
  static constexpr Color ARMOR_BLUE = Color::hex(0x4da3ff);

  // The bars and the health's text are placed by others; all of them outlive this.
  ZrvCombatHud(const Clock& clock, ZrvHudWidgets::Bar& health_bar, ZrvHudWidgets::Bar& armor_bar,
               const Label& health);
  std::string_view type_name() const override { return "ZrvCombatHud"; }

  // After the bars and the text have their places. `safe`: where texts can be read.
  void place_number(const Rect& safe);
  // Each tick. True when the armour broke in this one.
  bool update(const Vitals& vitals);

 protected:
  void on_frame(double seconds) override;
  void on_draw(Canvas& canvas) override;

 private:
  bool breaking() const;
  void fit_number();
  void draw_number(Canvas& canvas) const;
  void draw_break(Canvas& canvas, float done) const;
  void draw_shards(Canvas& canvas, float done) const;
  void draw_heat(Canvas& canvas) const;
  void draw_fuse(Canvas& canvas) const;

  const Clock& clock_;
  ZrvHudWidgets::Bar& health_bar_;
  ZrvHudWidgets::Bar& armor_bar_;
  const Label& health_;
  Rect safe_;
  Vitals vitals_;
  bool number_fits_ = false;  // beside the health's text; else it stands in the bar
  std::int64_t broke_ms_ = -100'000;
};

}  // namespace zrv
