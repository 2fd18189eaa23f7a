#include "assets/street/neon.h"

#include <algorithm>
#include <cmath>
#include <glm/gtc/matrix_transform.hpp>
#include <utility>
#include <vector>

#include "assets/lib/shapes.h"

namespace zrv::assets {
namespace {

using Stroke = std::vector<glm::vec2>;

struct Letter {
  char name;
  float width;  // heights are 1
  std::vector<Stroke> strokes;
};

const Letter* letter(char name) {
  // clang-format off
  static const std::vector<Letter> LETTERS{
      {'A', .62f, {{{0, 0}, {.31f, 1}, {.62f, 0}}, {{.12f, .36f}, {.50f, .36f}}}},
      {'B', .56f, {{{0, 0}, {0, 1}, {.36f, 1}, {.50f, .88f}, {.50f, .66f}, {.36f, .53f}, {0, .53f}}, {{.36f, .53f}, {.56f, .40f}, {.56f, .13f}, {.40f, 0}, {0, 0}}}},
      {'C', .56f, {{{.56f, .84f}, {.40f, 1}, {.18f, 1}, {0, .80f}, {0, .20f}, {.18f, 0}, {.40f, 0}, {.56f, .16f}}}},
      {'D', .58f, {{{0, 0}, {0, 1}, {.34f, 1}, {.58f, .76f}, {.58f, .24f}, {.34f, 0}, {0, 0}}}},
      {'E', .50f, {{{.50f, 1}, {0, 1}, {0, 0}, {.50f, 0}}, {{0, .52f}, {.42f, .52f}}}},
      {'F', .50f, {{{.50f, 1}, {0, 1}, {0, 0}}, {{0, .52f}, {.42f, .52f}}}},
      {'G', .60f, {{{.58f, .84f}, {.40f, 1}, {.18f, 1}, {0, .80f}, {0, .20f}, {.18f, 0}, {.42f, 0}, {.60f, .16f}, {.60f, .46f}, {.34f, .46f}}}},
      {'H', .56f, {{{0, 0}, {0, 1}}, {{.56f, 0}, {.56f, 1}}, {{0, .52f}, {.56f, .52f}}}},
      {'I', .00f, {{{0, 0}, {0, 1}}}},
      {'K', .56f, {{{0, 0}, {0, 1}}, {{.54f, 1}, {0, .42f}}, {{.16f, .58f}, {.56f, 0}}}},
      {'L', .46f, {{{0, 1}, {0, 0}, {.46f, 0}}}},
      {'M', .72f, {{{0, 0}, {0, 1}, {.36f, .40f}, {.72f, 1}, {.72f, 0}}}},
      {'N', .58f, {{{0, 0}, {0, 1}, {.58f, 0}, {.58f, 1}}}},
      {'O', .62f, {{{.18f, 0}, {0, .20f}, {0, .80f}, {.18f, 1}, {.44f, 1}, {.62f, .80f}, {.62f, .20f}, {.44f, 0}, {.18f, 0}}}},
      {'P', .54f, {{{0, 0}, {0, 1}, {.38f, 1}, {.54f, .86f}, {.54f, .60f}, {.38f, .46f}, {0, .46f}}}},
      {'R', .56f, {{{0, 0}, {0, 1}, {.38f, 1}, {.54f, .86f}, {.54f, .62f}, {.38f, .48f}, {0, .48f}}, {{.30f, .48f}, {.56f, 0}}}},
      {'S', .54f, {{{.54f, .86f}, {.38f, 1}, {.14f, 1}, {0, .86f}, {0, .66f}, {.54f, .36f}, {.54f, .14f}, {.38f, 0}, {.14f, 0}, {0, .14f}}}},
      {'T', .56f, {{{0, 1}, {.56f, 1}}, {{.28f, 1}, {.28f, 0}}}},
      {'U', .58f, {{{0, 1}, {0, .20f}, {.18f, 0}, {.40f, 0}, {.58f, .20f}, {.58f, 1}}}},
      {'W', .84f, {{{0, 1}, {.20f, 0}, {.42f, .74f}, {.64f, 0}, {.84f, 1}}}},
      {'Y', .56f, {{{0, 1}, {.28f, .48f}, {.56f, 1}}, {{.28f, .48f}, {.28f, 0}}}},
      {'Z', .54f, {{{0, 1}, {.54f, 1}, {0, 0}, {.54f, 0}}}},
      {'2', .52f, {{{0, .82f}, {.14f, 1}, {.38f, 1}, {.52f, .82f}, {.52f, .62f}, {0, 0}, {.52f, 0}}}},
      {'4', .56f, {{{.42f, 0}, {.42f, 1}, {0, .34f}, {.56f, .34f}}}},
      {'9', .52f, {{{.52f, .60f}, {.38f, .46f}, {.14f, .46f}, {0, .60f}, {0, .86f}, {.14f, 1}, {.38f, 1}, {.52f, .86f}, {.52f, .20f}, {.36f, 0}, {.10f, 0}}}},
  };
  // clang-format on
  for (const Letter& l : LETTERS)
    if (l.name == name) return &l;
  return nullptr;
}

constexpr float GAP = 0.22f;

// Without a back, as there is a board behind all neon. Each piece by itself, as a bent tube would be flat
// between sharp corners such as M has; a little longer, so that no corner is open.
Mesh tube(const Stroke& stroke, float high, glm::vec2 shift) {
  const float radius = std::max(0.035f * std::sqrt(high), 0.027f);
  Mesh out;
  for (std::size_t i = 1; i < stroke.size(); i++) {
    const glm::vec2 from = (stroke[i - 1] + shift) * high, to = (stroke[i] + shift) * high;
    const glm::vec3 along = glm::vec3(radius * glm::normalize(to - from), 0);
    const glm::vec3 front(0, 0, radius), side = 0.85f * glm::cross(front, along) / radius;
    Mesh piece;
    for (const glm::vec3 end : {glm::vec3(from, 0) - 0.5f * along, glm::vec3(to, 0) + 0.5f * along})
      for (const glm::vec3 edge : {side - 0.5f * front, front, -side - 0.5f * front})
        piece.vertices.push_back({.at = end + edge});
    piece.triangles = {0, 1, 4, 0, 4, 3, 1, 2, 5, 1, 5, 4};
    append(out, piece);
  }
  return coloured(std::move(out), {1, 1, 1, 0.2f});
}

}  // namespace

Mesh neon_text(std::string_view text, float high) {
  float width = -GAP;
  for (const char c : text) width += (letter(c) ? letter(c)->width : 0.3f) + GAP;
  Mesh out;
  float x = -width / 2;
  for (const char c : text) {
    const Letter* l = letter(c);
    if (l)
      for (const Stroke& stroke : l->strokes) append(out, tube(stroke, high, {x, -0.5f}));
    x += (l ? l->width : 0.3f) + GAP;
  }
  return out;
}

Mesh neon_column(std::string_view text, float high) {
  const float each = high / float(text.size());
  Mesh out;
  for (std::size_t i = 0; i < text.size(); i++) {
    const float y = high / 2 - (float(i) + 0.5f) * each;
    append(out, placed(neon_text(text.substr(i, 1), each * 0.74f), glm::translate(glm::mat4(1), {0, y, 0})));
  }
  return out;
}

Mesh neon_frame(glm::vec2 size) {
  const glm::vec2 h = size / 2.0f;
  return tube({{-h.x, -h.y}, {h.x, -h.y}, {h.x, h.y}, {-h.x, h.y}, {-h.x, -h.y}}, 1, {0, 0});
}

}  // namespace zrv::assets
