#include "client/narrator/match_director.h"

#include <algorithm>
#include <utility>

#include "client/played/final_result.h"
#include "client/quality/frame_profile.h"
#include "sim/match/match.h"

namespace zrv {
namespace {

constexpr std::int64_t IN_A_ROW_MS = 4500;

std::string_view outcome_for(const ZrvActor& fighter, const ZrvMatch& match) {
  const MatchResult result = final_result(match);
  if (match.mode == Mode::ffa)
    return result.winner_actor_id == 0 ? "draw" : result.winner_actor_id == fighter.actor_id ? "win" : "lose";
  return result.winner == Team::none ? "draw" : result.winner == fighter.team ? "win" : "lose";
}

}  // namespace

ZrvMatchDirector::ZrvMatchDirector(const Services& services, PlayedMatch& played, ZrvNarrator& announcer)
    : Node("MatchDirector"),
      narrator(announcer),
      services_(services),
      played_(played),
      stinger_(services.mixer, nullptr, {.volume_db = -6.0f}) {
  narrator.clear();
  hear(played.confirmed_event(), [this](const ConfirmedEvent& event) { present(event); });
}

void ZrvMatchDirector::tell(const MatchNews& news) {
  if (!news.line.empty()) narrator.say(news.line);
  if (!news.banner.empty()) banner.emit(news.banner, news.color);
  if (news.stinger.empty()) return;
  stinger_.sound = services_.sounds.load_sound(std::string(news.stinger));
  stinger_.play();
}

std::string ZrvMatchDirector::actor_name(int actor_id) const {
  if (actor_id <= 0) return "The street";
  const ZrvActor* own = played_.fighter();
  if (own && own->actor_id == actor_id) return "You";
  const ZrvActor* actor = played_.match().get_actor(actor_id);
  if (!actor) return "Player " + std::to_string(actor_id);
  return (actor->homie_owner > 0 ? "Homie " : "") + actor->shown_name();
}

// The team as it is shown: nobody's where everybody fights for himself, and teams only say where somebody
// begins.
Team ZrvMatchDirector::shown_team(Team team) const {
  return ZrvModes::has_teams(played_.match().mode) ? team : Team::none;
}

// --- What has happened

void ZrvMatchDirector::present(const ConfirmedEvent& event) {
  const ZrvActor* own = played_.fighter();
  const Team team = own ? own->team : Team::red;
  if (const auto* death = event.as<KillEvent>())
    kill(*death);
  else if (const auto* call = event.as<CallInEvent>())
    call_in(*call);
  else if (const auto* capture = event.as<CaptureEvent>())
    tell(capture_news(*capture, team, played_.match().arena.map()));
  else if (const auto* pickup = event.as<PickupEvent>(); pickup && own && pickup->actor_id == own->actor_id)
    tell(pickup_news(pickup->item));
}

void ZrvMatchDirector::kill(const KillEvent& kill) {
  const ZrvMatch& match = played_.match();
  const ZrvActor* own = played_.fighter();
  const ZrvActor* killer = match.get_actor(kill.killer);
  const ZrvActor* victim = match.get_actor(kill.victim);
  const int own_id = own ? own->actor_id : 0;
  const bool by_player = own && kill.killer == own_id, of_player = own && kill.victim == own_id;
  const ZrvCosmetics& cosmetics = match.content.cosmetics;
  const auto side = [&](const ZrvActor* one) { return one ? shown_team(one->team) : Team::none; };
  feed.emit({FeedEntry::Kill{.killer = actor_name(kill.killer),
                             .killer_team = side(killer),
                             .victim = actor_name(kill.victim),
                             .victim_team = side(victim),
                             .cause = kill.cause,
                             .tag = killer ? cosmetics.tag_text(killer->look_cosmetics) : "",
                             .taunt = killer ? cosmetics.emote_text(killer->look_cosmetics) : ""},
             by_player || of_player, of_player});
  if (kill.killer > 0 && !std::exchange(first_blood_, true)) narrator.say("first_blood");
  if (by_player) own_kill(kill);
  if (!of_player) return;
  recent_kills_.clear();
  streak_ = 0;
  if (kill.killer > 0) last_killer_ = kill.killer;
}

void ZrvMatchDirector::own_kill(const KillEvent& kill) {
  const std::int64_t now = services_.clock.ms();
  std::erase_if(recent_kills_, [now](std::int64_t then) { return now - then >= IN_A_ROW_MS; });
  recent_kills_.push_back(now);
  // A kill that the streak doesn't count, such as a homie or one by a car, must not be praised as the one
  // before.
  const bool counts = std::exchange(streak_, kill.streak) < kill.streak;
  MatchNews news = kill_news({.cause = kill.cause,
                              .streak = counts ? kill.streak : 0,
                              .in_a_row = recent_kills_.size(),
                              .payback = kill.victim == last_killer_},
                             played_.match().arena.map());
  news.stinger = "kill_confirm";
  tell(news);
  if (kill.victim == last_killer_) last_killer_ = 0;
}

void ZrvMatchDirector::call_in(const CallInEvent& call) {
  const ZrvMatch& match = played_.match();
  const ZrvActor* own = played_.fighter();
  const bool by_player = own && call.actor_id == own->actor_id;
  const Team team = own ? own->team : Team::red;
  const bool ours = by_player || shown_team(call.team) == team;
  tell(call_news(call.call, ours, team, match.arena.map()));
  feed.emit({FeedEntry::Call{call.call, actor_name(call.actor_id), shown_team(call.team)}, by_player});
}

// --- How the match stands

void ZrvMatchDirector::on_frame(double /*seconds*/) {
  const auto measured = services_.profile.measure("director");
  const ZrvActor* fighter = played_.fighter();
  if (!fighter) return;
  if (played_.match().phase == Phase::active) {
    watch_start();
    watch_lead(*fighter);
    watch_clock();
    watch_calls(*fighter);
  }
  if (played_.match().phase == Phase::finishing) watch_end(*fighter);
}

void ZrvMatchDirector::watch_start() {
  const ZrvMatch& match = played_.match();
  if (std::exchange(started_, true)) return;
  // Online players may come late.
  first_blood_ |= std::ranges::any_of(match.actors, [](const auto& actor) { return actor->kills > 0; });
  tell(start_news(match.mode, match.arena.map()));
}

// A lead says little before somebody has ten points.
void ZrvMatchDirector::watch_lead(const ZrvActor& fighter) {
  constexpr int WORTH_TELLING = 10;
  const ZrvMatch& match = played_.match();
  const Team leader = ZrvModes::leader(match.red_score, match.blue_score);
  if (!ZrvModes::has_teams(match.mode) || leader == Team::none) return;
  const int lead = leader == fighter.team ? 1 : -1;
  if (std::exchange(last_lead_, lead) == lead) return;
  if (std::max(match.red_score, match.blue_score) >= WORTH_TELLING)
    narrator.say(lead > 0 ? "lead_taken" : "lead_lost");
}

void ZrvMatchDirector::watch_clock() {
  constexpr int MINUTE = 60 * ZrvRules::HZ, TOO_LATE = 5 * ZrvRules::HZ;
  const ZrvMatch& match = played_.match();
  const int left = ZrvModes::duration_ticks(match.mode) - match.active_ticks;
  if (left > MINUTE || std::exchange(minute_warned_, true)) return;
  if (left > MINUTE - TOO_LATE) tell({"low_time", "ONE MINUTE LEFT"});
}

void ZrvMatchDirector::watch_calls(const ZrvActor& fighter) {
  for (const CallIn kind : {CallIn::snitch, CallIn::homies, CallIn::driveby, CallIn::hero}) {
    const int mask = ZrvRules::call_in_mask(kind);
    const bool ready = fighter.alive() &&
                       ZrvRules::call_in_ready(fighter.streak, fighter.streak_used, kind) &&
                       (kind != CallIn::hero || played_.match().hero_sim.can_summon(&fighter));
    const bool announced = (ready_calls_ & mask) != 0;
    ready_calls_ = ready ? ready_calls_ | mask : ready_calls_ & ~mask;
    if (ready == announced) continue;
    const std::string line = "ready_" + std::string(text(kind));
    if (ready)
      tell({line, kind == CallIn::hero ? "10-KILL HERO READY" : ""});
    else
      narrator.take_back(line);
  }
}

void ZrvMatchDirector::watch_end(const ZrvActor& fighter) {
  if (std::exchange(finished_, true)) return;
  narrator.clear();  // what waits its turn would follow on the results
  const std::string_view outcome = outcome_for(fighter, played_.match());
  tell({.line = std::string(outcome),
        .stinger = outcome == "win"    ? "victory"
                   : outcome == "lose" ? "defeat"
                                       : ""});
}

// Whoever leaves a match wants to hear no more of it. After a whole one the last word may be finished.
void ZrvMatchDirector::on_leave() {
  if (!finished_) narrator.clear();
}

}  // namespace zrv
