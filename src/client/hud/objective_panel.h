// The nearest zone, whose it is and where.
#pragma once

#include <string_view>

#include "client/hud/objective.h"
#include "client/menu/team_shape.h"
#include "engine/ui/containers.h"
#include "engine/ui/label.h"

namespace zrv {

class ZrvObjectiveDirectionPanel : public Panel {
 public:
  // As wide as the longest bearing in texts of normal size, so that nothing moves when the player turns.
  static constexpr float WIDTH = 175.0f;

  ZrvObjectiveDirectionPanel();
  std::string_view type_name() const override { return "ZrvObjectiveDirectionPanel"; }

  void show_objective(const Objective& objective);

 private:
  Label* id_ = nullptr;
  ZrvTeamShape* owner_shape_ = nullptr;
  Label* owner_ = nullptr;
  Label* bearing_ = nullptr;
};

}  // namespace zrv
