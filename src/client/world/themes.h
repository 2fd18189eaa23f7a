// Sky, fog and light of each map's theme.
#pragma once

#include <string_view>

#include "engine/resources/assets.h"
#include "engine/scene/environment.h"

namespace zrv {

// An unknown theme is "night".
Environment make_environment(Assets& assets, std::string_view theme = "night");

}  // namespace zrv
