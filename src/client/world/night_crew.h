// The crew on the block at night: the scene behind the menus.
#pragma once

#include "engine/resources/assets.h"
#include "engine/scene/camera.h"
#include "engine/scene/stage.h"

namespace zrv {

// The street with its people, a car and its light. They move when the tree does.
void add_night_crew(Stage& stage, Assets& assets);

// Menus stand on the left, so from here that side is quiet.
constexpr Vec3f CREW_EYE{-14.15f, 1.5f, -0.6f}, CREW_TARGET{-21.5f, 0.55f, -0.9f};
constexpr float CREW_FOV = 50.0f;

// All of it, seen by a camera that slowly swings. For where there is no picture of it.
class NightCrew : public Stage {
 public:
  explicit NightCrew(Assets& assets);
  std::string_view type_name() const override { return "NightCrew"; }

 protected:
  void on_frame(double seconds) override;

 private:
  Camera& camera_;
  double elapsed_ = 0.0;
};

}  // namespace zrv
