#include "client/shell/device_care.h"

#include <utility>

#include "base/json.h"
#include "base/log.h"
#include "client/settings/live_presentation.h"

namespace zrv {
namespace {

constexpr int ABOVE_EVERYTHING = 90;

}  // namespace

DeviceCare::DeviceCare(const Services& services, UiRoot& ui, const MatchStage& stage,
                       std::function<void()> quit)
    : frames(services.clock),
      heat(services.clock, services.platform),
      governor(services.clock, services.features, {frames, services.presentation.quality()}),
      services_(services) {
  ui.add_layer("Heat", ABOVE_EVERYTHING).add<HeatOverlay>(services, heat);
  heat.quit = std::move(quit);
  connections_.push_back(heat.state_changed.connect([this](int level) { take_heat(level); }));
  connections_.push_back(services.loop.frame.connect([this, &stage](double) {
    heat.tick();
    governor.frame(stage.match() ? &stage.view() : nullptr, stage.played());
  }));
}

void DeviceCare::take_heat(int level) {
  if (services_.features.debug)
    print_diagnostic({{"zrv_stage", "thermal_state"}, {"level", level}, {"raw", heat.raw()}});
  governor.force(level >= ZrvThermalGuard::HOT ? 2 : level >= ZrvThermalGuard::WARM ? 1 : 0);
}

}  // namespace zrv
