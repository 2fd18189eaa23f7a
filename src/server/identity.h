// Who a player is, as the backend tells it when it admits him. What is missing or makes no sense is left out.
#pragma once

#include "base/json_fwd.h"

namespace zrv {

class ZrvActor;
class ZrvMatch;

// Name, look and choice of heroes.
void apply_identity(ZrvActor& actor, ZrvMatch& world, const Json& identity);

// Weapons and stock. It also fills up life, so it is only for fighters who have just come.
void apply_equipment(ZrvActor& actor, const Json& identity);

}  // namespace zrv
