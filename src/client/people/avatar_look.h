// Dresses a body in a look without pictures of its own: a shader tells skin, hair and clothes apart in those
// that the body comes with, and paints each anew.
#pragma once

#include "client/people/worn_look.h"
#include "engine/anim/skeleton.h"
#include "engine/color.h"

namespace zrv::ZrvAvatarLook {

// May be called again with another look. A look that isn't valid changes nothing.
// Without `skeleton` the body is only painted: hands before the eye need neither hair nor chains.
void apply(Node3D& model, Skeleton* skeleton, const WornLook& look);

// Leaves a body its own colours and shows what its clothes have beside them: folds, seams and prints.
void keep_own(Node3D& model);

// After one of them: somebody in a match, who is to be seen and known from far away. Without a side, `team`
// is clear.
void stand_out(Node3D& model, const Color& team);

}  // namespace zrv::ZrvAvatarLook
