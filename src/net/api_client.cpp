#include "net/api_client.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "net/client_edition.h"
#include "sim/wire/contracts.h"

namespace zrv {

namespace {

constexpr int ATTEMPTS = 3;
constexpr std::int64_t PAUSE_MS = 250;  // after the first attempt, twice that after the second

ApiResponse refuse(std::string code) {
  return {.code = std::move(code)};
}

bool sound_path(std::string_view path) {
  return path.starts_with('/') && !path.starts_with("//") && path.find("://") == std::string_view::npos;
}

bool retry_status(int status) {
  return status == 429 || status >= 500;
}

bool success(int status) {
  return status >= 200 && status < 300;
}

std::int64_t timeout_ms(double seconds) {
  return std::llround(1000.0 * (std::isfinite(seconds) ? std::clamp(seconds, 0.25, 10.0) : 10.0));
}

std::string text_or_empty(const Json& value) {
  return read_text(value).value_or("");
}

}  // namespace

ZrvApiClient::ZrvApiClient(MainLoop& loop, const ZrvContracts& contracts, const Features& features)
    : loop_(loop),
      contracts_(contracts),
      features_(features),
      polls_(loop.input.connect([this] { http_.poll(); })) {}

bool ZrvApiClient::configure(std::string_view url) {
  const bool local = url.starts_with("http://127.0.0.1:") || url.starts_with("http://localhost:");
  if (!url.starts_with("https://") && !(features_.debug && local)) return false;
  if (url.ends_with('/')) url.remove_suffix(1);
  demo_verified_ = false;
  const bool another = !base_url_.empty() && base_url_ != url;
  base_url_ = url;
  if (another) {
    forget_session();
    backend_changed.emit();
  }
  return true;
}

void ZrvApiClient::cancel_generation() {
  ++generation_;
  http_.abort_all();
}

bool ZrvApiClient::bind_identity(std::string_view player_id) {
  if (player_id == authenticated_player_id_) return true;
  if (!player_id.empty() && !is_uuid(player_id)) return false;
  authenticated_player_id_ = player_id;
  demo_verified_ = false;
  cancel_generation();
  return true;
}

void ZrvApiClient::adopt_session(const Json& session, std::string refresh_key) {
  access_token_ = text_or_empty(field(session, "access_token"));
  refresh_token_ = text_or_empty(field(session, "refresh_token"));
  // A key that an earlier player's refresh left behind would bring that player's session back.
  refresh_request_key_ = std::move(refresh_key);
}

void ZrvApiClient::forget_session() {
  adopt_session(Json());
}

Task<ApiResponse> ZrvApiClient::send_request(ApiRequest request) {
  return call(std::move(request), {});
}

Task<ApiResponse> ZrvApiClient::send_optional_request(ApiRequest request, Guard permitted) {
  request.server_token.clear();
  return call(std::move(request), {.guard = std::move(permitted), .reconcile = {}});
}

Task<ApiResponse> ZrvApiClient::send_heartbeat_request(ApiRequest request, Reconcile reconcile,
                                                       Guard current) {
  request.method = "POST";
  return call(std::move(request), {.guard = std::move(current), .reconcile = std::move(reconcile)});
}

Task<ApiResponse> ZrvApiClient::call(ApiRequest request, Rules rules) {
  if (!rules.allow()) co_return refuse("cancelled");
  if (features_.brox_demo) {
    std::string refusal = co_await check_demo(request, rules);
    if (!refusal.empty()) co_return refuse(std::move(refusal));
  }
  const std::string base_url = base_url_;
  if (base_url.empty() || !sound_path(request.path)) co_return refuse("invalid_request");
  const int generation = generation_;
  if (request.method != "GET" && request.request_key.empty()) request.request_key = make_uuid();

  bool wrong_date = false;
  for (int number = 1; number <= ATTEMPTS; ++number) {
    // Tokens belong to one backend, so a call doesn't go on when that has changed.
    if (generation != generation_ || base_url != base_url_ || !rules.allow()) co_return refuse("cancelled");
    const std::string token = access_token_;
    ApiResponse response = co_await perform(base_url, request);
    if (generation != generation_ || !rules.allow()) co_return refuse("cancelled");
    wrong_date = response.wrong_date;

    if (response.status == 401 && !refresh_token_.empty() && !request.path.starts_with("/v1/auth")) {
      if (token != access_token_ && !access_token_.empty()) continue;  // somebody else has refreshed it
      const bool refreshed = co_await refresh();
      if (!refreshed) co_return refuse("unauthenticated");
      continue;
    }
    if (response.code == "feedback_rate_limited") co_return response;
    const bool last = number == ATTEMPTS;
    const bool mended = !response.ok && !response.retryable && !last && rules.reconcile &&
                        rules.reconcile(request.path, request.method, request.body, response);
    if (features_.brox_demo && response.ok && !demo_accepts(request, response))
      co_return refuse("invalid_response");
    if (!response.retryable && !mended) co_return response;
    if (!last) co_await pause(PAUSE_MS * number, generation, rules);
  }
  co_return ApiResponse{.code = "unavailable", .retryable = true, .wrong_date = wrong_date};
}

Task<> ZrvApiClient::pause(std::int64_t ms, int generation, Rules rules) {
  const std::int64_t end = loop_.clock().ms() + ms;
  while (loop_.clock().ms() < end && generation == generation_ && rules.allow()) co_await loop_.next_frame();
}

Task<std::string> ZrvApiClient::check_demo(ApiRequest request, Rules rules) {
  if (!request.server_token.empty() ||
      !ZrvClientEdition::request_allowed(request.path, request.method, request.body)) {
    co_return "demo_restricted";
  }
  const std::string path = request.path.substr(0, request.path.find('?'));
  const bool free = path == "/v1/config" || path == "/v1/client-policy" || path.starts_with("/v1/auth/");
  if (free || demo_verified_) co_return "";

  const int generation = generation_;
  const std::string base_url = base_url_;
  ApiRequest question{.path = "/v1/client-policy"};
  const ApiResponse policy = co_await send_request(std::move(question));
  if (generation != generation_ || base_url != base_url_ || !rules.allow()) co_return "cancelled";
  if (!policy.ok || !ZrvClientEdition::policy_valid(policy.body)) co_return "demo_policy_mismatch";
  demo_verified_ = true;
  co_return "";
}

bool ZrvApiClient::demo_accepts(const ApiRequest& request, const ApiResponse& response) const {
  if (request.response_record != "ProfileDto" && request.path != "/v1/profile") return true;
  return ZrvClientEdition::profile_valid(response.body) &&
         (authenticated_player_id_.empty() || field(response.body, "player_id") == authenticated_player_id_);
}

Task<ApiResponse> ZrvApiClient::perform(std::string base_url, ApiRequest request) {
  const Json body = request.body.is_null() ? Json::object() : request.body;
  std::string text =
      request.request_record.empty() ? to_text(body) : contracts_.encode(request.request_record, body);
  if (text.empty()) co_return refuse("invalid_request");
  const HttpResponse response = co_await http_.send(build(base_url, request, std::move(text)));
  co_return read(response, request.response_record);
}

HttpRequest ZrvApiClient::build(const std::string& base_url, const ApiRequest& request,
                                std::string body) const {
  HttpRequest http{.method = request.method,
                   .url = base_url + request.path,
                   .headers = {"Content-Type: application/json"},
                   .body = std::move(body),
                   .timeout_ms = timeout_ms(request_timeout_seconds),
                   .trusted_ca = trusted_ca};
  const bool as_server = !request.server_token.empty();
  const std::string& token = as_server ? request.server_token : access_token_;
  if (!token.empty()) http.headers.push_back("Authorization: Bearer " + token);
  if (!request.request_key.empty()) http.headers.push_back("Idempotency-Key: " + request.request_key);
  if (!as_server && !access_token_.empty() && is_uuid(authenticated_player_id_) &&
      optional_measurement_permission && optional_measurement_permission(authenticated_player_id_)) {
    http.headers.emplace_back("X-Zrv-Optional-Measurement: 1");
  }
  return http;
}

ApiResponse ZrvApiClient::read(const HttpResponse& response, const std::string& response_record) const {
  if (response.status == 0)
    return {.code = "unavailable", .retryable = true, .wrong_date = response.out_of_date};
  ApiResponse invalid{.status = response.status, .code = "invalid_response"};
  std::optional<Json> body = parse_json(response.body);
  if (!body) return invalid;
  const bool ok = success(response.status);
  if (ok && !response_record.empty()) {
    body = contracts_.decode(response_record, response.body);
    if (!body) return invalid;
  }
  if (!body->is_object()) {
    invalid.retryable = response.status >= 500;
    return invalid;
  }
  std::string code = read_text(field(*body, "code")).value_or("ok");
  return {.ok = ok,
          .status = response.status,
          .code = std::move(code),
          .retryable = retry_status(response.status),
          .body = std::move(*body)};
}

Task<bool> ZrvApiClient::refresh() {
  if (!refreshing_ && follow_other_window()) co_return true;
  // The refresh belongs to this client, not to its first caller, who may be gone before it ends.
  if (!refreshing_) tasks_.run(run_refresh());
  while (refreshing_) co_await refresh_finished;
  co_return last_refresh_ok_;
}

Task<> ZrvApiClient::run_refresh() {
  refreshing_ = true;
  last_refresh_ok_ = false;
  if (refresh_request_key_.empty()) refresh_request_key_ = make_uuid();
  const std::string key = refresh_request_key_;
  const std::string token = refresh_token_;
  refresh_checkpoint.emit(key);
  if (!refresh_checkpoint_required || (refresh_checkpoint_guard && refresh_checkpoint_guard(key))) {
    ApiRequest request{.path = "/v1/auth/refresh",
                       .method = "POST",
                       .body = {{"refresh_token", token}},
                       .request_key = key,
                       .request_record = "RefreshRequest",
                       .response_record = "SessionDto"};
    const ApiResponse response = co_await perform(base_url_, std::move(request));
    if (token != refresh_token_) {
      // Another session was adopted meanwhile: the answer is not for it, but callers can go on with it.
      last_refresh_ok_ = !access_token_.empty();
    } else if (response.ok) {
      adopt_session(response.body);
      last_refresh_ok_ = true;
      session_updated.emit(response.body);
    } else if (response.status == 401 || response.status == 403) {
      last_refresh_ok_ = follow_other_window();
      if (!last_refresh_ok_) {
        forget_session();
        session_revoked.emit();
      }
    }
  }
  refreshing_ = false;
  refresh_finished.emit();
}

}  // namespace zrv
