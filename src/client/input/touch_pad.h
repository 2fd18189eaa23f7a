// The stick on the screen that moves the player. It appears where the thumb lands and follows that finger
// only.
#pragma once

#include <string>

#include "engine/ui/control.h"

namespace zrv {

class ZrvTouchPad : public Control {
 public:
  explicit ZrvTouchPad(std::string name = "MovementPad");
  std::string_view type_name() const override { return "ZrvTouchPad"; }

  static constexpr float THUMB_WIDTH = 48.0f;  // so many dp around it it also listens, where no button is

  bool enabled = true;  // off: every touch passes

  int pointer() const { return pointer_; }  // the finger; -1: none
  // To the right and downwards, up to a length of 1.
  const Vec2f& axis() const { return axis_; }
  // The finger came, moved or left, or clear() was called.
  Signal<Vec2f> axis_changed;

  void clear();

 protected:
  void on_ready() override;
  void on_draw(Canvas& canvas) override;

 private:
  static constexpr int NOBODY = -1;

  // The pad hears fingers before any control, so that they neither look around nor press what lies below.
  bool on_input(const InputEvent& event) override;
  void follow(int pointer, const Vec2f& axis);
  bool reaches(const Vec2f& at) const;

  int pointer_ = NOBODY;
  Vec2f origin_{0.0f};  // where the finger landed, on the canvas
  Vec2f axis_{0.0f};
};

}  // namespace zrv
