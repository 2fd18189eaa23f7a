// Nobody is let into a match before all that it shows is at hand. A screen tells how far that is, and leads
// back Home.
#pragma once

#include <string>
#include <string_view>

#include "client/menu/navigator.h"
#include "client/menu/screen_frame.h"
#include "client/quality/visual_assets.h"
#include "client/settings/presentation_preferences.h"
#include "engine/ui/label.h"

namespace zrv {

class Preparation {
 public:
  // All of it outlives the preparation.
  Preparation(const Services& services, ScreenFrame& frame, const Navigator& navigator,
              const ZrvPresentationPreferences& presentation, ZrvVisualAssets& assets);

  // True at once when all is ready. `street`: the scene of the match's map. `place`: its name, if the player
  // is to know. False when he went away, or something is missing: then he has been told.
  Task<bool> prepare_play_view(std::string street = std::string(ZrvVisualAssets::PATHS.front()),
                               std::string place = {});
  // The player has gone somewhere else.
  void cancel() {
    ++epoch_;
    waits_ = false;
  }
  // Whether a screen tells how far it is.
  bool waits() const { return waits_; }

  Signal<std::string_view> failed;  // why

 private:
  void show(const std::string& place);
  void show_failure();
  void update_preparation_progress(double fraction);

  const Services services_;
  ScreenFrame& frame_;
  const Navigator& navigator_;
  const ZrvPresentationPreferences& presentation_;
  ZrvVisualAssets& assets_;
  int epoch_ = 0;
  bool waits_ = false;
  NodeRef<Label> progress_;
  Connection told_;
};

}  // namespace zrv
