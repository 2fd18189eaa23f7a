// The room in which cosmetics are looked at: a gun on a turning plate, or somebody who wears them.
#pragma once

#include <string>

#include "client/people/worn_look.h"
#include "client/services.h"
#include "client/shop/first_look.h"
#include "client/weapons/weapon_skins.h"
#include "engine/scene/camera.h"
#include "engine/ui/pictures.h"
#include "sim/rules/weapons.h"

namespace zrv {

class PosedBody;
class Renderer;

// All that is seen in it.
struct Exhibit {
  bool hero = true;  // the gun alone; else somebody with the gun beside him
  WornLook look;
  Model model = Model::r_ak;
  std::string skin;  // of the gun; empty: none
  SkinStyle style;
};

class ZrvStudio : public Control {
 public:
  // The catalogue and the renderer outlive it. With one, whatever can be looked at is made ready once the
  // first thing is: it would take a moment when it is seen for the first time.
  ZrvStudio(std::string name, const Services& services, const ZrvCosmetics& catalogue,
            Renderer* renderer = nullptr);
  std::string_view type_name() const override { return "ZrvStudio"; }

  // Only what differs is made anew, so that the next colour is there in the next frame.
  void show(const Exhibit& exhibit);
  const Exhibit& shown() const { return exhibit_; }
  ZrvWeaponSkins& skins() { return skins_; }

  // How large a gun of that length, in metres, is shown on a stage of that size.
  static float hero_scale(const Vec2f& stage, float length);

 protected:
  void on_layout() override;
  void on_frame(double seconds) override;

 private:
  void make_ready();
  void frame_camera(bool hero);
  void put_weapon(Model model);
  void place_weapon();
  void refit_hero();
  Vec2f stage_size() const;

  const Services services_;
  const ZrvCosmetics& catalogue_;
  ZrvWeaponSkins skins_;
  Renderer* renderer_;  // null once everything is ready
  View3D& view_;
  FirstLook first_look_;
  Stage& stage_;
  Camera& camera_;
  Node3D& ground_;
  Node3D& turntable_;
  PosedBody& body_;
  Node3D* weapon_ = nullptr;
  Node3D* samples_ = nullptr;  // of what is yet to be seen
  Vec3f weapon_middle_{0.0f};
  Vec2f hero_size_{1.0f};  // length and height
  Exhibit exhibit_;
  double turn_time_ = 0.0;
};

}  // namespace zrv
