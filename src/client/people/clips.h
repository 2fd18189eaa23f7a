// The movements that all people share.
#pragma once

#include <memory>
#include <string_view>

#include "engine/anim/clip.h"
#include "engine/resources/assets.h"

namespace zrv {

// Loads the clip when the library lacks it and the file exists. False when there is none.
bool add_clip(ClipLibrary& library, Assets& assets, std::string_view name);
// Those that fighters need.
std::shared_ptr<ClipLibrary> make_clips(Assets& assets);

}  // namespace zrv
