// Asks for a friend's code, over online play's Home.
#pragma once

#include "client/menu/screen_frame.h"
#include "client/road/app_coordinator.h"

namespace zrv {

class TextField;

class JoinDialogue {
 public:
  // All of it outlives the dialogue.
  JoinDialogue(const Services& services, ScreenFrame& frame, ZrvAppCoordinator& flow)
      : services_(services), frame_(frame), flow_(flow) {}

  void open_join_modal();

 private:
  void close_join_modal();
  void add_form(Control& box);
  void add_buttons(Control& box);
  void join(std::string code);
  Task<> enter(std::string code);
  std::string error() const;

  const Services services_;
  ScreenFrame& frame_;
  ZrvAppCoordinator& flow_;
  NodeRef<Control> overlay_;  // with the dialogue; closes with Home
  NodeRef<TextField> code_;
  Tasks tasks_;
};

}  // namespace zrv
