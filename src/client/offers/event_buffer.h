// Events for whoever counts them himself: kept in memory, only while the player agrees, and only those that
// stand in its table. What is not understood whole is refused.
#pragma once

#include <cstddef>
#include <string>
#include <vector>

#include "base/json.h"

namespace zrv {

class ZrvEventBuffer {
 public:
  static constexpr std::size_t MAX_EVENTS = 100;
  static constexpr int MAX_BATCH = 50;

  // Unless both hold, all events are dropped.
  void set_permission(bool policy_valid, bool opted_in);
  std::size_t pending_count() const { return events_.size(); }

  // {event_id, name, occurred_at_ms, properties}. The oldest goes when there are too many.
  bool enqueue(const Json& event);
  // The oldest events. They stay until they are acknowledged.
  std::vector<Json> batch(int max_events = MAX_BATCH) const;
  void acknowledge(const std::vector<std::string>& ids);

 private:
  bool permitted_ = false;
  std::vector<Json> events_;
};

}  // namespace zrv
