// Plays the real game through its window, faster than a person could.
//   zrv_playthrough FOLDER turf|ffa|tdm [SECONDS] [SECONDS_BETWEEN_PICTURES] [MAP] [HANDS]
//     leaves pictures of a match and tells what its player hears and reads; 0 between: none, much faster
//   zrv_playthrough FOLDER moments turf|ffa|tdm [SECONDS] [MAP] [HANDS]
//     leaves a sheet of pictures for each death and each kill of the player, and tells who did it with what
//   zrv_playthrough FOLDER walk [HANDS] [turf|ffa|tdm]
//     goes from Home through a whole match to its results and back, with a picture of each step
//   zrv_playthrough FOLDER soak [MATCHES]
//     plays so many in a row and fails when they need more and more memory or time
// HANDS: keys, pad or touch; or the size of a phone that lies, as 667x320 or, with a notch, 844x340+47.
#include <unistd.h>

#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <fstream>
#include <numeric>
#include <optional>
#include <string>
#include <string_view>

#include "base/files.h"
#include "client/narrator/match_director.h"
#include "sim/match/match.h"
#include "tools/playthrough/moments.h"
#include "tools/playthrough/walk.h"

namespace zrv {
namespace {

constexpr int RATE = 30;

struct Equipment {
  InHand hands = InHand::keys;
  Glass glass;  // of a phone
};

// Empty for a word that names no hands.
std::optional<Equipment> equipment_called(std::string_view name) {
  if (const auto hands = from_text<InHand>(name)) return Equipment{*hands, {}};
  Equipment phone{InHand::touch, {}};
  Glass& glass = phone.glass;
  const std::string word(name);
  if (std::sscanf(word.c_str(), "%dx%d+%d", &glass.width, &glass.height, &glass.notch) < 2) return {};
  return phone;
}

PlayedGame open_game(const std::filesystem::path& folder, Window::Kind kind, const Equipment& with) {
  return PlayedGame(folder / "player", kind, features_for(with.hands), nullptr, nullptr, with.glass);
}

bool keep(PlayedGame& game, const std::filesystem::path& file) {
  const std::vector<std::uint8_t> png = encode_png(game.picture());
  return write_file(file, {reinterpret_cast<const char*>(png.data()), png.size()});
}

// Prints what the player hears and reads, with the match's own time in seconds.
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

bool walk(const std::filesystem::path& folder, const Equipment& with, Mode mode) {
  const std::string name = std::string(text(with.hands)) + "-" + std::string(text(mode));
  PlayedGame game = open_game(folder, Window::Kind::offscreen, with);
  if (!game.window) return false;
  game.app.navigator().open("home");
  game.run(0.1);
  int shown = 0;
  Walk walk(game, with.hands, [&](const std::string& step) {
    char number[8];
    std::snprintf(number, sizeof number, "-%02d-", shown++);
    keep(game, folder / (name + number + step + ".png"));
  });
  const bool good = walk.play(mode);
  std::printf("%s: %s%s\n", name.c_str(), good ? "good" : walk.trouble().c_str(),
              walk.learned() ? "" : ", but the tutorial was never complete");
  return good && walk.learned();
}

int walk_all(const std::filesystem::path& folder, std::string_view hands, std::string_view mode) {
  std::vector<Equipment> all{{InHand::keys, {}}, {InHand::pad, {}}, {InHand::touch, {}}};
  if (const auto one = equipment_called(hands)) all = {*one};
  bool good = true;
  for (const Equipment& with : all)
    for (const Mode played : ZrvModes::IDS)
      if (mode.empty() || mode == text(played)) good = walk(folder, with, played) && good;
  return good ? 0 : 1;
}

int film(const std::filesystem::path& folder, const PracticeChoice& choice, const Equipment& with,
         double seconds, double between) {
  const bool draws = between > 0.0;
  PlayedGame game = open_game(folder, draws ? Window::Kind::offscreen : Window::Kind::headless, with);
  if (!game.window) return 1;
  game.app.start_practice(choice);
  game.wait_for_match();
  game.draw_match(false);
  const std::vector<Connection> heard = print_news(game);
  const auto hands = Hands::with(with.hands, game);
  Beginner beginner(game, *hands);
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

int moments(const std::filesystem::path& folder, const PracticeChoice& choice, const Equipment& with,
            double seconds) {
  PlayedGame game = open_game(folder, Window::Kind::offscreen, with);
  if (!game.window) return 1;
  game.app.start_practice(choice);
  game.wait_for_match();
  game.draw_match(false);
  const auto hands = Hands::with(with.hands, game);
  Beginner beginner(game, *hands);
  Moments moments(game, folder);
  for (double now = 0.0; now < seconds && !game.match().result; now += 1.0 / RATE) {
    beginner.act(1.0 / RATE);
    game.frame(RATE);
    moments.follow(1.0 / RATE);
  }
  return 0;
}

// The memory that the game takes now, in megabytes.
double memory() {
  std::ifstream file("/proc/self/statm");
  long all = 0, resident = 0;
  file >> all >> resident;
  return static_cast<double>(resident * sysconf(_SC_PAGESIZE)) * 1e-6;
}

// Plays matches in a row and prints the memory and time of each. The last must need no more memory than the
// second, and the last three, one of each mode, no more time than the three after the first, within 5 %.
int soak(const std::filesystem::path& folder, int matches) {
  PlayedGame game(folder / "player");
  game.app.navigator().open("practice_setup");
  game.app.display().ui().find<Button>("PracticeStart")->activate();
  game.wait_for_match();  // what is read once is there from now on
  std::vector<double> mb, ms;
  for (int i = 0; i < matches; ++i) {
    game.app.start_practice({.mode = ZrvModes::IDS[static_cast<std::size_t>(i) % ZrvModes::IDS.size()]});
    const auto hands = Hands::with(InHand::keys, game);
    Beginner beginner(game, *hands, static_cast<std::uint64_t>(i));
    const std::clock_t began = std::clock();
    int frames = 0;
    for (; !game.match().result; ++frames) {
      beginner.act(1.0 / RATE);
      game.frame(RATE);
    }
    ms.push_back(1000.0 * static_cast<double>(std::clock() - began) / CLOCKS_PER_SEC / frames);
    game.run(5.0, RATE);
    mb.push_back(memory());
    std::printf("match %d: %.0f MB, %.3f ms a frame\n", i + 1, mb.back(), ms.back());
    std::fflush(stdout);
  }
  if (matches < 4) return 0;
  const double early = std::accumulate(ms.begin() + 1, ms.begin() + 4, 0.0);
  const double late = std::accumulate(ms.end() - 3, ms.end(), 0.0);
  return mb.back() <= 1.05 * mb[1] && late <= 1.05 * early ? 0 : 1;
}

}  // namespace
}  // namespace zrv

int main(int count, char** words) {
  using namespace zrv;
  const auto word = [&](int i) { return std::string_view(count > i ? words[i] : ""); };
  const auto number = [&](int i, double otherwise) { return count > i ? std::atof(words[i]) : otherwise; };
  const bool fights = word(2) == "moments";
  const auto mode = from_text<Mode>(fights ? word(3) : count > 2 ? word(2) : "turf");
  if (count < 2 || word(1).starts_with("-"))
    return std::puts(
               "zrv_playthrough FOLDER MODE [SECONDS] [BETWEEN] [MAP] [HANDS] |\n"
               "    moments MODE [SECONDS] [MAP] [HANDS] | walk [HANDS] [MODE] | soak [MATCHES]"),
           2;
  if (word(2) == "walk") return walk_all(words[1], word(3), word(4));
  if (word(2) == "soak") return soak(words[1], static_cast<int>(number(3, 20)));
  if (!mode) return std::puts("no such mode"), 2;
  PracticeChoice choice{.mode = *mode};
  if (count > 5) choice.map = words[5];
  const Equipment with = equipment_called(word(6)).value_or(Equipment{});
  if (fights) return moments(words[1], choice, with, number(4, 120.0));
  return film(words[1], choice, with, number(3, 60.0), number(4, 5.0));
}
