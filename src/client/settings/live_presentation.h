// Where the player's presentation settings act on the running game: on the world that is shown, on the sound,
// and on everybody who goes by `ui`:
//   hear(services.presentation.changed, [this] { apply(services.presentation.ui()); });
#pragma once

#include "base/features.h"
#include "base/signal.h"
#include "client/quality/quality_profiles.h"
#include "client/settings/presentation_preferences.h"

namespace zrv {

class SoundMixer;

class LivePresentation {
 public:
  // The mixer outlives it.
  explicit LivePresentation(SoundMixer& mixer, const Features& features = {})
      : mixer_(mixer), lean_(ZrvQualityProfiles::lean_requested(features)) {}

  const PresentationUi& ui() const { return values_.ui; }
  Signal<> changed;

  // At the start, and whenever the player has saved others. False when the world couldn't follow.
  bool apply(const PresentationValues& values);
  // A match begins; its world stands whole.
  bool show_world(Stage& world);
  // For whoever must take more from that world than the player has asked for.
  ZrvQualityProfiles& quality() { return quality_; }

 private:
  SoundMixer& mixer_;
  const bool lean_;
  PresentationValues values_;
  ZrvQualityProfiles quality_;
  NodeRef<Stage> world_;
};

}  // namespace zrv
