#include "client/shop/gear_preview.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "base/table.h"
#include "client/effects/armor_vest.h"
#include "client/settings/live_presentation.h"
#include "client/weapons/weapon_visuals.h"
#include "engine/input/events.h"
#include "engine/scene/light.h"
#include "engine/scene/visual.h"
#include "engine/text/text_catalog.h"
#include "engine/ui/pictures.h"

namespace zrv {
namespace {

constexpr Vec2f LEAST{240.0f, 240.0f};
constexpr float LEAST_VIEW = 210.0f;
constexpr float TURNS = 0.45f;       // radians a second, by itself
constexpr float STICK_TURNS = 2.6f;  // and at most by the stick
constexpr float STICK_REST = 0.2f;
constexpr double PAUSE = 2.0;  // seconds after a hand has turned it
constexpr float HALF_TURN = std::numbers::pi_v<float>;
constexpr float DEGREE = HALF_TURN / 180.0f;

std::shared_ptr<Environment> preview_environment() {
  auto air = std::make_shared<Environment>();
  air->background = Environment::Background::color;
  air->background_color = Color::hex(0x1e252d);  // the film's curve makes 101820 of it
  air->ambient_color = Color::hex(0xc8d9ee);
  air->ambient_energy = 0.8f;
  air->sky.top = Color::hex(0x708197);
  air->sky.horizon = Color::hex(0xd6dde2);
  air->sky.ground_horizon = Color::hex(0x667483);
  air->sky.ground = Color::hex(0x26313b);
  return air;
}

void add_sun(Stage& stage, const char* name, float yaw, float pitch, const Color& color, float energy) {
  auto& light = stage.add<Light>(name, Light::Kind::sun);
  light.set_rotation(yaw * DEGREE, pitch * DEGREE);
  light.color = color;
  light.energy = energy;
}

Slot slot_of(LoadoutSlot selected) {
  switch (selected) {
    case LoadoutSlot::sidearm:
    case LoadoutSlot::mag_sidearm:
      return Slot::sidearm;
    case LoadoutSlot::close:
      return Slot::close;
    default:
      return Slot::rifle;
  }
}

}  // namespace

// A view under whose pointer the gear turns.
class ZrvGearPreview::Viewport : public View3D {
 public:
  explicit Viewport(ZrvGearPreview& owner) : View3D("GearViewport"), owner_(owner) {}
  bool dragging() const { return holder_ != PointerEvent::NOBODY; }

 protected:
  bool on_pointer(const PointerEvent& event) override {
    constexpr float A_UNIT = 0.012f;  // radians
    if (event.kind == PointerEvent::Kind::down) {
      holder_ = event.pointer;
      return true;
    }
    if (event.pointer != holder_) return false;
    if (event.kind != PointerEvent::Kind::move)
      holder_ = PointerEvent::NOBODY;
    else if (std::abs(event.moved.x) >= std::abs(event.moved.y))
      owner_.turn(event.moved.x * A_UNIT);
    else
      return false;  // the page scrolls
    return true;
  }

