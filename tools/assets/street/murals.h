// What is painted, stencilled or pasted on walls, all in the picture of Look::murals. The parts are left,
// top, width and height in it, 0 to 1, as `decal` takes them.
#pragma once

#include <array>
#include <glm/vec4.hpp>

#include "assets/lib/image.h"

namespace zrv::assets {

Image mural_sheet();

glm::vec4 side_mural(bool blue);  // whose side is whose; four times as wide as high
glm::vec4 evening_mural();        // over the block; twice as wide as high

constexpr int POSTERS = 8, TAGS = 4, LABELS = 40;
glm::vec4 poster(int which);  // 8 to 11
glm::vec4 tag(int which);     // 16 to 9
glm::vec4 plants_part();      // all of `plant_sheet`

// White words, eight times as wide as high.
enum class Label { company = 0, load = 24, shop = 28, exit = 36, bikes, coal, jackpot };
glm::vec4 label(Label which);
// Picks a word of the kind that begins with `first`.
Label one_of(Label first, int number);

// Figures that tell up to 64 containers apart: two halves, each four times as wide as high.
std::array<glm::vec4, 2> figures(int number);

}  // namespace zrv::assets
