// Tells the backend a few things about play, for players who have agreed to it and only while the backend
// lets it. What is not sent is forgotten with the program.
#pragma once

#include <cstdint>
#include <deque>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/json.h"
#include "base/task.h"

namespace zrv {

class Clock;
class ZrvApiClient;
class ZrvContracts;
struct BackendConfig;
struct OnlineResult;

// The backend's leave to measure a player, for half a minute.
struct MeasurementContext {
  bool analytics_allowed = false;
  // Empty unless it is allowed:
  std::string player_key;
  std::string play_session_id;
  std::string policy_version;
  std::int64_t expires = 0;   // Unix seconds
  std::string experiment_id;  // also without leave; empty: none
};
MeasurementContext read_measurement_context(const Json& record);
// No clock is trusted further than this.
bool is_fresh(const MeasurementContext& context, const Clock& clock);

class ZrvMeasurementClient {
 public:
  static constexpr std::size_t MAX_QUEUE = 100;
  static constexpr std::int64_t MAX_CONFIG_AGE_MS = 900000;

  // All of it outlives this.
  ZrvMeasurementClient(ZrvApiClient& api, const ZrvContracts& contracts, const Clock& clock)
      : api_(api), contracts_(contracts), clock_(clock) {}

  // Whose client it is; empty for nobody. Another player than before has not agreed yet.
  void attach(const std::string& player_id);
  void set_opt_in(bool value);
  bool opted_in() const { return opted_in_; }
  const std::string& scope() const { return scope_; }
  void apply_policy(const std::optional<BackendConfig>& config, std::int64_t received_ms);
  // While the program is in the background nothing is kept.
  bool suspended = false;

  // The player and the backend's configuration allow it; the backend's leave comes on top.
  bool local_allowed() const;
  bool permitted() const;

  // Each tells whether the event will be sent. `reference` is what happens only once.
  bool record_match(const OnlineResult& result, std::string_view input_type);
  bool enqueue(std::string_view name, Json payload, const std::string& reference = "");

  // In every frame. Asks for leave, and sends, every five seconds.
  void tick();
  Task<bool> refresh_context();
  Task<bool> flush();
  bool busy() const { return busy_; }  // something is on its way
  // Forgets all that waits, and the leave.
  void reset();

 private:
  struct Batch {
    std::size_t size = 0;  // events at the front of the queue; 0: none is under way
    std::string key;
    int attempts = 0;
  };

  Task<> begin_session();
  Json select_batch() const;
  void drop_batch();

  ZrvApiClient& api_;
  const ZrvContracts& contracts_;
  const Clock& clock_;
  std::string scope_;
  bool opted_in_ = false;
  bool collects_ = false;  // by the backend's configuration
  std::int64_t config_ms_ = -1;
  std::optional<MeasurementContext> permission_;
  std::deque<Json> queue_;  // oldest first
  Batch batch_;
  std::deque<std::string> seen_;
  bool busy_ = false;
  int epoch_ = 0;  // an answer that finds another one is too late
  std::int64_t next_ms_ = 0;
  Tasks tasks_;
};

}  // namespace zrv
