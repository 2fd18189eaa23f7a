#include "client/effects/driveby_view.h"

#include <cmath>

#include "base/clock.h"
#include "client/settings/live_presentation.h"

namespace zrv {
namespace {

constexpr int VOLLEY_TICKS = ZrvRules::row(CallIn::driveby).volley_ticks;

}  // namespace

DrivebyView::DrivebyView(const CallInCar::Garage& garage, const Around& around, const DrivebyCar& car,
                         const BrandLogo* wrap)
    : Node3D("DriveBy" + std::to_string(car.id)),
      services_(garage.services),
      around_(around),
      ride_(car),
      car_(add<CallInCar>(garage, car.team, wrap)) {
  hide();
  drive(car.start_tick, false);
  auto& glow = car_.add<Light>("UnderGlow");
  glow.color = Color::hex(car.team == Team::red ? 0xff2a3a : 0x2a6bff);
  glow.energy = 2.2f;
  glow.range = 4.5f;
  glow.set_position({0.0f, 0.15f, 0.0f});
  add_sounds();
  const ZrvActor* fighter = around.played.fighter();
  add_labels(fighter && around.played.match().car_friendly(car, *fighter));
}

void DrivebyView::add_sounds() {
  Sounds& sounds = services_.sounds;
  engine_ = &car_.add_sound("Engine", car_.engine_sound(), 2.0f, {.unit_size = 12.0f, .max_distance = 90.0f});
  music_ = &car_.add_sound("Beat", Sounds::looping(sounds.load_sound("driveby_beat")), 7.0f,
                           {.unit_size = 20.0f, .max_distance = 150.0f});
  guns_ = &car_.add_sound("Guns", sounds.load_sound("driveby_burst", sounds.load_sound("rifle")), 2.0f,
                          {.unit_size = 10.0f, .max_distance = 100.0f});
  screech_ = &car_.add_sound("Screech", sounds.load_sound("tire_screech"), 0.0f,
                             {.unit_size = 12.0f, .max_distance = 90.0f});
}

void DrivebyView::add_labels(bool friendly) {
  const auto label = [this](const char* name, float height, float size, float pixel,
                            float outline) -> Text3D& {
    auto& text = car_.add<Text3D>(name);
    text.set_position({0.0f, height, 0.0f});
    text.font.size = size;
    text.pixel_size = pixel;
    text.outline.width = outline;
    text.whole_from = 14.0f;
    text.depth_test = false;
    text.draw_distance = 200.0f;  // its own, or weak devices would lose it first
    return text;
  };
  bubble_ = &label("Commentary", 3.4f, 72.0f, 0.007f, 18.0f);
  bubble_->outline.color.a = 0.9f;
  bubble_->color = Color::hex(0xffe9a8);
  bubble_->width = 520.0f;
  bubble_->hide();
  auto& tag = label("Tag", 2.3f, 40.0f, 0.006f, 12.0f);
  tag.text = friendly ? "▼ YOUR DRIVE-BY" : "⚠ DRIVE-BY";
  tag.color = Color::hex(friendly ? 0xffc845 : 0xff6a3a);
  tag.priority = 10;
  tag.gives_way = false;
}

void DrivebyView::say(std::string_view prefix) {
  constexpr int SHOWN_MS = 2800;
  const VoiceLine* line = around_.voices.say("driver", prefix, car_, ride_.side);
  if (!line) return;
  bubble_->text = line->text;
  bubble_->show();
  bubble_until_ms_ = services_.clock.ms() + SHOWN_MS;
}

void DrivebyView::drive(double tick, bool cruising) {
  const ZrvMapData& map = around_.played.match().arena.map();
  car_.drive(ZrvMatch::driveby_position(map, ride_, tick), ZrvMatch::route_point(map, 0.0, ride_.direction));
  if (cruising && !services_.presentation.ui().reduced_motion)
    car_.bounce(static_cast<float>(tick / ZrvRules::HZ * 1.5 * PI));
  else
    car_.settle();
}

void DrivebyView::sound(bool cruising) {
  for (SoundPlayer3D* loop : {engine_, music_})
    if (!loop->voice.playing()) loop->play();
  engine_->voice.settings.pitch = cruising ? 0.85f : 1.25f;
}

void DrivebyView::volley() {
  constexpr float REACH = 40.0f, SPREAD = 0.06f;
  const CollisionWorld& walls = around_.played.match().arena.world();
  const bool still = services_.presentation.ui().reduced_motion;
  car_.fire(!still, [&](const Transform& muzzle) {
    if (still) return;
    const auto astray = [this] { return static_cast<float>(random_.real(-SPREAD, SPREAD)); };
    const Vec3f way = glm::normalize(muzzle.direction({astray(), astray() - SPREAD / 2.0f, -1.0f}));
    const Vec3f end = muzzle.origin + way * REACH;
    const auto wall = walls.ray(Vec3(muzzle.origin), Vec3(end), WORLD_LAYER);
    around_.impacts.shot(muzzle.origin, wall ? Vec3f(wall->point) : end, false);
  });
  guns_->voice.settings.pitch = static_cast<float>(random_.real(0.9, 1.1));
  guns_->play();
  ++volleys_;
  constexpr int FIRST_SAID = 3, SAID_EVERY = 14;
  if (volleys_ == FIRST_SAID || volleys_ % SAID_EVERY == 0) say("fire");
}

// The rifles fire at the ticks at which the match's car does harm. A slow frame may pass several, and shows
// the last.
void DrivebyView::shoot(double tick) {
  const int now = static_cast<int>(std::floor((tick - ride_.start_tick) / VOLLEY_TICKS));
  if (now > last_volley_ && ZrvMatch::driveby_cruising(ride_, ride_.start_tick + now * VOLLEY_TICKS))
    volley();
  last_volley_ = now;
}

// The rifles aim at those whom the match's car harms.
void DrivebyView::aim(float seconds) {
  const ZrvMatch& match = around_.played.match();
  std::vector<Vec3f> targets;
  for (const auto& actor : match.actors) {
    const Vec3f at(around_.played.whereabouts().of(*actor).position);
    if (actor->alive() && !match.car_friendly(ride_, *actor) &&
        glm::distance(at, car_.transform.origin) < ZrvRules::row(CallIn::driveby).range)
      targets.push_back(at);
  }
  car_.aim(targets, seconds);
}

void DrivebyView::go() {
  constexpr double LAST_WORD = 1.5;  // seconds
  hide();
  for (SoundPlayer3D* loop : {engine_, music_}) loop->voice.stop(SoundVoice::LEAVING);
  free_after(LAST_WORD);
}

void DrivebyView::update(double tick, float seconds) {
  constexpr int CALM_TICKS = 60;  // after the start it may still be on its way in
  if (!std::exchange(called_, true)) {
    entered_ = tick > ride_.start_tick;  // for whoever has come later than the car
    if (!entered_) screech_->play();     // who is near its way in hears it come
  }
  const bool started = tick >= ride_.start_tick;
  const bool cruising = started && ZrvMatch::driveby_cruising(ride_, tick);
  show(started && tick <= ride_.end_tick);
  if (shown()) {
    drive(tick, cruising);
    sound(cruising);
    aim(seconds);
  }
  if (services_.clock.ms() > bubble_until_ms_) bubble_->hide();
  if (cruising && !std::exchange(entered_, true)) {
    car_.skid();
    say("roll");
  }
  if (entered_ && !cruising && tick > ride_.start_tick + CALM_TICKS && !std::exchange(exited_, true)) {
    car_.skid();
    screech_->play();
    say("exit");
  }
  if (started) shoot(tick);
}

}  // namespace zrv
