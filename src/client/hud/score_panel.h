// Both scores with the clock between them.
#pragma once

#include <string_view>

#include "client/hud/hud_model.h"
#include "client/menu/team_shape.h"
#include "engine/ui/containers.h"
#include "engine/ui/label.h"

namespace zrv {

class ScorePanel : public Panel {
 public:
  ScorePanel();
  std::string_view type_name() const override { return "ScorePanel"; }

  void show_score(const HudModel& model);
  // `separation`: between scores and clock.
  void fit(float font_size, float separation);
  void set_backdrop(float alpha);

 private:
  HBox* row_ = nullptr;
  ZrvTeamShape* red_square_ = nullptr;
  ZrvTeamShape* blue_triangle_ = nullptr;
  Label* left_ = nullptr;
  Label* clock_ = nullptr;
  Label* right_ = nullptr;
};

}  // namespace zrv
