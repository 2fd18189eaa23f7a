// The screen after an online match: first what the server still checks, then what it has confirmed.
#include <algorithm>

#include "base/features.h"
#include "base/text.h"
#include "client/lobby/online_screens.h"
#include "client/menu/fitting_grid.h"
#include "client/menu/hold_back.h"
#include "client/menu/sponsor_card.h"
#include "client/menu/upkeep.h"
#include "client/people/name_labels.h"
#include "engine/text/text_catalog.h"
#include "engine/ui/label.h"
#include "sim/match/match.h"

namespace zrv {
namespace {

constexpr float RAIL_BUTTON_WIDTH = 155.0f;

}  // namespace

void OnlineScreens::remember(const ZrvMatch& match) {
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
  if (result.mode == Mode::ffa)
    return texts.message("Free For All · {winner} · {kills} kills",
                         {{"winner", top_gun(result)}, {"kills", result.red_score}});
  return texts.message(result.mode == Mode::tdm
                           ? "Team Deathmatch · {outcome} · RED {red} / BLUE {blue} kills"
                           : "{outcome} · RED {red} / BLUE {blue}",
                       {{"outcome", outcome_copy(texts, result.winner)},
                        {"red", result.red_score},
                        {"blue", result.blue_score}});
}

// The confirmation may come late: the buttons stand where it moves nothing.
void OnlineScreens::add_results(Box& box) {
  line(box, "Summary", [this] {
    return flow_.result_confirmed() ? online_summary(flow_.result->match)
                                    : message("Verifying server result…");
  }).apply_text(TextTier::section);
  auto& details = box.add<VBox>("Details");
  details.add<Upkeep>([this, &details] {
    if (details.controls().empty() && flow_.result_confirmed()) add_confirmed(details);
    details.show(!details.controls().empty());
  });
  box.add<ZrvSponsorCard>(services_, ZrvSponsorCard::Variant::strip);
  auto& offers = box.add<VBox>("Offers");
  offers.add<Upkeep>([this, &offers] {
    const bool offered = flow_.result_confirmed() && !services_.features.brox_demo;
    if (offers.controls().empty() && offered) offers_.add_controls(offers, *flow_.result);
    offers.show(!offers.controls().empty());
  });
  auto& rail = frame_.footer().add<FittingGrid>("ResultsRail", RAIL_BUTTON_WIDTH, 3);
  rail.expand_x();
  action(rail, "Next match", [this] { leave_results(true); }, true);
  mark_way_back(action(rail, flow_.room ? "Room" : "Home", [this] { leave_results(false); }));
  frame_.button(rail, "Main menu", [this] { navigator_.open("home"); });
  for (Control* button : rail.controls()) button->expand_x();
  hold_back_presses(frame_.panel());
}

void OnlineScreens::leave_results(bool next_match) {
  parts_.offers.leave_results();
  play_.leave_results(next_match, input_type());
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
    const std::string player =
        texts.message("{team} · Player {actor}",
                      {{"team", upper_case(std::string(text(member->team)))}, {"actor", plate.actor_id}});
    box.add<Label>("Nameplate", with_nameplate_tag(texts, player, plate.cosmetic_id)).set_wrap(Wrap::words);
  }
}

}  // namespace zrv
