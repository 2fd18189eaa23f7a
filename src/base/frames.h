// The loop of a program that a display paces.
#pragma once

#include <cstdint>
#include <functional>

namespace zrv {

class MainLoop;

// Turns the loop until it is stopped. After each turn `frame_done` tells for how many microseconds none may
// follow. In a browser this never returns, and what the caller owns lives on.
void run_frames(MainLoop& loop, const std::function<std::int64_t()>& frame_done);

}  // namespace zrv
