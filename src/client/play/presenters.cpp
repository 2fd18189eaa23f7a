// What shows a match beside its street and its bodies.
#include <cmath>

#include "client/effects/call_in_presenter.h"
#include "client/effects/combat_view.h"
#include "client/effects/environment_presenter.h"
#include "client/effects/explosives_presenter.h"
#include "client/effects/street_pickups.h"
#include "client/narrator/match_director.h"
#include "client/people/footsteps.h"
#include "client/people/hero_presenter.h"
#include "client/people/name_labels.h"
#include "client/play/player_seat.h"
#include "client/settings/live_presentation.h"
#include "client/weapons/throwable_visuals.h"
#include "client/world/ambient_fx.h"
#include "client/world/sponsor_urls.h"
#include "client/world/zone_presenter.h"
#include "engine/sound/player.h"

namespace zrv {
namespace {

void clink(Node& view, const Services& services, const Vec3f& at) {
  SoundPtr sound = services.sounds.load_sound("shell_casings", services.sounds.load_sound("shell"));
  // Higher or lower by where it falls, so that no two sound alike.
  const float pitch = 0.9f + 0.35f * std::abs(std::fmod(at.x * 7.3f + at.z * 3.1f, 1.0f));
  const VoiceSettings how{
      .volume_db = -10.0f, .pitch = pitch, .place = SoundPlace{.unit_size = 1.5f, .max_distance = 14.0f}};
  play_once(view, "Clink", services.mixer, std::move(sound), at, how);
}

}  // namespace

// In this order, which is the order of their frame steps. All of it stands in the view and goes with it.
void PlayerSeat::create_feedback_hud(const Services& services) {
  hands_ = &camera_.add<ZrvFirstPersonPresentation>(services, played_, view_);
  cues_ = &view_.add<ShotCues>(services, played_, player_.feel, camera_, *hands_, hud_);
  view_.add<NameLabels>(services, played_);
  view_.add<Footsteps>(services, played_);
  hear(view_.gun_fx().clinked, [this, services](const Vec3f& at) { clink(view_, services, at); });
  cover_run_ = &view_.add<ZrvCoverRun>(
      ZrvCoverRun::Around{services, player_.router, played_, camera_, player_.window, hud_.cover_button()});
  view_
      .add<SoundLoop>("NightAmbience", services.mixer, services.sounds, "ambient_night",
                      VoiceSettings{.volume_db = -10.0f})
      .start();
  view_.add<ZrvHeroPresenter>(services, played_);
  view_.add<StreetPickups>(services, played_);
  const auto& call_ins = view_.add<ZrvCallInPresenter>(
      services, played_,
      ZrvCallInPresenter::Helpers{view_.gun_fx(), cues_->impacts(), view_.clips(), player_.narrator});
  camera_.fallen.cars = [&call_ins] { return call_ins.cars(); };
  view_.add<ZrvExplosivesPresenter>(services, played_, camera_, cues_->impacts().spark_material());
  view_.adopt(ZrvThrowableVisuals::fire()).hide();  // so that the device is ready for the first one
  view_.add<ZrvEnvironmentPresenter>(services, played_, view_.clips());
  view_.add<ZrvCombatView>(
      services, played_,
      ZrvCombatView::Around{camera_, player_.router, hud_, view_.gun_fx(), player_.narrator});
  view_.add<ZrvZonePresenter>(services, played_.match());
  view_.add<ZrvSponsorUrls>(services).setup(played_.match().arena.map());
  view_.add<ZrvAmbientFx>(services).bind(played_.match().arena.map().ambience,
                                         view_.find<Node3D>("BlockPresentation"));
  hud_.bind_director(view_.add<ZrvMatchDirector>(services, played_, player_.narrator));
  const auto apply = [this, &live = services.presentation] { apply_presentation_ui(live.ui()); };
  hear(services.presentation.changed, apply);
  apply();
}

// At the start, and when the player has saved his settings.
void PlayerSeat::apply_presentation_ui(const PresentationUi& ui) {
  hands_->reduced_motion = cues_->reduced_motion = camera_.calm = ui.reduced_motion;
}

}  // namespace zrv
