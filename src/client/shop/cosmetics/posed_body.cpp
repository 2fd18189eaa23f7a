/*
 * Shows a character model with an idle animation and changes his look on demand. wear() compares
 * the new look with the last one, and calls set_up() only when the base differs.
 */
#include "client/shop/cosmetics/posed_body.h"

#include "client/people/avatar_look.h"
#include "client/people/clips.h"
#include "client/people/hair_visuals.h"
#include "engine/resources/assets.h"

namespace zrv {
namespace {

constexpr std::string_view POSE = "Idle";

}  // namespace

PosedBody::PosedBody(std::string name, Assets& assets) : Node3D(std::move(name)), assets_(assets) {
  add_clip(*clips_, assets, POSE);
  adopt(ZrvHairVisuals::sample());
}

void PosedBody::wear(const WornLook& look) {
  if (look_ == look) return;
  if (!look_ || look_->base != look.base) set_up(look.base);
  // Remembered even without a model, so a missing base isn't asked for again until another one
  // comes.
  look_ = look;
  if (model_) ZrvAvatarLook::apply(*model_, skeleton_, look);
}

// The new body goes on breathing where the last one was.
void PosedBody::set_up(const std::string& base) {
  // Read before the old model goes, since the player is a part of it.
  const float moment = player_ ? player_->time() : 0.0f;
  if (model_) model_->free_now();
  model_ = nullptr;
  skeleton_ = nullptr;
  player_ = nullptr;
  const ModelPtr art = assets_.model("Art/Characters/Rocketbox/" + base + "/" + base + ".fbx");
  if (!art) return;
  model_ = &adopt(art->instance());
  skeleton_ = model_->find<Skeleton>("GeneralSkeleton");
  // The model's root may itself be the skeleton.
  if (!skeleton_) skeleton_ = dynamic_cast<Skeleton*>(model_);
  player_ = &model_->add<AnimationPlayer>();
  player_->add_library("", clips_);
  if (player_->play(POSE)) player_->seek(moment);
}

}  // namespace zrv
