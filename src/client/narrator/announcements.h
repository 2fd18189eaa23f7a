// What the announcer can be asked for, and what counts more when much happens at once.
#pragma once

#include <string>
#include <string_view>

namespace zrv {

struct Announcement {
  std::string_view event;
  int priority = 1;          // a higher one cuts a lower one short
  int cooldown_ms = 8000;    // until it may be asked for again
  std::string_view caption;  // while no line is written for it
};

// Every other event has the plain values above.
// clang-format off
inline constexpr Announcement ANNOUNCEMENTS[] = {
    // event            prio  cooldown
    {"win",               10,    0},
    {"lose",              10,    0},
    {"draw",              10,    0, "A draw. Nobody owns the block."},
    {"driveby_theirs",     8, 8000, "Enemy drive-by! Get off the street!"},
    {"killstreak_10",      7, 8000},
    {"snitch_theirs",      7, 8000, "Somebody snitched! They can see us!"},
    {"revenge",            6, 8000},
    {"homies_theirs",      6, 8000, "Enemy homies on the block!"},
    {"driveby_ours",       6, 8000, "Our drive-by is rolling out!"},
    {"killstreak_5",       6, 8000},
    {"shoes_pickup",       5, 8000},
    {"dual_pickup",        5, 8000},
    {"grenade_kill",       5, 8000},
    {"snitch_ours",        5, 8000, "Our snitch is talking! Check your map!"},
    {"homies_ours",        5, 8000, "Our homies are pulling up!"},
    {"multikill_3",        5, 5000},
    {"rpg_pickup",         5, 8000},
    {"heavy_pickup",       5, 8000},
    {"low_time",           5,    0},
    {"match_start",        5,    0},
    {"multikill_2",        4, 5000},
    {"first_blood",        4,    0},
    {"capture_lost",       4, 6000},
    {"capture",            3, 6000},
    {"lead_taken",         2, 8000, "We took the lead!"},
    {"lead_lost",          2, 8000, "They took the lead!"},
    {"ready_snitch",       1, 8000, "Your snitch is ready. Make the call."},
    {"ready_homies",       1, 8000, "Your homies are ready. Call them in."},
    {"ready_driveby",      1, 8000, "Your drive-by is ready."},
};
// clang-format on

// An event may be asked for by other names. One without is its own.
std::string_view event_for(std::string_view id);

// A line as players read it: without stage directions ("[laughs]").
std::string strip_tags(std::string_view line);
// Swear words keep their first letter only.
std::string mask(std::string caption);

}  // namespace zrv
