// How many others play, on a menu.
#pragma once

#include "client/player/player_activity.h"
#include "engine/ui/label.h"

namespace zrv {

class ActivityLine : public Label {
 public:
  // Outlives the line.
  explicit ActivityLine(ZrvPlayerActivity& activity)
      : Label("PlayerActivity", "", TextTier::body), line_(*this) {
    set_wrap(Wrap::words);
    activity.bind_label(line_);
  }

 private:
  struct Line : ActivityLabel {
    explicit Line(Label& shown) : label(shown) {}
    // Also while it has nothing to say yet: it asks then.
    bool visible() const override { return label.parent_control() && label.parent_control()->on_screen(); }
    void show(const std::optional<ActivityDisplay>& display) override {
      label.set_text(display ? display->label : "");
      label.show(display.has_value());
    }
    Label& label;
  };
  Line line_;
};

}  // namespace zrv
