// How a match against bots went, and the way into the next one.
#pragma once

#include <functional>

#include "client/menu/menu_screen.h"

namespace zrv {

class ZrvActor;
class ZrvMatch;

class PracticeResults : MenuScreen {
 public:
  // All of it outlives the screen. `again` starts a match like the last one.
  PracticeResults(const ScreenKit& kit, ScreenFrame::Action again)
      : MenuScreen(kit), again_(std::move(again)) {}

  // The match is over; nothing of it is needed afterwards. `own` is null for somebody who only watched.
  void open(const ZrvMatch& match, const ZrvActor* own);

 private:
  const ScreenFrame::Action again_;
};

}  // namespace zrv
