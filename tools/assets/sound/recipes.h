// Every sound of the game by the id it is looked up with. Each recipe gives the finished timbre; the table
// in catalogue.cpp says how loud it becomes.
#pragma once

#include "assets/sound/samples.h"

namespace zrv::assets {

// guns.cpp
Samples rifle(unsigned take);
Samples sidearm(unsigned take);
Samples close_gun();
Samples shotgun_blast(unsigned take);
Samples mounted_mg_fire();
Samples belt_mg_fire();
Samples driveby_burst();

// blasts.cpp
Samples explosion(unsigned take);
Samples rocket_launch();
Samples mg_overheat();
Samples impact_concrete(unsigned take);

// handling.cpp
Samples grenade_pin();
Samples grenade_throw();
Samples turret_mount();
Samples armor_pickup();
Samples armor_break();
Samples hit_taken();
Samples reload();
Samples reload_out();
Samples reload_in();
Samples reload_charge();
Samples shell();
Samples shell_casings();
Samples footstep(unsigned take);

// signals.cpp
Samples objective();
Samples capture();
Samples capture_lost();
Samples victory();
Samples defeat();
Samples kill_confirm();
Samples hitmarker();
Samples snitch_ping();
Samples ui_click();
Samples phone_dial();
Samples phone_ring();
Samples phone_hangup();

// vehicles.cpp
Samples tire_screech();
Samples car_arrive();
Samples car_cruise();
Samples car_engine();

// music.cpp and night.cpp; left and right
std::vector<Samples> driveby_beat();
std::vector<Samples> menu_music();
std::vector<Samples> ambient_night();

}  // namespace zrv::assets
