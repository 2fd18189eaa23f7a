/*
 * Decides what should happen to a message and changes nothing itself. The server's stage picks the
 * rules first, then the sender's state, then the kind and content of the message. The caller
 * carries out the action and must keep the state it passes in up to date, as repeated admissions
 * are recognised by it alone.
 */
#include "server/intake.h"

#include "base/json.h"
#include "sim/wire/contracts.h"

namespace zrv {

namespace {

using Action = Intake::Action;

// A server without a match checks what the backend would check, as it must keep the message.
bool worth_keeping(const Admission& admission, const IntakeState& server) {
  // Tickets are only tested for being there. An admission for another protocol or other content
  // would fail later anyway, so it shouldn't take up one of the few places.
  return server.registered && !admission.ticket.empty() &&
         admission.protocol_version == ZrvContracts::PROTOCOL &&
         admission.content_hash == server.content_hash;
}

Intake sort_before_match(const IntakeState& server, const Sender& sender, const Json& message) {
  if (messages::kind(message) != MessageKind::admission) return {Action::disconnect};
  auto admission = messages::parse_admission(message);
  if (!admission || !worth_keeping(*admission, server)) return {Action::disconnect};
  // Comes before the limit: a sender who repeats himself already has a place and must not be
  // thrown out because the places are full. With eight held, a ninth sender is disconnected.
  if (sender.waiting) return {Action::ignore};
  if (server.waiting_admissions >= MAX_WAITING_ADMISSIONS) return {Action::disconnect};
  return {.action = Action::hold_admission, .admission = std::move(*admission)};
}

// While the ticket is being consumed everything is ignored, so a repeated admission doesn't
// consume it twice. Other kinds of message are ignored as well; only an admission that can't be
// read ends the connection.
Intake sort_stranger(const Sender& sender, const Json& message) {
  if (sender.pending || messages::kind(message) != MessageKind::admission) return {Action::ignore};
  auto admission = messages::parse_admission(message);
  if (!admission) return {Action::disconnect};
  return {.action = Action::admit, .admission = std::move(*admission)};
}

// A ping or command that can't be parsed falls through to ignore, so an admitted player doesn't
// lose his connection over it.
Intake sort_player(const Json& message) {
  const auto kind = messages::kind(message);
  if (kind == MessageKind::clock_ping) {
    if (const auto nonce = messages::parse_clock_ping(message))
      return {.action = Action::answer_ping, .nonce = *nonce};
  } else if (kind == MessageKind::command) {
    if (const auto command = ZrvRules::parse_command(field(message, "command"))) {
      return {.action = Action::submit_command, .command = *command};
    }
  }
  return {Action::ignore};
}

}  // namespace

Intake sort_message(const IntakeState& server, const Sender& sender, const Json& message) {
  switch (server.stage) {
    case ServerStage::closed:
      return {Action::disconnect};
    case ServerStage::waiting:
      return sort_before_match(server, sender, message);
    case ServerStage::finishing:
      // Admitted players stay connected after the end, but nothing they send has an effect.
      // Strangers can't join any more.
      return {sender.admitted ? Action::ignore : Action::disconnect};
    case ServerStage::playing:
      return sender.admitted ? sort_player(message) : sort_stranger(sender, message);
  }
  return {Action::disconnect};
}

}  // namespace zrv
