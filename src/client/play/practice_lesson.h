// Watches a beginner in a practice match, ticks off what he has learned and has the HUD say what comes next.
#pragma once

#include "client/hud/match_hud.h"
#include "client/input/input_router.h"
#include "client/played/played_match.h"

namespace zrv {

class PracticeLesson : public Node {
 public:
  // All of it outlives the lesson, which begins now.
  PracticeLesson(ZrvPracticeFlow& flow, PlayedMatch& played, const ZrvInputRouter& router, ZrvMatchHud& hud);

 protected:
  void on_tick() override;

 private:
  bool reloads(const ZrvActor& fighter) const;
  bool reached_objective(const ZrvActor& fighter) const;

  ZrvPracticeFlow& flow_;
  PlayedMatch& played_;
  const ZrvInputRouter& router_;
  ZrvMatchHud& hud_;
  // As of the last tick.
  int life_ = 0;  // whoever comes back stands elsewhere without a step
  Vec3 position_{0.0};
  Vec2 look_{0.0};
  int praise_ticks_ = 6 * ZrvRules::HZ;  // for which a beginner who has learned everything is told so
};

}  // namespace zrv
