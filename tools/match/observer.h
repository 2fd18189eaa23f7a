// Watches every fighter of a match tick by tick, and finds who got stuck or stood about.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "base/table.h"
#include "tools/map_tool/plan.h"
#include "tools/match/totals.h"

namespace zrv {

class Observer {
 public:
  Observer(ZrvMatch& match, Totals& totals);

  // Looks at everybody. Call it after each step of the match.
  void look();
  // Prints what a bot thinks, three times a second.
  void follow(int actor_id) const;
  void draw(map_tool::Plan& plan, int from_tick, int to_tick) const;
  void report_fighters() const;
  void report_stops() const;

 private:
  struct Moment {
    int tick;
    int life;
    Vec3 at;
    double yaw;
    Doing doing;
  };
  struct Stop {
    int actor_id;
    int tick;
    int ticks;
    Vec3 at;
    Table<Doing, int> doing;  // ticks
  };
  struct Fighter {
    Team team = Team::none;
    std::vector<Moment> moments;
    Stop stop;  // the one that goes on
  };
  struct Death {
    int tick;
    Vec3 at;
    Team team;
  };

  void note_death(const KillEvent& kill);
  Doing doing(const ZrvActor& actor, const Fighter& fighter) const;
  void end_stop(Fighter& fighter);

  ZrvMatch& match_;
  Totals& totals_;
  Connection events_;
  std::map<int, Fighter> fighters_;
  std::vector<Stop> stops_;
  std::vector<Death> deaths_;
};

}  // namespace zrv
