#include "tools/match/player_totals.h"

#include <algorithm>
#include <cstdio>
#include <string>

namespace zrv {

namespace {

constexpr int PAUSE = 3 * ZrvRules::HZ;  // after it an attack is over
constexpr int AT_ONCE = 9;               // ticks
constexpr int SOON = 18;
constexpr int RETURNED = 5 * ZrvRules::HZ;
constexpr double ASIDE = 1.3;  // radians from where he looks; the screen ends before

}  // namespace

void PlayerTotals::note_shot(const ZrvMatch& match, const AveragePlayer& player, const ZrvActor& own,
                             const ZrvActor& shooter) {
  if (match.tick - attack_.last_tick > PAUSE) {
    const Vec3 way = shooter.position() - own.position();
    const Vec3 eye = own.position() + UP * ZrvHeavy::eye_height(own);
    attack_ = {
        .first_tick = match.tick,
        .from_behind = std::abs(wrap_angle(std::atan2(-way.x, -way.z) - own.yaw)) > ASIDE,
        .unseen = !match.arena.visible_between(eye, shooter.position() + UP * ZrvHeavy::eye_height(shooter)),
        .unmet = player.acquainted(shooter.actor_id) < 15,
        .busy = player.busy()};
  }
  attack_.last_tick = match.tick;
}

void PlayerTotals::note_death(const ZrvActor& own, const KillEvent& kill, int tick) {
  const bool shot = tick - attack_.last_tick <= PAUSE;
  const int took = shot ? tick - attack_.first_tick : 0;
  const bool is_sudden = took <= AT_ONCE && !attack_.busy && (!shot || attack_.unmet);
  const bool is_behind = shot && attack_.from_behind && took < SOON;
  const bool is_unseen = shot && attack_.unseen && took < SOON && kill.cause <= Cause::mounted;
  const bool is_fresh = own.life_id > 1 && tick - own.spawn_tick < RETURNED && took <= AT_ONCE;
  sudden += is_sudden, behind += is_behind, unseen += is_unseen, fresh += is_fresh;
  helpless += is_sudden || is_behind || is_unseen || is_fresh;
  ++deaths;
  attack_ = {};
}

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
  attack_ = {};
  const Connection events = match.confirmed_event.connect([&](const ConfirmedEvent& event) {
    if (const auto* shot = event.as<ShotEvent>()) {
      const ZrvActor* shooter = match.get_actor(shot->actor_id);
      if (!shooter || std::ranges::find(shot->hits, own.actor_id) == shot->hits.end()) return;
      note_shot(match, player, own, *shooter);
      player.hurt_by(*shooter);
    } else if (const auto* kill = event.as<KillEvent>(); kill && kill->victim == own.actor_id) {
      note_death(own, *kill, match.tick);
    }
  });
  while (!match.result) {
    if (own.alive()) match.submit(own.actor_id, player.act());
    match.step();
  }
  ++matches;
  kills += own.kills;
  won +=
      mode == Mode::ffa ? match.result->winner_actor_id == own.actor_id : match.red_score > match.blue_score;
}

void PlayerTotals::add(const PlayerTotals& others) {
  for (int PlayerTotals::*count : {&PlayerTotals::matches, &PlayerTotals::won, &PlayerTotals::kills,
                                   &PlayerTotals::deaths, &PlayerTotals::sudden, &PlayerTotals::behind,
                                   &PlayerTotals::unseen, &PlayerTotals::fresh, &PlayerTotals::helpless})
    this->*count += others.*count;
}

void PlayerTotals::report(std::string_view where) const {
  const auto share = [](int part, int whole) { return 100.0 * part / std::max(whole, 1); };
  std::printf(
      "%s: %d matches, %.0f %% won, %.2f kills a death; %.0f %% of %d deaths without a chance: "
      "sudden %.0f %%, from behind %.0f %%, out of sight %.0f %%, just back %.0f %%\n",
      std::string(where).c_str(), matches, share(won, matches),
      static_cast<double>(kills) / std::max(deaths, 1), share(helpless, deaths), deaths,
      share(sudden, deaths), share(behind, deaths), share(unseen, deaths), share(fresh, deaths));
}

}  // namespace zrv
