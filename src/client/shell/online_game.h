// Online play as the game has it: its parts wired to each other, to the screens and to the match that is
// shown.
#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "client/link/live_match.h"
#include "client/online/online.h"
#include "client/screens/online/account_deletion_screen.h"
#include "client/screens/online/online_screens.h"
#include "client/shell/match_stage.h"
#include "engine/scene/timer.h"
#include "sim/wire/contracts.h"

namespace zrv {

class OnlineGame {
 public:
  struct Parts {
    MainLoop& loop;
    const Content& content;
    Files& files;  // the player's
    ScreenFrame& frame;
    Navigator& navigator;
    const ZrvInputRouter& router;
    ZrvLocalFeel& feel;
    MatchStage& stage;
    std::function<void(std::unique_ptr<PlayedMatch>)> show_match;
  };
  // All of it outlives the game.
  OnlineGame(const Services& services, const Parts& parts);

  // Also what the player wears without a connection.
  Wardrobe& wardrobe() { return online_.wardrobe; }

 private:
  Task<> show_match();
  void take_last_look();
  // At the end of the frame, when everything that changes together has changed.
  Task<> draw();

  const Parts parts_;
  const ZrvContracts contracts_;
  FileSessionStorage storage_;
  Online online_;

 public:
  OnlinePlay play;

 private:
  OnlineScreens screens_;
  AccountDeletionScreen deletion_;
  NodeRef<Timer> last_look_;  // at a match that is over
  std::vector<Connection> connections_;
  Tasks tasks_;
};

}  // namespace zrv
