#include "client/effects/environment_presenter.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "client/effects/environment_visuals.h"
#include "client/effects/fire_response.h"
#include "client/quality/frame_profile.h"
#include "engine/scene/light.h"
#include "sim/match/match.h"

namespace zrv {

ZrvEnvironmentPresenter::ZrvEnvironmentPresenter(const Services& services, const PlayedMatch& played,
                                                 std::shared_ptr<const ClipLibrary> clips)
    : Node3D("Environment"), services_(services), played_(played) {
  set_up_barrels();
  add<FireResponse>(services, played.match(), std::move(clips));
}

void ZrvEnvironmentPresenter::set_up_barrels() {
  const ZrvMatch& match = played_.match();
  map_ = match.map_id;
  for (Node3D* old : barrels_) old->free_later();
  barrels_.clear();
  for (const auto& barrel : match.environment_sim.barrels) {
    barrels_.push_back(&adopt(ZrvEnvironmentVisuals::barrel(services_.assets)));
    barrels_.back()->set_position(Vec3f(barrel.position));
    auto& warning = barrels_.back()->add<Light>("Warning");
    warning.color = Color::hex(0xff4b20);
    warning.range = 2.5f;
    warning.set_position({0.0f, 0.8f, 0.0f});
  }
}

void ZrvEnvironmentPresenter::show_barrel(Node3D& shown, const ZrvEnvironmentSim::Barrel& barrel) {
  shown.show(barrel.health > 0);
  auto& warning = *shown.at<Light>("Warning");
  warning.show(barrel.fuse > played_.match().tick);
  warning.energy = static_cast<float>(0.8 + 0.6 * std::sin(16.0 * clock_));
}

void ZrvEnvironmentPresenter::on_frame(double seconds) {
  const auto measured = services_.profile.measure("explosives");
  const ZrvMatch& match = played_.match();
  clock_ += seconds;
  if (map_ != match.map_id) set_up_barrels();
  const auto& barrels = match.environment_sim.barrels;
  for (std::size_t i = 0; i < std::min(barrels.size(), barrels_.size()); ++i)
    show_barrel(*barrels_[i], barrels[i]);
}

}  // namespace zrv
