// Summoned heroes: each hunts for the one who called it, for half a minute.
#pragma once

#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/random.h"
#include "sim/collide/world.h"
#include "sim/heroes/catalog.h"
#include "sim/wire/snapshot.h"

namespace zrv {

class ZrvActor;
class ZrvMatch;

class ZrvHeroSim {
 public:
  static constexpr int MAX_SUMMONS = 8;
  static constexpr int DURATION = 900;
  static constexpr int MAX_BOLTS = 32;

  struct Summon {
    int id = 0;
    int owner = 0;
    Team team = Team::red;
    std::string hero;
    Motion body;
    int start = 0;
    int end = 0;
    int next_attack = 0;
    int attack = 0;
    int target = 0;
    double yaw = 0.0;
    Vec3 aim{0.0};
    std::vector<Vec3> path;
    int path_tick = -1;
    int aside_until = 0;  // until then he goes past what is in his way
    Vec3 aside = UP;      // on this side: UP or -UP, across his way
  };
  struct Bolt {
    int owner = 0;
    int summon = 0;
    Vec3 position{0.0};
    Vec3 direction{0.0};
    double left = 0.0;  // metres to go
    int damage = 0;
    double radius = 0.0;
  };

  explicit ZrvHeroSim(ZrvMatch& match);

  ZrvMatch& world;
  std::map<int, std::string> selections;
  std::map<int, std::vector<std::string>> authorized_fallbacks;
  std::vector<Summon> summons;
  std::vector<Bolt> bolts;

  bool bind_selection(int owner, std::string_view id, const std::vector<std::string>& owned_heroes = {});
  bool can_summon(const ZrvActor* owner) const;
  void summon(ZrvActor& owner, int starts);
  void step();
  void clear();

  std::vector<HeroSummonState> snapshot() const;
  HeroFallbacks authorization_snapshot() const;
  // Clients.
  void apply_view(const std::vector<HeroSummonState>& value);
  void apply_authorizations(const HeroFallbacks& value);
  // What is to be drawn, here and on clients.
  std::vector<HeroSummonState> states() const;

 private:
  void step_summon(Summon& summon, ZrvActor& owner);
  std::optional<Vec3> next_waypoint(Summon& summon, const Vec3& goal) const;
  void move(Summon& summon, const Vec3& goal, double speed);
  void attack(Summon& summon, ZrvActor& owner, ZrvActor& target, const HeroAbility& ability);
  void splash(ZrvActor& owner, const Vec3& centre, double radius, int damage, const ZrvActor* spared);
  void chain(ZrvActor& owner, ZrvActor& target, const Vec3& origin, const HeroAbility& ability);
  void step_bolts();
  void fly(Bolt& bolt, ZrvActor& owner);

  int next_id_ = 1;
  Random random_;  // chooses which of his heroes a player gets, so that it may differ from match to match
  bool replica_ = false;
  std::vector<HeroSummonState> view_states_;
};

}  // namespace zrv
