// Hides a match until the device is ready for all that stands in it, also for what is hidden there so far:
// what appears in the middle of a fight must not stop the picture. Meanwhile it says where the fight is.
#pragma once

#include "client/play/match_view.h"
#include "client/services.h"
#include "engine/ui/control.h"

namespace zrv {

class Renderer;

class Curtain : public Control {
 public:
  // All of it outlives the curtain. View and HUD don't draw before the device is ready.
  Curtain(const Services& services, Renderer& renderer, MatchView& view, Control& hud, const ZrvMatch& match);
  std::string_view type_name() const override { return "Curtain"; }

  Signal<> opened;  // the match can be seen

 protected:
  void on_frame(double seconds) override;

 private:
  Renderer& renderer_;
  MatchView& view_;
  Control& hud_;
  bool open_ = false;
};

}  // namespace zrv
