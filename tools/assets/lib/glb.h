// Model files: glTF 2.0 binary, everything inside one file but pictures that have their own. The time of a
// clip's key i is i / rate.
#pragma once

#include "assets/lib/model.h"

namespace zrv::assets {

Bytes glb(const Model& model);

}  // namespace zrv::assets
