// The dedicated server: holds a lease from the backend, admits players with its tickets, runs their match at
// thirty ticks a second and delivers the result. Its jobs lie in the files beside this one.
//
//   ZrvServer server({loop, contracts, content, features});
//   if (!server.start(config)) ...      // from then on the loop drives it
#pragma once

#include <array>
#include <deque>
#include <filesystem>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "base/features.h"
#include "base/main_loop.h"
#include "base/random.h"
#include "base/result.h"
#include "base/signal.h"
#include "base/task.h"
#include "net/api_client.h"
#include "net/messages.h"
#include "net/transport.h"
#include "server/assignment.h"
#include "server/command_trace.h"
#include "server/config.h"
#include "server/connection_lifecycle.h"
#include "server/intake.h"
#include "server/lease_trace.h"
#include "server/result_outbox.h"
#include "sim/match/match.h"
#include "sim/wire/contracts.h"

namespace zrv {

// All of it outlives the server.
struct ServerServices {
  MainLoop& loop;
  const ZrvContracts& contracts;
  const Content& content;
  Features features;
  std::filesystem::path artifacts;  // where debug builds may write traces; empty: nowhere
};

class ZrvServer {
 public:
  explicit ZrvServer(const ServerServices& services);
  ZrvServer(const ZrvServer&) = delete;
  ZrvServer& operator=(const ZrvServer&) = delete;

  // Refused with "invalid_data" (the configuration is for another build), "invalid_parameter" or
  // "cannot_open" (a file), or with the transport's code. A server that was refused is of no use any more.
  Result<> start(const ServerConfig& config);

  // The lease is lost, and with it the right to run matches: the process should end now.
  Signal<> retired;

  int port() const { return network_.port(); }
  // Between two turns of the loop.
  void rest(std::int64_t us) { network_.rest(us, MainLoop::sleep_us); }
  // The match that is running, or the empty world that waits for one.
  ZrvMatch& world() { return match_->world; }

 private:
  // A task that is done now and then with the backend's help. It never runs twice at a time.
  struct Chore {
    static constexpr std::int64_t INTERVAL_MS = 5000;
    bool pending = false;
    std::int64_t next_ms = 0;

    bool due(std::int64_t now_ms) const { return !pending && now_ms >= next_ms; }
    void begin(std::int64_t now_ms) {
      pending = true;
      next_ms = now_ms + INTERVAL_MS;
    }
  };
  struct Peer {
    std::int64_t connected_at = 0;
    int actor_id = 0;                            // 0 until it is admitted
    bool pending = false;                        // its ticket is being consumed
    std::optional<Admission> waiting_admission;  // held until a match is assigned
    std::string taken_command;                   // as it was written

    bool admitted() const { return actor_id > 0; }
  };
  struct Grant {
    std::string player_id;
    Team team = Team::red;
    int reserved_actor_id = 0;
  };

  // All that belongs to one match, and to the wait for it. The next match gets a new one.
  struct RunningMatch {
    explicit RunningMatch(const Content& content) : world(content, {.server = true}) {}

    std::string id;  // empty until one is assigned
    ZrvMatch world;
    bool bot_fill = false;
    ZrvConnectionLifecycle seats;
    std::optional<std::int64_t> warmup_deadline_ms;  // of matches with a roster
    std::map<std::string, int> pending_expirations;  // player id to actor id: the backend is to be told
    std::deque<ConfirmedEvent> confirmed_events;
    int snapshot_budget = 0;
    int last_snapshot_tick = -1;
    bool result_enqueued = false;
    bool result_disputed = false;  // the backend has another one, or the file is damaged
    bool result_acknowledged = false;
    std::int64_t terminal_sent_ms = -1;

    Chore assignment;
    Chore maintenance;
    // The first player who comes before his match makes the server ask for it at once.
    bool admission_assignment_wake = false;
    bool admission_assignment_wake_used = false;

