// Fits clips of one skeleton to another whose bones rest otherwise.
#pragma once

#include <functional>
#include <string>

#include "engine/anim/clip.h"
#include "engine/anim/skeleton.h"

namespace zrv {

// `renamed` gives the other skeleton's name for a bone, or an empty text for bones to leave out. Movements
// keep their full size. `node` is where the new tracks find the skeleton.
ClipPtr retarget(const Clip& clip, const Bones& from, const Bones& to, const std::string& node,
                 const std::function<std::string(const std::string&)>& renamed);

}  // namespace zrv
