// How far a reload has come, around the middle of the screen.
#pragma once

#include <string_view>

#include "engine/ui/control.h"

namespace zrv {

class ReloadRing : public Control {
 public:
  ReloadRing();
  std::string_view type_name() const override { return "ReloadRing"; }

  // 0 to 1; below 0 when none runs.
  void set_progress(float progress);
  // The word stands below the ring, at that place in the parent, and gives way to whatever else is written
  // there.
  Rect word_place() const;
  void show_word(bool shown);

 protected:
  void on_draw(Canvas& canvas) override;

 private:
  float progress_ = -1.0f;
  bool word_shown_ = true;
};

}  // namespace zrv
