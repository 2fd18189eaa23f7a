// What hangs on the walls of rooms. It reaches no further into a room than people come near its walls.
#include <algorithm>
#include <glm/geometric.hpp>

#include "assets/lib/noise.h"
#include "assets/street/murals.h"
#include "assets/street/prop.h"
#include "assets/street/setting.h"

namespace zrv::assets {
namespace {

constexpr float DEEP = 0.2f;

void hang(const Prop& p, glm::vec2 size, glm::vec4 picture, float y, std::uint32_t frame) {
  p.block(Look::plain, {size.x + 0.08f, size.y + 0.08f, 0.03f}, {0, y, 0.015f}, tint(frame));
  p.scene.add("Things", Look::murals, decal(size, picture), p.at * moved_to({0, y, 0.034f}), true);
}

void posters(const Prop& p, int number) {
  constexpr glm::vec2 SIZE{0.72f, 0.99f};
  const bool two = hash01(number, 2, 401) > 0.5f;
  for (int i = 0; i <= int(two); i++) {
    const Prop one{p.scene, p.at * moved_to({two ? float(i) - 0.5f : 0, 0, 0}), p.size, p.colour};
    hang(one, SIZE, poster(int(hash01(number, 4, 413) * POSTERS) + i * 3),
         1.72f + 0.08f * hash01(number, i, 403), i ? 0x2a2420 : 0xd8d0bc);
  }
}

// Boards with `rows` of goods between `low` and `high`.
void shelves(const Prop& p, float wide, float low, float high, int rows, int number) {
  const float apart = (high - low) / float(rows);
  for (int row = 0; row <= rows; row++)
    p.block(Look::plain, {wide, 0.04f, DEEP}, {0, low + apart * float(row), DEEP / 2}, p.colour);
  for (const float side : {-1.0f, 1.0f})
    p.block(Look::plain, {0.04f, high - low, DEEP}, {side * wide / 2, (low + high) / 2, DEEP / 2}, p.colour);
  for (int row = 0; row < rows; row++)
    goods(p, {0.04f - wide / 2, low + apart * float(row) + 0.02f, DEEP / 2}, wide - 0.06f, apart - 0.06f,
          DEEP - 0.05f, number * 8 + row);
}

// Bottles before a shining wall.
void back_bar(const Prop& p, int number) {
  constexpr std::uint32_t GLASS[] = {0x8a4a14, 0x2f6a3c, 0xd8c8a0, 0x24446a, 0x6a1f1a};
  p.block(Look::plain, {2.1f, 1.4f, 0.04f}, {0, 1.75f, 0.02f}, tint(0x1a1420));
  p.scene.add("Street", number % 2 ? Look::violet : Look::milk, box({1.96f, 1.26f, 0.02f}),
              p.at * moved_to({0, 1.75f, 0.045f}));
  for (const float board : {1.1f, 1.75f, 2.4f}) {
    p.block(Look::plain, {2.1f, 0.05f, DEEP}, {0, board, DEEP / 2}, p.colour);
    for (int i = 0; i < 14 && board < 2; i++) {
      const float tall = 0.26f + 0.16f * hash01(i, number, 407);
      if (hash01(i, number + int(board * 10), 409) > 0.2f)
        ware(p, Look::metal, {0.075f, tall, 0.075f}, {0.14f * (float(i) - 6.5f), board + 0.025f, 0.12f},
             tint(GLASS[std::size_t(hash01(i, number, 411) * 4.99f)]));
    }
  }
  p.scene.add("Street", tube_light(number), box({2.1f, 0.05f, 0.05f}), p.at * moved_to({0, 2.5f, 0.06f}));
}

void fuse_box(const Prop& p) {
  p.block(Look::metal, {0.62f, 0.86f, 0.14f}, {0, 1.5f, 0.07f}, tint(0x7a848c), 0.02f);
  p.block(Look::plain, {0.16f, 0.16f, 0.01f}, {0, 1.62f, 0.146f}, tint(0xe0b040));
  for (const float x : {-0.16f, 0.0f, 0.16f})
    p.block(Look::metal, {0.05f, 1.1f, 0.05f}, {x, 2.45f, 0.05f}, tint(0xa0a4a8));
}

void word_board(const Prop& p, Label word, std::uint32_t colour) {
  p.block(Look::plain, {1.5f, 0.26f, 0.03f}, {0, 2.1f, 0.015f}, tint(colour));
  p.scene.add("Things", Look::murals, decal({1.44f, 0.18f}, label(word)), p.at * moved_to({0, 2.1f, 0.034f}),
              true);
}

void furnish_home(const Prop& p, int choice, int number) {
  constexpr std::uint32_t CURTAINS[] = {0xb8542c, 0x3a6a6a, 0xa8843c};
  switch (choice) {
    case 0:
      return kitchen(p, number);
    case 1:
    case 2:
      return night_window(p, CURTAINS[number % 3]);
    case 3:
      return television(p, number);
    case 4:
      return wardrobe(p, number);
    case 5:
      return shelves(p, 1.7f, 0.1f, 2.1f, 5, number);
    default:
      return posters(p, number);
  }
}

void furnish_store(const Prop& p, int choice, int number) {
  switch (choice) {
    case 0:
      return fuse_box(p);
    case 1:
      return word_board(p, Label::exit, 0x1f7a4a);
    case 2:
      return lockers(p, number);
    case 3:
      return tool_wall(p);
    default:
      return rack(p, number);
  }
}

void furnish_bar(const Prop& p, int choice, int number) {
  switch (choice) {
    case 0:
      return back_bar(p, number);
    case 1:
      return drapes(p, number % 2 ? 0x8a1c34 : 0x3a2470);
    case 2:
      return posters(p, number);
    default:
      return slot_machines(p, number);
  }
}

void furnish_shop(const Prop& p, int choice, int number) {
  switch (choice) {
    case 0:
    case 1:
      return menu_board(p, number);
    case 2:
    case 3:
      return clothes_rail(p, number);
    case 4:
      return posters(p, number);
    default:
      return shelves(p, 2.1f, 0.15f, 2.25f, 5, number);
  }
}

// High walls carry something above what people reach, too.
void hang_high(const Prop& p, Setting::Rooms rooms, int number) {
  constexpr float HIGH = 4.3f;
  const bool bar = rooms == Setting::Rooms::bars;
  const glm::vec2 size{2.1f, bar ? 0.42f : 0.34f};
  if (bar != (number % 2 == 0)) return;
  p.block(Look::plain, {size.x + 0.16f, size.y + 0.16f, 0.08f}, {0, HIGH, 0.04f},
          tint(bar ? 0x2a1020 : 0x2f5a7a));
  p.scene.add("Things", Look::murals,
              decal({size.x - 0.1f, (size.x - 0.1f) / 8},
                    label(bar ? Label::jackpot : one_of(Label::company, number))),
              p.at * moved_to({0, HIGH, 0.085f}), true);
  for (const float side : {-1.0f, 1.0f})
    if (bar)
      p.scene.add("Street", tube_light(number / 2), before_wall(box({size.x, 0.05f, 0.04f})),
                  p.at * moved_to({0, HIGH + side * size.y / 2, 0.1f}));
}

void furnish(const Prop& p, Setting::Rooms rooms, int number, bool outer) {
  if (p.size.y > 5) hang_high(p, rooms, number);
  // Sixteen places a wall, sixteen walls a house: neighbours differ, and no room has two kitchens.
  const int place = number % 16, wall = number / 16 % 16, house = number / 256;
  const int choice = (3 * house + 6 * (wall / 4) + 3 * (wall % 4) + 5 * place) % 8;
  switch (rooms) {
    case Setting::Rooms::homes:
      return furnish_home(p, outer ? choice : 3 + choice % 5, number);  // no windows between rooms
    case Setting::Rooms::stores:
      return furnish_store(p, choice, number);
    case Setting::Rooms::bars:
      return furnish_bar(p, choice, number);
    case Setting::Rooms::shops:
      return furnish_shop(p, choice, number);
  }
}

}  // namespace

void furnish_wall(Scene& scene, const glm::mat4& wall, const WallSpace& space, Setting::Rooms rooms,
                  int number, std::span<const MapBrand> boards) {
  constexpr float EACH = 2.4f;
  const int places = int((space.length + 0.05f) / EACH);
  const float free = space.length - EACH * float(places);
  const float apart = EACH + (space.corner == 0 ? free / float(std::max(places, 1)) : 0.0f);
  for (int i = 0; i < places; i++) {
    const float x = apart * (float(i) - float(places - 1) / 2) + space.corner * free / 2;
    const glm::mat4 place = wall * moved_to({x, 0, 0});
    const auto covers = [&](const MapBrand& board) {
      return glm::distance(glm::vec3(board.at), glm::vec3(place * glm::vec4(0, board.at.y, 0, 1))) <
             1.2f + board.size.x / 2;
    };
    if (std::ranges::none_of(boards, covers))
      furnish({scene, place, {EACH, space.height, 0}, tint(0x9a7450)}, rooms, number * 16 + i, space.outer);
  }
}

}  // namespace zrv::assets
