// The kinds of window behind Window::open.
#pragma once

#include "engine/window/window.h"

namespace zrv {

std::unique_ptr<Window> open_sdl_window(const Window::Options& options);
std::unique_ptr<Window> open_offscreen_window(const Window::Options& options);
std::unique_ptr<Window> make_headless_window(const Window::Options& options);

}  // namespace zrv
