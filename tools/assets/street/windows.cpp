#include "assets/lib/noise.h"
#include "assets/street/street.h"
#include "assets/street/surfaces.h"

namespace zrv::assets {

Mesh picture(glm::vec2 size, glm::vec4 part) {
  return decal(size, {part.x, part.y, part.z - part.x, part.w - part.y});
}

void add_window(Scene& scene, const glm::mat4& at, glm::vec2 size, int number) {
  const auto part = [&](Look look, glm::vec3 extent, glm::vec3 middle, std::uint32_t colour) {
    scene.add("Street", look, coloured(box(extent), tint(colour)), at * moved_to(middle));
  };
  const float y = size.y / 2;
  part(Look::plain, {size.x + 0.16f, size.y + 0.16f, 0.05f}, {0, y, 0.01f}, 0xcfc6b4);
  part(Look::plain, {size.x + 0.3f, 0.07f, 0.12f}, {0, -0.06f, 0.04f}, 0xb0aaa0);
  if (hash01(number, 3, 321) < 0.62f)
    scene.add("Street", Look::rooms, picture(size, room(int(hash01(number, 5, 321) * ROOMS))),
              at * moved_to({0, y, 0.045f}), true);
  else
    part(Look::metal, {size.x, size.y, 0.02f}, {0, y, 0.035f}, 0x263040);
  part(Look::plain, {0.05f, size.y, 0.02f}, {0, y, 0.05f}, 0xcfc6b4);
}

void add_shop_window(Scene& scene, const glm::mat4& at, glm::vec2 size, int number) {
  scene.add("Things", Look::metal, coloured(box({size.x + 0.16f, size.y + 0.16f, 0.06f}), tint(0x2a2e34)),
            at);
  scene.add("Street", Look::rooms, picture(size, shop(number % SHOPS)), at * moved_to({0, 0, 0.035f}), true);
}

}  // namespace zrv::assets
