// Online play as the game has it: its parts wired to each other, to the screens and to the match that is
// shown.
#pragma once

#include <vector>

#include "client/link/live_match.h"
#include "client/link/online_play.h"
#include "client/lobby/online_screens.h"
#include "client/offers/offers.h"
#include "client/road/online.h"
#include "client/shell/online_part.h"
#include "engine/scene/timer.h"

namespace zrv {

struct DebugPhone;

class OnlineGame : public OnlinePart {
 public:
  OnlineGame(const Services& services, const Parts& parts);
  ~OnlineGame() override;

  void set_prepare(std::function<Task<bool>()> prepare) override { play_.set_prepare(std::move(prepare)); }
  void fail(std::string_view code) override;
  void leave() override;
  void suspend() override;
  void resume() override;
  void add_privacy(Control& box) override;
  Task<> say_farewell() override;
  std::string_view screen() const override { return play_.open() ? text(flow_.screen) : ""; }
  std::string_view mode() const override;
  Json progress() const override;
  Json figures() const override;

 private:
  Task<> show_match();
  void take_last_look();
  // What there is besides playing belongs to the place where the player is.
  void follow_offers();
  // At the end of the frame, when everything that changes together has changed.
  Task<> draw();

  const Services services_;
  const Parts parts_;
  ZrvAppCoordinator& flow_;
  OnlinePlay play_;
  const ClientConfig config_;
  std::unique_ptr<DebugPhone> phone_;  // null unless the configuration asks for one
  Offers offers_;
  OnlineScreens screens_;
  NodeRef<Timer> last_look_;  // at a match that is over
  std::vector<Connection> connections_;
  Tasks tasks_;
};

}  // namespace zrv
