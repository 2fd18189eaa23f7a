// For flows that wait for an answer: whether the screen that they began on is still there when it comes, and
// the player still the same.
//   const FlowGuard guard = frame.guard({.player = true});
//   const ApiResponse answer = co_await store.buy(id);
//   if (!guard.still_valid()) co_return;
#pragma once

#include <functional>
#include <string>
#include <utility>
#include <vector>

#include "engine/ui/control.h"

namespace zrv {

// What moves on while flows wait.
struct FlowState {
  int navigation = 0;                                                     // counts the screens
  std::function<std::string()> player_id = [] { return std::string(); };  // empty: nobody is signed in
};

class FlowGuard {
 public:
  struct Needs {
    std::vector<NodeRef<Control>> controls;  // that the flow will write into
    bool player = false;                     // somebody has to be signed in
    bool may_sign_in = false;                // the flow itself may sign the first player in
    bool may_change_player = false;          // or lead to another one
  };

  // The state outlives the guard.
  FlowGuard(const FlowState& state, Needs needs)
      : state_(state), needs_(std::move(needs)), navigation_(state.navigation), player_(state.player_id()) {}

  bool still_valid() const;

 private:
  const FlowState& state_;
  Needs needs_;
  int navigation_;
  std::string player_;
};

}  // namespace zrv
