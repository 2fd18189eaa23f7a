#include "client/play/last_view.h"

#include <algorithm>
#include <array>
#include <cmath>

#include <glm/trigonometric.hpp>

namespace zrv {
namespace {

constexpr Layers SEEN = WORLD_LAYER | ENVIRONMENT_LAYER;
constexpr double NOBODY = 0.25;  // faults of a view without the killer
constexpr double WIDEST = 75.0;

// A place where the eye may rest, against the feet: x to the right of where the fighter looked, z behind him.
// The cheapest places come first. None is above head height, where signs and awnings hang.
struct Place {
  Vec3 at;
  double cost;
};
constexpr std::array<Place, 12> PLACES{{{{0.0, 0.45, 0.0}, 0.0},
                                        {{0.0, 1.0, 0.0}, 0.03},
                                        {{0.0, 1.6, 0.0}, 0.05},
                                        {{0.0, 1.0, 0.9}, 0.07},
                                        {{-0.9, 1.0, 0.0}, 0.07},
                                        {{0.9, 1.0, 0.0}, 0.07},
                                        {{0.0, 1.6, 0.9}, 0.08},
                                        {{-0.9, 1.6, 0.0}, 0.08},
                                        {{0.9, 1.6, 0.0}, 0.08},
                                        {{0.0, 1.6, 1.8}, 0.12},
                                        {{-1.8, 1.6, 0.0}, 0.12},
                                        {{1.8, 1.6, 0.0}, 0.12}}};

bool blocked(const FallenAt& at, const Vec3& from, const Vec3& to, Layers by) {
  return at.street.blocked(from, to, by) || at.cars.blocked(from, to, by);
}

bool has_room(const FallenAt& at, const Vec3& eye) {
  constexpr Vec3 ROOM{0.36};
  return !at.street.box_overlaps(ROOM, 0.0, eye, SEEN) && !at.cars.box_overlaps(ROOM, 0.0, eye, SEEN);
}

// How far the eye sees along a way. The ground hides nothing, but a roof right below the eye does.
double free_way(const FallenAt& at, const Vec3& eye, const Vec3& way, double far) {
  constexpr double LEVEL = 0.7, LOW = 0.8;
  for (const CollisionWorld* solid : {&at.street, &at.cars})
    if (const auto met = solid->ray(eye, eye + way * far, SEEN);
        met && (met->normal.y < LEVEL || met->distance < LOW))
      far = met->distance;
  return far;
}

// The part of the picture that is lost to things close before the eye.
double lost(const FallenAt& at, const Vec3& eye, const Vec3& ahead, double angle) {
  constexpr int COLUMNS = 5, ROWS = 3;
  constexpr double CLOSE = 6.0, ASPECT = 16.0 / 9.0;
  const double high = std::tan(glm::radians(angle) / 2.0);
  const Vec3 right = glm::normalize(glm::cross(ahead, UP)) * (high * ASPECT),
             up = glm::normalize(glm::cross(right, ahead)) * high;
  double sum = 0.0;
  for (int x = 0; x < COLUMNS; ++x)
    for (int y = 0; y < ROWS; ++y) {
      const Vec3 way =
          ahead + right * (2.0 * (x + 0.5) / COLUMNS - 1.0) + up * (2.0 * (y + 0.5) / ROWS - 1.0);
      const double taken = 1.0 - free_way(at, eye, glm::normalize(way), CLOSE) / CLOSE;
      sum += taken * taken;
    }
  return sum / (COLUMNS * ROWS);
}

bool can_watch(const FallenAt& at, const Vec3& eye) {
  constexpr double NEAREST = 1.5;  // a killer who is closer fills the picture
  return at.killer && glm::distance(eye, *at.killer) > NEAREST && !blocked(at, eye, *at.killer, WORLD_LAYER);
}

}  // namespace

double angle_to_watch(double distance) {
  constexpr double HEIGHTS = 1.8 * 6.0, NARROWEST = 28.0;
  return std::clamp(glm::degrees(2.0 * std::atan(0.5 * HEIGHTS / distance)), NARROWEST, WIDEST);
}

double faults(const FallenAt& at, const LastView& view) {
  const Vec3 eye = at.feet + view.eye;
  if (!has_room(at, eye)) return 1.0;
  if (!view.watches || !at.killer) return NOBODY + lost(at, eye, forward(at.yaw + view.turn), WIDEST);
  const Vec3 way = *at.killer - eye;
  return lost(at, eye, glm::normalize(way), angle_to_watch(glm::length(way)));
}

LastView choose_last_view(const FallenAt& at) {
  constexpr int TURNS = 11;  // straight ahead, then further and further to both sides
  constexpr double TURN = PI / 6.0, TURN_COST = 0.01, CHEST = 1.1;
  LastView best;
  double least = 1e9;
  const auto compare = [&](const LastView& view, double cost) {
    if (cost < least) cost += faults(at, view);
    if (cost >= least) return;
    least = cost;
    best = view;
  };
  for (const Place& place : PLACES) {
    if (place.cost >= least) break;
    LastView view{.eye = turned(place.at, at.yaw)};
    const Vec3 eye = at.feet + view.eye;
    if (!has_room(at, eye) || blocked(at, at.feet + UP * CHEST, eye, SEEN)) continue;
    view.watches = can_watch(at, eye);
    if (view.watches) {
      compare(view, place.cost);
      continue;
    }
    for (int i = 0; i < TURNS && least > place.cost + NOBODY; ++i) {
      const int far = (i + 1) / 2;
      view.turn = TURN * (i % 2 == 0 ? far : -far);
      compare(view, place.cost + TURN_COST * far);
    }
  }
  return best;
}

}  // namespace zrv
