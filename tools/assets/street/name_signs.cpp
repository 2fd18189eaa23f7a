// Names in neon that tell one map from the others.
#include <string>

#include "assets/street/lamps.h"
#include "assets/street/neon.h"
#include "assets/street/setting.h"

namespace zrv::assets {
namespace {

struct Sign {
  std::string_view map, word;
  glm::vec3 at;
  float yaw;  // degrees
  float high;
  Look look;
  std::uint32_t colour;
  float rods = 0;  // metres up to the ceiling from which it hangs
};

// clang-format off
constexpr Sign SIGNS[] = {
//  map         word         at                    yaw  high  tubes         light
    {"projects", "LAUNDRO",  {-25.5f, 4.4f, 6.05f},  0, 0.9f, Look::neon,   0xff3fa4},
    {"projects", "GROCER",   {25.5f, 4.4f, -6.05f}, 180, 0.9f, Look::green, 0x4dff88},
    {"docks",    "PIER 9",   {-24, 7.2f, 8.8f},     180, 1.5f, Look::neon,  0xff3fa4},
    {"docks",    "PIER 4",   {24, 7.2f, -8.8f},       0, 1.5f, Look::cyan,  0x35d6ff},
    {"strip",    "LUCKY 9",  {-9.4f, 7.5f, 33.5f},   90, 1.7f, Look::amber, 0xffa020},
    {"strip",    "CHAPEL",   {9.4f, 7.5f, -33.5f},  -90, 1.7f, Look::white, 0xeaf4ff},
    {"strip",    "SLOTS",    {-9.4f, 7.4f, 16.5f},   90, 1.6f, Look::neon,  0xff3fa4},
    {"strip",    "HOTEL",    {9.4f, 7.4f, -16.5f},  -90, 1.6f, Look::cyan,  0x35d6ff},
    {"strip",    "DINER",    {-9.4f, 7.4f, -10},     90, 1.5f, Look::green, 0x4dff88},
    {"strip",    "DISCO",    {9.4f, 7.4f, 10},      -90, 1.5f, Look::pink,  0xff3fa4},
    {"strip",    "MOTEL",    {-9.4f, 7.4f, -24},     90, 1.5f, Look::cyan,  0x35d6ff},
    {"strip",    "CLUB 24",  {9.4f, 7.4f, 24},      -90, 1.5f, Look::amber, 0xffa020},
    {"yard",     "FREIGHT",  {-20, 6.2f, -31.9f},     0, 1.6f, Look::neon,  0xff3fa4},
    {"yard",     "COAL 24",  {20, 6.2f, 31.9f},     180, 1.6f, Look::amber, 0xffa020},
    {"rooftops", "HOTEL",    {-37.5f, 10.2f, 8},     90, 2.8f, Look::neon,  0xff3fa4},
    {"rooftops", "DINER",    {37.5f, 10.2f, -8},    -90, 2.8f, Look::cyan,  0x35d6ff},
    {"mall",     "FOOD",     {-12.8f, 6.0f, 18.5f},  90, 0.8f, Look::amber, 0xffa020, 1.4f},
    {"mall",     "ARCADE",   {12.8f, 6.0f, -18.5f}, -90, 0.8f, Look::neon,  0xff3fa4, 1.4f},
    {"mall",     "MOONLIGHT", {0, 5.6f, -26.6f},      0, 1.3f, Look::cyan,  0x35d6ff},
    {"mall",     "MOONLIGHT", {0, 5.6f, 26.6f},     180, 1.3f, Look::cyan,  0x35d6ff},
};
// clang-format on

}  // namespace

void add_names(Scene& scene, std::string_view map) {
  for (const Sign& sign : SIGNS) {
    if (sign.map != map) continue;
    const float yaw = sign.yaw * 3.14159265f / 180;
    const glm::mat4 at = moved_to(sign.at, yaw);
    const std::string word(sign.word);
    const float wide = sign.high * 0.78f * float(word.size());
    // A board between two rows of letters, each in its frame: whoever comes from behind can read it, too.
    constexpr float DEEP = 0.06f;
    scene.add("Street", Look::plain, coloured(box({wide + 0.2f, sign.high * 1.4f, 0.04f}), tint(0x23272c)),
              at * moved_to({0, 0, -DEEP}));
    for (const float side : {-0.4f, 0.4f})
      if (sign.rods > 0)
        scene.add("Street", Look::plain, coloured(box({0.03f, sign.rods, 0.03f}), tint(0x23272c)),
                  at * moved_to({side * wide, 0.7f * sign.high + 0.5f * sign.rods, -DEEP}));
    const auto on_both_sides = [](Mesh front) {
      const Mesh behind = placed(front, moved_to({0, 0, -2 * DEEP}, 3.14159265f));
      append(front, behind);
      return front;
    };
    const Mesh letters = on_both_sides(neon_text(word, sign.high)),
               frame = on_both_sides(neon_frame({wide + 0.1f, sign.high * 1.3f}));
    const bool flickers = sign.look == Look::neon;  // the game looks it up, and the lamp beside it
    if (flickers) {
      const glm::mat4 turn = moved_to({0, 0, 0}, yaw);
      scene.add_single("Neon_" + word, {placed(letters, turn), placed(frame, turn)}, sign.look, sign.at);
    } else {
      scene.add("Street", sign.look, letters, at);
      scene.add("Street", sign.look, frame, at);
    }
    scene.lamp((flickers ? "Neon" : "Lamp") + word, glow(sign.colour, 5, 9),
               glm::vec3(at * glm::vec4(0, -0.4f, 1.1f, 1)));
  }
}

}  // namespace zrv::assets
