#include "assets/weapons/guns.h"

#include <glm/gtc/matrix_transform.hpp>

#include "assets/weapons/drawings.h"

namespace zrv::assets {
namespace {

struct Entry {
  const char* file;
  void (*make)(Gunsmith& g);
};

// clang-format off
constexpr Entry DETAILED[] = {
    {"UGP/Pistol_1",           service_pistol},
    {"UGP/Pistol_2",           hand_cannon},
    {"UGP/SubmachineGun_1",    machine_pistol},
    {"UGP/AssaultRifle_1",     carbine},
    {"UGP/AssaultRifle_2",     old_rifle},
    {"UGP/AssaultRifle_4",     battle_rifle},
    {"UGP/Shotgun_SawedOff",   sawn_off},
    {"UGP/Shotgun_1",          pump_gun},
    {"UGP/Shotgun_ShortStock", street_sweeper},
};
// Guns that stand in for a slot whose own model is missing. Nothing turns these: their barrels run along -z.
constexpr Entry PLAIN[] = {
    {"sidearm", service_pistol},
    {"rifle",   old_rifle},
    {"close",   sawn_off},
};
// clang-format on

Model made(const Entry& entry, bool coarse) {
  Gunsmith g;
  entry.make(g);
  return g.model("gun", coarse);
}

}  // namespace

std::vector<Gun> guns() {
  std::vector<Gun> out;
  for (const Entry& e : DETAILED) out.push_back({e.file, made(e, false)});
  for (const Entry& e : PLAIN) {
    Gun& gun = out.emplace_back(Gun{e.file, made(e, true)});
    for (Node& part : gun.model.nodes)
      for (Surface& s : part.surfaces)
        s.mesh = placed(std::move(s.mesh), glm::rotate(glm::mat4(1), 1.57079633f, glm::vec3(0, 1, 0)));
  }
  return out;
}

}  // namespace zrv::assets
