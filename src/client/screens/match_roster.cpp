#include "client/screens/match_roster.h"

#include <algorithm>
#include <string>
#include <string_view>
#include <tuple>
#include <vector>

#include "client/menu/team_shape.h"
#include "client/people/name_labels.h"
#include "engine/text/text_catalog.h"
#include "engine/ui/label.h"

namespace zrv {
namespace {

struct Column {
  std::string_view title;
  int ZrvActor::*value;
};
constexpr Column COLUMNS[] = {
    {"Kills", &ZrvActor::kills}, {"Deaths", &ZrvActor::deaths}, {"Captures", &ZrvActor::captures}};

std::vector<const ZrvActor*> ranked(const ZrvMatch& match) {
  std::vector<const ZrvActor*> all;
  for (const auto& actor : match.actors) all.push_back(actor.get());
  const bool sides = ZrvModes::has_teams(match.mode);
  std::ranges::stable_sort(all, {}, [&](const ZrvActor* actor) {
    return std::tuple(sides ? actor->team : Team::red, -actor->kills, actor->deaths);
  });
  return all;
}

}  // namespace

MatchRoster::MatchRoster(const Services& services, const ZrvMatch& match, const ZrvActor* own)
    : Grid("MatchRoster", 1) {
  const ZrvTextCatalog& texts = services.texts;
  const std::size_t columns = ZrvModes::has_zones(match.mode) ? 3 : 2;
  set_columns(static_cast<int>(columns) + 1);
  set_gap(Look::h_separation, 24.0f);
  set_gap(Look::v_separation, 4.0f);
  add<Label>("Heading", texts.message("Player"), TextTier::metadata);
  for (std::size_t i = 0; i < columns; ++i)
    add<Label>("Heading", texts.message(COLUMNS[i].title), TextTier::metadata).set_text_align(Align::end);
  for (const ZrvActor* actor : ranked(match)) {
    auto& player = add<HBox>("Player");
    player.expand_x();
    if (ZrvModes::has_teams(match.mode))
      player.add<ZrvTeamShape>("Side", actor->team).set_align(Align::fill, Align::centre);
    auto& name = player.add<Label>("Name", actor_public_label(texts, match.mode, *actor, actor == own));
    name.set_wrap(Wrap::words);
    name.expand_x();
    if (actor == own) name.set_text_color(Theme::GOLD);
    for (std::size_t i = 0; i < columns; ++i) {
      auto& count = add<Label>("Count", std::to_string(actor->*COLUMNS[i].value));
      count.set_text_align(Align::end);
      if (actor == own) count.set_text_color(Theme::GOLD);
    }
  }
}

}  // namespace zrv
