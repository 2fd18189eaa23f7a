// A card for each call that is under way.
#pragma once

#include <string_view>
#include <vector>

#include "base/clock.h"
#include "client/hud/call_status.h"
#include "engine/ui/containers.h"
#include "engine/ui/label.h"
#include "engine/ui/scroll.h"
#include "engine/ui/slider.h"

namespace zrv {

class CallStatusCards : public Scroll {
 public:
  explicit CallStatusCards(const Clock& clock);
  std::string_view type_name() const override { return "CallStatusCards"; }

  void show_rows(const std::vector<CallStatusRow>& rows);
  void fit(float font_size, const Vec2f& margin);

 protected:
  void on_frame(double seconds) override;

 private:
  struct Card {
    Panel* panel;
    Label* text;
    ProgressBar* left;
    Color color{};
    bool hostile = false;
  };
  Card add_card();

  const Clock& clock_;
  VBox& stack_;
  std::vector<Card> cards_;
  float font_size_ = 14.0f;
  Vec2f margin_{6.0f};
};

}  // namespace zrv
