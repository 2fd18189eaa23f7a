// Plays a match of the real game through its window, faster than a person could, leaves pictures and tells
// what the player hears and reads:
//   zrv_playthrough FOLDER [turf|ffa|tdm] [SECONDS] [SECONDS_BETWEEN_PICTURES] [MAP]
#include <cstdio>
#include <cstdlib>
#include <string>
#include <string_view>

#include "base/files.h"
#include "client/narrator/match_director.h"
#include "tools/playthrough/beginner.h"

namespace zrv {
namespace {

constexpr int RATE = 30;

bool keep(const PlayedGame& game, const std::filesystem::path& file) {
  const std::vector<std::uint8_t> png = encode_png(game.window->picture());
  return write_file(file, {reinterpret_cast<const char*>(png.data()), png.size()});
}

// With the match's own time, in seconds.
std::vector<Connection> print_news(PlayedGame& game) {
  auto& director = *game.app.display().scene().find<ZrvMatchDirector>("MatchDirector");
  const auto print = [&game](const char* what, const std::string& text) {
    std::printf("%6.1f  %-8s%s\n", game.match().active_ticks * ZrvRules::TICK_SECONDS, what, text.c_str());
  };
  std::vector<Connection> heard;
  heard.push_back(director.narrator.line_started.connect(
      [print](const std::string& id, const std::string& text) { print("voice", id + ": " + text); }));
  heard.push_back(
      director.banner.connect([print](const std::string& text, const Color&) { print("banner", text); }));
  return heard;
}

int run(const std::filesystem::path& folder, const PracticeChoice& choice, double seconds, double between) {
  const bool draws = between > 0.0;
  PlayedGame game(folder / "player", draws ? Window::Kind::offscreen : Window::Kind::headless);
  if (!game.window) return 1;
  game.app.start_practice(choice);
  const std::vector<Connection> heard = print_news(game);
  Beginner beginner(game);
  double next = 0.0;
  int shown = 0;
  for (double now = 0.0; now < seconds && !game.match().result; now += 1.0 / RATE) {
    beginner.act(1.0 / RATE);
    game.frame(RATE);
    if (!draws || now < next) continue;
    next = now + between;
    char name[32];
    std::snprintf(name, sizeof name, "%04d.png", shown++);
    if (!keep(game, folder / name)) return 1;
  }
  const ZrvActor& own = game.fighter();
  std::printf("%d kills, %d deaths, %d captures after %d s; red %d, blue %d\n", own.kills, own.deaths,
              own.captures, game.match().active_ticks / ZrvRules::HZ, game.match().red_score,
              game.match().blue_score);
  return 0;
}

}  // namespace
}  // namespace zrv

int main(int count, char** words) {
  if (count < 2 || words[1][0] == '-')
    return std::puts("zrv_playthrough FOLDER [turf|ffa|tdm] [SECONDS] [SECONDS_BETWEEN_PICTURES] [MAP]"), 2;
  const auto mode = zrv::from_text<zrv::Mode>(count > 2 ? words[2] : "turf");
  if (!mode) return std::puts("no such mode"), 2;
  zrv::PracticeChoice choice{.mode = *mode};
  if (count > 5) choice.map = words[5];
  return zrv::run(words[1], choice, count > 3 ? std::atof(words[3]) : 60.0,
                  count > 4 ? std::atof(words[4]) : 5.0);
}
