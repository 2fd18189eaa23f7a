// Somebody who stands there to be looked at, in whatever look he is given.
#pragma once

#include <memory>
#include <optional>
#include <string>

#include "client/people/worn_look.h"
#include "engine/anim/clip.h"
#include "engine/anim/player.h"
#include "engine/anim/skeleton.h"

namespace zrv {

class Assets;

class PosedBody : public Node3D {
 public:
  // The assets outlive him.
  PosedBody(std::string name, Assets& assets);

  // He is painted anew, and only another body is set up. One without a model leaves the place empty.
  void wear(const WornLook& look);
  const std::optional<WornLook>& look() const { return look_; }
  Skeleton* skeleton() const { return skeleton_; }  // null while nobody is there
  AnimationPlayer* player() const { return player_; }

  std::string_view type_name() const override { return "PosedBody"; }

 private:
  void set_up(const std::string& base);

  Assets& assets_;
  const std::shared_ptr<ClipLibrary> clips_ = std::make_shared<ClipLibrary>();
  std::optional<WornLook> look_;
  Node3D* model_ = nullptr;
  Skeleton* skeleton_ = nullptr;
  AnimationPlayer* player_ = nullptr;
};

}  // namespace zrv
