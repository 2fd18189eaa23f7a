#include "client/quality/quality.h"

#include "engine/scene/light.h"

namespace zrv {

void apply_quality(Stage& stage, QualityTier tier) {
  const bool low = tier == QualityTier::low;
  stage.quality = low ? RenderQuality{.scale = 0.62f,
                                      .sun_shadows = false,
                                      .fxaa = false,
                                      .normal_maps = false,
                                      .lights_a_cell = 4,
                                      .lamp_highlights = false,
                                      .detail = 4.0f}
                      : RenderQuality{.scale = 0.78f};
  stage.environment->glow.on = true;
  stage.environment->glow.levels =
      low ? std::array<float, 7>{0, 0, 1, 0.6f} : std::array<float, 7>{0, 0, 1, 0, 0.6f};
  for (Light* light : stage.all<Light>()) {
    light->fade_begin = low ? 20.0f : 36.0f;
    light->fade_length = 8.0f;
  }
}

}  // namespace zrv
