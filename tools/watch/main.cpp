// zrv_watch [--map ID] [--mode M] [--difficulty D] [--seed N] [--picture FILE.png] [--follow BOT]
//   [--from SECOND] [--to SECOND]
// Plays one match with eight bots and tells what they did. The seconds bound the picture and what is told
// of the bot that is followed.
#include <chrono>
#include <cstdio>
#include <string>

#include "base/files.h"
#include "base/resources.h"
#include "tools/watch/observer.h"

namespace zrv::watch {
namespace {

int run(const std::map<std::string, std::string>& options) {
  const auto option = [&](const char* name, const char* fallback) {
    const auto at = options.find(name);
    return at == options.end() ? std::string(fallback) : at->second;
  };
  const Resources resources = shipped_resources();
  const Content content(resources);
  ZrvMatch match(content, {.mode = ZrvModes::normalize(std::string_view(option("--mode", "turf"))),
                           .map = option("--map", "block")});
  match.seed_value = std::stoi(option("--seed", "1"));
  match.tick = match.seed_value * 1000;
  match.bots.set_difficulty(normalize_difficulty(option("--difficulty", "normal")));
  match.phase = Phase::active;
  // Ids decide what bots carry, so they differ from match to match.
  match.next_actor_id = 9 + match.seed_value;
  match.spawn("", match.seed_value % 2 == 0 ? Team::red : Team::blue, true);
  match.fill_bots();

  Observer observer(match);
  const int first = match.tick + ZrvRules::HZ * std::stoi(option("--from", "0"));
  const int last = match.tick + ZrvRules::HZ * std::stoi(option("--to", "100000"));
  const int followed = std::stoi(option("--follow", "0"));
  const auto within = [&](int tick) { return tick >= first && tick <= last; };
  std::chrono::duration<double, std::micro> spent{0};
  while (match.phase == Phase::active) {
    const auto begin = std::chrono::steady_clock::now();
    match.step();
    spent += std::chrono::steady_clock::now() - begin;
    observer.look();
    if (followed > 0 && within(match.tick)) observer.follow(followed);
  }
  std::printf("%s %s seed %d: %d to %d in %d s, %.1f us a tick\n", option("--mode", "turf").c_str(),
              std::string(text(match.bots.difficulty())).c_str(), match.seed_value, match.red_score,
              match.blue_score, match.active_ticks / ZrvRules::HZ, spent.count() / match.active_ticks);
  observer.report();
  for (const auto& actor : match.actors)
    std::printf("  %2d %s %d kills %d deaths %d captures\n", actor->actor_id,
                std::string(text(actor->team)).c_str(), actor->kills, actor->deaths, actor->captures);

  const std::string picture = option("--picture", "");
  if (picture.empty()) return 0;
  map_tool::Plan plan(match.arena);
  plan.add_contents();
  observer.draw(plan, first, last);
  const assets::Bytes bytes = assets::png(plan.image());
  return write_file(picture, {reinterpret_cast<const char*>(bytes.data()), bytes.size()}) ? 0 : 1;
}

}  // namespace
}  // namespace zrv::watch

int main(int count, char** arguments) {
  std::map<std::string, std::string> options;
  for (int i = 1; i + 1 < count; i += 2) options[arguments[i]] = arguments[i + 1];
  return zrv::watch::run(options);
}
