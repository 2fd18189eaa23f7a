#include "client/screens/match_roster.h"

#include <algorithm>
#include <string>
#include <string_view>
#include <tuple>
#include <utility>
#include <vector>

#include "client/menu/team_shape.h"
#include "client/people/name_labels.h"
#include "engine/text/text_catalog.h"
#include "engine/ui/label.h"
#include "engine/ui/ui_root.h"
#include "sim/match/match.h"

namespace zrv {
namespace {

constexpr std::array<std::string_view, 3> TITLES{"Kills", "Deaths", "Captures"};

std::array<int, 3> done_by(const ZrvActor& actor) {
  return {actor.kills, actor.deaths, actor.captures};
}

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
    : VBox("MatchRoster"),
      sides_(ZrvModes::has_teams(match.mode)),
      heading_(services.texts.message("Player")) {
  const std::size_t columns = ZrvModes::has_zones(match.mode) ? 3 : 2;
  for (std::size_t i = 0; i < columns; ++i) titles_.push_back(services.texts.message(TITLES[i]));
  for (const ZrvActor* actor : ranked(match))
    rows_.push_back({actor->actor_id, actor->team,
                     actor_tagged_label(services.texts, match, *actor, actor == own), done_by(*actor),
                     actor == own});
}

void MatchRoster::count(const ZrvMatch& match) {
  bool changed = false;
  for (Row& row : rows_) {
    const ZrvActor* actor = match.get_actor(row.actor_id);
    if (!actor) continue;
    const auto now = done_by(*actor);
    changed |= std::exchange(row.counts, now) != now;
  }
  if (changed) build();
}

void MatchRoster::on_ready() {
  build();
  hear(ui()->resized, [this] { build(); });
}

void MatchRoster::add_name(Control& box, const Row& row) const {
  auto& player = box.add<HBox>("Player");
  player.expand_x();
  if (sides_) player.add<ZrvTeamShape>("Side", row.team).set_align(Align::fill, Align::centre);
  auto& name = player.add<Label>("Name", row.name);
  name.set_wrap(Wrap::words);
  name.expand_x();
  if (row.own) name.set_text_color(Theme::GOLD);
}

void MatchRoster::build() {
  constexpr float ROOM = 480.0f;
  drop_children();
  const bool narrow = ui()->safe_area().size.x < ROOM * text_scale();
  set_gap(Look::separation, 4.0f);
  if (narrow) {
    for (const Row& row : rows_) {
      add_name(*this, row);
      std::string counts;
      for (std::size_t i = 0; i < titles_.size(); ++i)
        counts += (i == 0 ? "" : " · ") + titles_[i] + " " + std::to_string(row.counts[i]);
      add<Label>("Count", counts, TextTier::metadata).set_wrap(Wrap::words);
    }
    return;
  }
  auto& grid = add<Grid>("Columns", static_cast<int>(titles_.size()) + 1);
  grid.set_gap(Look::h_separation, 24.0f);
  grid.set_gap(Look::v_separation, 4.0f);
  grid.add<Label>("Heading", heading_, TextTier::metadata);
  for (const std::string& title : titles_)
    grid.add<Label>("Heading", title, TextTier::metadata).set_text_align(Align::end);
  for (const Row& row : rows_) {
    add_name(grid, row);
    for (std::size_t i = 0; i < titles_.size(); ++i) {
      auto& count = grid.add<Label>("Count", std::to_string(row.counts[i]));
      count.set_text_align(Align::end);
      // Heard alone, a number belongs to nobody.
      count.notes.accessible_name = row.name + " · " + titles_[i] + " " + count.text();
      if (row.own) count.set_text_color(Theme::GOLD);
    }
  }
}

}  // namespace zrv
