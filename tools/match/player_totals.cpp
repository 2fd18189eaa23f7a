#include "tools/match/player_totals.h"

#include <algorithm>
#include <cstdio>
#include <string>

#include "tools/match/surprises.h"

namespace zrv {

void PlayerTotals::play(const Content& content, std::string_view map, Mode mode, Difficulty difficulty,
                        PlayerSkill skill, int number) {
  constexpr int FIRST_BOT = 9, BOTS = 80;
  ZrvMatch match(content, {.mode = mode, .map = std::string(map)});
  match.bots.set_difficulty(difficulty);
  match.practice_clock = true;
  ZrvActor& own = *match.spawn_human("player", Team::red);
  match.next_actor_id = FIRST_BOT + number * 7 % BOTS;
  match.fill_bots();
  AveragePlayer player(match, own.actor_id, skill, number);
  Surprises surprises(match, player, own);
  const Connection events = match.confirmed_event.connect([&](const ConfirmedEvent& event) {
    if (const auto* shot = event.as<ShotEvent>()) {
      surprises.hear(*shot);
    } else if (const auto* kill = event.as<KillEvent>(); kill && kill->victim == own.actor_id) {
      ++deaths;
      helpless += surprises.end_life(*kill);
    }
  });
  while (!match.result) {
    if (own.alive()) match.submit(own.actor_id, player.act());
    match.step();
    surprises.look();
  }
  ++matches;
  kills += own.kills;
  won +=
      mode == Mode::ffa ? match.result->winner_actor_id == own.actor_id : match.red_score > match.blue_score;
}

void PlayerTotals::add(const PlayerTotals& others) {
  for (int PlayerTotals::*count : {&PlayerTotals::matches, &PlayerTotals::won, &PlayerTotals::kills,
                                   &PlayerTotals::deaths, &PlayerTotals::helpless})
    this->*count += others.*count;
}

void PlayerTotals::report(std::string_view where) const {
  const auto share = [](int part, int whole) { return static_cast<double>(part) / std::max(whole, 1); };
  std::printf(
      "%s: %d matches, %.0f %% won, %.2f kills a death; %.1f %% of %d deaths without a chance, %.2f a "
      "match\n",
      std::string(where).c_str(), matches, 100.0 * share(won, matches), share(kills, deaths),
      100.0 * share(helpless, deaths), deaths, share(helpless, matches));
}

}  // namespace zrv
