#include "server/lease_trace.h"

#include <algorithm>
#include <array>

#include "base/json.h"
#include "base/log.h"
#include "base/main_loop.h"
#include "net/api_client.h"

namespace zrv {

namespace {

// The backend's own codes are not for every log.
std::string_view known_code(std::string_view code) {
  constexpr std::array<std::string_view, 9> KNOWN{"unavailable", "invalid_response", "forbidden",
                                                  "conflict",    "unauthenticated",  "not_found",
                                                  "cancelled",   "version_mismatch", "busy"};
  return code.empty() || std::ranges::find(KNOWN, code) != KNOWN.end() ? code : "other";
}

}  // namespace

void LeaseTrace::write(std::string_view stage, const MainLoop& loop, const LeaseState& lease,
                       std::int64_t started_ms, const ApiResponse* response) {
  if (lines_ >= MAX_LINES + (stage == "retire")) return;
  ++lines_;
  const std::int64_t now_ms = loop.clock().ms();
  print_diagnostic({{"zrv_stage", "server_lease_timing"},
                    {"stage", stage},
                    {"now_ms", now_ms},
                    {"unix_ms", static_cast<std::int64_t>(loop.clock().unix_seconds() * 1000.0)},
                    {"started_ms", started_ms},
                    {"duration_ms", started_ms < 0 ? -1 : now_ms - started_ms},
                    {"lease_deadline_ms", lease.deadline_ms},
                    {"registered", lease.registered},
                    {"heartbeat_pending", lease.heartbeat_pending},
                    {"physics_frame", loop.ticks()},
                    {"process_frame", loop.frames()},
                    {"http_status", response ? std::clamp(response->status, 0, 599) : 0},
                    {"ok", response && response->ok},
                    {"code", known_code(response ? response->code : "")}});
}

}  // namespace zrv
