// A piece of gear, or a hero, on a turning plate: under a finger, the mouse or the right stick it turns as
// its owner likes.
#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "client/people/hero_visuals.h"
#include "client/player/store_records.h"
#include "client/services.h"
#include "client/shop/first_look.h"
#include "engine/scene/camera.h"
#include "engine/ui/containers.h"
#include "engine/ui/label.h"
#include "sim/rules/loadout.h"

namespace zrv {

// What a player carries, slot by slot, as he chooses it.
enum class LoadoutSlot : std::uint8_t { sidearm, rifle, close, mag_sidearm, mag_rifle, armor };

class ZrvGearPreview : public VBox {
 public:
  // All of it outlives the preview. The renderer is null when nothing is drawn.
  ZrvGearPreview(std::string name, const Services& services, const ZrvHeroCatalog& heroes,
                 Renderer* renderer);
  std::string_view type_name() const override { return "ZrvGearPreview"; }

  void show_loadout(const GameLoadout& kit, LoadoutSlot selected = LoadoutSlot::rifle);
  // A weapon, magazine or armour; anything else changes nothing.
  void show_item(const StoreItem& item);
  // Nothing changes while his package isn't whole.
  void show_hero(std::string_view id);

  // The least height of the view, for places with little room.
  void set_least_view(float height);
  const std::string& item_id() const { return item_id_; }
  const Label& caption() const { return caption_; }
  float yaw() const { return yaw_; }

 protected:
  void on_frame(double seconds) override;
  bool on_input(const InputEvent& event) override;

 private:
  class Viewport;

  void show_model(std::unique_ptr<Node3D> model, std::string id, std::string_view title);
  Node3D& put(std::unique_ptr<Node3D> model, std::string id, std::string_view title, float yaw);
  void turn(float by);

  const Services services_;
  const ZrvHeroCatalog& heroes_;
  HeroVisuals hero_visuals_;
  Viewport& view_;
  FirstLook first_look_;
  Node3D& pivot_;
  Camera& camera_;
  Label& caption_;
  std::string item_id_;
  float yaw_ = 0.0f;
  float stick_ = 0.0f;           // -1 to 1
  double rotation_pause_ = 0.0;  // seconds until it turns by itself again
};

}  // namespace zrv
