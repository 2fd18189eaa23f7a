// The program in its role as dedicated server.
#pragma once

namespace zrv {

// Runs until the server loses its lease. The result is the exit code: 2 when it can't start, 4 for a lost
// lease.
int run_server();

}  // namespace zrv
