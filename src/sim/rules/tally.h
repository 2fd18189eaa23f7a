// What a fighter has done and what he has left. Clients are told it as it is.
#pragma once

#include <string>

#include "sim/rules/call_ins.h"
#include "sim/rules/hands.h"
#include "sim/rules/throwables.h"

namespace zrv {

struct Tally {
  int kills = 0;
  int deaths = 0;
  int streak = 0;
  int streak_used = 0;
  int rep = 0;
  int captures = 0;
  int brox_kills = 0;
  int brox_assists = 0;
  int firefighter_defeats = 0;

  int armor = 0;
  int grenades = 2;  // free ones and bought ones
  int molotovs = 2;
  Throwable throwable = Throwable::grenade;
  int medkits = 0;

  int phone_until = 0;
  CallIn phone_call = CallIn::none;
  std::string hero_id;
  ViewMode view_mode = ViewMode::first_person;
};

// The member that counts each kind of throwable.
inline constexpr Table<Throwable, int Tally::*> CARRIED{{&Tally::grenades, &Tally::molotovs}};

}  // namespace zrv
