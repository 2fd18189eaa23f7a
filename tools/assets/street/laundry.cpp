#include <cmath>

#include "assets/lib/noise.h"
#include "assets/street/setting.h"
#include "assets/street/street.h"

namespace zrv::assets {
namespace {

constexpr std::uint32_t CLOTHES[] = {0xf0ece0, 0xd8402c, 0x3a78c8, 0xe8b83a,
                                     0x4a9a6a, 0xe88ab0, 0x6a5aa8, 0xf4f0e8};

// A sheet, a shirt or trousers, hung by its upper edge.
void hang(Scene& scene, const glm::mat4& at, int number) {
  const glm::vec4 colour = tint(CLOTHES[std::size_t(hash01(number, 1, 351) * 7.99f)], 0.85f);
  const auto piece = [&](glm::vec2 size, glm::vec2 middle) {
    scene.add("Things", Look::plain, coloured(box({size.x, size.y, 0.02f}), colour),
              at * moved_to({middle.x, middle.y, 0}));
  };
  const float kind = hash01(number, 2, 351);
  if (kind < 0.4f) {
    piece({1.0f, 0.85f}, {0, -0.43f});
  } else if (kind < 0.75f) {
    piece({0.46f, 0.66f}, {0, -0.33f});
    piece({0.86f, 0.2f}, {0, -0.12f});
  } else {
    piece({0.44f, 0.2f}, {0, -0.1f});
    for (const float leg : {-0.12f, 0.12f}) piece({0.19f, 0.72f}, {leg, -0.5f});
  }
}

// Runs north to south.
void add_line(Scene& scene, float x, float from, float to, float high, int line) {
  constexpr float LOW = 0.35f;  // how far it sags
  const float length = to - from;
  const auto sag = [&](float along) { return high - LOW * std::sin(3.14159265f * along / length); };
  for (int i = 0; i < 12; i++) {
    const float a = length * float(i) / 12, b = length * float(i + 1) / 12;
    const std::array wire{glm::vec3(x, sag(a), from + a), glm::vec3(x, sag(b), from + b)};
    scene.add("Street", Look::plain, coloured(pipe(wire, 0.015f, 3), thin(0x9a9a94)));
  }
  for (float along = 1.5f + 2 * hash01(line, 3, 351); along < length - 1;
       along += 1.15f + hash01(line, int(along), 352))
    if (hash01(line, int(along * 3), 353) > 0.3f)
      hang(scene, moved_to({x, sag(along), from + along}, 1.5707963f), line * 40 + int(along));
}

}  // namespace

void add_laundry(Scene& scene, const ZrvArena& arena) {
  const auto rect = [&](std::size_t house) { return arena.map().buildings[house].rect; };
  for (int line = 0; line < 6; line++)  // over the heads on the deck
    add_line(scene, -10.5f + 4.2f * float(line), float(rect(0).z + rect(0).depth), float(rect(1).z), 6.3f,
             line);
  // From the roof of the laundry over its yard.
  const auto roof = float(rect(2).z + rect(2).depth) - 0.3f;
  for (int line = 0; line < 3; line++) {
    const float x = float(rect(2).x) + 1.5f + 3 * float(line);
    scene.add("Things", Look::metal, coloured(box({0.08f, 1.3f, 0.08f}), tint(0x8a9098)),
              moved_to({x, 3.9f, roof}));
    add_line(scene, x, roof, float(arena.map().half.y) - 1, 4.5f, 6 + line);
  }
}

}  // namespace zrv::assets
