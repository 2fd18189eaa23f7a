// The steps of the layout, in their order.
#pragma once

#include "client/hud/layout/draft.h"

namespace zrv {

// What stands along the top, and on the crosshair.
void place_frame(Draft& draft);
// The pad and the buttons for fingers, with what is read between them.
void place_touch_controls(Draft& draft);
// Places the buttons of the right thumb alone, and returns what they take.
Rect place_thumb_buttons(Draft& draft);
void place_packed_controls(Draft& draft);
// Health and ammunition where nothing is touched.
void place_corners(Draft& draft);
void place_calls(Draft& draft);
void place_effects(Draft& draft);
void place_call_hint(Draft& draft);
void place_throwable(Draft& draft);
// These tell whether there is a good place.
bool place_practice_card(Draft& draft);
bool place_caption(Draft& draft);
bool place_feed(Draft& draft);
// On the smallest phones what passes by takes the room of all that isn't there at the moment.
void place_in_gaps(Draft& draft);
// What is left out when there is none.
void place_banner(Draft& draft);
void place_respawn(Draft& draft);
void place_view(Draft& draft);
void place_hint_and_objective(Draft& draft);
void place_cover(Draft& draft);
void place_version(Draft& draft);
void place_call_status(Draft& draft);

}  // namespace zrv
