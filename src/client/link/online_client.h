// The client's connection to the dedicated server of one match after the other. It never tries again by
// itself.
//
//   client.snapshot_received.connect(...); client.failed.connect(...);
//   client.connect_match(allocation, ticket, authority);     // the loop drives it from then on
//   client.send_command(command, view_tick);                 // once a tick
#pragma once

#include <cstdint>
#include <deque>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/features.h"
#include "base/main_loop.h"
#include "base/result.h"
#include "base/signal.h"
#include "client/link/clock_sync.h"
#include "client/link/combat_feedback.h"
#include "client/link/connection_trace.h"
#include "client/player/play_records.h"
#include "net/transport.h"
#include "sim/rules/command.h"
#include "sim/wire/events.h"
#include "sim/wire/snapshot.h"

namespace zrv {

class ZrvContracts;
class ZrvFrameProfile;
struct Content;

// One call of send_command, for those who look for lost input.
struct CommandAttempt {
  std::int64_t sequence = 0;
  double move_x = 0.0;
  double move_y = 0.0;
  bool sent = false;
  std::string_view reason;  // "sent", or why not
  std::int64_t scheduled_tick = -1;
  std::int64_t clock_tick = 0;
  std::int64_t clock_age_ms = -1;
  std::int64_t snapshot_tick = 0;
  double rtt_ms = 0.0;
  std::int64_t at_ms = 0;
};

// All of it outlives the client.
struct LinkServices {
  MainLoop& loop;
  const ZrvContracts& contracts;
  const Content& content;
  Features features;
  ZrvFrameProfile* profile = nullptr;  // null: nobody measures
};

class ZrvOnlineClient {
 public:
  explicit ZrvOnlineClient(const LinkServices& services);
  ZrvOnlineClient(const ZrvOnlineClient&) = delete;
  ZrvOnlineClient& operator=(const ZrvOnlineClient&) = delete;

  // Emitted by the loop's frame. Receivers may close the client or connect it again.
  Signal<std::string> admitted;  // match id; once per connection
  Signal<Snapshot> snapshot_received;
  Signal<ConfirmedEvent> confirmed_event;  // each once
  // The connection is closed. "rejected" by the server gives its code, else it is "disconnected", "timeout",
  // "unavailable" (snapshots stay away) or "invalid_response".
  Signal<std::string> failed;
  Signal<CommandAttempt> command_attempted;  // debug builds only

  // `trust` is the authority's PEM text; empty: the platform's roots. Refused with "version_mismatch" (the
  // server is for another build), "invalid_data" (for another match, or there is none), "cannot_resolve" or
  // "cannot_connect". May block to resolve the name.
  Result<> connect_match(const Allocation& allocation, const MatchTicket& admission,
                         const std::string& trust);
  // Without a signal.
  void close();

  // Gives the command the tick at which it will arrive, and `view_tick`, the tick that the player saw; -1
  // stands for the newest one. False when it was not sent; `last_command` is it as it was.
  bool send_command(const Command& command, std::int64_t view_tick = -1);

  bool closed() const { return peer_ == 0; }
  bool secured() const { return network_.peer_ready(peer_); }
  const std::string& match_id() const { return match_id_; }
  int actor_id() const { return actor_id_; }  // 0 until the server lets the player in
  std::int64_t latest_tick() const { return latest_tick_; }
  std::int64_t last_snapshot_ms() const { return last_snapshot_ms_; }  // 0: none yet
  // For how long the client has listened in vain. While it is busy itself, it misses nothing.
  std::int64_t silence_ms() const { return listened_ms_ - last_snapshot_ms_; }
  const ZrvClockSync& clock() const { return clock_; }
  const Command& last_command() const { return last_command_; }
  const ZrvNetwork& network() const { return network_; }
  ZrvFrameProfile* profile() const { return profile_; }
  bool traced() const { return features_.debug; }

  // Prints how the connection goes, in up to 96 lines.
  bool transport_diagnostics_enabled = false;

 private:
  std::int64_t now_ms() const { return loop_.clock().ms(); }
  void poll();
  void receive(PeerId peer, const Json& message);
  void take_admission(const Json& message);
  void take_clock(const Json& message);
  void take_events(const Json& message);
  void take_snapshot(const Json& message);
  void request_clock();
  void stop(std::string code);

  // Empty when it was sent.
  std::string_view try_send(const Command& command, std::int64_t view_tick, CommandAttempt& attempt);
  bool send_commands(double arrival);
  void repeat_command();
  ConnectionState trace_state() const;

  MainLoop& loop_;
  const ZrvContracts& contracts_;
  const Content& content_;
  const Features features_;
  ZrvFrameProfile* const profile_;
  ZrvNetwork network_;
  ZrvClockSync clock_;
  ConnectionTrace trace_;

  PeerId peer_ = 0;  // 0: closed
  std::string match_id_;
  ZrvCombatFeedback feedback_;
  std::string ticket_;  // until it is used
  int actor_id_ = 0;
  bool admission_emitted_ = false;
  std::int64_t deadline_ms_ = 0;
  std::int64_t next_clock_ping_ms_ = 0;
  std::int64_t latest_tick_ = 0;
  std::int64_t last_snapshot_ms_ = 0;
  std::int64_t listened_ms_ = 0;
  double frame_s_ = 0.0;  // how long the last frames took
  double frame_before_s_ = 0.0;
  CommandPace pace_;
  Command last_command_;
  struct Outgoing {
    Packet packet;
    std::int64_t tick = 0;
    bool brings_news = false;
  };
  std::deque<Outgoing> outgoing_;  // until the server takes them, which is a moment at most
  // Commands may get lost. One that changes something is sent again with the next frame, when it still comes
  // in time as a rule; the server takes it once.
  std::optional<Packet> repeat_;
  std::int64_t repeat_after_frame_ = 0;

  std::vector<Connection> connections_;
};

}  // namespace zrv
