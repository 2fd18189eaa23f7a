// The one sentence that the game says to the player at a time. Empty when there is none.
#pragma once

#include <string>
#include <string_view>

#include "base/clock.h"
#include "engine/ui/label.h"

namespace zrv {

class CaptionLine : public Label {
 public:
  explicit CaptionLine(const Clock& clock);
  std::string_view type_name() const override { return "CaptionLine"; }

  // Takes the place of the one before. Who has captions off only gets the essential ones.
  void announce(std::string text, double seconds, bool essential);
  void set_captions(bool enabled);

 protected:
  void on_frame(double seconds) override;

 private:
  const Clock& clock_;
  std::int64_t until_ms_ = 0;
  bool essential_ = false;
  bool enabled_ = true;
};

}  // namespace zrv
