#include "client/offers/event_buffer.h"

#include <algorithm>
#include <array>
#include <limits>
#include <string_view>

namespace zrv {
namespace {

constexpr std::size_t MAX_BATCH_BYTES = 65536;
constexpr std::size_t MAX_EVENT_BYTES = 1024;
constexpr std::size_t NUMBER_BYTES = 8;

struct Property {
  std::string_view event;
  std::string_view name;
  std::array<std::string_view, 3> values;
};
// clang-format off
constexpr std::array<Property, 5> PROPERTIES{{
  // event             property   values
  {"session_started", "source",  {"direct", "invite"}},
  {"match_finished",  "mode",    {"public", "private", "practice"}},
  {"match_finished",  "outcome", {"win", "loss", "draw"}},
  {"result_shared",   "channel", {"system"}},
  {"invite_joined",   "source",  {"code"}},
}};
// clang-format on

std::string id_of(const Json& event) {
  return read_text(field(event, "event_id")).value_or("");
}

// 8-4-4-4-12 hexadecimal digits; here they may all be zero.
bool is_event_id(std::string_view id) {
  if (id.size() != 36) return false;
  for (std::size_t i = 0; i < id.size(); ++i) {
    const bool dash = i == 8 || i == 13 || i == 18 || i == 23;
    const std::string_view allowed = dash ? "-" : "0123456789abcdefABCDEF";
    if (allowed.find(id[i]) == std::string_view::npos) return false;
  }
  return true;
}

bool valid_properties(std::string_view event, const Json& properties) {
  std::size_t expected = 0;
  for (const Property& property : PROPERTIES) {
    if (property.event != event) continue;
    ++expected;
    const auto value = read_text(field(properties, property.name), 1);
    if (!value || std::ranges::find(property.values, *value) == property.values.end()) return false;
  }
  return expected > 0 && properties.size() == expected;
}

std::size_t bytes_of(const Json& record) {
  std::size_t bytes = 0;
  for (const auto& item : record.items()) {
    const Json& value = item.value();
    bytes += item.key().size();
    if (value.is_object())
      bytes += bytes_of(value);
    else
      bytes += value.is_string() ? value.get_ref<const std::string&>().size() : NUMBER_BYTES;
  }
  return bytes;
}

bool valid(const Json& event) {
  const Json& moment = field(event, "occurred_at_ms");
  return event.is_object() && event.size() == 4 && is_event_id(id_of(event)) && moment.is_number_integer() &&
         read_whole(moment, 0, std::numeric_limits<std::int64_t>::max()) &&
         valid_properties(read_text(field(event, "name")).value_or(""), field(event, "properties")) &&
         bytes_of(event) <= MAX_EVENT_BYTES;
}

}  // namespace

void ZrvEventBuffer::set_permission(bool policy_valid, bool opted_in) {
  permitted_ = policy_valid && opted_in;
  if (!permitted_) events_.clear();
}

bool ZrvEventBuffer::enqueue(const Json& event) {
  if (!permitted_ || !valid(event) || std::ranges::count(events_, id_of(event), id_of) > 0) return false;
  if (events_.size() == MAX_EVENTS) events_.erase(events_.begin());
  events_.push_back(event);
  return true;
}

std::vector<Json> ZrvEventBuffer::batch(int max_events) const {
  const auto most = static_cast<std::size_t>(std::clamp(max_events, 0, MAX_BATCH));
  std::vector<Json> chosen;
  std::size_t bytes = 0;
  for (const Json& event : events_) {
    bytes += bytes_of(event);
    if (chosen.size() == most || bytes > MAX_BATCH_BYTES) break;
    chosen.push_back(event);
  }
  return chosen;
}

void ZrvEventBuffer::acknowledge(const std::vector<std::string>& ids) {
  std::erase_if(events_, [&](const Json& event) { return std::ranges::count(ids, id_of(event)) > 0; });
}

}  // namespace zrv
