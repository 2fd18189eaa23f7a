// How each gun is put together.
#pragma once

#include "assets/weapons/gunsmith.h"

namespace zrv::assets {

void service_pistol(Gunsmith& g);
void hand_cannon(Gunsmith& g);
void machine_pistol(Gunsmith& g);

void old_rifle(Gunsmith& g);
void carbine(Gunsmith& g);
void battle_rifle(Gunsmith& g);

void sawn_off(Gunsmith& g);
void pump_gun(Gunsmith& g);
void street_sweeper(Gunsmith& g);

}  // namespace zrv::assets
