// Where everything of the HUD stands. A pure function: who wants to know what a player sees on some phone
// asks for it.
//
// Buttons keep their places whatever comes and goes: room is kept for all that a match may show. Where a
// screen is too small for the sizes that the player wants, everything is made smaller, but nothing changes
// places.
#pragma once

#include "client/hud/layout/layout_input.h"

namespace zrv {

// The text of a zone's pill without the side of the street: "A · Market" in place of "A · Market · South
// side". Its second line stays.
std::string short_zone(std::string_view text);

LayoutResult hud_layout(const LayoutInput& input, const LayoutMeasure& measure);

}  // namespace zrv
