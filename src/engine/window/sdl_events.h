// SDL's events in our own terms.
#pragma once

#include "engine/window/window.h"

union SDL_Event;

namespace zrv {

// Adds what the event means to `news`, and keeps `input` up to date with gamepads that come and go.
// `size` is the window in units of the canvas, `scale` such units for each of SDL's.
void translate(const SDL_Event& event, const Vec2f& size, float scale, Window::News& news, InputState& input);

// Tells `input` what the keys of the player's keyboard are called. `translate` does so when that changes.
void read_keyboard(InputState& input);

}  // namespace zrv
