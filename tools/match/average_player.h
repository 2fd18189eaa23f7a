// A person at the keyboard, made up: to judge by him how bots and maps treat players.
#pragma once

#include <array>
#include <cstdint>
#include <deque>
#include <map>
#include <string_view>
#include <vector>

#include "base/random.h"
#include "sim/match/match.h"

namespace zrv {

enum class PlayerSkill : std::uint8_t { novice, average, good };
constexpr std::array<std::string_view, 3> names_of(PlayerSkill) {
  return {"novice", "average", "good"};
}

// He sees what his screen shows, takes a moment to notice it, and aims with a hand that lags and trembles.
// Without an enemy he walks to a zone or to where he hears shots, and looks about. He does so during the
// warm-up, too, once he has stood and looked for a few seconds.
class AveragePlayer {
 public:
  // Plays the fighter with this id, who outlives him. The same seed makes the same person.
  AveragePlayer(ZrvMatch& match, int actor_id, PlayerSkill skill, int seed);

  // What he does in the next tick, while his fighter lives.
  Command act();
  // Tells him that a shot hit him or went past his ears.
  void shot_at_by(const ZrvActor& shooter);

  // Whether his screen shows the other now.
  bool sees(const ZrvActor& other) const;
  // How far the other is from where he looks, in radians.
  double aside(const ZrvActor& other) const;

 private:
  struct Sighting {
    int since = -1;
    int last = -1000;
  };
  // What he is about to do with mouse and keys.
  struct Hands {
    double yaw = 0.0;  // where he wants to look
    double pitch = 0.0;
    Vec3 way{0.0};
  };

  ZrvActor& self() const { return *match_.get_actor(id_); }
  // Whether some enemy has been before his eyes long enough to be dealt with.
  bool busy() const;
  void begin_life();
  void notice();
  void take_aim(int target);
  Vec3 where_he_sees(const ZrvActor& enemy);
  void fight(const ZrvActor& enemy, Hands& hands, Command& command);
  void choose_goal();
  void follow_way(Hands& hands);
  int noise() const;
  void look_about(Hands& hands);
  void walk(Hands& hands, Command& command);
  void move_hands(const Hands& hands, Command& command);
  void get_free(Hands& hands, Command& command);
  double tremble();

  ZrvMatch& match_;
  const int id_;
  const PlayerSkill skill_;
  Random random_;
  std::int64_t sequence_ = 0;
  const int sets_off_;  // the tick of the warm-up at which he begins to walk
  int life_ = -1;
  std::map<int, Sighting> seen_;
  int target_ = 0;
  std::deque<Vec3> target_places_;  // of the last ticks: what he sees is a little old
  double bearing_ = 0.0;            // of the target, and how fast it turns
  double turning_ = 0.0;
  Vec2 error_{0.0};
  double side_ = 0.0;
  int side_until_ = 0;
  int rest_until_ = 0;
  int hide_until_ = 0;
  int hurt_tick_ = -1000;
  Vec3 alarm_{0.0};  // from where he was shot
  int alarm_from_ = 0, alarm_until_ = 0;
  std::vector<Vec3> way_;
  Vec3 goal_{0.0};
  int goal_until_ = 0;
  int zone_ = -1;
  double glance_ = 0.0;
  int glance_until_ = 0;
  int noise_ = 0;  // the enemy towards whose shots he looks
  Vec3 last_place_{0.0};
  int last_moved_ = 0;
  int free_until_ = 0;
};

}  // namespace zrv
