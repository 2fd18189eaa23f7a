// A crew room: who is there, what the host decides, and the way into the match. And the question before
// somebody leaves it.
#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

#include "client/lobby/room_roster.h"
#include "client/menu/screen_frame.h"
#include "client/offers/result_offers.h"
#include "client/road/app_coordinator.h"
#include "client/support/safety_actions.h"

namespace zrv {

class RoomScreen {
 public:
  // All of it outlives the screen.
  RoomScreen(const Services& services, ScreenFrame& frame, ZrvAppCoordinator& flow, SafetyActions& safety,
             ResultOffers& offers)
      : services_(services), frame_(frame), flow_(flow), safety_(safety), offers_(offers) {}

  void add_content(Box& box);
  // In place of the room, while the player thinks about leaving it.
  void add_leave_review(Box& box);
  bool leaving() const { return flow_.room && !leaving_.empty() && leaving_ == flow_.room->room_id; }

  // "RED · Player 2 · You"
  std::string room_member_label(const std::string& player_id) const;

 private:
  void add_settings(Box& box);
  void add_code(Box& box);
  void show_safety_actions();
  SafetyContext people() const;
  Task<> open_safety(std::string player_id, std::string label, NodeRef<Button> button);
  void add_rail();
  void update();
  void follow_invitation();
  void change_room_bot_fill();
  Task<bool> insist(std::function<Task<bool>()> change);
  void request_room_leave();
  Task<> leave_room();
  void stay_in_room();

  std::string message(std::string_view sentence) const;
  bool host_may_change() const;
  bool can_start() const;
  Team own_side() const;
  std::string status() const;
  void watch_host();

  const Services services_;
  ScreenFrame& frame_;
  ZrvAppCoordinator& flow_;
  SafetyActions& safety_;
  ResultOffers& offers_;
  std::string leaving_;  // the room that the player may leave
  bool stays_ = false;   // he has just decided to
  std::string seen_room_;
  std::string seen_host_;
  std::string host_notice_;
  std::int64_t host_notice_until_ms_ = 0;
  std::string invite_notice_;  // the last one that was shown

  struct Controls {
    NodeRef<ZrvRoomRoster> roster;
    NodeRef<Button> bot_fill;
    NodeRef<Button> bot_skill;
    NodeRef<Label> status;
    NodeRef<Label> notice;
    NodeRef<Button> red;
    NodeRef<Button> blue;
    NodeRef<Button> start;
    NodeRef<Box> safety;
  };
  Controls controls_;
  Room shown_;  // by the roster
  Tasks tasks_;
};

}  // namespace zrv
