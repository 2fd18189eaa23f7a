// What the results and the room of online play offer besides playing on: their buttons, and what they say.
#pragma once

#include <string>
#include <string_view>

#include "client/menu/screen_frame.h"
#include "client/offers/optional_flows.h"

namespace zrv {

class ResultOffers {
 public:
  // All of it outlives them.
  ResultOffers(const Services& services, ScreenFrame& frame, ZrvOptionalFlows& flows);

  // Below a confirmed result: share it, watch an advertisement, ask for one again.
  void add_controls(Control& box, const OnlineResult& result);
  // In a room.
  Button& add_invite(Control& box, std::function<std::string()> join_code);
  // What became of an invitation; empty: nothing new.
  std::string invite_notice() const;

 private:
  std::string message(std::string_view sentence) const;
  Button& add_share(Control& box, const OnlineResult& result);
  void restore_focus(const std::string& control);

  const Services services_;
  ScreenFrame& frame_;
  ZrvOptionalFlows& flows_;
  Connection focus_;
  Tasks tasks_;  // what has begun runs to its end, on whatever screen the player is by then
};

// What players read about the offer; English.
std::string_view reward_copy(OfferState state, std::string_view reason_code);

}  // namespace zrv
