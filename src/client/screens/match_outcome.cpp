#include "client/screens/match_outcome.h"

#include <algorithm>

#include "base/text.h"
#include "client/played/final_result.h"
#include "engine/text/text_catalog.h"
#include "sim/actor/actor.h"
#include "sim/match/match.h"

namespace zrv {
namespace {

MatchOutcome free_for_all(const ZrvTextCatalog& texts, const MatchResult& result, int local_actor_id) {
  const int winner = result.winner_actor_id;
  const bool won = winner > 0 && winner == local_actor_id;
  return {.headline = texts.message(winner == 0 ? "DRAW · NOBODY RAN IT"
                                    : won       ? "YOU RAN THE WHOLE BLOCK"
                                                : "SOMEBODY ELSE RAN IT"),
          .score = texts.message("Top {red} kills · Runner-up {blue}",
                                 {{"red", result.red_score}, {"blue", result.blue_score}}),
          .won = won};
}

std::string team_headline(const ZrvTextCatalog& texts, const MatchResult& result, std::string_view place,
                          bool won) {
  if (!won && result.winner == Team::none) return texts.message("DRAW");
  if (result.mode == Mode::tdm) return texts.message(won ? "YOUR CREW BODIED THEM" : "THEY BODIED YOUR CREW");
  if (won && place == "THE BLOCK") return texts.message("BLOCK SECURED");
  return texts.message(won ? "{place} SECURED" : "YOU GOT RAN OFF {place}", {{"place", place}});
}

}  // namespace

std::string outcome_copy(const ZrvTextCatalog& texts, Team winner) {
  if (winner == Team::none) return texts.message("DRAW");
  return texts.message("{team} WINS", {{"team", upper_case(std::string(text(winner)))}});
}

MatchOutcome mode_outcome(const ZrvTextCatalog& texts, const MatchResult& result, std::string_view place,
                          int local_actor_id, Team local_team) {
  if (result.mode == Mode::ffa) return free_for_all(texts, result, local_actor_id);
  const bool won = local_team != Team::none && local_team == result.winner;
  return {.headline = team_headline(texts, result, place, won),
          .score = texts.message(result.mode == Mode::tdm ? "{outcome} · RED {red} kills / BLUE {blue} kills"
                                                          : "{outcome} · RED {red} / BLUE {blue}",
                                 {{"outcome", outcome_copy(texts, result.winner)},
                                  {"red", result.red_score},
                                  {"blue", result.blue_score}}),
          .won = won};
}

MatchOutcome outcome_on_the_spot(const ZrvTextCatalog& texts, const ZrvMatch& match, const ZrvActor* own) {
  return mode_outcome(texts, final_result(match), match.arena.map().place_name, own ? own->actor_id : 0,
                      own ? own->team : Team::none);
}

std::vector<MatchLeader> ffa_leaders(const ZrvMatch& match) {
  std::vector<MatchLeader> leaders;
  for (const auto& actor : match.actors)
    if (actor->homie_owner == 0)
      leaders.push_back({.name = actor->shown_name(), .kills = actor->kills, .actor_id = actor->actor_id});
  std::ranges::stable_sort(leaders, std::greater(), &MatchLeader::kills);
  return leaders;
}

}  // namespace zrv
