#include "assets/sound/catalogue.h"

#include <algorithm>
#include <string>

#include "assets/groups.h"
#include "assets/sound/loudness.h"
#include "assets/sound/ogg.h"
#include "assets/sound/recipes.h"

namespace zrv::assets {
namespace {

std::function<std::vector<Samples>()> mono(Samples (*make)()) {
  return [make] { return std::vector<Samples>{make()}; };
}

// One of several that differ a little, for what is heard again and again.
std::function<std::vector<Samples>()> take(Samples (*make)(unsigned take), unsigned number) {
  return [=] { return std::vector<Samples>{make(number)}; };
}

}  // namespace

std::span<const Sound> sound_catalogue() {
  // Players set each sound's volume in the world; these levels put all of them on one scale first.
  // clang-format off
  static const Sound SOUNDS[] = {
      // id                 recipe                    loudness loops
      {"rifle",             take(rifle, 1),           -19},
      {"rifle_2",           take(rifle, 2),           -19},
      {"rifle_3",           take(rifle, 3),           -19},
      {"rifle_4",           take(rifle, 4),           -19},
      {"rifle_5",           take(rifle, 5),           -19},
      {"sidearm",           take(sidearm, 1),         -20},
      {"sidearm_2",         take(sidearm, 2),         -20},
      {"sidearm_3",         take(sidearm, 3),         -20},
      {"close",             mono(close_gun),          -15},
      {"shotgun_blast",     take(shotgun_blast, 1),   -15},
      {"shotgun_blast_2",   take(shotgun_blast, 2),   -15},
      {"shotgun_blast_3",   take(shotgun_blast, 3),   -15},
      {"mounted_mg_fire",   mono(mounted_mg_fire),    -14},
      {"belt_mg_fire",      mono(belt_mg_fire),       -15},
      {"driveby_burst",     mono(driveby_burst),      -20},
      {"explosion",         take(explosion, 1),       -16},
      {"explosion_2",       take(explosion, 2),       -16},
      {"explosion_3",       take(explosion, 3),       -16},
      {"rocket_launch",     mono(rocket_launch),      -16},
      {"mg_overheat",       mono(mg_overheat),        -22},
      {"impact_concrete",   take(impact_concrete, 1), -20},
      {"impact_concrete_2", take(impact_concrete, 2), -20},
      {"impact_concrete_3", take(impact_concrete, 3), -20},
      {"impact_concrete_4", take(impact_concrete, 4), -20},
      {"grenade_pin",       mono(grenade_pin),        -20},
      {"grenade_throw",     mono(grenade_throw),      -20},
      {"turret_mount",      mono(turret_mount),       -20},
      {"armor_pickup",      mono(armor_pickup),       -21},
      {"armor_break",       mono(armor_break),        -19},
      {"hit_taken",         mono(hit_taken),          -22},
      {"reload",            mono(reload),             -23},
      {"reload_out",        mono(reload_out),         -24},
      {"reload_in",         mono(reload_in),          -22},
      {"reload_charge",     mono(reload_charge),      -21},
      {"shell",             mono(shell),              -22},
      {"shell_casings",     mono(shell_casings),      -20},
      {"footstep",          take(footstep, 1),        -18},
      {"footstep_2",        take(footstep, 2),        -18},
      {"footstep_3",        take(footstep, 3),        -18},
      {"footstep_4",        take(footstep, 4),        -18},
      {"footstep_5",        take(footstep, 5),        -18},
      {"footstep_6",        take(footstep, 6),        -18},
      {"objective",         mono(objective),          -20},
      {"capture",           mono(capture),            -17},
      {"capture_lost",      mono(capture_lost),       -18},
      {"victory",           mono(victory),            -15},
      {"defeat",            mono(defeat),             -17},
      {"kill_confirm",      mono(kill_confirm),       -16},
      {"hitmarker",         mono(hitmarker),          -17},
      {"snitch_ping",       mono(snitch_ping),        -20},
      {"ui_click",          mono(ui_click),           -25},
      {"phone_dial",        mono(phone_dial),         -20},
      {"phone_ring",        mono(phone_ring),         -20},
      {"phone_hangup",      mono(phone_hangup),       -22},
      {"tire_screech",      mono(tire_screech),       -19},
      {"car_arrive",        mono(car_arrive),         -20},
      {"car_cruise",        mono(car_cruise),         -23,     true},
      {"car_engine",        mono(car_engine),         -23,     true},
      {"driveby_beat",      driveby_beat,             -25,     true},
      {"menu_music",        menu_music,               -12,     true},
      {"ambient_night",     ambient_night,            -20,     true},
  };
  // clang-format on
  return SOUNDS;
}

std::vector<Samples> finished(const Sound& sound) {
  std::vector<Samples> channels = sound.make();
  if (channels.size() == 1) return {levelled(std::move(channels[0]), sound.loudness)};
  // Both sides by the same gain, or the picture would tilt.
  Samples both = scaled(channels[0], 0.5);
  mix(both, channels[1], 0, 0.5);
  const double gain = gain_of(sound.loudness - loudness_of(both));
  for (Samples& side : channels) side = limited(scaled(std::move(side), gain), 0.8);
  return channels;
}

void make_sounds(Output& out) {
  for (const Sound& sound : sound_catalogue()) {
    const std::vector<Samples> channels = finished(sound);
    const bool long_one = seconds_of(channels[0]) > 10;  // the bulk of all bytes, and never heard alone
    out.write("Audio/" + std::string(sound.id) + ".ogg", ogg(channels, long_one ? 0.25 : 0.5));
  }
}

}  // namespace zrv::assets
