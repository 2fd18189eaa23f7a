#include "client/hud/score_panel.h"

#include "client/hud/hud_label.h"
#include "client/menu/colors.h"

namespace zrv {

ScorePanel::ScorePanel() : Panel("ScoreTimer") {
  filter = Filter::ignore_all;
  row_ = &add<HBox>("ScoreRow");
  auto& red = row_->add<HBox>("RedCell");
  red.expand_x(0.34f);
  red.set_pack(Align::end);
  red_square_ = &red.add<ZrvTeamShape>("RedSquare", Team::red);
  left_ = &add_hud_label(red, "RedScore", TextTier::hud_score);
  clock_ = &add_hud_label(*row_, "MatchClock", TextTier::hud_score);
  clock_->expand_x(0.22f);
  clock_->set_text_align(Align::centre);
  auto& blue = row_->add<HBox>("BlueCell");
  blue.expand_x(0.34f);
  right_ = &add_hud_label(blue, "BlueScore", TextTier::hud_score);
  blue_triangle_ = &blue.add<ZrvTeamShape>("BlueTriangle", Team::blue);
}

void ScorePanel::show_score(const HudModel& model) {
  left_->set_text(model.left.text);
  left_->set_text_color(model.left.color);
  clock_->set_text(model.clock);
  right_->set_text(model.right.text);
  right_->set_text_color(model.right.color);
  red_square_->show(ZrvModes::has_teams(model.mode));
  blue_triangle_->show(ZrvModes::has_teams(model.mode));
  tooltip = model.goal;
}

void ScorePanel::fit(float font_size, float separation) {
  for (Label* label : {left_, clock_, right_}) label->set_font(Font{.bold = true}.sized(font_size));
  row_->set_gap(Look::separation, separation);
}

void ScorePanel::set_backdrop(float alpha) {
  set_style(ZrvHudWidgets::pill_style({0.03f, 0.04f, 0.06f, alpha}, 14.0f));
}

}  // namespace zrv
