// How a match against bots went, and the way into the next one.
#pragma once

#include <functional>

#include "client/menu/navigator.h"
#include "client/menu/screen_frame.h"
#include "sim/match/match.h"

namespace zrv {

class PracticeResults {
 public:
  // All of it outlives the screen. `again` starts a match like the last one.
  PracticeResults(const Services& services, ScreenFrame& frame, const Navigator& navigator,
                  ScreenFrame::Action again)
      : services_(services), frame_(frame), navigator_(navigator), again_(std::move(again)) {}

  // The match is over; nothing of it is needed afterwards. `own` is null for somebody who only watched.
  void open(const ZrvMatch& match, const ZrvActor* own);

 private:
  const Services services_;
  ScreenFrame& frame_;
  const Navigator& navigator_;
  const ScreenFrame::Action again_;
};

}  // namespace zrv
