// The screen after an online match: first what the server still checks, then what it has confirmed.
#include <algorithm>

#include "base/text.h"
#include "client/lobby/online_screens.h"
#include "client/menu/sponsor_card.h"
#include "client/menu/upkeep.h"
#include "engine/text/text_catalog.h"
#include "engine/ui/label.h"
#include "sim/match/match.h"
#include "sim/rules/cosmetics.h"

namespace zrv {

void OnlineScreens::remember(const ZrvMatch& match) {
  results_mode_ = match.mode;
  results_leaders_ = ffa_leaders(match);
}

// Nobody's name when it can't be told from here.
std::string OnlineScreens::top_gun(const MatchResult& result) const {
  const auto won = [&](const MatchLeader& leader) {
    return result.winner_actor_id > 0 ? leader.actor_id == result.winner_actor_id
                                      : leader.kills == result.red_score;
  };
  const auto found = std::ranges::find_if(results_leaders_, won);
  return found == results_leaders_.end() ? message("Top gun") : found->name;
}

std::string OnlineScreens::online_summary(const MatchResult& result) const {
  const ZrvTextCatalog& texts = services_.texts;
  if (result.reason == EndReason::cancelled) return message("Match cancelled · No match rewards");
  if (results_mode_ == Mode::ffa)
    return texts.message("Free For All · {winner} · {kills} kills",
                         {{"winner", top_gun(result)}, {"kills", result.red_score}});
  return texts.message(results_mode_ == Mode::tdm
                           ? "Team Deathmatch · {outcome} · RED {red} / BLUE {blue} kills"
                           : "{outcome} · RED {red} / BLUE {blue}",
                       {{"outcome", outcome_copy(texts, result.winner)},
                        {"red", result.red_score},
                        {"blue", result.blue_score}});
}

void OnlineScreens::add_results(Box& box) {
  box.add<Label>("Summary",
                 shown_.confirmed ? online_summary(flow_.result->match) : message("Verifying server result…"),
                 TextTier::section)
      .set_wrap(Wrap::words);
  if (shown_.confirmed) add_confirmed(box);
  box.add<ZrvSponsorCard>(services_, ZrvSponsorCard::Variant::strip);
  action(
      box, "Next match", [this] { play_.leave_results(true, input_type()); }, true);
  action(box, flow_.room ? "Room" : "Home", [this] { play_.leave_results(false, input_type()); });
  mark_way_back(frame_.button(box, "Main menu", [this] { navigator_.open("home"); }));
}

void OnlineScreens::add_confirmed(Box& box) {
  const ZrvTextCatalog& texts = services_.texts;
  const OnlineResult& result = *flow_.result;
  line(box, "Totals", [this, &texts] {
    if (!flow_.profile || flow_.profile_refreshing()) return message("Profile totals refreshing…");
    return texts.message("Profile total · {xp} XP · {credits} cosmetic credits",
                         {{"xp", flow_.profile->xp}, {"credits", flow_.profile->cosmetic_credits}});
  });
  const std::vector<RosterMember>& roster = result.match.roster;
  const auto bots = std::ranges::count(roster, true, &RosterMember::is_bot);
  box.add<Label>("Roster", texts.message("Result roster · Humans {humans} · BOTS {bots}",
                                         {{"humans", std::ssize(roster) - bots}, {"bots", bots}}))
      .set_wrap(Wrap::words);
  for (const OnlineResult::Nameplate& plate : result.nameplates) {
    const auto member = std::ranges::find(roster, plate.actor_id, &RosterMember::actor_id);
    if (member == roster.end() || member->is_bot) continue;
    std::string player =
        texts.message("{team} · Player {actor}",
                      {{"team", upper_case(std::string(text(member->team)))}, {"actor", plate.actor_id}});
    if (const auto tag = ZrvCosmeticLabels::label(plate.cosmetic_id); !tag.empty())
      player = texts.message("{player} · [{tag}]", {{"player", player}, {"tag", message(tag)}});
    box.add<Label>("Nameplate", player).set_wrap(Wrap::words);
  }
}

}  // namespace zrv
