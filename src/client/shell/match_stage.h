// The match that is on the screen: its street, the player's seat in it, and the HUD over both.
#pragma once

#include <memory>
#include <string>

#include "client/menu/screen_frame.h"
#include "client/play/player_seat.h"
#include "client/quality/visual_assets.h"
#include "client/shell/curtain.h"
#include "engine/display.h"
#include "engine/scene/timer.h"

namespace zrv {

class MatchStage {
 public:
  // All of it outlives the stage.
  MatchStage(const Services& services, Display& display, ScreenFrame& frame, const PlayerSeat::Player& player)
      : services_(services), display_(display), frame_(frame), player_(player) {}

  // Shows a match in place of the last one. Keys, pads and fingers play as soon as it can be seen.
  ZrvMatchHud& show(std::unique_ptr<PlayedMatch> match, bool practice);
  // May be called from inside of whatever is shown, which stays whole until the end of the frame.
  void leave();

  // Null while there is none.
  PlayedMatch* match() const { return match_.get(); }
  // Whether hands move the fighter. They don't while the window is minimised or hidden.
  bool played() const { return match_ && player_.router.enabled(); }
  MatchView& view() const { return *view_; }
  PlayerSeat& seat() const { return *seat_; }

  // Something lies over the match, or it is over.
  void interrupt(bool interrupted = true);
  // Somebody comes back from a call: practice goes on when he touches the screen, and not under fire before.
  void await_player();
  // The match is over: goes off when the player has had a last look at it.
  Timer& last_look();
  // He has seen enough. False when the match is not over.
  bool end_last_look();
  // The only place that decides whether hands move the fighter or the menus. While they don't, a match that
  // runs on this device stands still.
  void follow_attention();

 private:
  void make_room();

  const Services services_;
  Display& display_;
  ScreenFrame& frame_;
  const PlayerSeat::Player player_;
  std::unique_ptr<PlayedMatch> match_;
  NodeRef<MatchView> view_;
  NodeRef<PlayerSeat> seat_;
  NodeRef<ZrvMatchHud> hud_;
  NodeRef<Curtain> curtain_;  // until it has opened
  NodeRef<Button> waiting_;   // for a player who was away
  bool practice_ = false;
  NodeRef<Timer> last_look_;
  bool interrupted_ = false;
  std::string street_{ZrvVisualAssets::PATHS.front()};  // the scene that is at hand
};

}  // namespace zrv
