// The messages of a live match: how each is written and sent, and how it is read.
//
//   network.send(server, messages::clock_ping(nonce));
//   if (messages::kind(message) == MessageKind::clock_pong) auto pong = messages::parse_clock_pong(message);
#pragma once

#include <array>
#include <cstdint>
#include <deque>
#include <optional>
#include <string>
#include <string_view>

#include "base/json_fwd.h"
#include "base/names.h"
#include "net/transport.h"

namespace zrv {

struct Command;
struct ConfirmedEvent;
struct Snapshot;

enum class MessageKind { admission, admitted, rejected, clock_ping, clock_pong, command, events, snapshot };

constexpr std::array<std::string_view, 8> names_of(MessageKind) {
  return {"admission", "admitted", "rejected", "clock_ping", "clock_pong", "command", "events", "snapshot"};
}

// Client to server, once, when the connection is up.
struct Admission {
  std::string ticket;
  std::int64_t protocol_version = 0;
  std::string content_hash;
};

struct Admitted {
  std::int64_t actor_id = 0;
  std::string match_id;
};

struct ClockPong {
  std::int64_t nonce = 0;
  std::string match_id;
  std::int64_t server_tick = 0;
};

namespace messages {

inline constexpr std::size_t MAX_TICKET = 256;  // characters
inline constexpr std::size_t MAX_EVENTS = 32;

Packet admission(const Admission& admission);
Packet admitted(const Admitted& admitted);
// `reason` is a code for clients that know it; all others go by the first.
Packet rejected(std::string_view code, std::string_view reason = "");
Packet clock_ping(std::int64_t nonce);
Packet clock_pong(const ClockPong& pong);
Packet command(const Command& command);
// Of a message as command() writes it, without parsing it first; nothing for every other text.
std::optional<Command> read_command(std::string_view message);

// Takes as many events from the front as one message may carry; the rest stays for the next one.
Packet take_events(std::deque<ConfirmedEvent>& events);
// The last one of a match must arrive.
Packet snapshot(const Snapshot& snapshot, bool terminal = false);

// Nothing for a message of no known kind.
std::optional<MessageKind> kind(const Json& message);

// Nothing when `ticket` is no text or too long; the backend judges the rest, so what is missing reads as
// empty or 0.
std::optional<Admission> parse_admission(const Json& message);
std::optional<Admitted> parse_admitted(const Json& message);
// The reason, or else the code; "forbidden" when the server gave neither.
std::string parse_rejected(const Json& message);
std::optional<std::int64_t> parse_clock_ping(const Json& message);
std::optional<ClockPong> parse_clock_pong(const Json& message);

}  // namespace messages
}  // namespace zrv