 private:
  ZrvGearPreview& owner_;
  int holder_ = PointerEvent::NOBODY;
};

ZrvGearPreview::ZrvGearPreview(std::string name, const Services& services, const ZrvHeroCatalog& heroes,
                               Renderer* renderer)
    : VBox(std::move(name)),
      services_(services),
      heroes_(heroes),
      hero_visuals_(heroes, services.assets, services.sounds),
      view_(add<Viewport>(*this)),
      first_look_(view_, renderer),
      pivot_(view_.stage().add<Node3D>("Pivot")),
      camera_(view_.stage().add<Camera>("Camera")),
      caption_(add<Label>("Caption", "", TextTier::metadata)) {
  set_min_size(LEAST);
  expand_x();
  view_.set_min_size({0.0f, LEAST_VIEW});
  view_.expand_x();
  view_.expand_y();
  Stage& stage = view_.stage();
  stage.environment = preview_environment();
  stage.quality.samples = 4;
  stage.quality.sun_shadows = false;
  add_sun(stage, "Key", -40.0f, -35.0f, Color{}, 1.5f);
  add_sun(stage, "Rim", 140.0f, -20.0f, Color::hex(0xffcda0), 0.8f);
  camera_.near = 0.01f;
  camera_.fov = 35.0f;
  camera_.make_current();
  caption_.set_text_align(Align::centre);
  caption_.set_wrap(Wrap::words);
}

void ZrvGearPreview::set_least_view(float height) {
  set_min_size({LEAST.x, 0.0f});
  view_.set_min_size({0.0f, height});
}

void ZrvGearPreview::turn(float by) {
  yaw_ += by;
  pivot_.set_rotation(yaw_);
  rotation_pause_ = PAUSE;
}

bool ZrvGearPreview::on_input(const InputEvent& event) {
  if (event.kind == InputEvent::Kind::pad_axis && event.code == static_cast<int>(PadAxis::right_x))
    stick_ = std::abs(event.value) > STICK_REST ? event.value : 0.0f;
  return false;
}

void ZrvGearPreview::on_frame(double seconds) {
  if (!first_look_.follow()) return;
  if (stick_ != 0.0f) turn(stick_ * STICK_TURNS * static_cast<float>(seconds));
  rotation_pause_ = std::max(0.0, rotation_pause_ - seconds);
  if (services_.presentation.ui().reduced_motion || view_.dragging() || rotation_pause_ > 0.0) return;
  yaw_ += TURNS * static_cast<float>(seconds);
  pivot_.set_rotation(yaw_);
}

Node3D& ZrvGearPreview::put(std::unique_ptr<Node3D> model, std::string id, std::string_view title,
                            float yaw) {
  pivot_.drop_children();
  first_look_.begin();
  item_id_ = std::move(id);
  yaw_ = yaw;
  pivot_.set_rotation(yaw_);
  caption_.set_text(std::string(title) + services_.texts.message(" · drag to rotate"));
  return pivot_.adopt(std::move(model));
}

// Everything fills the view alike, seen from the same side, a little from above.
void ZrvGearPreview::show_model(std::unique_ptr<Node3D> model, std::string id, std::string_view title) {
  constexpr float YAW = -0.65f, AWAY = 3.8f, SMALLEST = 0.1f;
  Node3D& shown = put(std::move(model), std::move(id), title, YAW);
  const Box3 bounds = bounds_below(shown, pivot_);
  const float radius = std::max(SMALLEST, glm::length(bounds.size()) * 0.5f);
  shown.transform.origin -= (bounds.low + bounds.high) * 0.5f;
  camera_.set_position(glm::normalize(Vec3f(1.1f, 0.55f, 1.5f)) * radius * AWAY);
  camera_.look_at(Vec3f(0.0f));
}

void ZrvGearPreview::show_loadout(const GameLoadout& kit, LoadoutSlot selected) {
  const ZrvTextCatalog& texts = services_.texts;
  if (selected == LoadoutSlot::armor) {
    const bool none = kit.armor == Armor::none;
    show_model(build_vest(), none ? "armor_none" : std::string(text(kit.armor)),
               texts.message(none                              ? "No armor equipped"
                             : kit.armor == Armor::armor_heavy ? "Heavy armor"
                                                               : "Light armor"));
    pivot_.show(!none);
    return;
  }
  pivot_.show();
  const Slot slot = slot_of(selected);
  const Model model = ZrvRules::model_for(slot, kit.model(slot));
  const Mag mag = kit.mag(slot);
  const bool of_magazine = selected == LoadoutSlot::mag_sidearm || selected == LoadoutSlot::mag_rifle;
  show_model(ZrvWeaponVisuals::instantiate(services_.assets, slot, model, mag),
             std::string(of_magazine && mag != Mag::none ? text(mag) : text(model)),
             texts.message(ZrvRules::row(model).name));
}

void ZrvGearPreview::show_item(const StoreItem& item) {
  const std::string_view title = item.name.empty() ? item.id : item.name;
  pivot_.show();
  if (item.kind == "armor") return show_model(build_vest(), item.id, title);
  if (item.kind == "weapon") {
    const Model model = from_text<Model>(item.id).value_or(Model::none);
    const Slot slot = model == Model::none ? Slot::rifle : ZrvRules::row(model).slot;
    return show_model(ZrvWeaponVisuals::instantiate(services_.assets, slot, model), item.id, title);
  }
  if (item.kind != "magazine") return;
  const Mag mag = from_text<Mag>(item.id).value_or(Mag::none);
  const Slot slot = mag == Mag::none ? Slot::rifle : ZrvRules::MAGS[mag].slot;
  const Model model = ZrvRules::DEFAULT_MODELS[slot];
  show_model(ZrvWeaponVisuals::instantiate(services_.assets, slot, model, mag), item.id, title);
}

void ZrvGearPreview::show_hero(std::string_view id) {
  HeroVisuals::Visual visual = hero_visuals_.visual(id);
  if (!visual) return;
  pivot_.show();
  AnimationPlayer& player = *visual.player;
  const std::string idle = visual.package->animations.find("idle")->second;
  Node3D& shown = put(std::move(visual.node), std::string(id), heroes_.entry(id)->name, HALF_TURN - 0.25f);
  float height = 0.0f;  // some carry what towers over them
  for (const Visual* part : shown.all<Visual>()) height = std::max(height, part->bounds().high.y);
  shown.set_position({0.0f, -0.5f * height, 0.0f});
  camera_.set_position({0.0f, 0.1f, 1.8f * height});
  camera_.look_at(Vec3f(0.0f));
  player.play(idle);
}

}  // namespace zrv
