#include "assets/groups.h"
#include "assets/weapons/guns.h"
#include "assets/weapons/surfaces.h"

namespace zrv::assets {

void make_weapons(Output& out) {
  for (const Gun& gun : guns()) out.write("Art/Weapons/" + gun.file + ".glb", gun.model);
  out.write("Art/Weapons/metal.webp", webp(gun_steel()));
  out.write("Art/Weapons/wood.webp", webp(gun_wood()));
  out.write("Art/Weapons/paint.webp", webp(gun_paint()));
}

}  // namespace zrv::assets
