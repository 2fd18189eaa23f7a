// Tells the sides apart without colour: a square for red, a triangle for blue.
#pragma once

#include <string>

#include "engine/ui/control.h"
#include "sim/rules/constants.h"

namespace zrv {

class ZrvTeamShape : public Control {
 public:
  // As high as the texts beside it: `side` is for texts of the standard size.
  explicit ZrvTeamShape(std::string name = {}, Team team = Team::red, float side = 20.0f);
  std::string_view type_name() const override { return "ZrvTeamShape"; }
  Team team() const { return team_; }
  void set_team(Team team);

 protected:
  float content_width() const override { return side_ * text_scale(); }
  float content_height(float /*width*/) const override { return side_ * text_scale(); }
  void on_draw(Canvas& canvas) override;

 private:
  Team team_;
  float side_;
};

}  // namespace zrv
