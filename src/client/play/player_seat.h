// A player in a match: what his hands do becomes commands, what he has to see and hear at once is shown, and
// the camera is his eye.
#pragma once

#include <set>

#include "base/main_loop.h"
#include "client/assist/cover_run.h"
#include "client/hud/match_hud.h"
#include "client/input/input_router.h"
#include "client/play/match_view.h"
#include "client/play/player_camera.h"
#include "client/play/shot_cues.h"
#include "engine/window/window.h"

namespace zrv {

class ZrvNarrator;
class ZrvWebInputRouter;
struct PresentationUi;

class PlayerSeat : public Node {
 public:
  // What the program keeps from match to match. It outlives the seat.
  struct Player {
    Window& window;
    ZrvInputRouter& router;
    ZrvLocalFeel& feel;
    ZrvNarrator& narrator;
  };
  // Moves `played` on, tick by tick, and looks at it through `view`, which stands in the tree. `hud` says how
  // things stand.
  PlayerSeat(const Services& services, const Player& player, PlayedMatch& played, MatchView& view,
             ZrvMatchHud& hud);

  const PlayerCamera& camera() const { return camera_; }
  ZrvCoverRun& cover_run() { return *cover_run_; }

  // Off while something lies over the match, or the player looks elsewhere: nothing reaches his fighter, and
  // the pointer is free. While it is on, the mouse turns the view.
  void set_enabled(bool enabled);
  // Nothing to press lies over the match, though it may not have begun yet. Browsers give the pointer to a
  // click only, and one into the match is enough.
  bool uncovered = true;
  // For a button that leads back into the match: its press is that click.
  void take_pointer();

 protected:
  void on_tick() override;
  void on_frame(double seconds) override;
  bool on_input(const InputEvent& event) override;
  bool on_unhandled_input(const InputEvent& event) override;

 private:
  void create_feedback_hud(const Services& services);  // presenters.cpp
  void apply_presentation_ui(const PresentationUi& ui);
  void follow_life();
  void act(const ZrvActor& fighter);
  void keep_to_gun(const ZrvActor& fighter);
  void tell_throwables(const ZrvActor& fighter);
  void bind_hud();
  void fire();
  void hear_event(const ConfirmedEvent& event);

  struct Throwables {
    int life = -1;
    Throwable kind = Throwable::grenade;
    int left = 0;
    bool operator==(const Throwables&) const = default;
  };

  const MainLoop& loop_;
  ZrvFrameProfile& profile_;
  const Player player_;
  ZrvWebInputRouter* const browser_;  // null elsewhere
  PlayedMatch& played_;
  MatchView& view_;
  ZrvMatchHud& hud_;
  PlayerCamera& camera_;
  ZrvFirstPersonPresentation* hands_ = nullptr;
  ShotCues* cues_ = nullptr;
  ZrvCoverRun* cover_run_ = nullptr;
  Throwables throwables_;  // as of the last tick
  std::set<int> looking_;  // fingers that turn the view
  int life_ = -1;
  int special_since_ = 0;     // the tick in which he took the last special weapon
  bool spent_ = false;        // his trigger fired a rocket, and is no other gun's until he lets go
  bool interacting_ = false;  // in the last command
  bool healing_ = false;      // the same
};

}  // namespace zrv
