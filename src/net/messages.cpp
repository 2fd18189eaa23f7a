#include "net/messages.h"

#include "base/json.h"
#include "base/json_text.h"
#include "base/utf8.h"
#include "sim/rules/command_text.h"
#include "sim/rules/numbers.h"

namespace zrv::messages {

namespace {

class Writer {
 public:
  explicit Writer(MessageKind kind) {
    text_.begin_object();
    text_.field("kind", text(kind));
  }
  template <class T>
  Writer& field(std::string_view name, const T& value) {
    text_.field(name, value);
    return *this;
  }
  std::string take() {
    text_.end_object();
    return text_.take();
  }

 private:
  JsonText text_;
};

std::string text_or_empty(const Json& value) {
  return read_text(value).value_or("");
}

}  // namespace

Packet admission(const Admission& admission) {
  return {Writer(MessageKind::admission)
              .field("ticket", admission.ticket)
              .field("protocol_version", admission.protocol_version)
              .field("content_hash", admission.content_hash)
              .take()};
}

Packet admitted(const Admitted& admitted) {
  return {Writer(MessageKind::admitted)
              .field("actor_id", admitted.actor_id)
              .field("match_id", admitted.match_id)
              .take()};
}

Packet rejected(std::string_view code, std::string_view reason) {
  Writer message(MessageKind::rejected);
  message.field("code", code);
  if (!reason.empty()) message.field("reason", reason);
  return {message.take()};
}

// Pings must not wait behind an event that got lost: commands stop when the clock does.
Packet clock_ping(std::int64_t nonce) {
  return {.text = Writer(MessageKind::clock_ping).field("nonce", nonce).take(),
          .reliable = false,
          .channel = 1,
          .unsequenced = true};
}

Packet clock_pong(const ClockPong& pong) {
  return {.text = Writer(MessageKind::clock_pong)
                      .field("nonce", pong.nonce)
                      .field("match_id", pong.match_id)
                      .field("server_tick", pong.server_tick)
                      .take(),
          .reliable = false,
          .channel = 1,
          .unsequenced = true};
}

Packet command(const Command& command) {
  return {.text = to_text(Json{{"kind", "command"}, {"command", ZrvRules::command_record(command)}}),
          .reliable = false};
}

std::optional<Command> read_command(std::string_view message) {
  constexpr std::string_view BEFORE = R"({"kind":"command","command":)";
  if (!message.starts_with(BEFORE) || !message.ends_with('}')) return std::nullopt;
  message.remove_prefix(BEFORE.size());
  message.remove_suffix(1);
  return ZrvRules::read_command(message);
}

std::optional<MessageKind> kind(const Json& message) {
  return from_text<MessageKind>(text_or_empty(field(message, "kind")));
}

std::optional<Admission> parse_admission(const Json& message) {
  const Json& ticket = field(message, "ticket");
  if (!ticket.is_null() && !ticket.is_string()) return std::nullopt;
  Admission admission{.ticket = text_or_empty(ticket),
                      .content_hash = text_or_empty(field(message, "content_hash"))};
  if (count_characters(admission.ticket) > MAX_TICKET) return std::nullopt;
  admission.protocol_version = ZrvRules::whole(field(message, "protocol_version")).value_or(0);
  return admission;
}

std::optional<Admitted> parse_admitted(const Json& message) {
  const auto actor_id = ZrvRules::whole(field(message, "actor_id"), 1);
  if (!actor_id) return std::nullopt;
  return Admitted{*actor_id, text_or_empty(field(message, "match_id"))};
}

std::string parse_rejected(const Json& message) {
  const auto reason = read_text(field(message, "reason"), 1);
  return reason ? *reason : read_text(field(message, "code"), 1).value_or("forbidden");
}

std::optional<std::int64_t> parse_clock_ping(const Json& message) {
  return ZrvRules::whole(field(message, "nonce"), 1);
}

std::optional<ClockPong> parse_clock_pong(const Json& message) {
  const auto nonce = ZrvRules::whole(field(message, "nonce"), 1);
  const auto tick = ZrvRules::whole(field(message, "server_tick"));
  if (!nonce || !tick) return std::nullopt;
  return ClockPong{*nonce, text_or_empty(field(message, "match_id")), *tick};
}

}  // namespace zrv::messages
