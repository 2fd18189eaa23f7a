/*
 * Draws the result of a match as a picture and returns it as a PNG file. The input is checked and
 * turned into a model of finished texts and colours, and from then on drawing looks only at the
 * model. Background, panels with shapes, each line of text and each strip of packed rows wait for
 * a frame of their own, so that the work is spread out. Positions are fixed pixels, so panels,
 * shapes and texts have to be moved together.
 */
#include "client/offers/result_card_renderer.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <string_view>

#include "base/main_loop.h"
#include "client/offers/png_file.h"
#include "engine/resources/image.h"
#include "engine/text/fonts.h"
#include "engine/text/text_catalog.h"
#include "sim/rules/cosmetics.h"

namespace zrv {
namespace {

constexpr Color BACKGROUND = Color::hex(0x1c1f24), PANEL = Color::hex(0x252b33), LIME = Color::hex(0xc7f464),
                WHITE = Color::hex(0xf2f4f7), MUTED = Color::hex(0x9aa4b2), RED = Color::hex(0xe5534b),
                BLUE = Color::hex(0x4b8fe5);

// All lengths are pixels.
constexpr int MARGIN = 72;
constexpr int BORDER = 4;
constexpr int STROKE = 12;  // of the two teams' shapes
constexpr int SHAPE = 96;
constexpr int SHAPE_X = 212;
constexpr float SMALLEST = 24.0f;  // text
constexpr int ROWS_A_FRAME = 160;  // packed
// Keeps the last strip whole: render takes ROWS_A_FRAME rows each time without asking how many are
// left. It also makes the height divisible by four, which the background's bands need.
static_assert(ZrvResultCardRenderer::HEIGHT % ROWS_A_FRAME == 0);

constexpr int MAX_SCORE = 202;
constexpr int MAX_PLAYERS = 8;

// All of it lies on the card.
void fill(Image& card, int x, int y, int width, int height, const Color& color) {
  // The image converts the colour once, at the first pixel, and its three bytes are then copied to
  // all others. So the area needs at least one pixel, and the image three bytes for each.
  card.set_color(x, y, color);
  const std::array<std::uint8_t, 3> ink{card.at(x, y)[0], card.at(x, y)[1], card.at(x, y)[2]};
  for (int row = y; row < y + height; ++row)
    for (std::uint8_t* at = card.at(x, row); at != card.at(x + width, row); at += ink.size())
      std::ranges::copy(ink, at);
}

// The border lies inside the given rectangle; the corners are painted twice in the same colour.
void frame(Image& card, int x, int y, int width, int height, int thick, const Color& color) {
  fill(card, x, y, width, thick, color);
  fill(card, x, y + height - thick, width, thick, color);
  fill(card, x, y, thick, height, color);
  fill(card, x + width - thick, y, thick, height, color);
}

void add_panels(Image& card) {
  // Top and height of each: the first reaches from 120 to 340, and the texts in lines_of are
  // placed to match.
  constexpr std::array<std::array<int, 2>, 4> PANELS{{{120, 220}, {420, 620}, {1120, 300}, {1500, 300}}};
  const int width = card.width - 2 * MARGIN;
  for (const auto& [top, height] : PANELS) {
    fill(card, MARGIN, top, width, height, PANEL);
    frame(card, MARGIN, top, width, height, BORDER, LIME);
  }
}

// A square for red and a triangle for blue, so that nobody has to tell the colours apart.
void add_shapes(Image& card) {
  constexpr int SQUARE_TOP = 472, TRIANGLE_TOP = 712;
  frame(card, SHAPE_X - SHAPE / 2, SQUARE_TOP, SHAPE, SHAPE, STROKE, RED);
  for (int row = 0; row < SHAPE; ++row) {
    // Dividing by SHAPE - 1 lets the last row reach the full width: half is 0 in row 0, 24 in row
    // 48 and 48 in row 95, which makes rows of 1, 49 and 97 pixels.
    const int half = static_cast<int>(std::lround(SHAPE / 2.0 * row / (SHAPE - 1)));
    fill(card, SHAPE_X - half, TRIANGLE_TOP + row, 2 * half + 1, STROKE, BLUE);
  }
  fill(card, SHAPE_X - SHAPE / 2, TRIANGLE_TOP + SHAPE - STROKE, SHAPE, STROKE, BLUE);
}

struct Line {
  std::string text;
  float x;
  float y;  // of its top
  float size;
  Color color;
};

std::vector<Line> lines_of(const ResultCard& card) {
  // LEFT is 36 inside the panels' edge at 72. BESIDE_SHAPE clears the shapes, which reach to about
  // 212 + 48 = 260.
  constexpr float LEFT = 108.0f, BESIDE_SHAPE = 312.0f;
  // clang-format off
  return {
    // text                                   x             y        size    colour
    {"ZORVANE",                               LEFT,          170.0f,  40.0f, WHITE},
    {card.outcome,                            LEFT,          220.0f,  96.0f, card.outcome_color},
    {"RED  SQUARE",                           BESIDE_SHAPE,  500.0f,  40.0f, RED},
    {std::to_string(card.red_score),          BESIDE_SHAPE,  560.0f, 120.0f, WHITE},
    {"BLUE  TRIANGLE",                        BESIDE_SHAPE,  740.0f,  40.0f, BLUE},
    {std::to_string(card.blue_score),         BESIDE_SHAPE,  800.0f, 120.0f, WHITE},
    {"SQUAD COMPOSITION",                     LEFT,         1160.0f,  36.0f, LIME},
    {card.count_summary,                      LEFT,         1220.0f,  72.0f, WHITE},
    {card.nameplate_text.empty() ? "OWN THE BLOCK"
                                 : card.nameplate_text,
                                              LEFT,         1340.0f,  24.0f, MUTED},
    {card.rewards_label,                      LEFT,         1540.0f,  36.0f, LIME},
    {card.xp_text,                            LEFT,         1600.0f,  64.0f, WHITE},
    {card.credits_text,                       LEFT,         1690.0f,  64.0f, WHITE},
  };
  // clang-format on
}

// Longer texts become smaller.
void write(Image& card, const Fonts& fonts, const Line& line) {
  Font font{.size = line.size};
  // Up to the right margin. A text that is still too wide at SMALLEST is written at that size all
  // the same.
  const float room = static_cast<float>(card.width - MARGIN) - line.x;
  while (font.size > SMALLEST && fonts.width(font, line.text) > room) font.size -= 1.0f;
  // The ascent is that of the size finally chosen, so a shrunk line keeps its top at y.
  fonts.write(card, {line.x, line.y + fonts.ascent(font)}, line.text, font, line.color);
}

// An amount of zero is known and gives "XP +0"; a missing one gives "XP: SEE PROFILE".
std::string gain(std::string_view name, const std::optional<std::int64_t>& amount) {
  return std::string(name) + (amount ? " +" + std::to_string(*amount) : ": SEE PROFILE");
}

// The code of the first fault found, empty when there is none.
std::string_view fault_of(const ResultProjection& input) {
  const auto within = [](int value, int most) { return value >= 0 && value <= most; };
  const int players = input.human_count + input.bot_count;
  if (input.local_team == Team::none) return "bad_local_team";
  if (!within(input.red_score, MAX_SCORE)) return "bad_red_score";
  if (!within(input.blue_score, MAX_SCORE)) return "bad_blue_score";
  if (!within(input.human_count, MAX_PLAYERS)) return "bad_human_count";
  if (!within(input.bot_count, MAX_PLAYERS)) return "bad_bot_count";
  // Each count may be in range while the sum is not: 5 and 4 make 9, and 0 and 0 leave nobody.
  if (players < 1 || players > MAX_PLAYERS) return "bad_composition";
  // A missing amount passes as zero, since gain has a text for it.
  if (input.xp.value_or(0) < 0) return "bad_xp";
  if (input.credits.value_or(0) < 0) return "bad_credits";
  const bool tagged = !input.nameplate_tag.empty();
  // No tag is fine, but a tag without a label is a fault.
  return tagged && ZrvCosmeticLabels::label(input.nameplate_tag).empty() ? "bad_nameplate" : "";
}

}  // namespace

Result<ResultCard> ZrvResultCardRenderer::card_model(const ResultProjection& input) const {
  if (const std::string_view fault = fault_of(input); !fault.empty()) return Failure{fault};
  // fault_of has refused a local team of none, so a draw can't count as won too.
  const bool draw = input.winner == Team::none, won = input.winner == input.local_team;
  // Both amounts must be known before the card calls the rewards confirmed.
  const bool told = input.xp && input.credits;
  return ResultCard{.nameplate_text = texts_.message(ZrvCosmeticLabels::label(input.nameplate_tag)),
                    .outcome = draw  ? "DRAW"
                               : won ? "WIN"
                                     : "LOSS",
                    .outcome_color = draw  ? MUTED
                                     : won ? LIME
                                           : RED,
                    .red_score = input.red_score,
                    .blue_score = input.blue_score,
                    .count_summary = std::to_string(input.human_count) + " HUMAN / " +
                                     std::to_string(input.bot_count) + " BOT",
                    .rewards_label = told ? "CONFIRMED REWARDS" : "REWARDS",
                    .xp_text = gain("XP", input.xp),
                    .credits_text = gain("CREDITS", input.credits)};
}

// The input is taken by value, because the coroutine outlives the call's arguments. The renderer
// itself has to stay alive until the task is done, as its loop and fonts are used after every
// wait.
Task<Result<std::string>> ZrvResultCardRenderer::render(ResultProjection input) const {
  const Result<ResultCard> model = card_model(input);
  if (!model) co_return Failure{model.code()};
  // Three bytes for each pixel, as fill copies them and PngWriter expects them.
  Image card(WIDTH, HEIGHT, 3);
  for (int row = 0; row < HEIGHT; row += HEIGHT / 4) {
    co_await loop_.next_frame();
    fill(card, 0, row, WIDTH, HEIGHT / 4, BACKGROUND);
  }
  co_await loop_.next_frame();
  add_panels(card);
  add_shapes(card);
  // The loop keeps the vector of lines alive across the waits.
  for (const Line& line : lines_of(*model)) {
    co_await loop_.next_frame();
    write(card, fonts_, line);
  }
  PngWriter file(WIDTH, HEIGHT);
  for (int row = 0; row < HEIGHT; row += ROWS_A_FRAME) {
    co_await loop_.next_frame();
    // From the first byte of the strip to the first one after it, which takes the rows to lie in
    // memory without gaps.
    file.add_rows({card.at(0, row), card.at(0, row + ROWS_A_FRAME)});
  }
  co_return file.finish();
}

}  // namespace zrv
