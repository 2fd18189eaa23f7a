#include "client/hud/call_status.h"

#include <algorithm>

#include "client/hud/countdown.h"
#include "client/menu/colors.h"
#include "sim/match/match.h"

namespace zrv {
namespace {

float part_of(int ticks, CallIn kind) {
  return std::clamp(static_cast<float>(ticks) / static_cast<float>(ZrvRules::row(kind).duration_ticks), 0.0f,
                    1.0f);
}

void add_snitches(const ZrvMatch& match, const ZrvActor& fighter, std::vector<CallStatusRow>& rows) {
  const Side own = match.side(fighter);
  int enemies_until = 0;
  for (const auto& [side, until] : match.snitch_until)
    if (side != own) enemies_until = std::max(enemies_until, until);
  if (const int left = match.snitch_tick(own) - match.tick; left > 0)
    rows.push_back({"SNITCH TALKING · ENEMIES ON YOUR MAP  " + std::to_string(seconds_left(left)),
                    Color::hex(0xff5a4a), part_of(left, CallIn::snitch), false});
  if (const int left = enemies_until - match.tick; left > 0)
    rows.push_back({"YOU GOT SNITCHED ON · THEY SEE YOU  " + std::to_string(seconds_left(left)),
                    Color::hex(0xff7a1a), part_of(left, CallIn::snitch), true});
}

void add_homies(const ZrvMatch& match, const ZrvActor& fighter, std::vector<CallStatusRow>& rows) {
  const auto homie = std::ranges::find_if(match.actors, [&](const auto& actor) {
    return actor->alive() && actor->homie_owner == fighter.actor_id;
  });
  if (homie == match.actors.end()) return;
  const int left = (*homie)->expire_tick - match.tick;
  const bool arriving = match.tick < (*homie)->spawn_tick + ZrvRules::PHONE_TICKS;
  rows.push_back(
      {arriving ? "HOMIES PULLING UP…" : "HOMIES ROLLING WITH YOU  " + std::to_string(seconds_left(left)),
       Color::hex(0x7dff7a), part_of(left, CallIn::homies), false});
}

void add_cars(const ZrvMatch& match, const ZrvActor& fighter, std::vector<CallStatusRow>& rows) {
  for (const DrivebyCar& car : match.drivebys) {
    if (match.tick < car.start_tick) continue;
    const int left = car.end_tick - match.tick;
    if (match.car_friendly(car, fighter))
      rows.push_back({"YOUR DRIVE-BY IS ROLLING  " + std::to_string(seconds_left(left)), ZrvHudWidgets::GOLD,
                      part_of(left, CallIn::driveby), false});
    else
      rows.push_back(
          {"DRIVE-BY! GET OFF THE STREET", Color::hex(0xff4a3a), part_of(left, CallIn::driveby), true});
  }
}

}  // namespace

std::vector<CallStatusRow> call_status_rows(const ZrvMatch& match, const ZrvActor& fighter) {
  std::vector<CallStatusRow> rows;
  add_snitches(match, fighter, rows);
  add_homies(match, fighter, rows);
  add_cars(match, fighter, rows);
  std::stable_partition(rows.begin(), rows.end(), [](const CallStatusRow& row) { return row.hostile; });
  return rows;
}

}  // namespace zrv
