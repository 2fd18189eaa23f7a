// The menus of online play: each shows where the flow says that the player is, and follows it from there.
#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "client/link/online_play.h"
#include "client/lobby/join_dialogue.h"
#include "client/lobby/room_screen.h"
#include "client/menu/menu_screen.h"
#include "client/offers/offers.h"
#include "client/offers/result_offers.h"
#include "client/player/account.h"
#include "client/screens/match_outcome.h"

namespace zrv {

class Label;
class ZrvInputRouter;
class ZrvMaps;
class ZrvPlayerActivity;

class OnlineScreens : MenuScreen {
 public:
  struct Parts {
    OnlinePlay& play;
    const ZrvInputRouter& router;
    const ZrvMaps& maps;
    ZrvPlayerActivity& activity;
    SafetyActions& safety;
    Offers& offers;
  };
  // All of it outlives the screens.
  OnlineScreens(const ScreenKit& kit, const Parts& parts);

  // "Play online", and "Retry".
  void open() { open_for(Wish::none); }
  // The same, and on to where friends meet, or to the nameplates.
  void open_friends() { open_for(Wish::friends); }
  void open_locker() { open_for(Wish::locker); }
  // When something has changed. What is shown already stays, with the focus where it is.
  void render_online();
  // How the match stood when the player saw it last, for what the backend does not tell of it.
  void remember(const ZrvMatch& match);

 private:
  // Everything that decides which controls a screen has.
  struct Shape {
    OnlineScreen screen = OnlineScreen::Boot;
    std::string room_id;
    bool leaving_room = false;
    bool boot_failed = false;
    bool resumable = false;
    bool reconnecting = false;

    bool operator==(const Shape&) const = default;
  };

  enum class Wish : std::uint8_t { none, friends, locker };
  void open_for(Wish wish);
  void follow_wish();
  Shape shape() const;
  std::string message(std::string_view sentence) const;
  std::string input_type() const;
  void add_description();
  std::string description() const;
  void add_content(Box& box);
  void add_home(Box& box);
  void add_locker(Box& box);
  void add_queue(Box& box);
  void add_connecting(Box& box);
  void add_results(Box& box);
  void leave_results(bool next_match);
  void add_confirmed(Box& box);
  std::string online_summary(const MatchResult& result) const;
  std::string top_gun(const MatchResult& result) const;
  void add_recovery(Box& box);

  Label& line(Control& box, std::string name, std::function<std::string()> text);
  Button& action(Control& box, std::string_view text, ScreenFrame::Action act, bool primary = false);

  const ScreenKit kit_;
  const Parts parts_;
  OnlinePlay& play_;
  ZrvAppCoordinator& flow_;
  Account account_;
  ResultOffers offers_;
  RoomScreen room_;
  JoinDialogue join_;
  NodeRef<Box> page_;  // gone as soon as another screen is shown
  Shape shown_;
  Wish wish_ = Wish::none;  // where the player goes from online Home
  Connection arrived_;
  // Whose line breaks off still fires and jumps when he sees the first pages.
  static constexpr std::int64_t HANDS_CALM_MS = 2000;
  std::int64_t match_left_ms_ = -HANDS_CALM_MS;
  Connection stopped_;
  std::vector<MatchLeader> results_leaders_;
  Tasks tasks_;
};

}  // namespace zrv
