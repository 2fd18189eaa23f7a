#include "client/support/safety_actions.h"

#include "base/clock.h"
#include "client/people/name_labels.h"
#include "client/player/calls.h"
#include "client/player/fields.h"
#include "client/player/player.h"
#include "engine/text/text_catalog.h"
#include "engine/ui/containers.h"
#include "net/api_client.h"
#include "sim/match/match.h"

namespace zrv {
namespace {

// The backend knows a repeated request by it.
std::string key_of(std::string_view reference) {
  std::string key;
  for (std::size_t i = 0; i < reference.size(); ++i) {
    if (i == 8 || i == 12 || i == 16 || i == 20) key += '-';
    key += reference[i];
  }
  return key;
}

SafetyOutcome refusal(int status) {
  const bool final = status == 400 || status == 401 || status == 403 || status == 404 || status == 409;
  return final           ? SafetyOutcome::rejected
         : status == 429 ? SafetyOutcome::retryable
                         : SafetyOutcome::uncertain;
}

}  // namespace

SafetyActions::SafetyActions(const ScreenKit& kit, ZrvSafetyPanel& panel)
    : MenuScreen(kit),
      panel_(panel),
      player_change_(kit.player.player_changed.connect([this] { sync_safety_identity(); })),
      panel_change_(panel.interaction_lock_changed.connect([this](bool open) {
        if (!open) frame_.restore_safety_fallback_focus();  // the button that opened it may be gone
      })) {}

void SafetyActions::sync_safety_identity() {
  const std::string player = player_.session_player_id();
  if (player == scope_) return;
  scope_ = player;
  context_ = {};
  panel_.configure(player, [this](SafetyRequest request) { return submit_safety(std::move(request)); });
}

bool SafetyActions::capture_safety_roster(const ZrvMatch& match, const ZrvActor* own) {
  sync_safety_identity();
  SafetyContext context{.id = match.match_id, .captured_ms = services_.clock.ms()};
  for (const auto& actor : match.actors)
    if (!actor->is_bot)
      context.roster.push_back(
          {.player_id = actor->player_id,
           .public_label = actor_tagged_label(services_.texts, match, *actor, actor.get() == own)});
  return capture(std::move(context));
}

bool SafetyActions::capture(SafetyContext context) {
  sync_safety_identity();
  if (!panel_.set_context(context)) return false;
  context_ = std::move(context);
  return true;
}

void SafetyActions::add_recent_safety_actions(Control& box) {
  sync_safety_identity();
  const std::int64_t age = services_.clock.ms() - context_.captured_ms;
  if (context_.roster.empty() || age > ZrvSafetyPanel::CONTEXT_MAX_MS) return;
  for (const SafetyContext::Person& person : context_.roster) {
    if (person.player_id == player_.session_player_id()) continue;
    auto& row = box.add<HBox>("SafetyActions");
    if (context_.kind == SafetyContext::Kind::match) add_button(row, SafetyAction::report, person);
    add_button(row, SafetyAction::block, person);
  }
}

void SafetyActions::add_button(Control& row, SafetyAction action, const SafetyContext::Person& person) {
  const char* text = action == SafetyAction::report ? "Report {player}" : "Block {player}";
  Button& button =
      frame_.button(row, services_.texts.message(text, {{"player", person.public_label}}), [] {});
  button.expand_x();
  button.hear(button.pressed, [this, &button, action, person] {
    open(person.player_id, action, button, person.public_label);
  });
}

Task<SafetyOutcome> SafetyActions::submit_safety(SafetyRequest request) {
  const std::string player = scope_;
  if (player.empty() || player != player_.session_player_id()) co_return SafetyOutcome::rejected;
  const bool report = request.action == SafetyAction::report;
  Json body{{"target_player_id", request.target}};
  if (report) {
    body["match_id"] = request.match_id;
    body["reason"] = request.reason;
  }
  ApiRequest call = make_request(report ? calls::report : calls::block, std::move(body));
  call.request_key = key_of(request.reference);
  const ApiResponse answer = co_await player_.api.send_request(std::move(call));
  if (player != player_.session_player_id() || answer.code == "demo_restricted")
    co_return SafetyOutcome::rejected;
  if (!answer.ok) co_return refusal(answer.status);
  const bool done = report ? !text_of(answer.body, "report_id").empty() : flag_of(answer.body, "accepted");
  co_return done ? SafetyOutcome::acknowledged : SafetyOutcome::uncertain;
}

}  // namespace zrv
