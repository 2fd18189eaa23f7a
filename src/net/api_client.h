// The one way in which the program talks to the backend: HTTPS with JSON records.
//
//   ApiRequest request{.path = "/v1/queue", .method = "POST", .body = ...,
//                      .request_record = "QueueRequest", .response_record = "AllocationDto"};
//   const ApiResponse queued = co_await api.send_request(std::move(request));
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <utility>

#include "base/features.h"
#include "base/json.h"
#include "base/main_loop.h"
#include "base/random.h"
#include "base/task.h"
#include "net/http.h"

namespace zrv {

class ZrvContracts;

struct ApiRequest {
  std::string path;  // "/v1/..."
  std::string method = "GET";
  Json body = Json::object();  // not sent with GET
  // Lets the backend recognise a repeated request. Every request but GET gets a fresh one when empty.
  std::string request_key;
  std::string server_token;     // of a dedicated server, in place of the player's session
  std::string request_record;   // checked and ordered by the contracts; empty: sent as it is
  std::string response_record;  // the same for the body of a success
};

struct ApiResponse {
  bool ok = false;
  int status = 0;          // 0: no answer, or never asked
  std::string code;        // "ok", the backend's own, or the client's
  bool retryable = false;  // the same may succeed later
  Json body;               // null, or an object
  // By this device's clock the backend's certificate is not valid: most likely that clock is wrong.
  bool wrong_date = false;
};

class ZrvApiClient {
 public:
  // Nothing is sent without this permission, asked before and after each attempt. Unset refuses.
  using Guard = std::function<bool()>;
  // May mend the body after a refusal; true sends it again with the same key.
  using Reconcile = std::function<bool(const std::string& path, const std::string& method, Json& body,
                                       const ApiResponse& refusal)>;

  ZrvApiClient(MainLoop& loop, const ZrvContracts& contracts, const Features& features);
  ZrvApiClient(const ZrvApiClient&) = delete;
  ZrvApiClient& operator=(const ZrvApiClient&) = delete;

  // "https://...", in debug builds also "http://127.0.0.1:..." and "http://localhost:...". A refused
  // address changes nothing. Another one than before ends the session: it belongs to its backend.
  bool configure(std::string_view url);
  const std::string& base_url() const { return base_url_; }
  Signal<> backend_changed;

  std::string trusted_ca;  // PEM text of the authority in place of the platform's roots
  double request_timeout_seconds = 10.0;

  // A key for a request that the caller wants to repeat.
  static std::string uuid() { return make_uuid(); }

  // The answer to every refusal and failure is a code, never an exception:
  //   "cancelled" "invalid_request" "unauthenticated" "unavailable" "invalid_response"
  //   "demo_restricted" "demo_policy_mismatch", or the backend's.
  Task<ApiResponse> send_request(ApiRequest request);
  Task<ApiResponse> send_optional_request(ApiRequest request, Guard permitted);
  Task<ApiResponse> send_heartbeat_request(ApiRequest request, Reconcile reconcile, Guard current);

  // Gives up every call in flight; they answer "cancelled" inside this call.
  void cancel_generation();
  int generation() const { return generation_; }

  // False for what is no player id. Another player than before gives up the calls of the last one.
  bool bind_identity(std::string_view player_id);
  const std::string& authenticated_player_id() const { return authenticated_player_id_; }

  // `session` is a SessionDto, `refresh_key` that of a refresh which the last run may not have finished.
  void adopt_session(const Json& session, std::string refresh_key = "");
  void forget_session();
  const std::string& access_token() const { return access_token_; }
  const std::string& refresh_token() const { return refresh_token_; }
  const std::string& refresh_request_key() const { return refresh_request_key_; }

  // Buys a new access token. Callers that come while one is being bought share it.
  Task<bool> refresh();

  Signal<std::string> refresh_checkpoint;  // the key is about to be used: store it now
  Signal<Json> session_updated;            // the new SessionDto
  Signal<> session_revoked;
  Signal<> refresh_finished;

  // With `refresh_checkpoint_required` nothing is sent until the guard confirms that the key is stored.
  bool refresh_checkpoint_required = false;
  std::function<bool(const std::string& key)> refresh_checkpoint_guard;
  // A refresh token works once, and another window of the same player may have used it. Asked before and
  // after that; true when the session that came of it is adopted.
  std::function<bool()> follow_other_window = [] { return false; };
  // Whether the player lets requests carry the mark for optional measurement.
  std::function<bool(const std::string& player_id)> optional_measurement_permission;

 private:
  struct Rules {
    std::optional<Guard> guard;  // none: always allowed
    Reconcile reconcile;
    bool allow() const { return !guard || (*guard && (*guard)()); }
  };

  Task<ApiResponse> call(ApiRequest request, Rules rules);
  // Empty when the demo lets the request out, else the code that refuses it.
  Task<std::string> check_demo(ApiRequest request, Rules rules);
  bool demo_accepts(const ApiRequest& request, const ApiResponse& response) const;
  Task<> pause(std::int64_t ms, int generation, Rules rules);
  Task<ApiResponse> perform(std::string base_url, ApiRequest request);
  HttpRequest build(const std::string& base_url, const ApiRequest& request, std::string body) const;
  ApiResponse read(const HttpResponse& response, const std::string& response_record) const;
  Task<> run_refresh();

  MainLoop& loop_;
  const ZrvContracts& contracts_;
  const Features features_;
  std::string base_url_;
  std::string access_token_;
  std::string refresh_token_;
  std::string refresh_request_key_;  // kept until a refresh succeeds or is refused
  std::string authenticated_player_id_;
  int generation_ = 0;
  bool demo_verified_ = false;
  bool refreshing_ = false;
  bool last_refresh_ok_ = false;

  HttpClient http_;
  Connection polls_;
  Tasks tasks_;
};

}  // namespace zrv
