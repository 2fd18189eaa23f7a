#include "assets/groups.h"
#include "assets/weapons/guns.h"

namespace zrv::assets {

void make_weapons(Output& out) {
  for (const Gun& gun : guns()) out.write("Art/Weapons/" + gun.file + ".glb", gun.model);
}

}  // namespace zrv::assets
