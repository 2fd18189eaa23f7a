// Watches every fighter of a match tick by tick, and finds who got stuck or stood about.
#pragma once

#include <array>
#include <map>
#include <string>
#include <vector>

#include "sim/match/match.h"
#include "tools/map_tool/plan.h"

namespace zrv::watch {

// What a living fighter does in a tick.
enum class Doing : std::uint8_t { moving, in_cover, at_gun, fighting, waiting, hindered };
constexpr std::array<std::string_view, 6> names_of(Doing) {
  return {"moving", "in cover", "at a gun", "fighting on the spot", "waiting", "hindered"};
}

class Observer {
 public:
  explicit Observer(ZrvMatch& match);

  // After each step of the match.
  void look();
  // Prints what a bot thinks, three times a second.
  void follow(int actor_id) const;
  void draw(map_tool::Plan& plan, int from_tick, int to_tick) const;
  void report() const;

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
    std::array<int, 6> doing;  // ticks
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

  void count(const ConfirmedEvent& event);
  Doing doing(const ZrvActor& actor, const Fighter& fighter) const;
  void end_stop(Fighter& fighter);

  ZrvMatch& match_;
  Connection events_;
  std::map<int, Fighter> fighters_;
  std::vector<Stop> stops_;
  std::vector<Death> deaths_;
  std::map<std::string, int> counts_;
  std::array<int, 6> ticks_doing_{};
};

}  // namespace zrv::watch
