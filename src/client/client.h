// The game as a player starts it.
#pragma once

namespace zrv {

// Runs until the window is closed; the result is the program's exit code.
int run_client();

}  // namespace zrv
