// One fighter's body: the model of his look or his team's pool, moved by what he does in the match, with his
// weapon in hand. Only reads the match.
#pragma once

#include <memory>
#include <optional>
#include <string_view>

#include "client/link/whereabouts.h"
#include "client/people/body_animation.h"
#include "engine/resources/assets.h"
#include "engine/scene/mesh_node.h"
#include "sim/match/match.h"

namespace zrv {

// The body that a fighter without a look gets; by his number, so that all clients show the same.
std::string_view avatar_for(Team team, int actor_id);
Color team_color(Team team);

class ZrvCharacterPresentation : public Node3D {
 public:
  // All of them outlive this node. A fighter that is gone shows nothing.
  ZrvCharacterPresentation(const ZrvMatch& world, const Whereabouts& whereabouts, int actor_id,
                           Assets& assets, const ClipLibrary& clips);

  int actor_id() const { return actor_id_; }
  // The player looks out of this body, so he doesn't see it.
  void set_local_view(bool on) { local_view_ = on; }
  std::string_view type_name() const override { return "CharacterPresentation"; }

 protected:
  void on_frame(double seconds) override;

 private:
  void set_up_model(Team team, std::string_view base, const ClipLibrary& clips);
  void add_team_cloth(Team team, std::string_view base);
  void animate(const ZrvActor& actor, double speed, double seconds);
  std::string_view upper_state(const ZrvActor& actor, double seconds);
  bool update_throw(const ZrvActor& actor, double seconds);
  void update_weapon(const ZrvActor& actor, bool shown);
  void place_weapon();

  const ZrvMatch& world_;
  const Whereabouts& whereabouts_;
  const int actor_id_;
  Assets& assets_;
  bool local_view_ = false;
  Node3D* model_ = nullptr;
  Skeleton* skeleton_ = nullptr;
  std::unique_ptr<BodyAnimation> animation_;
  Socket* weapon_socket_ = nullptr;
  Node3D* weapon_ = nullptr;
  std::optional<std::pair<Slot, Model>> gear_;
  int hand_ = -1, lower_arm_ = -1;
  Connection posed_;

  int last_shot_sequence_ = -1;
  int last_life_ = -1;
  int last_health_ = 100;
  enum class Throw { none, cooking, released } throw_ = Throw::none;
  double release_left_ = 0.0;
};

}  // namespace zrv
