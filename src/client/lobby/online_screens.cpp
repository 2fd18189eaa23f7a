#include "client/lobby/online_screens.h"

#include <utility>

#include "base/clock.h"
#include "base/text.h"
#include "client/input/input_router.h"
#include "client/lobby/recovery_copy.h"
#include "client/menu/hold_back.h"
#include "client/menu/upkeep.h"
#include "engine/text/text_catalog.h"
#include "engine/ui/label.h"
#include "engine/ui/ui_root.h"

namespace zrv {
namespace {

constexpr std::int64_t NOT_WORTH_A_WORD_MS = 300;

}  // namespace

OnlineScreens::OnlineScreens(const ScreenKit& kit, const Parts& parts)
    : MenuScreen(kit),
      kit_(kit),
      parts_(parts),
      play_(parts.play),
      flow_(parts.play.flow),
      account_(parts.play.flow),
      offers_(kit.services, kit.frame, parts.offers.flows),
      room_(kit.services, kit.frame, parts.play.flow, parts.safety, offers_),
      join_(kit.services, kit.frame, parts.play.flow),
      arrived_(parts.play.arrived.connect([this] { follow_wish(); })),
      stopped_(parts.play.stopped.connect([this] { match_left_ms_ = services_.clock.ms(); })) {}

void OnlineScreens::open_for(Wish wish) {
  page_ = {};
  wish_ = wish;
  play_.open_online();
  flow_.changed.emit();
}

// Whoever ends up elsewhere, in a room or on Recovery, has more urgent things to see.
void OnlineScreens::follow_wish() {
  const Wish wish = std::exchange(wish_, Wish::none);
  if (wish == Wish::none || !play_.open() || flow_.screen != OnlineScreen::Home) return;
  render_online();
  if (wish == Wish::locker) return flow_.show(OnlineScreen::Locker);
  join_.open_join_modal();
}

OnlineScreens::Shape OnlineScreens::shape() const {
  const bool room = flow_.screen == OnlineScreen::Room && flow_.room;
  const bool lost = flow_.screen == OnlineScreen::Recovery;
  return {.screen = flow_.screen,
          .room_id = flow_.room ? flow_.room->room_id : "",
          .leaving_room = room && room_.leaving(),
          .boot_failed = lost && flow_.boot_failed,
          .resumable = lost && flow_.requires_resume_confirmation && !flow_.cancel_requested,
          .reconnecting = lost && play_.reconnecting()};
}

void OnlineScreens::render_online() {
  if (!play_.open() || play_.playing()) return;
  const Shape wanted = shape();
  if (page_ && wanted == shown_) return;
  shown_ = wanted;
  if (wanted.leaving_room) {
    Box& box = frame_.shell("LEAVE ROOM?",
                            "Leaving gives up your place in this friend room. Stay to keep your membership.");
    room_.add_leave_review(box);
    page_ = box;
    return;
  }
  Box& box = frame_.shell(upper_case(std::string(text(flow_.screen))));
  page_ = box;
  if (flow_.screen != OnlineScreen::Room) add_description();  // which has a line of its own
  add_content(box);
  if (services_.clock.ms() - match_left_ms_ < HANDS_CALM_MS) hold_back_presses(frame_.panel());
}

std::string OnlineScreens::message(std::string_view sentence) const {
  return services_.texts.message(sentence);
}

std::string OnlineScreens::input_type() const {
  return parts_.router.active_input() == ActiveInput::gamepad ? "Gamepad" : "Touch";
}

void OnlineScreens::add_content(Box& box) {
  switch (flow_.screen) {
    case OnlineScreen::Home:
      return add_home(box);
    case OnlineScreen::Room:
      return room_.add_content(box);
    case OnlineScreen::Queue:
      return add_queue(box);
    case OnlineScreen::Connecting:
      return add_connecting(box);
    case OnlineScreen::Results:
      return add_results(box);
    case OnlineScreen::Recovery:
      return add_recovery(box);
    case OnlineScreen::Locker:
      return add_locker(box);
    case OnlineScreen::Boot:
    case OnlineScreen::Match:
      frame_.fixed_menu_back([this] { navigator_.open("home"); }).grab_focus();
  }
}

// --- What all screens have

// What went wrong, or that something is on its way.
std::string OnlineScreens::description() const {
  if (flow_.screen == OnlineScreen::Boot)
    return message(flow_.boot_status.empty() ? "Connecting to game services…" : flow_.boot_status);
  const bool lost = flow_.screen == OnlineScreen::Recovery && !flow_.recovery_reason.empty();
  const std::string& code = lost ? flow_.recovery_reason : flow_.error_code;
  // A line that fell silent in a match says nothing about online play as a whole.
  const bool seat_waits = code == "unavailable" && play_.reconnecting();
  // After "Retry" there is nothing to tell until the backend answers, or doesn't.
  if (code.empty() && flow_.screen == OnlineScreen::Recovery) return message("Connecting to game services…");
  return message(friend_recovery_copy(seat_waits ? "disconnected" : code));
}

void OnlineScreens::add_description() {
  Label& label = frame_.description();
  const auto keep = [this, &label, busy_since = services_.clock.ms()]() mutable {
    const std::int64_t now = services_.clock.ms();
    if (!flow_.busy) busy_since = now;
    const bool busy = now - busy_since > NOT_WORTH_A_WORD_MS && flow_.screen != OnlineScreen::Boot;
    label.set_text(busy ? message("Working… Please wait.") : description());
    label.show(!label.text().empty());
  };
  label.add<Upkeep>(keep);
}

Label& OnlineScreens::line(Control& box, std::string name, std::function<std::string()> text) {
  auto& label = box.add<Label>(std::move(name));
  label.set_wrap(Wrap::words);
  label.add<Upkeep>([&label, text = std::move(text)] { label.set_text(text()); });
  return label;
}

// A button that is off while the flow is busy, which would refuse.
Button& OnlineScreens::action(Control& box, std::string_view text, ScreenFrame::Action act, bool primary) {
  Button& button = frame_.button(box, text, std::move(act), primary);
  button.add<Upkeep>([this, &button, primary] {
    button.set_disabled(flow_.busy);
    UiRoot& ui = *button.ui();
    if (primary && !ui.focused() && !ui.modal_control())
      button.grab_focus();  // the page came while it was off
  });
  if (primary) button.grab_focus();
  return button;
}

}  // namespace zrv
