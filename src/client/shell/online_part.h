// What other people add to the game: the way to them, and matches with them. A build without a network has
// none of it.
#pragma once

#include <functional>
#include <memory>
#include <string_view>

#include "base/json.h"
#include "base/task.h"
#include "client/player/possessions.h"
#include "client/services.h"

namespace zrv {

class Control;
class MatchStage;
class Navigator;
class SafetyActions;
class PlayedMatch;
class ScreenFrame;
class ZrvAds;
class ZrvInputRouter;
class ZrvLocalFeel;
class ZrvPlayerActivity;

class OnlinePart {
 public:
  struct Parts {
    const ZrvContracts& contracts;
    const Content& content;
    ScreenFrame& frame;
    Navigator& navigator;
    Possessions& own;  // from make_possessions()
    const ZrvInputRouter& router;
    ZrvLocalFeel& feel;
    MatchStage& stage;
    ZrvPlayerActivity& activity;
    SafetyActions& safety;
    std::function<void(std::unique_ptr<PlayedMatch>)> show_match;
    std::function<bool()> preparing;  // a match, while another screen tells so
    ZrvAds* ads;                      // null where there are none
  };
  virtual ~OnlinePart() = default;

  // Awaited before a search or room leads on to a match.
  virtual void set_prepare(std::function<Task<bool>()> prepare) = 0;
  // What a match needs could not be had.
  virtual void fail(std::string_view code) = 0;
  // The player goes back to the local menu.
  virtual void leave() = 0;
  // The device puts the program to sleep, and wakes it.
  virtual void suspend() = 0;
  virtual void resume() = 0;

  // What the player decides about advertisements and measurement.
  virtual void add_privacy(Control& box) = 0;
  // The program ends: tells the backend what it should still hear, for a moment at most.
  virtual Task<> say_farewell() = 0;

  // For developers: the screen of online play that is open, how far the player has come there, and how the
  // connection fares.
  virtual std::string_view screen() const = 0;
  virtual Json progress() const = 0;
  // What he searches for, or is led into; empty outside of that.
  virtual std::string_view mode() const = 0;
  virtual Json figures() const = 0;
};

// --- online_game.cpp, or practice_only.cpp in a build without a network.
std::unique_ptr<Possessions> make_possessions(PlayerServices services);
// Adds its screens. All of it outlives the part; null where there is none.
std::unique_ptr<OnlinePart> make_online_part(const Services& services, const OnlinePart::Parts& parts);

}  // namespace zrv
