#include "client/player/player_activity.h"

#include <algorithm>
#include <array>

#include "base/main_loop.h"
#include "base/text.h"
#include "client/player/calls.h"
#include "net/api_client.h"

namespace zrv {

namespace {

constexpr std::array<std::string_view, 4> STATES{"menu", "queue", "match", "practice"};
constexpr std::int64_t TICK_MS = 1000;
constexpr double MAX_WISH_SECONDS = 600.0;

}  // namespace

ActivityLabel::~ActivityLabel() {
  if (bound_to_) bound_to_->unbind_label(*this);
}

ZrvPlayerActivity::ZrvPlayerActivity(MainLoop& loop, ZrvApiClient& api, std::uint64_t seed)
    : loop_(loop), api_(api), random_(seed) {
  tasks_.run(run());
}

ZrvPlayerActivity::~ZrvPlayerActivity() {
  for (ActivityLabel* label : labels_) label->bound_to_ = nullptr;
}

Task<> ZrvPlayerActivity::run() {
  for (;;) {
    co_await loop_.wait_ms(TICK_MS);
    tick();
  }
}

std::string ZrvPlayerActivity::state() const {
  const std::string state = state_provider ? state_provider() : "";
  return std::ranges::find(STATES, state) == STATES.end() ? "" : state;
}

void ZrvPlayerActivity::tick() {
  const std::int64_t now = loop_.clock().ms();
  const std::string current = state();
  if (current.empty()) {
    if (!last_state_.empty()) leave();
  } else if (current != last_state_) {
    if (last_beat_ms_ < 0 || now - last_beat_ms_ >= STATE_CHANGE_MIN_GAP_MS) tasks_.run(beat());
  } else if (next_beat_ms_ >= 0 && now >= next_beat_ms_) {
    tasks_.run(beat());
  }
  const bool seen = std::ranges::any_of(labels_, [](const ActivityLabel* label) { return label->visible(); });
  if (seen && stats_due()) tasks_.run(poll_stats());
}

Task<> ZrvPlayerActivity::beat() {
  const std::string current = state();
  if (beating_ || current.empty()) co_return;
  last_state_ = current;
  last_beat_ms_ = loop_.clock().ms();
  beating_ = true;
  ApiRequest call =
      make_request(calls::heartbeat, heartbeat_body(current, mode_provider ? mode_provider() : ""));
  const ApiResponse response = co_await api_.send_request(std::move(call));
  beating_ = false;
  // The player has gone meanwhile: his next state is told at once.
  if (last_state_.empty()) co_return;
  next_beat_ms_ = loop_.clock().ms() + static_cast<std::int64_t>(1000.0 * next_interval(response));
}

void ZrvPlayerActivity::leave() {
  last_state_.clear();
  last_beat_ms_ = next_beat_ms_ = -1;
  if (!api_.access_token().empty())
    tasks_.run(api_.send_request(make_request(calls::leave_presence, Json::object())));
}

Json ZrvPlayerActivity::heartbeat_body(std::string_view state, std::string_view mode) {
  Json body{{"state", state}};
  if (!mode.empty() && (state == "queue" || state == "match")) body["mode"] = mode;
  return body;
}

double ZrvPlayerActivity::next_interval(const ApiResponse& response) {
  const auto wish = read_real(field(response.body, "next_heartbeat_s"), 1.0, MAX_WISH_SECONDS);
  return response.ok && wish ? *wish : random_.real(MIN_HEARTBEAT_SECONDS, MAX_HEARTBEAT_SECONDS);
}

bool ZrvPlayerActivity::stats_due() const {
  return last_stats_ms_ < 0 || loop_.clock().ms() - last_stats_ms_ >= STATS_POLL_MS;
}

Task<> ZrvPlayerActivity::poll_stats() {
  if (polling_ || (api_ready && !api_ready()) || api_.base_url().empty()) co_return;
  last_stats_ms_ = loop_.clock().ms();
  polling_ = true;
  ApiRequest call = make_request(calls::public_stats, Json::object());
  const ApiResponse response = co_await api_.send_request(std::move(call));
  polling_ = false;
  std::optional<ActivityDisplay> next =
      response.ok ? parse_display(field(response.body, "display")) : std::nullopt;
  if (!next) co_return;
  display_ = std::move(next);
  for (ActivityLabel* label : labels_) label->show(display_);
  display_changed.emit(*display_);
}

// Asks once the menu that binds its labels is complete.
Task<> ZrvPlayerActivity::poll_stats_soon() {
  co_await loop_.end_of_frame();
  co_await poll_stats();
}

std::optional<ActivityDisplay> ZrvPlayerActivity::parse_display(const Json& value) {
  auto label = read_text(field(value, "label"));
  auto metric = read_text(field(value, "headline_metric"));
  if (!label || trimmed(*label).empty() || !metric) return std::nullopt;
  return ActivityDisplay{std::move(*label), std::move(*metric)};
}

void ZrvPlayerActivity::bind_label(ActivityLabel& label) {
  labels_.push_back(&label);
  label.bound_to_ = this;
  label.show(display_);
  if (stats_due()) tasks_.run(poll_stats_soon());
}

void ZrvPlayerActivity::unbind_label(ActivityLabel& label) {
  std::erase(labels_, &label);
  label.bound_to_ = nullptr;
}

}  // namespace zrv
