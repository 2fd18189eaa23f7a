#include "client/player/request_gate.h"

#include "base/random.h"
#include "client/player/calls.h"
#include "client/player/fields.h"
#include "net/api_client.h"

namespace zrv {

namespace {

ApiResponse refuse(std::string code) {
  return {.code = std::move(code)};
}

// Whoever takes his "ready" back stays out.
bool leads_into_match(const BackendCall& call, const Json& body) {
  return call.kind == calls::plays && field(body, "ready") != false;
}

// Whether the backend has said what became of the call. A damaged answer says nothing.
bool clear_answer(const ApiResponse& response) {
  return response.ok ||
         (response.status >= 400 && !response.retryable && response.code != "invalid_response");
}

// Whether the code speaks of the line: any answer proves such a failure old.
bool of_the_line(std::string_view code) {
  return code == "unavailable" || code == "wrong_date" || code == "disconnected" ||
         code == "connection_lost" || code == "timeout";
}

template <class T>
Task<> deliver(Task<T> operation, Promise<T> promise) {
  T answer = co_await std::move(operation);
  promise.resolve(std::move(answer));
}

template <class T>
Task<T> run_in(Tasks& owner, Task<T> operation) {
  Promise<T> promise;
  Future<T> answer = promise.future();
  owner.run(deliver(std::move(operation), std::move(promise)));
  co_return co_await answer;
}

}  // namespace

std::string failure_code(const ApiResponse& response) {
  if (response.wrong_date) return "wrong_date";
  // A page of the proxy before a backend that is away.
  if (response.code == "invalid_response" && response.status >= 500) return "unavailable";
  return response.code.empty() || response.code == "ok" ? "unavailable" : response.code;
}

Outcome outcome_of(const ApiResponse& response) {
  const bool lost = response.retryable || response.code == "invalid_response" || response.code == "cancelled";
  return {.ok = response.ok,
          .code = response.ok ? "" : failure_code(response),
          .status = response.status,
          .unclear = !response.ok && lost};
}

bool gone(const ApiResponse& response) {
  return response.status == 403 || response.status == 404 || response.status == 410;
}

RequestGate::RequestGate(ZrvApiClient& client) : api(client) {}
RequestGate::~RequestGate() = default;

Task<bool> RequestGate::carry_out(Task<bool> operation) {
  return run_in(tasks_, std::move(operation));
}

Task<Outcome> RequestGate::carry_out(Task<Outcome> operation) {
  return run_in(tasks_, std::move(operation));
}

bool RequestGate::reading(const BackendCall& call) const {
  return reads_.contains(&call);
}

std::optional<ApiResponse> RequestGate::answer_here(const BackendCall& call, const Json& body,
                                                    const std::string& id) {
  std::optional<ApiResponse> answer = stand_in ? stand_in->answer(call, body, id) : std::nullopt;
  if (answer && call.method != "GET") changed.emit();
  return answer;
}

Task<ApiResponse> RequestGate::read(const BackendCall& call, std::string id) {
  std::optional<ApiResponse> here = answer_here(call, Json(), id);
  if (here) co_return std::move(*here);
  const bool joins = reading(call);
  if (suspended || (joins && reads_[&call].id != id)) co_return refuse("busy");
  Promise<ApiResponse> promise;
  Future<ApiResponse> answer = promise.future();
  Read& running = reads_[&call];
  running.id = id;
  running.callers.push_back(std::move(promise));
  if (!joins) tasks_.run(run_read(call, std::move(id)));
  co_return co_await answer;
}

Task<> RequestGate::run_read(const BackendCall& call, std::string id) {
  const int generation = generation_;
  const Json nothing = Json::object();
  ApiResponse response;
  int changes = 0;
  do {
    changes = changes_;
    response = co_await send(call, nothing, id);
    if (generation != generation_) co_return;  // answered when the player left
    settle(call, nothing, response);
  } while (response.ok && call.kind == calls::owned && changes != changes_);
  const bool recovered =
      response.ok && !error_code.empty() && (error_code == read_error_ || of_the_line(error_code));
  read_error_ = response.ok ? "" : failure_code(response);
  if (recovered || !response.ok) error_code = read_error_;
  const auto done = reads_.extract(&call);
  for (Promise<ApiResponse>& caller : done.mapped().callers)
    caller.resolve(generation == generation_ ? response : refuse("cancelled"));
  if (recovered) changed.emit();
}

Task<ApiResponse> RequestGate::request(const BackendCall& call, Json body, std::string id, Check shows) {
  std::optional<ApiResponse> here = answer_here(call, body, id);
  if (here) co_return std::move(*here);
  if (suspended || busy) co_return refuse("busy");
  if (ends_before(call)) co_return refuse("unauthenticated");
  busy = true;
  error_code.clear();
  read_error_.clear();
  change_ = {};
  Future<ApiResponse> answer = change_.future();
  tasks_.run(run_change(call, std::move(body), std::move(id), std::move(shows)));
  co_return co_await answer;
}

Task<> RequestGate::run_change(const BackendCall& call, Json body, std::string id, Check shows) {
  const int generation = generation_;
  changed.emit();
  bool wanted = generation == generation_;
  if (wanted && leads_into_match(call, body)) wanted = co_await before_match();
  if (generation != generation_) co_return;  // answered when the player left
  ApiResponse response = refuse("cancelled");
  if (wanted) {
    response = co_await send(call, body, id);
    if (generation != generation_) co_return;
    if (response.ok && shows && !shows(response.body))
      response = {.code = "invalid_response", .retryable = true};
    settle(call, body, response);
    if (!response.ok) error_code = failure_code(response);
  }
  busy = false;
  outdate_reads();
  Promise<ApiResponse> caller = std::move(change_);
  caller.resolve(std::move(response));
  changed.emit();
}

void RequestGate::abandon_calls() {
  ++generation_;
  busy = false;
  auto reads = std::exchange(reads_, {});
  Promise<ApiResponse> change = std::move(change_);
  api.cancel_generation();
  for (auto& [call, read] : reads) {
    for (Promise<ApiResponse>& caller : read.callers) caller.resolve(refuse("cancelled"));
  }
  change.resolve(refuse("cancelled"));
}

Task<ApiResponse> RequestGate::send(const BackendCall& call, const Json& body, const std::string& id) {
  ApiRequest request = make_request(call, body, id);
  request.request_key = reserve_key(call, body);
  ApiResponse response = co_await api.send_request(std::move(request));
  // He is still signed in, but the next session got lost on its way, or his device has no room for it.
  if (response.code == "unauthenticated" && !api.refresh_token().empty()) {
    response.code = may_refresh_ ? "unavailable" : "secure_storage_unavailable";
    response.retryable = may_refresh_;
  }
  co_return response;
}

void RequestGate::set_key(const BackendCall& call, const Json& body, std::string key) {
  operations_[&call] = {to_text(body), std::move(key)};
}

std::string RequestGate::reserve_key(const BackendCall& call, const Json& body) {
  Operation& operation = operations_[&call];
  if (operation.key.empty() || operation.body != to_text(body)) {
    operation = {to_text(body), make_uuid()};
    // Buying again what may have been bought already must not cost twice.
    if (call.kind == calls::pays)
      operation.key = debts_.try_emplace(debt(call, body), operation.key).first->second;
  }
  return operation.key;
}

void RequestGate::settle(const BackendCall& call, const Json& body, const ApiResponse& response) {
  if (clear_answer(response)) debts_.erase(debt(call, body));
  if (!response.retryable) forget_key(call);
}

RequestGate::Debt RequestGate::debt(const BackendCall& call, const Json& body) const {
  return {api.authenticated_player_id(), &call, to_text(body)};
}

bool RequestGate::repeats(const BackendCall& call, const Json& body) const {
  const auto last = operations_.find(&call);
  return (last != operations_.end() && last->second.body == to_text(body)) ||
         debts_.contains(debt(call, body));
}

std::vector<Json> RequestGate::open_payments(const BackendCall& call) const {
  std::vector<Json> bodies;
  for (const auto& [debt, key] : debts_) {
    const auto& [player, made_by, body] = debt;
    if (player == api.authenticated_player_id() && made_by == &call)
      bodies.push_back(parse_json(body).value_or(Json()));
  }
  return bodies;
}

std::vector<std::string> RequestGate::unanswered(const BackendCall& call) const {
  std::vector<std::string> items;
  if (busy) return items;
  for (const Json& body : open_payments(call)) items.push_back(text_of(body, "item_id"));
  return items;
}

bool RequestGate::resume_payment(const BackendCall& call, Json& body) const {
  for (const Json& open : open_payments(call)) {
    if (field(open, "item_id") != field(body, "item_id")) continue;
    body = open;
    return true;
  }
  return false;
}

Json RequestGate::pending_operation(const BackendCall& call) const {
  const auto found = operations_.find(&call);
  return found == operations_.end() ? Json() : parse_json(found->second.body).value_or(Json());
}

}  // namespace zrv
