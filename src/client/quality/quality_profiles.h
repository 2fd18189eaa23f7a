// Sets what drawing a world may cost: one of two tiers, and below the lower one the lean mode, for browsers
// and devices that can't do more. Lean cuts off what is small and far, shadows and glow, and hides the edge
// in fog. It holds one world at a time and puts everything back when it ends.
#pragma once

#include <optional>
#include <vector>

#include "base/features.h"
#include "client/quality/quality.h"
#include "engine/scene/light.h"
#include "engine/scene/stage.h"
#include "engine/scene/visual.h"

namespace zrv {

class ZrvQualityProfiles {
 public:
  static constexpr float LEAN_SMALL_RANGE = 18.0f;   // metres at which things under 2.5 m end
  static constexpr float LEAN_MEDIUM_RANGE = 32.0f;  // under 8 m
  static constexpr float LEAN_LARGE_RANGE = 50.0f;   // under 40 m; larger ones never end
  static constexpr float LEAN_LIGHT_FADE = 10.0f;

  ZrvQualityProfiles() = default;
  ~ZrvQualityProfiles() { remove_lean(); }
  ZrvQualityProfiles(const ZrvQualityProfiles&) = delete;
  ZrvQualityProfiles& operator=(const ZrvQualityProfiles&) = delete;

  // Browsers, and everybody who starts with ZRV_LEAN=1.
  static bool lean_requested(const Features& features);

  // `lean`: also go below the low tier. False when instances carry a wrong count for the low tier; what comes
  // before them stays applied.
  bool apply(Stage& world, QualityTier tier, bool lean = false);
  static float scale_for(QualityTier tier) { return tier == QualityTier::medium ? 0.78f : 0.62f; }
  static void fade_lights(Stage& world, float begin);

  // How many things got an end of their sight.
  int apply_lean(Stage& world);
  // How many got their old one back.
  int remove_lean();
  bool lean_active() const { return static_cast<bool>(world_); }
  // For something of that size; 0: none.
  static float lean_range_for(const Vec3f& size);

 private:
  struct Ranged {
    NodeRef<Visual> node;
    float draw_distance, draw_margin;
    bool cast_shadow;
  };
  struct Dimmed {
    NodeRef<Light> light;
    bool shadows;
    float fade_begin, fade_length;
  };
  struct Air {
    std::shared_ptr<Environment> environment;
    bool glow;
    Environment::Fog fog;
  };

  bool lean_geometry(Visual& node, const Stage& world);
  void lean_light(Light& light);
  void lean_environment(Stage& world);
  void follow(Stage& world);

  NodeRef<Stage> world_;
  float detail_ = 0.0f;
  std::vector<Ranged> ranged_;
  std::vector<Dimmed> dimmed_;
  std::optional<Air> air_;
  std::vector<Connection> tree_;
};

}  // namespace zrv
