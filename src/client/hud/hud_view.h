// Brings the HUD's texts and places to its controls, which take no notice of what they have already: only
// differences are measured and drawn.
#pragma once

#include <string>
#include <vector>

#include "client/hud/hud_model.h"
#include "client/hud/hud_nodes.h"
#include "client/hud/layout/layout_input.h"

namespace zrv {

void show_model(HudNodes& nodes, const HudModel& model);

// With zeros for digits, which are all as wide: so counting moves nothing.
std::string still(std::string text);
// What the layout has to know of the controls as they are now.
PerPart<LayoutInput::Part> describe_parts(const HudNodes& nodes, const HudModel& model, bool lesson);
void place_nodes(HudNodes& nodes, const LayoutResult& layout, const HudModel& model);

// Where something stands that is read or pressed, on the canvas; all but the news, which come and go.
std::vector<Rect> covered_places(const HudNodes& nodes);

}  // namespace zrv