    std::array<Connection, 2> connections;
  };

  static constexpr std::int64_t MAX_LEASE_MS = 15000;
  // After a failed heartbeat: the lease has to last until the backend is back.
  static constexpr std::int64_t HEARTBEAT_RETRY_MS = 1000;
  static constexpr int FIRST_BOT_ID = ZrvRules::MAX_CORE_ACTORS + 1;  // lower ones are players' seats

  std::int64_t now_ms() const { return loop_.clock().ms(); }
  void replace_match();

  // --- tick.cpp
  void tick();
  void drop_idle_peers(std::int64_t now_ms);
  bool maintenance_due(std::int64_t now_ms) const;
  bool deserted() const;
  void play_on_alone();
  void send_events();
  void send_snapshot();
  void broadcast(const Packet& packet, std::string_view failure);
  void let_out();
  int count_admitted() const;

  // --- lease.cpp
  Task<> heartbeat();
  Task<> beat();
  Task<bool> register_server();
  bool accept_lease(const Json& body, std::int64_t sent_ms);
  bool mend_heartbeat(Json& body, const ApiResponse& refusal) const;
  void trace_lease(std::string_view stage, std::int64_t started_ms = -1,
                   const ApiResponse* response = nullptr);
  void retire_lease(std::string_view reason);
  Task<> announce_retirement();

  // --- matches.cpp: from one assignment to the next.
  Task<> poll_assignment();
  void take_assignment(const Assignment& assignment);
  void release_match();

  // --- admission.cpp
  void receive(PeerId peer, const Json& message);
  bool take_command(PeerId peer, std::string_view text);
  ServerStage stage() const;
  void hold_admission(Peer& peer, Admission admission);
  bool submit_command(PeerId peer, int actor_id, const Command& command);  // whether the match takes it
  void trace_command(const ZrvActor& actor, const Command& command, bool accepted, bool lifecycle_updated);
  Task<> admit(PeerId peer, Admission admission);
  std::optional<Grant> parse_grant(const Json& answer) const;
  ZrvActor* find_fighter(const Grant& grant, const Json& identity);
  bool take_seat(PeerId peer, ZrvActor& actor);
  void reject(PeerId peer, std::string_view code, std::string_view reason = "");
  void forget_peer(PeerId peer);

  // --- seats.cpp
  void reconcile_connections(std::int64_t now_ms);
  void reconcile_warmup(std::int64_t now_ms);
  void give_up_reservation(const std::string& player_id);
  void cancel_match();

  // --- results.cpp
  void record_result(const MatchResult& result);
  bool result_released(std::int64_t now_ms) const;
  Task<> maintain_match();
  Task<> report_expired_seats();
  Task<> recover_results();

  MainLoop& loop_;
  const ZrvContracts& contracts_;
  const Content& content_;
  const std::filesystem::path artifacts_;  // empty but in debug builds
  ServerConfig config_;
  std::string server_token_;
  const std::string register_key_ = make_uuid();
  ZrvNetwork network_;
  ZrvApiClient api_;
  std::optional<ZrvResultOutbox> outbox_;
  std::map<PeerId, Peer> peers_;
  std::vector<std::pair<PeerId, Packet>> pongs_;  // leave with what the tick has to tell

  bool initialized_ = false;
  // Undelivered results of an earlier run keep everybody out.
  bool recovery_fenced_ = false;
  int recovery_log_count_ = 0;

  bool registered_ = false;
  std::string lease_id_;
  std::int64_t lease_deadline_ms_ = -1;
  // Grows with every new match and when the lease is lost: an answer that was asked for before then is void.
  int epoch_ = 0;
  Chore heartbeat_;
  LeaseTrace lease_trace_;
  CommandTrace command_trace_;

  std::unique_ptr<RunningMatch> match_;

  std::vector<Connection> connections_;
  Tasks tasks_;
};

}  // namespace zrv
