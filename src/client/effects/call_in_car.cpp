#include "client/effects/call_in_car.h"

#include <cmath>
#include <numbers>
#include <string>

#include "client/people/cosmetic_look.h"
#include "client/people/skeleton_modifiers.h"
#include "client/people/team_cloth.h"
#include "client/weapons/weapon_visuals.h"
#include "engine/anim/player.h"
#include "engine/scene/reflected.h"
#include "engine/scene/shapes.h"

namespace zrv {
namespace {

constexpr float QUARTER = std::numbers::pi_v<float> / 2.0f;
constexpr Vec3f HEADLIGHT{0.6f, 0.7f, -CallInCar::LENGTH / 2.0f + 0.1f};
constexpr Vec3f TAILLIGHT{0.0f, 0.75f, CallInCar::LENGTH / 2.0f + 0.2f};

MaterialPtr paint(Assets& assets, Team team) {
  MaterialPtr made = plain_material({}, 0.55f, 0.28f);
  made->clear_coat = 0.6f;
  made->texture =
      assets.texture("Art/Vehicles/Camaro/" + std::string(team == Team::red ? "Red" : "Blue") + ".png");
  return made;
}

Color dark_paint(Team team) {
  return Color::hex(team == Team::red ? 0x7a1414 : 0x14307a);
}

// A plain car, where the model is missing.
std::unique_ptr<Node3D> placeholder_car(Team team) {
  auto car = std::make_unique<Node3D>("BoxCar");
  const auto part = [&](const MeshPtr& mesh, const MaterialPtr& worn, const Vec3f& at) -> MeshNode& {
    auto& added = car->add<MeshNode>("Part", mesh, worn);
    added.set_position(at);
    return added;
  };
  part(box_mesh({1.9f, 0.6f, 4.6f}), plain_material(dark_paint(team), 0.6f, 0.25f), {0.0f, 0.6f, 0.0f});
  part(box_mesh({1.7f, 0.55f, 2.4f}), plain_material({0.05f, 0.07f, 0.09f}, 0.9f, 0.05f),
       {0.0f, 1.15f, 0.2f});
  const MaterialPtr rubber = plain_material(Color::hex(0x0b0d10), 0.0f, 0.6f);
  for (const float x : {-0.85f, 0.85f})
    for (const float z : {-1.45f, 1.45f})
      part(cylinder_mesh(0.36f, 0.36f, 0.28f), rubber, {x, 0.36f, z}).set_rotation(0.0f, 0.0f, QUARTER);
  return car;
}

Particles::Settings tyre_smoke() {
  return {.count = 26,
          .lifetime = 1.5f,
          .explosiveness = 0.4f,
          .one_shot = true,
          .source_box = {0.8f, 0.05f, 0.2f},
          .direction = {0.0f, 0.35f, 1.0f},
          .spread = 30.0f,
          .speed = {0.6f, 2.2f},
          .gravity = {0.0f, 0.4f, 0.0f},
          .damping = {0.8f, 1.4f},
          .sizes = {0.4f, 2.8f},
          .colors = {Color{0.8f, 0.8f, 0.82f, 0.45f}, Color{0.7f, 0.7f, 0.72f, 0.0f}}};
}

// What wet ground mirrors of the car: hull, windows and headlights.
void add_car_reflection(Node3D& body, Team team) {
  const auto box = [](const Vec3f& at, const Vec3f& size, const Color& color = {0.0f, 0.0f, 0.0f}) {
    return Instances::Instance{.transform = Transform(at, NO_ROTATION, size), .color = color};
  };
  const Vec3f bulb(0.3f, 0.2f, 0.1f);
  add_reflection(body, {box({0.0f, 0.6f, 0.0f}, {1.8f, 0.6f, 4.5f}, dark_paint(team)),
                        box({0.0f, 1.1f, 0.2f}, {1.5f, 0.5f, 2.2f}, {0.2f, 0.24f, 0.28f})});
  add_reflection(body, {box(HEADLIGHT, bulb), box(HEADLIGHT * Vec3f(-1, 1, 1), bulb)}, {1.0f, 0.95f, 0.82f});
}

// The logo's part of its sheet on a square that faces +z.
MeshPtr decal_mesh(const Rect& uv) {
  constexpr float HALF = 0.35f;
  const auto corner = [&](float x, float y) {
    return Vertex{.position = {x * HALF, y * HALF, 0.0f},
                  .normal = {0.0f, 0.0f, 1.0f},
                  .uv = uv.at + uv.size * Vec2f((x + 1.0f) / 2.0f, (1.0f - y) / 2.0f)};
  };
  Surface square;
  square.add_triangle(corner(-1, -1), corner(1, -1), corner(1, 1));
  square.add_triangle(corner(-1, -1), corner(1, 1), corner(-1, 1));
  return std::make_shared<Mesh>(std::move(square));
}

}  // namespace

CallInCar::CallInCar(const Garage& garage, Team team, const BrandLogo* wrap)
    : Node3D("CallInCar"),
      garage_(garage),
      body_(add<Node3D>("Body")),
      smoke_(add<Particles>("TyreSmoke", quad_mesh(Vec2f(0.8f)),
                            smoke_material({}, garage.services.assets.texture("Art/FX/smoke_puff.png")),
                            tyre_smoke())) {
  smoke_.set_position({0.0f, 0.15f, 1.6f});
  smoke_.set_emitting(false);
  smoke_.draw_distance = 200.0f;  // its own: weak devices measure it while it is empty
  add_lights();
  add_car_reflection(body_, team);
  const ModelPtr model = garage.services.assets.model("Art/Vehicles/Camaro/67camaro.fbx");
  if (!model) {
    body_.adopt(placeholder_car(team));
    return;
  }
  Node3D& car = body_.adopt(model->instance());
  const MaterialPtr worn = paint(garage.services.assets, team);
  for (MeshNode* mesh : car.all<MeshNode>()) mesh->material = worn;
  axles_ = car.all<Node3D>("*Axle");
  for (Node3D* axle : axles_) axle->move_to(*this);
  add_person(avatar_for(team, 0), {-0.38f, 0.18f, 0.15f}, 2.0f * QUARTER, "Driving");
  gunners_ = {add_gunner(avatar_for(team, 1), {0.72f, -0.05f, 0.15f}),
              add_gunner(avatar_for(team, 2), {-0.72f, -0.05f, 0.75f})};
  if (wrap) add_wrap(*wrap);
}

void CallInCar::add_lights() {
  const auto lamp = [this](const char* name, Light::Kind kind, const Vec3f& at, const Color& color,
                           float energy, float range) -> Light& {
    auto& light = body_.add<Light>(name, kind);
    light.set_position(at);
    light.color = color;
    light.energy = energy;
    light.range = range;
    return light;
  };
  for (const float side : {-1.0f, 1.0f})
    lamp("Headlight", Light::Kind::spot, {side * HEADLIGHT.x, HEADLIGHT.y, HEADLIGHT.z}, {1.0f, 0.95f, 0.82f},
         4.0f, 26.0f)
        .angle = 26.0f;
  lamp("Taillight", Light::Kind::omni, TAILLIGHT, {1.0f, 0.1f, 0.08f}, 1.5f, 4.0f);
  MaterialPtr shine = glow_material({}, garage_.services.assets.texture("Art/FX/glow.png"));
  shine->facing = Material::Facing::camera;
  auto& glare = body_.add<Instances>("Glare", quad_mesh(Vec2f(1.0f)), std::move(shine));
  glare.cast_shadow = false;
  const auto glow = [&](const Vec3f& at, float size, const Color& color) {
    glare.instances.push_back({.transform = {Mat3(size), at}, .color = color});
  };
  for (const float side : {-1.0f, 1.0f}) {
    glow({side * 0.6f, 0.58f, -2.5f}, 0.9f, {1.0f, 0.93f, 0.78f, 0.9f});
    glow({side * 0.5f, 0.64f, 2.48f}, 0.5f, {1.0f, 0.1f, 0.06f, 0.8f});
  }
}

Node3D* CallInCar::add_person(std::string_view body, const Vec3f& at, float yaw, const char* clip) {
  const std::string name(body);
  const ModelPtr model =
      garage_.services.assets.model("Art/Characters/Rocketbox/" + name + "/" + name + ".fbx");
  if (!model) return nullptr;
  Node3D& person = body_.adopt(model->instance());
  person.set_position(at);
  person.set_rotation(yaw);
  person.set_scale(0.95f);
  auto& player = person.add<AnimationPlayer>();
  player.add_library("", garage_.clips);
  player.play(clip);
  return &person;
}

// The legs are left out: they would show below the door.
CallInCar::Gunner CallInCar::add_gunner(std::string_view body, const Vec3f& at) {
  constexpr float USUAL_STOCK = 0.3f;
  Node3D* person = add_person(body, at, at.x > 0.0f ? QUARTER : -QUARTER, "Pistol_Aim_Neutral");
  auto* skeleton = person ? person->find<Skeleton>("GeneralSkeleton") : nullptr;
  if (!skeleton) return {};
  Gunner gunner{.person = person};
  gunner.hold = std::make_shared<LongGunHold>();
  gunner.hold->grip = &grip_of({});
  gunner.hold->part = 1.0f;
  gunner.hold->stock = USUAL_STOCK;
  skeleton->add_modifier(std::make_shared<ZrvBoneHider>());
  skeleton->add_modifier(gunner.hold);
  gunner.gun = &skeleton->adopt(ZrvWeaponVisuals::instantiate(garage_.services.assets, Slot::rifle));
  gunner.flash = &gunner.gun->adopt(garage_.gun_fx.flash(Cause::driveby));
  gunner.flash->set_position(ZrvWeaponVisuals::muzzle_offset(Slot::rifle, *gunner.gun));
  gunner.gun->hear(skeleton->updated,
                   [gun = gunner.gun, hold = gunner.hold] { gun->transform = hold->gun(); });
  return gunner;
}

void CallInCar::add_wrap(const BrandLogo& logo) {
  constexpr float OFF = 0.945f;  // metres from the middle: a little proud of the doors
  MaterialPtr print = plain_material({}, 0.0f, 0.35f);
  print->texture = garage_.services.assets.texture(logo.sheet);
  print->blend = Material::Blend::cut;
  const MeshPtr square = decal_mesh(logo.uv);
  for (const float side : {-1.0f, 1.0f}) {
    auto& decal = body_.add<MeshNode>("BrandWrap", square, print);
    decal.cast_shadow = false;
    decal.set_position({side * OFF, 0.62f, 0.15f});
    decal.set_rotation(side * QUARTER);
  }
}

SoundPlayer3D& CallInCar::add_sound(const char* name, SoundPtr sound, float volume_db,
                                    const SoundPlace& place) {
  return add<SoundPlayer3D>(name, garage_.services.mixer, std::move(sound),
                            VoiceSettings{.volume_db = volume_db, .place = place});
}

SoundPtr CallInCar::engine_sound() const {
  Sounds& sounds = garage_.services.sounds;
  return Sounds::looping(sounds.load_sound("car_cruise", sounds.load_sound("car_engine")));
}

void CallInCar::drive(const Vec3& to, const Vec3& ahead) {
  constexpr float WHEEL_RADIUS = 0.35f;
  const float metres = glm::distance(transform.origin, Vec3f(to));
  for (Node3D* axle : axles_) axle->turn_by(0.0f, -metres / WHEEL_RADIUS);
  set_position(Vec3f(to));
  set_rotation(static_cast<float>(std::atan2(-ahead.x, -ahead.z)));
}

void CallInCar::bounce(float beat) {
  body_.set_position({0.0f, 0.07f * std::abs(std::sin(beat)), 0.0f});
  body_.set_rotation(0.0f, 0.025f * std::sin(beat / 2.0f), 0.035f * std::sin(beat));
}

void CallInCar::settle() {
  constexpr float LEFT = 0.8f;
  body_.transform.origin *= LEFT;
  body_.transform.basis = glm::mat3_cast(glm::slerp(NO_ROTATION, body_.transform.rotation(), LEFT));
}

void CallInCar::aim(const std::vector<Vec3f>& targets, float seconds) {
  constexpr float WIDEST = 0.9f, TURNS = 6.0f;  // radians from straight out, and a second
  const Transform to_body = body_.world_transform().inverse();
  for (const Gunner& gunner : gunners_) {
    if (!gunner.gun) continue;
    const Vec3f seat = gunner.person->transform.origin, facing = gunner.person->transform.basis[2];
    const float out = seat.x > 0.0f ? QUARTER : -QUARTER;
    float turned = 0.0f, nearest = INFINITY;
    for (const Vec3f& target : targets) {
      const Vec3f way = to_body.point(target) - seat;
      const auto off = static_cast<float>(wrap_angle(std::atan2(way.x, way.z) - out));
      if (std::abs(off) > WIDEST || glm::length(way) >= nearest) continue;
      nearest = glm::length(way);
      turned = off;
    }
    const float now = std::atan2(facing.x, facing.z);
    const auto left = static_cast<float>(wrap_angle(out + turned - now));
    gunner.person->set_rotation(now + left * std::min(1.0f, TURNS * seconds));
  }
}

Body CallInCar::room() const {
  constexpr float WIDTH = 2.0f, HEIGHT = 1.4f, SOON = 2.5f;
  return {.shape = box_shape(Vec3(WIDTH, HEIGHT, LENGTH + SOON)),
          .centre = Vec3(transform.point({0.0f, HEIGHT / 2.0f, -SOON / 2.0f})),
          .axes = {Vec3(transform.basis[0]), Vec3(transform.basis[1]), Vec3(transform.basis[2])},
          .fixed = false};
}

void CallInCar::skid() {
  smoke_.restart();
}

void CallInCar::fire(bool with_shells, const std::function<void(const Transform& muzzle)>& told) {
  for (const Gunner& gunner : gunners_) {
    if (!gunner.gun) continue;
    gunner.flash->fire();
    gunner.hold->kick = 1.0f;
    told(gunner.flash->world_transform());
    if (!with_shells) continue;
    Transform port = gunner.gun->world_transform();
    port.origin = port.point(ZrvWeaponVisuals::ejection_port(Slot::rifle, *gunner.gun));
    garage_.gun_fx.eject(port, Cause::driveby);
  }
}

void CallInCar::on_frame(double seconds) {
  constexpr float RECOVERS = 8.0f;  // a second
  for (const Gunner& gunner : gunners_)
    if (gunner.hold)
      gunner.hold->kick = std::max(0.0f, gunner.hold->kick - RECOVERS * static_cast<float>(seconds));
}

}  // namespace zrv
