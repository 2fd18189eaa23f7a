// What each quality tier turns in a stage.
#pragma once

#include "engine/scene/stage.h"

namespace zrv {

enum class QualityTier { low, medium };

// Also fits the glow of the stage's environment and the fade of every lamp below the stage.
void apply_quality(Stage& stage, QualityTier tier);

}  // namespace zrv
