// The round map in the corner.
#pragma once

#include <string>
#include <string_view>

#include "base/clock.h"
#include "client/hud/radar.h"
#include "engine/ui/control.h"

namespace zrv::ZrvHudWidgets {

class Minimap : public Control {
 public:
  explicit Minimap(const Clock& clock, std::string name = "Minimap");
  std::string_view type_name() const override { return "Minimap"; }

  // Each tick.
  void show_radar(Radar radar);

 protected:
  void on_draw(Canvas& canvas) override;

 private:
  void draw_walls(Canvas& canvas) const;
  void draw_zones(Canvas& canvas) const;
  void draw_fighters(Canvas& canvas) const;
  void draw_sweep(Canvas& canvas) const;
  Vec2f middle() const { return size() * 0.5f; }

  const Clock& clock_;
  Radar radar_;
};

}  // namespace zrv::ZrvHudWidgets
