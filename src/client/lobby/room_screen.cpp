#include "client/lobby/room_screen.h"

#include <algorithm>
#include <utility>

#include "base/clock.h"
#include "base/table.h"
#include "base/text.h"
#include "client/lobby/recovery_copy.h"
#include "client/menu/fitting_grid.h"
#include "client/menu/ui_theme.h"
#include "client/menu/upkeep.h"
#include "client/people/name_labels.h"
#include "engine/text/text_catalog.h"
#include "engine/ui/label.h"
#include "engine/ui/ui_root.h"
#include "engine/window/window.h"

namespace zrv {
namespace {

constexpr std::int64_t NOTICE_MS = 10000;
constexpr int ATTEMPTS = 8;  // of as many friends, one gets through each time
constexpr float RAIL_BUTTON_WIDTH = 170.0f;
constexpr std::string_view CANNOT_START =
    "All humans must be ready and connected. Without bots, both teams need a human.";

std::string_view skill_text(Difficulty difficulty) {
  constexpr Table<Difficulty, std::string_view> TEXTS{
      {"Bot skill · Easy", "Bot skill · Normal", "Bot skill · Hard"}};
  return TEXTS[difficulty];
}

Difficulty next(Difficulty difficulty) {
  return static_cast<Difficulty>((static_cast<int>(difficulty) + 1) % 3);
}

const RoomMember* member(const Room& room, const std::string& player_id) {
  const auto found = std::ranges::find(room.members, player_id, &RoomMember::player_id);
  return found == room.members.end() ? nullptr : &*found;
}

// Whether there is somebody to fight when no bots come.
bool has_opponents(const Room& room) {
  if (!ZrvModes::has_teams(room.mode)) return room.members.size() > 1;
  const auto stands = [&](Team team) {
    return std::ranges::count(room.members, team, &RoomMember::team) > 0;
  };
  return stands(Team::red) && stands(Team::blue);
}

}  // namespace

std::string RoomScreen::message(std::string_view sentence) const {
  return services_.texts.message(sentence);
}

std::string RoomScreen::room_member_label(const std::string& player_id) const {
  const RoomMember* found = flow_.room ? member(*flow_.room, player_id) : nullptr;
  if (!found) return message("Player");
  const std::string label =
      services_.texts.message("{team} · {role} {number}{you}",
                              {{"team", upper_case(std::string(text(found->team)))},
                               {"role", message("Player")},
                               {"number", found - flow_.room->members.data() + 1},
                               {"you", player_id == flow_.session_player_id() ? message(" · You") : ""}});
  return with_nameplate_tag(services_.texts, label, found->equipped_cosmetic_id);
}

// --- What it consists of

void RoomScreen::add_content(Box& box) {
  shown_ = {};
  add_settings(box);
  auto& status = box.add<Label>("Room_status");
  status.set_wrap(Wrap::words);
  controls_.status = status;
  controls_.roster = box.add<ZrvRoomRoster>(services_);
  add_code(box);
  controls_.safety = box.add<VBox>("Room_safety");
  if (flow_.room && !safety_.asking()) safety_.capture(people());
  add_rail();
  box.add<Upkeep>([this] { update(); });
}

void RoomScreen::add_settings(Box& box) {
  constexpr float HEIGHT = 56.0f;
  auto& fill = box.add<Button>("Room_bot_fill", message("Bot fill"), Button::Form::check);
  fill.track_touch_target({0.0f, HEIGHT});
  fill.hear(fill.pressed, [this] { change_room_bot_fill(); });
  Button& skill = frame_.button(box, skill_text(Difficulty::normal), [this] {
    const Difficulty harder = next(flow_.room->bot_difficulty);
    tasks_.run(insist([this, harder] { return flow_.set_room_bot_difficulty(harder); }));
  });
  skill.set_name("Room_bot_skill");
  controls_.bot_fill = fill;
  controls_.bot_skill = skill;
}

void RoomScreen::add_code(Box& box) {
  offers_.add_invite(box, [this] { return flow_.room ? flow_.room->join_code : ""; });
  invite_notice_ = offers_.invite_notice();
  Button& copy = frame_.button(box, "Copy friend code", [this] {
    Window* window = frame_.panel().ui()->window();
    const bool can = window && window->has_clipboard();
    if (can) window->set_clipboard(ZrvAppCoordinator::normalize_room_code(flow_.room->join_code));
    controls_.notice->set_text(
        message(can ? "Friend code copied." : "Clipboard unavailable. You can read the friend code above."));
    controls_.notice->show();
  });
  copy.set_name("Room_copy");
  auto& notice = box.add<Label>("Room_notice");
  notice.set_wrap(Wrap::words);
  notice.hide();
  controls_.notice = notice;
}

void RoomScreen::add_rail() {
  auto& rail = frame_.footer().add<FittingGrid>("RoomActionRail", RAIL_BUTTON_WIDTH, 4);
  rail.expand_x();
  const auto add = [&](std::string_view text, const char* name, ScreenFrame::Action act) -> Button& {
    Button& button = frame_.button(rail, text, std::move(act));
    button.set_name(name);
    button.expand_x();
    return button;
  };
  const auto ready = [this](Team team) {
    return [this, team] { tasks_.run(insist([this, team] { return flow_.ready(team, true); })); };
  };
  controls_.red = add("Ready · RED", "Room_red", ready(Team::red));
  controls_.blue = add("Ready · BLUE", "Room_blue", ready(Team::blue));
  controls_.start =
      add("Start match", "Room_start", [this] { tasks_.run(insist([this] { return flow_.start_room(); })); });
  Button& leave = mark_way_back(add("Leave room", "Room_leave", [this] { request_room_leave(); }));
  Button& own = own_side() == Team::blue ? *controls_.blue : *controls_.red;
  (std::exchange(stays_, false) ? leave : own).grab_focus();
}

// --- What it says

bool RoomScreen::host_may_change() const {
  return flow_.is_host() && flow_.room->state == RoomState::lobby;
}

bool RoomScreen::can_start() const {
  const Room& room = *flow_.room;
  const auto waits = [](const RoomMember& one) { return !one.ready || !one.connected; };
  return room.state == RoomState::lobby && !room.members.empty() &&
         std::ranges::none_of(room.members, waits) && (room.bot_fill || has_opponents(room));
}

Team RoomScreen::own_side() const {
  const RoomMember* own = member(*flow_.room, flow_.session_player_id());
  return own ? own->team : Team::red;
}

void RoomScreen::watch_host() {
  const Room& room = *flow_.room;
  if (room.room_id != std::exchange(seen_room_, room.room_id)) {
    host_notice_until_ms_ = 0;
  } else if (room.host_player_id != seen_host_) {
    host_notice_ = services_.texts.message("Host changed to {player}.",
                                           {{"player", room_member_label(room.host_player_id)}});
    host_notice_until_ms_ = services_.clock.ms() + NOTICE_MS;
  }
  seen_host_ = room.host_player_id;
}

std::string RoomScreen::status() const {
  if (flow_.busy) return message("Updating room…");
  if (!flow_.error_code.empty()) return message(friend_recovery_copy(flow_.error_code));
  std::string lines = services_.clock.ms() < host_notice_until_ms_ ? host_notice_ + "\n" : "";
  if (!flow_.is_host())
    lines += message("The host starts the match when humans are ready.");
  else if (!can_start())
    lines += message(CANNOT_START);
  return std::string(trimmed(lines));
}

// News of an invitation take the place of what else the line said.
void RoomScreen::follow_invitation() {
  std::string notice = offers_.invite_notice();
  if (notice == invite_notice_) return;
  invite_notice_ = std::move(notice);
  controls_.notice->set_text(invite_notice_);
  controls_.notice->show(!invite_notice_.empty());
}

void RoomScreen::update() {
  if (!flow_.room) return;
  follow_invitation();
  const Room& room = *flow_.room;
  watch_host();
  if (room != shown_) {
    shown_ = room;
    controls_.roster->bind(room, [this](const std::string& id) { return room_member_label(id); });
    show_safety_actions();
  }
  const bool may_change = host_may_change();
  const std::string only_host = message("Only the host can change bot fill before starting.");
  controls_.bot_fill->set_on_quietly(room.bot_fill);
  controls_.bot_fill->set_disabled(!may_change || flow_.busy);
  controls_.bot_fill->tooltip =
      may_change ? message("Empty seats are filled by clearly labeled server bots.") : only_host;
  controls_.bot_fill->notes.disabled_reason = may_change ? "" : only_host;
  const std::string skill_of_host = message("Only the host can change bot skill before starting.");
  controls_.bot_skill->set_text(message(skill_text(room.bot_difficulty)));
  controls_.bot_skill->set_disabled(!may_change || flow_.busy);
  controls_.bot_skill->tooltip = may_change ? message("Server bots: Easy, Normal or Hard.") : skill_of_host;
  controls_.bot_skill->notes.disabled_reason = may_change ? "" : skill_of_host;

  const Team side = own_side();
  for (const Team team : {Team::red, Team::blue}) {
    Button& stand = team == Team::red ? *controls_.red : *controls_.blue;
    const bool full =
        team != side && std::ranges::count(room.members, team, &RoomMember::team) >= ZrvRules::MAX_TEAM;
    ZrvUiTheme::emphasis(stand, team == side);
    stand.set_disabled(full);
    stand.tooltip = stand.notes.disabled_reason = full ? message("This side is full.") : "";
  }
  const bool startable = can_start();
  controls_.start->show(flow_.is_host());
  controls_.start->set_disabled(!startable || flow_.busy);
  controls_.start->tooltip = message(startable ? "Start this private room now." : CANNOT_START);
  controls_.start->notes.disabled_reason = startable ? "" : message(CANNOT_START);
  controls_.status->set_text(status());
  controls_.status->show(!controls_.status->text().empty());
}

// --- What players do there

// The box shows the new state only once the backend has confirmed it.
void RoomScreen::change_room_bot_fill() {
  controls_.bot_fill->set_on_quietly(flow_.room->bot_fill);
  tasks_.run(insist([this, on = !flow_.room->bot_fill] { return flow_.set_bot_fill(on); }));
}

// Friends change the room at the same time: who was a moment too late need not press again.
Task<bool> RoomScreen::insist(std::function<Task<bool>()> change) {
  for (int attempt = 0; attempt < ATTEMPTS; ++attempt) {
    Task<bool> asking = flow_.carry_out(change());
    const bool done = co_await std::move(asking);
    if (done) co_return true;
    if (flow_.error_code != "conflict") break;
  }
  co_return false;
}

// Shows a button for everybody else, in the room's order.
void RoomScreen::show_safety_actions() {
  const Control* focused = frame_.panel().ui()->focused();
  const std::string focus = focused && focused->above<Box>() == controls_.safety.get() ? focused->name() : "";
  controls_.safety->drop_children();
  for (const RoomMember& one : flow_.room->members) {
    if (one.player_id == flow_.session_player_id()) continue;
    const std::string label = room_member_label(one.player_id);
    Button& button = frame_.button(*controls_.safety,
                                   services_.texts.message("Block {player}", {{"player", label}}), [] {});
    button.set_name("room_block_" + one.player_id);
    button.hear(button.pressed, [this, &button, id = one.player_id, label] {
      tasks_.run(open_safety(id, label, NodeRef<Button>(button)));
    });
  }
  if (focus.empty()) return;
  auto* again = controls_.safety->find<Button>(focus);
  (again ? again : frame_.panel().find<Button>("Room_leave"))->grab_focus();
}

// People come and go: who is blocked has to be there still.
Task<> RoomScreen::open_safety(std::string player_id, std::string label, NodeRef<Button> button) {
  const FlowGuard guard = frame_.guard({.player = true});
  const bool known = co_await flow_.carry_out(flow_.refresh_room());
  if (!guard.still_valid()) co_return;
  if (!known || !flow_.room) {
    controls_.notice->set_text(message("Player context could not be refreshed. Try again."));
    controls_.notice->show();
    co_return;
  }
  if (button && safety_.capture(people())) safety_.open(player_id, SafetyAction::block, *button, label);
}

SafetyContext RoomScreen::people() const {
  SafetyContext context{
      .kind = SafetyContext::Kind::room, .id = flow_.room->room_id, .captured_ms = services_.clock.ms()};
  for (const RoomMember& one : flow_.room->members)
    context.roster.push_back({.player_id = one.player_id, .public_label = room_member_label(one.player_id)});
  return context;
}

void RoomScreen::request_room_leave() {
  if (flow_.busy || !flow_.room) return;
  leaving_ = flow_.room->room_id;
  flow_.changed.emit();
}

// He may come back, and is not asked again then.
Task<> RoomScreen::leave_room() {
  Task<bool> leaving = insist([this] { return flow_.leave_room(); });
  const bool left = co_await std::move(leaving);
  if (left) leaving_.clear();
}

void RoomScreen::stay_in_room() {
  leaving_.clear();
  stays_ = true;
  flow_.changed.emit();
}

void RoomScreen::add_leave_review(Box& box) {
  auto& wrong = box.add<Label>("Wrong");
  wrong.set_wrap(Wrap::words);
  Button& stay = mark_way_back(frame_.button(box, "Stay in room", [this] { stay_in_room(); }, true));
  Button& leave = frame_.button(box, "Confirm leave room", [this] { tasks_.run(leave_room()); });
  box.add<Upkeep>([this, &wrong, &stay, &leave] {
    wrong.set_text(message(friend_recovery_copy(flow_.error_code)));
    wrong.show(!wrong.text().empty());
    stay.set_disabled(flow_.busy);
    leave.set_disabled(flow_.busy);
  });
  stay.grab_focus();
}

}  // namespace zrv
