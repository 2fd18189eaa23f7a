// Plays one online match with as many players as asked for and prints what they met as one line of JSON. The
// backend is the one that the client's configuration names.
#include <algorithm>
#include <cstdio>
#include <memory>

#include "base/json.h"
#include "base/log.h"
#include "base/resources.h"
#include "sim/wire/contracts.h"
#include "tools/headless_client/options.h"
#include "tools/headless_client/player.h"

namespace zrv {
namespace {

using Players = std::vector<std::unique_ptr<HeadlessPlayer>>;

// What a match costs the server: processor seconds a second.
class ServerLoad {
 public:
  explicit ServerLoad(int process) : process_(process) {}

  void watch(const Players& players, std::int64_t now_ms) {
    if (!std::ranges::any_of(players, [](const auto& player) { return player->in_match(); })) return;
    const double used_s = processor_seconds(process_);
    if (start_ms_ < 0) {
      start_ms_ = now_ms;
      start_used_s_ = used_s;
    } else if (now_ms - start_ms_ >= 1000) {
      load_ = (used_s - start_used_s_) * 1000.0 / static_cast<double>(now_ms - start_ms_);
    }
  }
  double load() const { return load_; }

 private:
  const int process_;
  std::int64_t start_ms_ = -1;
  double start_used_s_ = 0.0;
  double load_ = 0.0;
};

int run(const HeadlessOptions& options) {
  const SystemClock clock;
  MainLoop loop(clock);
  const Resources resources = shipped_resources();
  const ZrvContracts contracts(resources);
  const Content content(resources);
  if (!content.maps.load_map(ZrvMaps::DEFAULT)) {
    log_error("the default map is missing: build the game's resources first");
    return 1;
  }
  const LinkServices services{loop, contracts, content, build_features()};
  const ClientConfig config = load_client_config(resources, services.features);
  const auto meeting = options.room
                           ? std::make_shared<Meeting>(Meeting{static_cast<std::size_t>(options.clients), ""})
                           : nullptr;
  Players players;
  for (int i = 0; i < options.clients; ++i) {
    players.push_back(std::make_unique<HeadlessPlayer>(
        services, PlayerOptions{.config = config,
                                .mode = options.mode,
                                .line = options.line,
                                .cut_after_s = i == 0 ? options.cut_after_s : 0,
                                .meeting = meeting,
                                .number = i}));
    players.back()->play();
  }

  ServerLoad server(options.server_process);
  const Connection watch = loop.tick.connect([&] {
    server.watch(players, clock.ms());
    if (std::ranges::all_of(players, [](const auto& player) { return player->done(); })) loop.stop();
  });
  loop.run([&](std::int64_t us) {
    const std::int64_t end_us = clock.us() + us;
    for (std::int64_t left = us; left > 0; left = end_us - clock.us()) {
      for (const auto& player : players) player->poll_line();
      MainLoop::sleep_us(std::min<std::int64_t>(left, 1000));
    }
  });

  std::vector<const PlayerFigures*> figures;
  for (const auto& player : players) figures.push_back(&player->figures());
  Json line = summary(figures);
  if (options.server_process > 0)
    line["server_cpu_per_match"] = std::round(server.load() * 10000.0) / 10000.0;
  std::puts(to_text(line).c_str());
  return line["confirmed"] == options.clients ? 0 : 1;
}

}  // namespace
}  // namespace zrv

int main(int count, char** values) {
  const auto options = zrv::parse_headless_options(count, values);
  return options ? zrv::run(*options) : 2;
}
