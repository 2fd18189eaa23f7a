// Colours and boxes that menus, the HUD and the street share.
#pragma once

#include "engine/ui/theme.h"
#include "sim/rules/constants.h"

namespace zrv::ZrvHudWidgets {

constexpr Color GLASS{0.04f, 0.05f, 0.07f, 0.55f};  // dark ground of what lies over the match
constexpr Color GLASS_PRESSED{0.95f, 0.75f, 0.25f, 0.55f};
constexpr Color EDGE{1.0f, 1.0f, 1.0f, 0.28f};
constexpr Color GOLD = Theme::GOLD;
constexpr Color RED = Color::hex(0xff4545);
constexpr Color BLUE = Color::hex(0x3d9bff);
constexpr Color TEXT = Color::hex(0xf4f1ea);

// Grey for nobody. Clothes and name tags in the street have team colours of their own.
constexpr Color team_color(Team team) {
  return team == Team::red ? RED : team == Team::blue ? BLUE : Color{0.75f, 0.75f, 0.75f};
}

// Round at both ends: a disc where it is as wide as high.
constexpr StyleBox round_style(const Color& fill, const Color& edge = EDGE, float width = 2.0f) {
  return {.fill = fill, .border = edge, .border_width = width, .radius = 999.0f};
}

constexpr StyleBox pill_style(const Color& fill, float radius = 10.0f,
                              const Color& edge = {1.0f, 1.0f, 1.0f, 0.12f}) {
  return {.fill = fill, .border = edge, .border_width = 1.0f, .radius = radius, .margin = Vec2f(6.0f)};
}

}  // namespace zrv::ZrvHudWidgets
