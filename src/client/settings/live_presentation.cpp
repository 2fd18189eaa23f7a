#include "client/settings/live_presentation.h"

#include <algorithm>
#include <cmath>

#include "engine/sound/mixer.h"

namespace zrv {
namespace {

constexpr double LEAST_VOLUME = 0.0001;  // -80 dB

}  // namespace

bool LivePresentation::apply(const PresentationValues& values) {
  values_ = values;
  const double volume = values.master_volume;
  mixer_.set_master(static_cast<float>(20.0 * std::log10(std::max(volume, LEAST_VOLUME))), volume == 0.0);
  const bool followed = !world_ || world_->freeing() || quality_.apply(*world_, values_.quality_tier, lean_);
  changed.emit();
  return followed;
}

bool LivePresentation::show_world(Stage& world) {
  world_ = NodeRef<Stage>(world);
  return quality_.apply(world, values_.quality_tier, lean_);
}

}  // namespace zrv
