// Tells the backend what the player is doing, and shows how many others play.
#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/json_fwd.h"
#include "base/random.h"
#include "base/signal.h"
#include "base/task.h"

namespace zrv {

class MainLoop;
class ZrvApiClient;
struct ApiResponse;

struct ActivityDisplay {
  std::string label;
  std::string headline_metric;
};

class ZrvPlayerActivity;

// A line on a menu. Bound until it goes.
class ActivityLabel {
 public:
  ActivityLabel() = default;
  ActivityLabel(const ActivityLabel&) = delete;
  ActivityLabel& operator=(const ActivityLabel&) = delete;
  virtual ~ActivityLabel();
  virtual bool visible() const = 0;
  virtual void show(const std::optional<ActivityDisplay>& display) = 0;  // nothing: hide

 private:
  friend ZrvPlayerActivity;
  ZrvPlayerActivity* bound_to_ = nullptr;
};

class ZrvPlayerActivity {
 public:
  static constexpr std::int64_t STATS_POLL_MS = 30000;
  static constexpr double MIN_HEARTBEAT_SECONDS = 30.0;
  static constexpr double MAX_HEARTBEAT_SECONDS = 60.0;
  static constexpr std::int64_t STATE_CHANGE_MIN_GAP_MS = 3000;

  ZrvPlayerActivity(MainLoop& loop, ZrvApiClient& api, std::uint64_t seed);
  ZrvPlayerActivity(const ZrvPlayerActivity&) = delete;
  ZrvPlayerActivity& operator=(const ZrvPlayerActivity&) = delete;
  ~ZrvPlayerActivity();

  // "menu", "queue", "match" or "practice"; anything else reports nothing.
  std::function<std::string()> state_provider;
  std::function<std::string()> mode_provider;
  std::function<bool()> api_ready;  // unset: always

  Signal<ActivityDisplay> display_changed;
  const std::optional<ActivityDisplay>& display() const { return display_; }
  void bind_label(ActivityLabel& label);
  void unbind_label(ActivityLabel& label);

  static std::optional<ActivityDisplay> parse_display(const Json& value);
  static Json heartbeat_body(std::string_view state, std::string_view mode);
  // Seconds until the next heartbeat: the backend's wish, or some time between the bounds.
  double next_interval(const ApiResponse& response);

 private:
  Task<> run();
  void tick();
  Task<> beat();
  void leave();
  Task<> poll_stats();
  Task<> poll_stats_soon();
  std::string state() const;
  bool stats_due() const;

  MainLoop& loop_;
  ZrvApiClient& api_;
  Random random_;
  std::optional<ActivityDisplay> display_;
  std::vector<ActivityLabel*> labels_;
  std::string last_state_;
  std::int64_t last_beat_ms_ = -1;
  std::int64_t next_beat_ms_ = -1;
  std::int64_t last_stats_ms_ = -1;
  bool beating_ = false;
  bool polling_ = false;
  Tasks tasks_;
};

}  // namespace zrv
