// One fighter's body: the model of his look or his team's pool, moved by what he does in the match, with his
// weapon in hand. Only reads the match.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "client/people/body_animation.h"
#include "client/people/body_gear.h"
#include "client/people/body_stance.h"
#include "client/people/fallen.h"
#include "client/people/legs.h"
#include "client/people/skeleton_modifiers.h"
#include "client/played/smooth_tick.h"
#include "client/played/whereabouts.h"

namespace zrv {

class ZrvCharacterPresentation : public Node3D {
 public:
  // All of them outlive this node. A fighter that is gone shows nothing.
  ZrvCharacterPresentation(const ZrvMatch& world, const Whereabouts& whereabouts, int actor_id,
                           const BodyKit& kit);

  int actor_id() const { return actor_id_; }
  // The player looks out of this body, so he doesn't see it.
  void set_local_view(bool on);
  std::string_view type_name() const override { return "CharacterPresentation"; }

 protected:
  void on_frame(double seconds) override;

 private:
  // What he is doing in this frame.
  struct Doing {
    std::string_view arms = "aim";  // a state of BodyAnimation::upper
    bool alive = true, dual = false, lacing = false, sprinting = false;
    bool holds_guns() const { return alive && !lacing && arms != "phone" && arms != "throw"; }
  };

  bool fills_view(const ZrvActor& actor) const;
  void refresh_look(const ZrvActor& actor);
  void set_up_model(Team team, const std::string& base);
  void remember(const ZrvActor& actor);
  InterpolatedPose seat_gunner(const ZrvActor& actor);
  void animate(const ZrvActor& actor, const InterpolatedPose& pose, double seconds);
  Doing doing(const ZrvActor& actor, double speed, double seconds);
  bool update_throw(const ZrvActor& actor, double seconds);
  void stand(const InterpolatedPose& pose, const Doing& now, double seconds);
  void lie(const ZrvActor& actor, double seconds);
  void set_feet(const ZrvActor& actor, double seconds);
  bool faces_wall(const ZrvActor& actor) const;
  void take_up(const ZrvActor& actor, const Doing& now, double seconds);
  void aim(const ZrvActor& actor, double pitch, double seconds);
  void lay_shade();
  void update_xray(const ZrvActor& actor);

  const ZrvMatch& world_;
  const Whereabouts& whereabouts_;
  const int actor_id_;
  const BodyKit& kit_;
  bool local_view_ = false;
  int look_revision_ = -1;
  std::string base_;  // whose body the model is
  MeshNode& shade_;
  Node3D* model_ = nullptr;
  Skeleton* skeleton_ = nullptr;
  std::unique_ptr<BodyAnimation> animation_;
  std::shared_ptr<Legs> legs_;
  std::shared_ptr<ViewTilt> tilt_;
  std::shared_ptr<LongGunHold> hold_;
  std::shared_ptr<ZrvDualPose> dual_;
  std::shared_ptr<ZrvShoeLacePose> lace_;
  std::shared_ptr<GunnerHold> gunner_;
  std::shared_ptr<ZrvBoneHider> head_;  // which he doesn't see who looks out of it
  std::unique_ptr<BodyGear> gear_;

  SmoothTick smooth_tick_;
  double tick_ = 0.0;  // of the match, in this frame
  int last_shot_sequence_ = -1;
  int last_life_ = -1;
  int last_health_ = 100;
  Gait gait_;
  std::optional<Fallen> fallen_;  // while he is dead
  float flinch_ = 0.0f;           // 1: just hit
  float aims_ = 0.0f;             // how much of the body follows his view
  enum class Throw { none, cooking, released } throw_ = Throw::none;
  double release_left_ = 0.0;  // seconds
  double released_ = 0.0;      // seconds ago
  bool xray_ = true;           // until his first frame
};

}  // namespace zrv
