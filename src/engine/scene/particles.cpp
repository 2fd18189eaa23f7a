#include "engine/scene/particles.h"

#include <algorithm>
#include <cassert>
#include <cmath>
#include <numbers>

namespace zrv {
namespace {

constexpr float TURN = 2.0f * std::numbers::pi_v<float>;

float blend(float a, float b, float t) {
  return a + (b - a) * t;
}
Color blend(const Color& a, const Color& b, float t) {
  return mix(a, b, t);
}

// The value at `part` (0 to 1) of an evenly spaced list.
template <class T>
T along(const std::vector<T>& values, float part) {
  if (values.size() < 2) return values.empty() ? T{} : values[0];
  const float place = std::clamp(part, 0.0f, 1.0f) * static_cast<float>(values.size() - 1);
  const std::size_t i = std::min(static_cast<std::size_t>(place), values.size() - 2);
  return blend(values[i], values[i + 1], place - static_cast<float>(i));
}

std::uint64_t next_seed() {
  static std::uint64_t last = 0;
  return ++last;
}

}  // namespace

Particles::Particles(std::string name, MeshPtr particle, MaterialPtr worn, Settings settings,
                     std::uint64_t seed)
    : Instances(std::move(name), std::move(particle), std::move(worn)),
      settings_(std::move(settings)),
      random_(seed ? seed : next_seed()) {
  cast_shadow = false;
  restart();
}

void Particles::restart() {
  particles_.assign(static_cast<std::size_t>(std::max(settings_.count, 0)), {});
  const float span = settings_.lifetime * (1.0f - settings_.explosiveness) /
                     static_cast<float>(std::max(settings_.count, 1));
  for (std::size_t i = 0; i < particles_.size(); ++i)
    particles_[i].age = -1e-4f - span * static_cast<float>(i);
  emitting_ = true;
}

// The first particles wait: whoever adds the node places it next, and they are born there.
void Particles::on_enter() {
  started_ = false;
  call_later([this] { start(); });
}

void Particles::start() {
  if (started_) return;
  started_ = true;
  constexpr float STEP = 1.0f / 30.0f, AT_ONCE = 1e-3f;
  for (float passed = 0.0f; passed < settings_.pre_run; passed += STEP) step(STEP);
  step(AT_ONCE);
  show();
}

float Particles::pick(const Range& range) {
  return static_cast<float>(random_.real(range.low, range.high));
}

// All directions within the cone are equally likely.
Vec3f Particles::pick_direction() {
  const float low = std::cos(glm::radians(settings_.spread));
  const float up = pick({low, 1.0f}), turn = pick({0.0f, TURN});
  const float side = std::sqrt(std::max(0.0f, 1.0f - up * up));
  const Vec3f d(side * std::cos(turn), up, side * std::sin(turn));
  return glm::quat(Vec3f(0, 1, 0), glm::normalize(settings_.direction)) * d;
}

void Particles::bear(Particle& p) {
  const Transform home = settings_.local ? Transform() : world_transform();
  Vec3f offset = Vec3f(pick({-1, 1}), pick({-1, 1}), pick({-1, 1})) * settings_.source_box;
  if (settings_.source_radius > 0.0f) {
    do offset = {pick({-1, 1}), pick({-1, 1}), pick({-1, 1})};
    while (glm::dot(offset, offset) > 1.0f);
    offset *= settings_.source_radius;
  }
  p.position = home.point(offset);
  p.velocity = home.direction(pick_direction()) * pick(settings_.speed);
  p.axis = glm::normalize(Vec3f(pick({-1, 1}), pick({-1, 1}), pick({-1, 1})) + Vec3f(0, 0, 1e-4f));
  p.scale = pick(settings_.scale);
  p.damping = pick(settings_.damping);
  p.spin = glm::radians(pick(settings_.spin));
  p.orbit = pick(settings_.orbit) * TURN;
  p.angle = p.spin != 0.0f ? pick({0.0f, TURN}) : 0.0f;
}

void Particles::move(Particle& p, float seconds) const {
  p.velocity += settings_.gravity * seconds;
  const float speed = glm::length(p.velocity);
  if (speed > 0.0f) p.velocity *= std::max(0.0f, speed - p.damping * seconds) / speed;
  p.position += p.velocity * seconds;
  p.angle += p.spin * seconds;
  if (p.orbit == 0.0f) return;
  const Vec3f centre = settings_.local ? Vec3f(0.0f) : world_position();
  p.position = centre + glm::angleAxis(p.orbit * seconds, Vec3f(0, 1, 0)) * (p.position - centre);
}

void Particles::step(float seconds) {
  for (Particle& p : particles_) {
    if (p.done) continue;
    const bool waited = p.age < 0.0f;
    p.age += seconds;
    if (p.age >= settings_.lifetime) {
      if (settings_.one_shot || !emitting_) {
        p.done = true;
        continue;
      }
      p.age = std::fmod(p.age, settings_.lifetime);
      bear(p);
    } else if (waited && p.age >= 0.0f) {
      if (!emitting_) {
        p.done = true;
        continue;
      }
      bear(p);
    } else if (p.age >= 0.0f) {
      move(p, seconds);
    }
  }
  if (std::ranges::all_of(particles_, &Particle::done)) emitting_ = false;
}

Color Particles::color_at(float part) const {
  const std::vector<float>& places = settings_.color_places;
  if (places.empty()) return along(settings_.colors, part);
  assert(places.size() == settings_.colors.size());
  const auto next = static_cast<std::size_t>(std::ranges::upper_bound(places, part) - places.begin());
  if (next == 0 || next == places.size()) return settings_.colors[next == 0 ? 0 : next - 1];
  return mix(settings_.colors[next - 1], settings_.colors[next],
             (part - places[next - 1]) / (places[next] - places[next - 1]));
}

void Particles::show() {
  instances.clear();
  const Transform home = settings_.local ? Transform() : world_transform().inverse();
  for (const Particle& p : particles_) {
    if (p.done || p.age < 0.0f) continue;
    const float part = p.age / settings_.lifetime;
    const float size = p.scale * along(settings_.sizes, part);
    const Transform at(p.position, glm::angleAxis(p.angle, p.axis), Vec3f(size));
    instances.push_back({home * at, color_at(part), p.angle});
  }
}

void Particles::on_frame(double seconds) {
  start();
  step(static_cast<float>(seconds));
  show();
  if (settings_.frees_itself && finished()) free_later();
}

}  // namespace zrv
