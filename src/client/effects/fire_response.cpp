#include "client/effects/fire_response.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

#include "client/effects/environment_visuals.h"
#include "client/effects/water_stream.h"
#include "engine/anim/player.h"
#include "engine/scene/shapes.h"
#include "sim/match/match.h"

namespace zrv {
namespace {

constexpr float DRIVING_DB = -15.0f, STANDING_DB = -28.0f;
constexpr float NOZZLE = 0.34f;  // metres from the wrist to its end

// How much of the way to a place that moves in ticks is made in one frame.
float follow(float seconds) {
  return 1.0f - std::exp(-18.0f * seconds);
}

float turned_towards(float from, float to, float part) {
  return from + static_cast<float>(wrap_angle(to - from)) * part;
}

void send_away(Node3D& firefighter) {
  firefighter.hide();
  firefighter.at<AnimationPlayer>("CrewAnimation")->pause();
}

MaterialPtr water_material() {
  MaterialPtr made = plain_material({0.65f, 0.86f, 1.0f, 0.7f});
  made->lit = false;
  made->blend = Material::Blend::alpha;
  made->faces = Material::Faces::both;
  return made;
}

Particles::Settings steam() {
  return {.count = 26,
          .lifetime = 1.6f,
          .source_radius = 1.1f,
          .spread = 30.0f,
          .speed = {0.8f, 2.0f},
          .gravity = {0.0f, 0.6f, 0.0f},
          .sizes = {0.5f, 2.6f},
          .colors = {Color{1, 1, 1, 0.0f}, Color{1, 1, 1, 0.8f}, Color{1, 1, 1, 0.0f}},
          .color_places = {0.0f, 0.2f, 1.0f}};
}

}  // namespace

SoundPtr FireResponse::siren_stream() {
  static const SoundPtr STREAM = [] {
    constexpr int RATE = 22050, SAMPLES = 44100;
    auto made = std::make_shared<Sound>();
    made->rate = RATE;
    made->loops = true;
    double phase = 0.0;
    for (int i = 0; i < SAMPLES; ++i) {
      const double sweep = 0.5 - 0.5 * std::cos(PI * i / RATE);
      phase += TAU * (650.0 + 300.0 * sweep) / RATE;
      made->samples.push_back(static_cast<float>((std::sin(phase) + 0.18 * std::sin(3.0 * phase)) * 0.55));
    }
    return made;
  }();
  return STREAM;
}

FireResponse::FireResponse(const Services& services, const ZrvMatch& match,
                           std::shared_ptr<const ClipLibrary> clips)
    : Node3D("FireResponse"),
      match_(match),
      engine_(adopt(ZrvEnvironmentVisuals::truck(services.assets))),
      siren_(engine_.add<SoundPlayer3D>(
          "Siren", services.mixer, siren_stream(),
          VoiceSettings{.volume_db = DRIVING_DB,
                        .place = SoundPlace{.unit_size = 9.0f, .max_distance = 100.0f}})),
      water_(add<MeshNode>("Water", std::make_shared<Mesh>(Surface{}), water_material())),
      steam_(add<Particles>(
          "Steam", quad_mesh(Vec2f(0.9f)),
          smoke_material({0.85f, 0.9f, 0.95f, 0.5f}, services.assets.texture("Art/FX/smoke_puff.png")),
          steam())) {
  for (Node3D*& one : crew_) one = &adopt(ZrvEnvironmentVisuals::firefighter(services.assets, clips));
  add_beacon("BeaconRed", 0.0f, {1.0f, 0.1f, 0.1f});
  add_beacon("BeaconWhite", std::numbers::pi_v<float>, {0.75f, 0.85f, 1.0f});
  water_.cast_shadow = false;
  water_.draw_distance = steam_.draw_distance = 200.0f;  // their own: weak devices measure them while empty
  go();
}

void FireResponse::come(const Truck& truck) {
  heading_ = static_cast<float>(truck.yaw);
  engine_.set_position(Vec3f(truck.position));
  place_ = {};
  siren_.voice.settings.volume_db = DRIVING_DB;
  siren_.play();
  show();
}

void FireResponse::go() {
  siren_.voice.stop(SoundVoice::LEAVING);
  steam_.set_emitting(false);
  for (Node3D* one : crew_) send_away(*one);
  hide();
}

void FireResponse::add_beacon(const char* name, float phase, const Color& color) {
  auto* lamp = engine_.find<MeshNode>(name);
  if (!lamp) return;
  auto& light = lamp->add<Light>("Light");
  light.color = color;
  light.range = 16.0f;
  light.set_position({0.0f, 0.5f, 0.0f});
  beacons_[phase == 0.0f ? 0 : 1] = {lamp, &light, phase};
}

void FireResponse::drive(const Truck& truck, float seconds) {
  constexpr float WHEEL_RADIUS = 0.4f;
  const Vec3f before = engine_.transform.origin;
  heading_ = turned_towards(heading_, static_cast<float>(truck.yaw), follow(seconds));
  engine_.set_position(
      Vec3f(place_.frame(match_.tick, truck.position, smooth_tick_.frame(match_.tick, seconds))));
  engine_.set_rotation(heading_);
  const float rolled = glm::distance(before, engine_.transform.origin) / WHEEL_RADIUS;
  for (Node3D* axle : engine_.all<Node3D>("*Axle")) axle->turn_by(0.0f, -rolled);
}

void FireResponse::flash() {
  for (const Beacon& beacon : beacons_) {
    if (!beacon.lamp) continue;
    const bool bright = std::sin(9.0f * clock_ + beacon.phase) > 0.3f;
    beacon.lamp->material->emission_energy = bright ? 4.0f : 0.15f;
    beacon.light->energy = bright ? 3.5f : 0.0f;
  }
}

void FireResponse::sound(TruckPhase phase, float seconds) {
  const bool driving = phase == TruckPhase::enter || phase == TruckPhase::leave;
  float& volume = siren_.voice.settings.volume_db;
  volume += ((driving ? DRIVING_DB : STANDING_DB) - volume) * std::min(1.0f, 3.0f * seconds);
}

void FireResponse::act(Node3D& shown, const Firefighter& one, const Truck& truck, float seconds) const {
  constexpr double INSIDE = 1.0;  // metres from the engine's middle
  constexpr float HURRY = 1.56f;  // they go at 2.5 m/s, the clip at 1.6
  const bool alive = one.health > 0;
  const bool boards = truck.phase == TruckPhase::board;
  if (!shown.shown()) shown.set_position(Vec3f(one.position));
  shown.set_position(glm::mix(shown.transform.origin, Vec3f(one.position), follow(seconds)));
  shown.show(!alive || !boards || flat_distance(one.position, truck.position) > INSIDE);
  auto& player = *shown.at<AnimationPlayer>("CrewAnimation");
  const char* clip = !alive ? "Death01" : boards ? "Walk" : "Pistol_Aim_Neutral";
  if (player.current() != clip) player.play(clip, 0.18f);
  player.speed = alive && boards ? HURRY : 1.0f;
  player.pause(smooth_tick_.stands());
  const Vec3f way = (boards ? Vec3f(truck.position) : aim_) - shown.transform.origin;
  if (!alive || std::hypot(way.x, way.z) <= 0.1f) return;
  const Vec3f ahead = shown.transform.basis[2];
  shown.set_rotation(turned_towards(std::atan2(ahead.x, ahead.z), std::atan2(way.x, way.z),
                                    std::min(1.0f, 10.0f * seconds)));
}

void FireResponse::spray(const Node3D& nozzle, int id) {
  add_water_stream(water_.mesh->surfaces[0], nozzle.world_transform().point({0.0f, NOZZLE, 0.0f}),
                   aim_ + Vec3f(0.0f, 0.15f, 0.0f), clock_, id);
}

void FireResponse::show_crew(const Truck& truck, float seconds) {
  const auto fires = match_.fire_sim.burning();
  const auto target = std::ranges::find(fires, truck.target, &FireAreaView::id);
  const bool burns = target != fires.end();
  if (burns) aim_ = Vec3f(target->p);
  water_.mesh->surfaces[0] = {};
  const auto& people = match_.environment_sim.firefighters;
  for (std::size_t i = 0; i < crew_.size(); ++i) {
    if (i >= people.size()) {
      send_away(*crew_[i]);
      continue;
    }
    act(*crew_[i], people[i], truck, seconds);
    auto* nozzle = crew_[i]->find<Node3D>("HoseSocket");
    if (!nozzle) continue;
    nozzle->show(people[i].health > 0 && truck.phase == TruckPhase::extinguish);
    if (nozzle->shown() && burns) spray(*nozzle, people[i].id);
  }
  water_.mesh->changed();
  const bool sprays = !water_.mesh->surfaces[0].vertices.empty();
  steam_.set_position(aim_);
  if (sprays && steam_.finished()) steam_.restart();
  steam_.set_emitting(sprays);
}

void FireResponse::on_frame(double seconds) {
  const auto& truck = match_.environment_sim.truck;
  if (!truck) {
    if (shown()) go();
    return;
  }
  if (!shown()) come(*truck);
  const auto step = static_cast<float>(seconds);
  clock_ += step;
  drive(*truck, step);
  flash();
  sound(truck->phase, step);
  show_crew(*truck, step);
}

}  // namespace zrv
