#include "client/lobby/room_roster.h"

#include "base/text.h"
#include "client/menu/team_shape.h"
#include "client/menu/ui_theme.h"
#include "engine/text/text_catalog.h"
#include "engine/ui/label.h"
#include "engine/ui/ui_root.h"
#include "sim/rules/rules.h"

namespace zrv {
namespace {

constexpr int SEATS = 4;  // of a team
constexpr float GAP = 16.0f;

}  // namespace

ZrvRoomRoster::ZrvRoomRoster(const Services& services)
    : VBox("RoomRoster"),
      services_(services),
      summary_(&add<Label>("Summary", "", TextTier::section)),
      teams_(&add<Grid>("Teams", 2)),
      members_{&add_team(Team::red), &add_team(Team::blue)} {
  summary_->set_wrap(Wrap::words);
  teams_->track_touch_gap(Look::h_separation, GAP);
}

void ZrvRoomRoster::on_ready() {
  const auto reflow = [this] { teams_->set_columns(ZrvUiTheme::menu_columns(ui()->safe_area().size)); };
  hear(ui()->resized, reflow);
  reflow();
}

Label& ZrvRoomRoster::add_team(Team team) {
  auto& column = teams_->add<VBox>(team == Team::red ? "Red" : "Blue");
  column.expand_x();
  auto& heading = column.add<HBox>("Heading");
  heading.add<ZrvTeamShape>("Shape", team);
  heading.add<Label>(
      "Title", services_.texts.message("{team} · 4 seats", {{"team", upper_case(std::string(text(team)))}}),
      TextTier::section);
  auto& members = column.add<Label>("Members");
  members.set_wrap(Wrap::words);
  return members;
}

void ZrvRoomRoster::bind(const Room& room, const std::function<std::string(const std::string&)>& label_for) {
  const ZrvTextCatalog& texts = services_.texts;
  summary_->set_text(
      texts.message("CODE: {code} · Bots {state}",
                    {{"code", room.join_code}, {"state", texts.message(room.bot_fill ? "on" : "off")}}));
  for (const Team team : {Team::red, Team::blue}) {
    std::string lines;
    int seats = 0;
    const auto add_line = [&](const std::string& line) {
      lines += (lines.empty() ? "" : "\n") + line;
      ++seats;
    };
    for (const RoomMember& member : room.members)
      if (member.team == team)
        add_line(
            texts.message("{player} · {ready} · {presence}",
                          {{"player", label_for(member.player_id)},
                           {"ready", texts.message(member.ready ? "Ready" : "Not ready")},
                           {"presence", texts.message(member.connected ? "Connected" : "Disconnected")}}));
    while (seats < SEATS)
      add_line(texts.message(room.bot_fill ? "Open seat · labeled BOT at start" : "Open human seat"));
    members_[team == Team::red ? 0 : 1]->set_text(lines);
  }
}

}  // namespace zrv
