#include "server/program.h"

#include <cmath>
#include <cstdlib>

#include "base/files.h"
#include "base/json.h"
#include "base/log.h"
#include "base/resources.h"
#include "server/server.h"

namespace zrv {

namespace {

constexpr int START_REFUSED = 2;
constexpr int LEASE_LOST = 4;

std::optional<ServerConfig> load_config() {
  const char* path = std::getenv("ZRV_SERVER_CONFIG");
  const std::string text = path ? read_file(path).value_or("") : "";
  return parse_server_config(parse_json(text).value_or(Json()));
}

// Beside the folder with the game's resources.
std::filesystem::path artifacts_folder(const Resources& resources) {
  const auto schema = resources.find("Content/wire-schema.json");
  if (!schema) return {};
  return std::filesystem::absolute(*schema).parent_path().parent_path().parent_path() / "artifacts";
}

// One turn for each tick: waking up more often would cost more than the match.
void run(MainLoop& loop, ZrvServer& server) {
  constexpr double TICK_US = 1e6 / MainLoop::TICKS_PER_SECOND;
  while (!loop.stopped()) {
    const std::int64_t begin_us = loop.clock().us();
    loop.turn();
    const auto next_tick_us = static_cast<std::int64_t>(std::ceil((1.0 - loop.tick_fraction()) * TICK_US));
    server.rest(begin_us + next_tick_us - loop.clock().us());
  }
}

}  // namespace

int run_server() {
  const SystemClock clock;
  MainLoop loop(clock);
  const Resources resources = shipped_resources();
  const ZrvContracts contracts(resources);
  const Content content(resources);
  const auto config = load_config();
  if (!content.maps.load_map(ZrvMaps::DEFAULT)) {
    log_error("the default map is missing: build the game's resources first");
    return START_REFUSED;
  }
  ZrvServer server({loop, contracts, content, build_features(), artifacts_folder(resources)});
  if (!config || !server.start(*config)) {
    log_error("Dedicated server requires private API/lease/certificate configuration");
    return START_REFUSED;
  }
  const Connection retired = server.retired.connect([&] { loop.stop(LEASE_LOST); });
  run(loop, server);
  return loop.exit_code();
}

}  // namespace zrv
