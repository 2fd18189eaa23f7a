/*
 * Registers the server with the backend and keeps its lease alive by heartbeats. Each beat first
 * clears what stands in its way, unrecovered results and a missing registration, and then reports
 * the state. Accepted answers move the deadline through accept_lease(). A refusal with 403 or an
 * unusable first lease ends in retire_lease(), other failures wait for a later beat.
 */
#include <algorithm>
#include <cmath>

#include "base/log.h"
#include "base/utc_time.h"
#include "server/server.h"

namespace zrv {

namespace {

void print_retry(const char* what, const ApiResponse& response) {
  print_diagnostic(
      {{what, response.code.empty() ? "unavailable" : response.code}, {"status", response.status}});
}

}  // namespace

// beat() has many early exits; they all come back here, so the pending mark is cleared in one
// place.
Task<> ZrvServer::heartbeat() {
  heartbeat_.begin(now_ms());
  co_await beat();
  heartbeat_.pending = false;
}

Task<> ZrvServer::beat() {
  // Results from before have to be recovered first. If that fails, this beat neither registers nor
  // reports.
  if (recovery_fenced_) {
    co_await recover_results();
    if (recovery_fenced_) co_return;
  }
  if (!registered_) {
    const bool registered = co_await register_server();
    if (!registered) co_return;
  }
  // Taken before the request leaves, as the lease counts from here. Time spent on the way shortens
  // it and never lengthens it.
  const std::int64_t sent_ms = now_ms();
  const int epoch = epoch_;
  const bool released = result_released(sent_ms);
  // A match whose result is released counts as none, so the server reports itself idle with no
  // seats before it drops the match below.
  const bool idle = match_->id.empty() || released;
  trace_lease("heartbeat_start");
  ApiRequest request{.path = "/internal/servers/" + config_.server_id + "/heartbeat",
                     .body = {{"lease_id", lease_id_},
                              {"state", idle ? "idle" : "running"},
                              {"occupied_seats", released ? 0 : count_admitted()}},
                     .server_token = server_token_};
  // Holds for this registration only: retirement raises the epoch, and a passed deadline ends it
  // too.
  ZrvApiClient::Guard current = [this, epoch] {
    return registered_ && epoch == epoch_ && now_ms() < lease_deadline_ms_;
  };
  ZrvApiClient::Reconcile reconcile;
  // Set only when the body says idle for want of a match. That is the one claim that can become
  // wrong while the request is under way.
  if (match_->id.empty()) {
    reconcile = [this](const std::string&, const std::string&, Json& body, const ApiResponse& refusal) {
      return mend_heartbeat(body, refusal);
    };
  }
  ApiResponse response =
      co_await api_.send_heartbeat_request(std::move(request), std::move(reconcile), std::move(current));
  trace_lease("heartbeat_result", sent_ms, &response);
  // The server may have been retired during the wait. Its answer must then not renew the lease or
  // plan another beat.
  if (!initialized_) co_return;
  if (response.ok && accept_lease(response.body, sent_ms)) {
    if (released && config_.pooled) release_match();
    co_return;
  }
  // An answer that came through but holds no usable lease is treated as a failure and retried.
  if (response.ok) response = ApiResponse{.code = "invalid_response"};
  if (response.status == 403) co_return retire_lease("lease_forbidden");
  // Can only bring the next beat forward; one that is due sooner keeps its time.
  heartbeat_.next_ms = std::min(heartbeat_.next_ms, now_ms() + HEARTBEAT_RETRY_MS);
  print_retry("heartbeat_retry", response);
}

// The backend may have assigned a match after the server called itself idle.
bool ZrvServer::mend_heartbeat(Json& body, const ApiResponse& refusal) const {
  // The id was empty when the request was made. If it is set now, the match came in between, and
  // the refusal is answered with the running state and the seats now taken.
  if (refusal.status != 409 || refusal.code != "conflict" || match_->id.empty() || body["state"] != "idle")
    return false;
  body["state"] = "running";
  body["occupied_seats"] = count_admitted();
  return true;
}

Task<bool> ZrvServer::register_server() {
  const std::int64_t sent_ms = now_ms();
  trace_lease("registration_start");
  ApiRequest request{.path = "/internal/servers/register",
                     .method = "POST",
                     .body = {{"server_id", config_.server_id},
                              {"region", config_.region},
                              {"capacity", ZrvRules::MAX_CORE_ACTORS},
                              {"endpoint",
                               {{"hostname", config_.hostname},
                                {"port", port()},
                                {"protocol_version", ZrvContracts::PROTOCOL},
                                {"content_hash", config_.content_hash}}}},
                     .request_key = register_key_,
                     .server_token = server_token_};
  const ApiResponse response = co_await api_.send_request(std::move(request));
  trace_lease("registration_result", sent_ms, &response);
  // registered_ stays false, so the next beat tries to register again.
  if (!response.ok) {
    print_retry("registration_retry", response);
    co_return false;
  }
  const auto lease = contracts_.from_value("ServerLeaseDto", response.body);
  if (!lease) co_return false;
  // Must be set before accept_lease(), which compares the lease with it.
  lease_id_ = field(*lease, "lease_id").get<std::string>();
  registered_ = accept_lease(*lease, sent_ms);
  if (!registered_) retire_lease("invalid_registration_lease");
  co_return registered_;
}

// However far away the backend's expiry lies, a server that can't reach it stops within 15 seconds of the
// last request that was answered.
bool ZrvServer::accept_lease(const Json& body, std::int64_t sent_ms) {
  const std::int64_t now = now_ms();
  const auto lease = contracts_.from_value("ServerLeaseDto", body);
  if (!lease || field(*lease, "server_id") != config_.server_id || field(*lease, "lease_id") != lease_id_)
    return false;
  const auto expires_at = parse_utc(field(*lease, "expires_at").get<std::string>());
  if (!expires_at) return false;
  // The expiry is wall clock time, the deadline runs on now_ms(). Only the difference is carried
  // over, and it is clamped before the cast, so a far or past expiry can't overflow.
  const double left_ms = (static_cast<double>(*expires_at) - loop_.clock().unix_seconds()) * 1000.0;
  const auto remaining_ms =
      static_cast<std::int64_t>(std::clamp(left_ms, 0.0, static_cast<double>(MAX_LEASE_MS)));
  // The earlier limit wins. Sent at 1000 and answered at 3000, an expiry 60 seconds away gives
  // 16000, one 5 seconds away gives 8000. A past expiry leaves no time, and the lease is refused.
  lease_deadline_ms_ = std::min(sent_ms + MAX_LEASE_MS, now + remaining_ms);
  return lease_deadline_ms_ > now;
}

void ZrvServer::trace_lease(std::string_view stage, std::int64_t started_ms, const ApiResponse* response) {
  const LeaseState lease{lease_deadline_ms_, registered_, heartbeat_.pending};
  lease_trace_.write(stage, loop_, lease, started_ms, response);
}

void ZrvServer::retire_lease(std::string_view reason) {
  // Makes a second call harmless, so one retirement is announced once.
  if (!initialized_) return;
  // Traced before the flags change, so the trace shows the lease as it was.
  trace_lease("retire");
  initialized_ = registered_ = false;
  // Raised before the requests are cancelled, so a heartbeat's guard already fails for this
  // generation.
  ++epoch_;
  peers_.clear();
  network_.close();
  api_.cancel_generation();
  print_diagnostic({{"server_lease_retired", true}, {"reason", reason}});
  tasks_.run(announce_retirement());
}

// Flows that were cancelled get their turn before the program is told to end.
Task<> ZrvServer::announce_retirement() {
  co_await loop_.next_frame();
  co_await loop_.next_frame();
  retired.emit();
}

}  // namespace zrv
