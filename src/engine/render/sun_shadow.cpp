#include "engine/render/sun_shadow.h"

#include <cmath>

#include <glm/gtc/matrix_transform.hpp>

namespace zrv {
namespace {

constexpr float TALLEST = 14.0f;  // metres; higher things throw no shadows into the view

// How far shadows fall at most.
float reach_of(const Vec3f& to_sun) {
  return TALLEST / std::max(to_sun.y, 0.2f);
}

// The smallest ball around the part of the view between two distances; its size is the same for every
// direction.
struct Ball {
  Vec3f centre;
  float radius;
};

Ball ball_around(const Camera& camera, float from, float to) {
  const float half = std::tan(glm::radians(camera.fov) * 0.5f);
  const float corner =
      half * std::sqrt(1.0f + camera.aspect * camera.aspect);  // sideways reach for each metre ahead
  const float k = corner * corner;
  const float ahead = std::min(to, 0.5f * (to + from) * (1.0f + k));
  const float radius = std::sqrt((to - ahead) * (to - ahead) + k * to * to);
  const Transform eye = camera.eye();
  return {eye.origin + camera.forward() * ahead, radius};
}

void look_from_sun(const Ball& ball, const Vec3f& to_sun, Mat4& matrix, float& texel) {
  const Vec3f up = std::abs(to_sun.y) > 0.99f ? Vec3f(0, 0, 1) : Vec3f(0, 1, 0);
  const Mat4 turned = glm::lookAt(Vec3f(0.0f), -to_sun, up);
  const float reach = reach_of(to_sun);
  const float radius = std::ceil(ball.radius * 4.0f) / 4.0f;
  texel = 2.0f * radius / SunShadow::SIZE;
  Vec3f centre = Vec3f(turned * Vec4f(ball.centre, 1.0f));
  centre.x = std::floor(centre.x / texel) * texel;
  centre.y = std::floor(centre.y / texel) * texel;
  matrix = glm::ortho(centre.x - radius, centre.x + radius, centre.y - radius, centre.y + radius,
                      -centre.z - radius - reach, -centre.z + radius) *
           turned;
}

}  // namespace

SunShadow place_sun_shadow(const Camera& camera, const Vec3f& to_sun, float distance, const SunShadow* last) {
  const float split = SunShadow::split(distance);
  SunShadow shadow;
  look_from_sun(ball_around(camera, camera.near, split), to_sun, shadow.matrices[0], shadow.texels[0]);
  const Transform eye = camera.eye();
  if (last && last->far_age < 2 && glm::dot(eye.basis[2], last->far_eye.basis[2]) > 0.985f &&
      glm::distance(eye.origin, last->far_eye.origin) < 0.5f) {
    shadow.matrices[1] = last->matrices[1];
    shadow.texels[1] = last->texels[1];
    shadow.draws_far = false;
    shadow.far_age = last->far_age + 1;
    shadow.far_eye = last->far_eye;
    return shadow;
  }
  look_from_sun(ball_around(camera, split, distance), to_sun, shadow.matrices[1], shadow.texels[1]);
  shadow.far_eye = eye;
  return shadow;
}

ShadowCasters::ShadowCasters(const SunShadow& shadow, std::size_t map, const Camera& camera,
                             const Vec3f& to_sun, float distance)
    : map_(shadow.matrices[map]),
      lit_(camera.projection() * camera.view()),
      path_(-to_sun * reach_of(to_sun)),
      // The far map also serves later views, which may have turned and moved a little.
      slack_(map == 0 ? 0.1f : distance * 0.18f + 0.5f) {
  const float end = map == 0 ? SunShadow::split(distance) : distance;
  lit_.end_at(camera.eye().origin + camera.forward() * end, camera.forward());
}

}  // namespace zrv
