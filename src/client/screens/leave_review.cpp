#include "client/screens/leave_review.h"

#include <utility>

#include "engine/text/text_catalog.h"
#include "engine/ui/label.h"
#include "engine/ui/ui_root.h"

namespace zrv {
namespace {

constexpr int ABOVE_THE_HUD = 50;
constexpr float WIDTH = 480.0f;
constexpr float EDGE = 16.0f;  // of the screen, at least
constexpr Color SHADE{0.0f, 0.0f, 0.0f, 0.6f};

}  // namespace

Control& add_leave_review(const Services& services, ScreenFrame& frame, ScreenFrame::Action stay,
                          ScreenFrame::Action leave) {
  // Whoever clicks beside the question wants to play on.
  auto& shade = frame.panel().add<Button>("LeaveReview");
  shade.focus_mode = FocusMode::none;
  shade.modal = true;
  shade.set_styles(StyleBox{.fill = SHADE});
  shade.set_z(ABOVE_THE_HUD);
  shade.fill_parent();
  shade.hear(shade.pressed, stay);
  auto& panel = shade.add<Panel>("Panel");
  panel.centre_in_parent();
  auto& box = panel.add<VBox>("Box");
  const float width =
      std::min(WIDTH, panel.ui()->safe_area().size.x - 2.0f * (panel.style().margin.x + EDGE));
  box.set_min_size({width, 0.0f});
  box.add<Label>("Question", services.texts.message("LEAVE MATCH?"), TextTier::title).set_wrap(Wrap::words);
  box.add<Label>("Explanation", services.texts.message("The match waits for you.")).set_wrap(Wrap::words);
  mark_way_back(frame.button(box, "Stay in match", std::move(stay), true)).grab_focus();
  frame.button(box, "Confirm leave match", std::move(leave));
  return shade;
}

}  // namespace zrv
