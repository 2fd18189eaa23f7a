/*
 * Queues a small set of play events in memory and sends them in batches. tick() drives it: without
 * a valid leave from the backend it runs begin_session(), which fetches one, and with a leave it
 * runs flush(). Both wait on the network and share busy_, so one request at a time is under way.
 * reset() drops the leave, the queue and the batch and raises epoch_, so a coroutine that wakes up
 * later sees another number and touches nothing. An event enters through enqueue(), which checks
 * it against a table of names and keys and against the contracts.
 */
#include "client/offers/measurement_client.h"

#include <algorithm>
#include <array>

#include "base/clock.h"
#include "base/random.h"
#include "base/utc_time.h"
#include "client/player/account_records.h"
#include "client/player/calls.h"
#include "client/player/fields.h"
#include "client/player/play_records.h"
#include "net/api_client.h"
#include "sim/wire/contracts.h"

namespace zrv {
namespace {

constexpr std::int64_t LONGEST_LEAVE = 35;  // seconds
constexpr std::int64_t STEP_MS = 5000;
constexpr std::size_t MAX_BATCH = 50;
constexpr std::size_t MAX_BATCH_BYTES = 65536;
constexpr std::size_t MAX_PAYLOAD_BYTES = 1024;
constexpr int MAX_ATTEMPTS = 3;

// All that may ever be told.
struct EventRow {
  std::string_view name;
  std::array<std::string_view, 3> keys;
  std::string_view id;  // which of them has to be there, and a UUID
};
// clang-format off
constexpr std::array<EventRow, 6> EVENTS{{
  // name              may tell                                  must
  {"session_started", {"input_type"},                            ""},
  {"match_finished",  {"match_id", "duration_ms", "input_type"}, "match_id"},
  {"result_shared",   {"match_id"},                              "match_id"},
  {"ad_requested",    {"placement", "intent_id"},                "intent_id"},
  {"ad_impression",   {"placement", "intent_id"},                "intent_id"},
  {"sdk_reward",      {"placement", "intent_id"},                "intent_id"},
}};
// clang-format on

bool may_be_told(std::string_view name, const Json& payload) {
  // A key may be left out but none may be added, and the one named in `id` must hold a UUID. So
  // "session_started" passes with an empty object, while "ad_requested" with a placement alone is
  // refused.
  const auto row = std::ranges::find(EVENTS, name, &EventRow::name);
  if (row == EVENTS.end() || !payload.is_object()) return false;
  for (const auto& item : payload.items())
    if (std::ranges::find(row->keys, std::string_view(item.key())) == row->keys.end()) return false;
  return row->id.empty() || is_uuid(text_of(payload, row->id));
}

std::int64_t unix_now(const Clock& clock) {
  return static_cast<std::int64_t>(clock.unix_seconds());
}

}  // namespace

MeasurementContext read_measurement_context(const Json& record) {
  // An expiry that can't be parsed becomes 0, which is_fresh() then refuses as long past.
  return {.analytics_allowed = flag_of(record, "analytics_allowed"),
          .player_key = text_of(record, "player_key"),
          .play_session_id = text_of(record, "play_session_id"),
          .policy_version = text_of(record, "policy_version"),
          .expires = parse_utc(text_of(record, "expires_at")).value_or(0),
          .experiment_id = text_of(record, "experiment_id")};
}

bool is_fresh(const MeasurementContext& context, const Clock& clock) {
  // The upper bound catches a local clock that runs behind: an expiry 30 seconds ahead passes, one
  // 36 seconds ahead does not. An expiry of exactly now is over.
  const std::int64_t left = context.expires - unix_now(clock);
  return left > 0 && left <= LONGEST_LEAVE;
}

// --- Who agrees to what

void ZrvMeasurementClient::attach(const std::string& player_id) {
  // The same player again keeps his choice and his queue, so this can be called often.
  if (player_id == scope_) return;
  scope_ = player_id;
  opted_in_ = false;
  reset();
}

void ZrvMeasurementClient::set_opt_in(bool value) {
  if (std::exchange(opted_in_, value) != value) reset();
}

void ZrvMeasurementClient::apply_policy(const std::optional<BackendConfig>& config,
                                        std::int64_t received_ms) {
  // No configuration at all counts as one that forbids collecting.
  collects_ =
      config && !config->maintenance && std::ranges::count(config->disabled_features, "telemetry") == 0;
  config_ms_ = received_ms;
  if (!local_allowed()) reset();
}

bool ZrvMeasurementClient::local_allowed() const {
  // config_ms_ is -1 until a configuration has come. A negative age means its time lies ahead of
  // the clock, and that is refused as well.
  const std::int64_t age = clock_.ms() - config_ms_;
  return opted_in_ && !suspended && collects_ && !api_.access_token().empty() && is_uuid(scope_) &&
         config_ms_ >= 0 && age >= 0 && age < MAX_CONFIG_AGE_MS;
}

bool ZrvMeasurementClient::permitted() const {
  return local_allowed() && permission_ && unix_now(clock_) < permission_->expires;
}

void ZrvMeasurementClient::reset() {
  // A waiting coroutine compares this number with the one it started with. It returns without
  // clearing busy_, which is why busy_ is cleared here.
  ++epoch_;
  busy_ = false;
  permission_.reset();
  queue_.clear();
  batch_ = {};
  seen_.clear();
}

Task<bool> ZrvMeasurementClient::refresh_context() {
  if (busy_ || !local_allowed()) co_return false;
  busy_ = true;
  const int epoch = epoch_;
  ApiRequest request = make_request(calls::measurement, Json::object());
  request.request_key = make_uuid();
  const auto allowed = [this, epoch] { return epoch == epoch_ && local_allowed(); };
  const ApiResponse response = co_await api_.send_optional_request(std::move(request), allowed);
  // Checked before busy_ is touched, because after a reset busy_ may already belong to a newer
  // request.
  if (epoch != epoch_) co_return false;
  busy_ = false;
  if (!response.ok || !local_allowed()) co_return false;
  MeasurementContext next = read_measurement_context(response.body);
  // An expired leave stays in permission_ until it is replaced. A renewal with the same three
  // values therefore keeps the queued events, while a change in one of them drops them.
  const bool same = !permission_ || (permission_->player_key == next.player_key &&
                                     permission_->play_session_id == next.play_session_id &&
                                     permission_->policy_version == next.policy_version);
  const bool granted = next.analytics_allowed && is_fresh(next, clock_);
  if (!granted || !same) reset();  // what waits belongs to the last leave
  // Has to follow the reset, which would clear the new leave too.
  if (granted) permission_ = std::move(next);
  co_return granted;
}

// --- Events

bool ZrvMeasurementClient::record_match(const OnlineResult& result, std::string_view input_type) {
  if (!permitted() || result.state != ResultState::confirmed) return false;
  // The match is also the reference, so telling of the same result again adds nothing. A match of
  // 90 seconds is sent as 90000 ms.
  return enqueue("match_finished",
                 {{"match_id", result.match_id},
                  {"duration_ms", 1000 * result.match.duration_seconds},
                  {"input_type", input_type}},
                 result.match_id);
}

bool ZrvMeasurementClient::enqueue(std::string_view name, Json payload, const std::string& reference) {
  if (!permitted() || queue_.size() >= MAX_QUEUE || !may_be_told(name, payload)) return false;
  // Name and reference together make the key, so one match can be both finished and shared, but
  // each only once.
  const std::string key = std::string(name) + ":" + reference;
  if (!reference.empty() && std::ranges::count(seen_, key) > 0) return false;
  // Encoded before the payload is moved into the event, since its size is checked on its own
  // below.
  const std::string told = contracts_.encode("EventPayload", payload);
  Json event{{"event_id", make_uuid()},
             {"schema_version", 1},
             {"player_key", permission_->player_key},
             {"play_session_id", permission_->play_session_id},
             {"event_name", name},
             {"client_timestamp", utc_text(unix_now(clock_))}};
  event["payload"] = std::move(payload);
  if (told.size() > MAX_PAYLOAD_BYTES || contracts_.encode("EventDto", event).empty()) return false;
  queue_.push_back(std::move(event));
  // References stay here after their events are sent, which is what stops a late repeat. Beyond
  // MAX_QUEUE the oldest is forgotten.
  if (!reference.empty()) seen_.push_back(key);
  if (seen_.size() > MAX_QUEUE) seen_.pop_front();
  return true;
}

// As many of the oldest as one request takes.
Json ZrvMeasurementClient::select_batch() const {
  Json events = Json::array();
  std::size_t bytes = 0;
  for (const Json& event : queue_) {
    // The extra byte is for the comma between events. The wrapper below counts as 14 bytes with
    // its closing zero, so events and commas may take 65522 of the 65536.
    bytes += to_text(event).size() + 1;
    if (events.size() == MAX_BATCH || bytes + sizeof R"({"events":[]})" > MAX_BATCH_BYTES) break;
    events.push_back(event);
  }
  return events;
}

void ZrvMeasurementClient::drop_batch() {
  // New events join at the back while a batch is on its way, so its own events are still the first
  // ones.
  queue_.erase(queue_.begin(), queue_.begin() + static_cast<std::ptrdiff_t>(batch_.size));
  batch_ = {};
}

Task<bool> ZrvMeasurementClient::flush() {
  if (busy_ || !permitted() || queue_.empty()) co_return false;
  // Size and key are fixed at the first attempt. A retry sends the same events under the same
  // request key, and what has been queued since waits for the next batch.
  if (batch_.size == 0) batch_ = {.size = select_batch().size(), .key = make_uuid()};
  busy_ = true;
  ++batch_.attempts;
  const int epoch = epoch_;
  Json events = Json::array();
  for (std::size_t i = 0; i < batch_.size; ++i) events.push_back(queue_[i]);
  Json body{{"events", std::move(events)}};
  ApiRequest request = make_request(calls::events, std::move(body));
  request.request_key = batch_.key;
  const auto allowed = [this, epoch] { return epoch == epoch_ && permitted(); };
  const ApiResponse response = co_await api_.send_optional_request(std::move(request), allowed);
  if (epoch != epoch_) co_return false;
  busy_ = false;
  const int accepted = whole_of(response.body, "accepted_count");
  // A success must account for at least one event and no more than were sent: 51 accepted of 50
  // makes the answer unusable, and everything is reset.
  const bool sound = accepted > 0 && accepted <= static_cast<int>(batch_.size);
  if (!local_allowed() || (response.ok && !sound)) {
    reset();
    co_return false;
  }
  // The batch stays only after a retryable failure with attempts left. The third failure gives it
  // up, so that it can't block the events behind it.
  if (response.ok || !response.retryable || batch_.attempts == MAX_ATTEMPTS) drop_batch();
  co_return response.ok;
}

void ZrvMeasurementClient::tick() {
  if (!local_allowed()) {
    // This runs in every frame, so it resets only when there is something to forget.
    if (permission_ || !queue_.empty()) reset();
    return;
  }
  const std::int64_t now = clock_.ms();
  if (busy_ || now < next_ms_) return;
  // Set before the work starts, so a failed attempt also waits five seconds for the next.
  next_ms_ = now + STEP_MS;
  if (!permitted())
    tasks_.run(begin_session());
  else if (!queue_.empty())
    tasks_.run(flush());
}

Task<> ZrvMeasurementClient::begin_session() {
  const bool allowed = co_await refresh_context();
  // The session is the reference, so renewing the leave within one session doesn't report its
  // start again.
  if (allowed) enqueue("session_started", Json::object(), permission_->play_session_id);
}

}  // namespace zrv
