// The phone that places a call: its screen shows who is called, rings, and talks.
#pragma once

#include "base/clock.h"
#include "engine/scene/node3d.h"
#include "engine/ui/drawn_picture.h"
#include "sim/rules/call_ins.h"

namespace zrv {

class ZrvPhoneScreen : public Node3D {
 public:
  // The screen faces +z. `clock` outlives the phone.
  explicit ZrvPhoneScreen(const Clock& clock);

  // `progress` from 0 to 1. While the phone is hidden its picture stands still.
  void show_call(CallIn kind, float progress);

  std::string_view type_name() const override { return "PhoneScreen"; }

 private:
  void draw(Canvas& canvas) const;

  const Clock& clock_;
  DrawnPicture& picture_;
  CallIn kind_ = CallIn::snitch;
  float progress_ = 0.0f;
};

}  // namespace zrv
