#include "client/screens/practice_results.h"

#include "client/menu/fitting_grid.h"
#include "client/menu/hold_back.h"
#include "client/menu/sponsor_card.h"
#include "client/screens/home_columns.h"
#include "client/screens/match_outcome.h"
#include "client/screens/match_roster.h"
#include "engine/text/text_catalog.h"
#include "sim/match/match.h"

namespace zrv {

void PracticeResults::open(const ZrvMatch& match, const ZrvActor* own) {
  const ZrvTextCatalog& texts = services_.texts;
  const MatchOutcome outcome = outcome_on_the_spot(texts, match, own);
  std::string description = texts.message(ZrvModes::display_name(match.mode)) + " · " + outcome.score + "\n";
  if (own)
    description += texts.message("You · {kills} kills · {deaths} deaths · {rep} rep left",
                                 {{"kills", own->kills}, {"deaths", own->deaths}, {"rep", own->rep}}) +
                   "\n";
  description += texts.message("Practice vs labelled bots grants no online XP or credits.");
  // What he did comes first, also where there is little room: the buttons stand below it, always in reach.
  constexpr float SMALL_TITLE = 0.1f, LEAST_BUTTON = 155.0f;
  const HomeColumns columns = home_columns(frame_, frame_.shell(outcome.headline, description),
                                           {.title_height = SMALL_TITLE, .overview_first = true});
  columns.overview.add<MatchRoster>(services_, match, own);
  columns.actions.add<ZrvSponsorCard>(services_, ZrvSponsorCard::Variant::strip);
  auto& rail = frame_.footer().add<FittingGrid>("ResultsRail", LEAST_BUTTON, 3);
  rail.expand_x();
  frame_.button(rail, "Practice again", again_, true).grab_focus();
  frame_.button(rail, "Change mode", [this] { navigator_.open("practice_setup"); });
  mark_way_back(frame_.button(rail, "Home", [this] { navigator_.open("home"); }));
  for (Control* button : rail.controls()) button->expand_x();
  hold_back_presses(frame_.panel());
}

}  // namespace zrv
