#include "tools/match/player_totals.h"

#include <algorithm>
#include <cstdio>
#include <string>

#include "tools/match/surprises.h"

namespace zrv {

namespace {

constexpr int EARLY_SECONDS = 4;
constexpr std::size_t WORST_PLACES = 5;

double percent(int part, int whole) {
  return 100.0 * part / std::max(whole, 1);
}

}  // namespace

void PlayerTotals::play(const Content& content, const RunOptions& options, int number) {
  constexpr int FIRST_BOT = 9, BOTS = 80;
  const int seed = options.seed + number;
  ZrvMatch match(content, {.mode = options.mode, .map = options.map});
  match.bots.set_difficulty(options.difficulty);
  match.practice_clock = true;
  ZrvActor& own = *match.spawn_human("player", Team::red);
  match.next_actor_id = FIRST_BOT + seed * 7 % BOTS;
  match.fill_bots();
  AveragePlayer player(match, own.actor_id, *options.player, seed);
  Surprises surprises(match, player, own);
  const Connection events = match.confirmed_event.connect([&](const ConfirmedEvent& event) {
    if (const auto* shot = event.as<ShotEvent>()) {
      surprises.hear(*shot);
    } else if (const auto* kill = event.as<KillEvent>(); kill && kill->victim == own.actor_id) {
      const bool no_chance = surprises.end_life(*kill);
      ++deaths;
      helpless += no_chance;
      early += match.active_ticks <= EARLY_SECONDS * ZrvRules::HZ;
      places.add(own.position(), no_chance);
    }
  });
  while (!match.result && match.tick < options.to * ZrvRules::HZ) {
    if (own.alive()) match.submit(own.actor_id, player.act());
    match.step();
    surprises.look();
  }
  ++matches;
  kills += own.kills;
  won += match.mode == Mode::ffa ? match.result && match.result->winner_actor_id == own.actor_id
                                 : match.red_score > match.blue_score;
}

void PlayerTotals::add(const PlayerTotals& others) {
  for (int PlayerTotals::* count : {&PlayerTotals::matches, &PlayerTotals::won, &PlayerTotals::kills,
                                    &PlayerTotals::deaths, &PlayerTotals::helpless, &PlayerTotals::early})
    this->*count += others.*count;
}

void PlayerTotals::report(std::string_view where) const {
  const auto ratio = [](int part, int whole) { return static_cast<double>(part) / std::max(whole, 1); };
  std::printf(
      "%s: %d matches, %.0f %% won, %.1f %% dead within %d s of the start, %.2f kills a death; %.1f %% of %d "
      "deaths without a chance, %.2f a match\n",
      std::string(where).c_str(), matches, percent(won, matches), percent(early, matches), EARLY_SECONDS,
      ratio(kills, deaths), percent(helpless, deaths), deaths, ratio(helpless, matches));
  for (const DeathPlaces::Place& place : places.worst(WORST_PLACES))
    std::printf("  around %.0f %.0f %.0f: %.0f %% of the deaths, %.0f %% of those without a chance\n",
                place.at.x, place.at.y, place.at.z, percent(place.deaths, deaths),
                percent(place.helpless, helpless));
}

}  // namespace zrv
