#include "client/hud/objective_panel.h"

namespace zrv {

ZrvObjectiveDirectionPanel::ZrvObjectiveDirectionPanel() : Panel("ObjectiveDirectionPanel") {
  filter = Filter::ignore_all;
  set_min_size({WIDTH, 0.0f});
  set_style(StyleBox{.fill = Color::hex(0x111820), .radius = 4.0f, .margin = Vec2f(4.0f)});
  auto& column = add<VBox>("Column");
  column.set_gap(Look::separation, 4.0f);
  auto& row = column.add<HBox>("Row");
  row.set_gap(Look::separation, 4.0f);
  id_ = &row.add<Label>("ObjectiveId", "", TextTier::body);
  owner_shape_ = &row.add<ZrvTeamShape>("OwnerShape", Team::red, 14.0f);
  owner_ = &row.add<Label>("ObjectiveOwner", "", TextTier::metadata);
  bearing_ = &column.add<Label>("ObjectiveBearing", "", TextTier::body);
  hide();
}

void ZrvObjectiveDirectionPanel::show_objective(const Objective& objective) {
  constexpr const char* LETTERS[] = {"A", "B", "C"};
  id_->set_text(LETTERS[objective.index]);
  owner_->set_text(objective.owner_text);
  owner_shape_->show(objective.owner != Team::none);
  if (objective.owner != Team::none && objective.owner != owner_shape_->team())
    owner_shape_->set_team(objective.owner);
  bearing_->set_text(objective.bearing);
  notes.accessible_name = tooltip = objective.summary;
}

}  // namespace zrv
