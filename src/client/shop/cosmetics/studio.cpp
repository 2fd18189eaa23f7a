/*
 * Builds a small lit 3D scene and keeps a gun, or a body with a gun beside it, turning in it.
 * show() compares the new exhibit with the last one, replaces what differs, then sets camera and
 * gun for the chosen arrangement. on_frame() turns them and, given a renderer, has it prepare
 * hidden samples over several frames. A new layout only scales the lone gun anew.
 */
#include "client/shop/cosmetics/studio.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "base/features.h"
#include "base/resources.h"
#include "client/settings/live_presentation.h"
#include "client/shop/cosmetics/posed_body.h"
#include "client/shop/cosmetics/studio_light.h"
#include "client/weapons/weapon_visuals.h"
#include "engine/render/renderer.h"
#include "engine/resources/assets.h"
#include "engine/scene/mesh_node.h"
#include "engine/scene/shapes.h"
#include "engine/ui/ui_root.h"

namespace zrv {
namespace {

constexpr float HERO_DISTANCE = 1.6f;
constexpr float HERO_FOV = 30.0f;
// Height of the visible slice at the gun's distance, from half the angle: 3.2 * tan(15°), about
// 0.86.
const float SEEN_HEIGHT = 2.0f * HERO_DISTANCE * std::tan(HERO_FOV * std::numbers::pi_v<float> / 360.0f);
constexpr float QUARTER = std::numbers::pi_v<float> / 2.0f;
constexpr float HERO_GROUND = -0.32f;
constexpr Vec2f USUAL_STAGE{560.0f, 690.0f};

View3D& add_view(Control& studio) {
  studio.add<Picture>("Backdrop", backdrop_texture()).fill_parent();
  return studio.add<View3D>("Preview");
}

Node3D& add_ground(Stage& stage) {
  auto& ground = stage.add<MeshNode>("ShadowCatcher", quad_mesh({4.0f, 4.0f}, true), studio_ground());
  ground.cast_shadow = false;
  return ground;
}

}  // namespace

// The members depend on each other in the order of their declaration: the stage comes from the
// view, and camera, ground, turntable and body are added to the stage.
ZrvStudio::ZrvStudio(std::string name, const Services& services, const ZrvCosmetics& catalogue,
                     Renderer* renderer)
    : Control(std::move(name)),
      services_(services),
      catalogue_(catalogue),
      skins_(services.assets, catalogue),
      renderer_(renderer),
      view_(add_view(*this)),
      first_look_(view_, renderer),
      stage_(view_.stage()),
      camera_(stage_.add<Camera>("Camera")),
      ground_(add_ground(stage_)),
      turntable_(stage_.add<Node3D>("Turntable")),
      body_(stage_.add<PosedBody>("Body", services.assets)) {
  clip = true;
  filter = Filter::ignore;
  view_.fill_parent();
  camera_.near = 0.02f;
  camera_.far = 20.0f;
  camera_.make_current();
  light_studio(stage_);
  // Reads all skins ahead, so that nobody waits for one while he looks through them.
  for (const std::string& file : services.files.list("Art/Skins")) services.assets.request(file);
}

// On 560 x 690 the visible width is about 0.70, of which 78% is 0.54, so a gun of length 0.9 is
// scaled by 0.6. On wide stages the limit of 1.5 heights takes over. The lower bounds keep an
// empty stage or gun from dividing by zero.
float ZrvStudio::hero_scale(const Vec2f& stage, float length) {
  const float width = SEEN_HEIGHT * stage.x / std::max(1.0f, stage.y);
  return std::min(0.78f * width, 1.5f * SEEN_HEIGHT) / std::max(0.05f, length);
}

void ZrvStudio::show(const Exhibit& exhibit) {
  // The comparisons need the old exhibit, so it is replaced only after them, but before
  // place_weapon(), which reads the new one. A new gun comes without a skin and gets it even if
  // the name is the same.
  const bool other_gun = !weapon_ || exhibit.model != exhibit_.model;
  if (other_gun) put_weapon(exhibit.model);
  if (other_gun || exhibit.skin != exhibit_.skin || exhibit.style != exhibit_.style)
    skins_.apply(*weapon_, exhibit.skin, exhibit.style);
  if (other_gun || exhibit.hero != exhibit_.hero) turn_time_ = 0.0;
  exhibit_ = exhibit;
  body_.show(!exhibit.hero);
  if (!exhibit.hero) body_.wear(exhibit.look);
  frame_camera(exhibit.hero);
  place_weapon();
}

void ZrvStudio::make_ready() {
  if (!samples_) {
    samples_ = &stage_.add<Node3D>("Samples");
    samples_->hide();
    Node3D& gun = samples_->adopt(ZrvWeaponVisuals::instantiate(services_.assets, Slot::rifle, Model::r_ak));
    const auto skins = catalogue_.of_kind("weapon_skin");
    if (!skins.empty()) skins_.apply(gun, skins.front()->id, {});
    // Dresses him even while the gun is shown alone, so that his model is on the stage when the
    // renderer prepares it.
    body_.wear(exhibit_.look);
  } else if (renderer_->prepare(stage_, stage_)) {
    samples_->free_later();
    // Ends the preparation: on_frame() doesn't come here again without a renderer.
    renderer_ = nullptr;
  }
}

void ZrvStudio::put_weapon(Model model) {
  turntable_.drop_children();
  weapon_ =
      &turntable_.adopt(ZrvWeaponVisuals::instantiate(services_.assets, ZrvRules::row(model).slot, model));
  const Box3 box = bounds_below(*weapon_, *weapon_);
  weapon_middle_ = (box.low + box.high) * 0.5f;
  // Length is the longer of the two level sides. The lower bound matters to refit_hero(), which
  // divides by the height.
  hero_size_ = glm::max({std::max(box.size().x, box.size().z), box.size().y}, Vec2f(0.05f));
}

// The ground lies where the shadow belongs: the gun's, or the body's.
void ZrvStudio::frame_camera(bool hero) {
  ground_.set_position({0.0f, hero ? HERO_GROUND : 0.0f, 0.0f});
  stage_.quality.shadow_distance = hero ? GUN_SHADOWS : BODY_SHADOWS;
  stage_.environment->exposure =
      (hero ? GUN_EXPOSURE : BODY_EXPOSURE) * (services_.features.mobile ? ON_PHONES : 1.0f);
  if (hero) {
    camera_.fov = HERO_FOV;
    camera_.set_position({0.0f, 0.12f, HERO_DISTANCE});
    camera_.look_at(Vec3f(0.0f));
  } else {
    camera_.fov = 40.0f;
    camera_.set_position({0.3f, 1.12f, 3.0f});  // shoes are seen, too
    camera_.set_rotation(0.0f, -0.08f);
  }
}

// Beside a body it stands upright, where it turns without reaching into him. Its shadow would be a stain on
// his clothes.
void ZrvStudio::place_weapon() {
  for (MeshNode* mesh : weapon_->all<MeshNode>()) mesh->cast_shadow = exhibit_.hero;
  weapon_->set_rotation(0.0f, exhibit_.hero ? 0.0f : QUARTER);
  // Puts the gun's middle on the turntable's axis, so that it turns on the spot. Needs the
  // rotation set above, because the middle turns with it.
  weapon_->set_position(-(weapon_->transform.basis * weapon_middle_));
  if (exhibit_.hero) {
    turntable_.set_position(Vec3f(0.0f));
    refit_hero();
  } else {
    turntable_.set_position({0.85f, 1.15f, 0.2f});
    turntable_.set_scale(1.6f);
  }
}

Vec2f ZrvStudio::stage_size() const {
  // Before the first layout there is no size to go by; on_layout() fits the gun again once there
  // is.
  return size().x > 1.0f && size().y > 1.0f ? size() : USUAL_STAGE;
}

void ZrvStudio::refit_hero() {
  if (!exhibit_.hero) return;
  // At this scale the height fills 80% of the view. A pistol 0.2 long and 0.15 high on a stage of
  // 1600 x 400 could grow by 6.4 for its length, but is held to 4.6 here.
  const float whole = 0.8f * SEEN_HEIGHT / hero_size_.y;  // pistols on low stages
  turntable_.set_scale(std::min(whole, hero_scale(stage_size(), hero_size_.x)));
}

void ZrvStudio::on_layout() {
  Control::on_layout();
  refit_hero();
}

void ZrvStudio::on_frame(double seconds) {
  if (!first_look_.follow()) return;
  if (renderer_ && first_look_.ready()) make_ready();
  // With reduced motion only the time stands still; the rotations below are still set, so a new
  // exhibit takes its starting pose.
  if (!services_.presentation.ui().reduced_motion) turn_time_ += seconds;
  const auto t = static_cast<float>(turn_time_);
  if (exhibit_.hero) {
    // Swings about 43 degrees to either side of a quarter turn, once in some 14 seconds, instead
    // of going all the way round.
    turntable_.set_rotation(QUARTER + 0.75f * std::sin(0.45f * t), 0.08f * std::sin(0.35f * t));
  } else {
    body_.set_rotation(0.5f * t);
    turntable_.set_rotation(0.8f * t);
  }
}

}  // namespace zrv
