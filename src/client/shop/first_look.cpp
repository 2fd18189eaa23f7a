#include "client/shop/first_look.h"

#include "engine/render/renderer.h"
#include "engine/ui/pictures.h"

namespace zrv {

FirstLook::FirstLook(View3D& view, Renderer* renderer) : view_(view), renderer_(renderer), ready_(!renderer) {
  if (!ready_) view_.opacity = 0.0f;  // there is no picture yet
}

bool FirstLook::follow() {
  Stage& stage = view_.stage();
  const bool seen = view_.on_screen();
  if (seen && !ready_ && renderer_->prepare(stage, stage)) {
    ready_ = true;
    view_.opacity = 1.0f;
  }
  stage.drawing = seen && ready_;
  return seen;
}

}  // namespace zrv
