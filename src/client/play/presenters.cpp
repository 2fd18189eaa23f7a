// What shows a match beside its street and its bodies.
#include "client/play/player_seat.h"
#include "client/settings/live_presentation.h"
#include "engine/sound/player.h"

namespace zrv {

// In this order, which is the order of their frame steps. All of it stands in the view and goes with it.
void PlayerSeat::create_feedback_hud(const Services& services) {
  hands_ = &camera_.add<ZrvFirstPersonPresentation>(services, played_, view_.gun_fx(), view_.clips());
  cues_ = &view_.add<ShotCues>(services, played_, player_.feel, camera_, *hands_);
  auto& night = view_.add<SoundPlayer>("NightAmbience", services.mixer,
                                       Sounds::looping(services.sounds.load_sound("ambient_night")),
                                       VoiceSettings{.volume_db = -10.0f});
  night.voice.play();
  const auto apply = [this, &live = services.presentation] { apply_presentation_ui(live.ui()); };
  hear(services.presentation.changed, apply);
  apply();
}

// At the start, and when the player has saved his settings.
void PlayerSeat::apply_presentation_ui(const PresentationUi& ui) {
  hands_->reduced_motion = cues_->reduced_motion = ui.reduced_motion;
}

}  // namespace zrv
