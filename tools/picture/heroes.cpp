// Draws each hero as the player who called him sees him, a row for each hero: as he comes, as he fights, as
// he goes.
//   zrv_heroes SHEET.png [HERO]
#include <algorithm>
#include <array>
#include <cstdio>
#include <filesystem>
#include <string>

#include "base/files.h"
#include "sim/match/match.h"
#include "tools/playthrough/played_game.h"

namespace zrv {
namespace {

constexpr int WIDTH = 480, HEIGHT = 400;
// Ticks after he came at which he is seen.
constexpr std::array MOMENTS{2, 12, 22, 38, 42, 44, 47, 84};
constexpr int FIGHTS = 40, LEAVES = 70, GONE = 90;
const Vec3 STAGE(-21.6, 0.0, -0.9);  // he doesn't leave it

// What is around the middle of the picture, where he is.
void keep(const Image& shot, Image& sheet, int left, int top) {
  const int from = (shot.width - WIDTH) / 2, above = (shot.height - HEIGHT) / 2;
  for (int y = 0; y < HEIGHT; ++y)
    std::copy_n(shot.at(from, above + y), static_cast<std::size_t>(WIDTH) * 4, sheet.at(left, top + y));
}

void play(const std::string& hero, Image& sheet, int top) {
  PlayedGame game(std::filesystem::temp_directory_path() / "zrv_heroes", Window::Kind::offscreen);
  game.start_alone();
  ZrvMatch& match = game.match();
  ZrvActor& player = *match.get_actor(game.fighter().actor_id);
  player.place({-25.0, 0.0, 0.0}, {}, true);
  game.app.input().set_view(-PI / 2.0, 0.0);
  ZrvActor& caller = *match.spawn_human("caller", player.team);
  ZrvActor& enemy = *match.spawn_human("enemy", player.team == Team::red ? Team::blue : Team::red);
  caller.yaw = PI / 2.0;  // towards the player
  match.hero_sim.bind_selection(caller.actor_id, hero, {hero});
  match.hero_sim.summon(caller, match.tick + ZrvRules::PHONE_TICKS);
  caller.place({-60.0, 0.0, 0.0}, {}, true);
  auto& summon = match.hero_sim.summons.front();
  const int start = summon.start;
  std::size_t column = 0;
  while (column < MOMENTS.size()) {
    const bool fights = match.tick >= start + FIGHTS && match.tick < start + LEAVES;
    enemy.health = fights ? 100 : 0;
    enemy.place(STAGE + Vec3(0.3, 0.0, 2.0), {}, true);
    summon.body.feet = STAGE;
    if (match.tick >= start + LEAVES) summon.end = start + GONE;
    game.frame(ZrvRules::HZ);
    if (match.tick < start + MOMENTS[column]) continue;
    keep(game.window->picture(), sheet, static_cast<int>(column++) * WIDTH, top);
  }
}

int run(const char* file, const std::string& only) {
  std::vector<std::string> heroes(ZrvHeroCatalog::ORIGINAL_IDS.begin(), ZrvHeroCatalog::ORIGINAL_IDS.end());
  if (!only.empty()) heroes = {only};
  Image sheet(WIDTH * static_cast<int>(MOMENTS.size()), HEIGHT * static_cast<int>(heroes.size()));
  for (std::size_t i = 0; i < heroes.size(); ++i) play(heroes[i], sheet, HEIGHT * static_cast<int>(i));
  const std::vector<std::uint8_t> png = encode_png(sheet);
  return write_file(file, {reinterpret_cast<const char*>(png.data()), png.size()}) ? 0 : 1;
}

}  // namespace
}  // namespace zrv

int main(int count, char** words) {
  if (count < 2) return std::puts("zrv_heroes SHEET.png [HERO]"), 2;
  return zrv::run(words[1], count > 2 ? words[2] : "");
}
