// How the player's fighter is: the numbers behind the bars and rings of the HUD.
#pragma once

#include <string_view>

namespace zrv {

class ZrvActor;
class ZrvMatch;

struct Vitals {
  int life_id = 0;
  bool alive = false;
  int health = 0;
  int max_health = 0;
  float health_part = 0.0f;  // 0 to 1
  int armor = 0;
  int armor_cap = 100;
  bool mounted = false;
  float heat = 0.0f;  // of the mounted gun, 0 to 1
  bool locked = false;
  float cook_left = -1.0f;  // of the grenade's fuse, 0 to 1; below 0 when none is held
  float reload = -1.0f;     // how much is done, 0 to 1; below 0 when none runs
};

// `grenade_held`: the player holds the control for it, though the match may not know yet.
Vitals make_vitals(const ZrvMatch& match, const ZrvActor& fighter, bool grenade_held);

// What interact does to heavy weapons here: "MOUNT", "LEAVE", "DROP" or nothing.
std::string_view heavy_prompt(const ZrvMatch& match, const ZrvActor& fighter);

}  // namespace zrv
