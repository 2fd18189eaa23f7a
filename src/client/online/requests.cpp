// How calls to the backend share one player: equal reads are one, changes come one at a time, and a repeated
// call is recognised by its key.
#include <algorithm>

#include "base/random.h"
#include "client/online/app_coordinator.h"

namespace zrv {

namespace {

// Decides whether a backend call may start, which key it carries and who gets its answer.
// request() gives a GET to run_read() or joins it to an equal one through join_read(); other calls
// go to run_change(), one at a time under busy. Both run as tasks of tasks_ and answer through a
// promise. They take a key from reserve_key() and pass the answer to settle(), which decides
// whether the key is kept for a repeat. generation_ tells present answers from late ones.
constexpr std::size_t MAX_READ_RESULTS = 16;

ApiResponse refuse(std::string code) {
  return {.code = std::move(code)};
}

// The request key is left out, so two reads that differ only in their key count as equal.
std::string signature_of(const ApiRequest& call) {
  return to_text(Json::array({call.path, call.method, call.body, call.request_record, call.response_record}));
}

// Calls after which the player is in a match, or as good as.
bool leads_into_match(const std::string& action, const Json& body) {
  return action == "queue" || action == "start" || action == "admission" ||
         (action == "ready" && field(body, "ready") == true);
}

// These actions keep their keys in debts_ as well. A new action that costs something belongs here,
// or its key is lost once the action is called with another body.
bool spends(const std::string& action) {
  return action == "buy" || action == "unlock" || action == "cosmetic_upgrade" || action == "hero_unlock";
}

// Whether the backend has said what became of the call. A damaged answer says nothing.
bool clear_answer(const ApiResponse& response) {
  // For example, a 402 that is not retryable settles the matter, while status 0 or a retryable 503
  // leaves it open.
  return response.ok ||
         (response.status >= 400 && !response.retryable && response.code != "invalid_response");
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
  return response.code.empty() || response.code == "ok" ? "unavailable" : response.code;
}

Task<ApiResponse> ZrvAppCoordinator::request(std::string action, ApiRequest call) {
  const bool reads = call.method == "GET";
  if (suspended || (!reads && busy)) co_return refuse("busy");
  if (reads && reads_.contains(action)) {
    Task<ApiResponse> joined = join_read(std::move(action), signature_of(call));
    co_return co_await std::move(joined);
  }
  // It runs on when the caller has lost interest: `busy` must end, and what was bought is bought.
  Promise<ApiResponse> promise;
  Future<ApiResponse> answer = promise.future();
  if (reads) {
    tasks_.run(run_read(std::move(action), std::move(call), std::move(promise)));
  } else {
    tasks_.run(run_change(std::move(action), std::move(call), std::move(promise)));
  }
  co_return co_await answer;
}

Task<bool> ZrvAppCoordinator::carry_out(Task<bool> operation) {
  return run_in(tasks_, std::move(operation));
}

Task<ApiResponse> ZrvAppCoordinator::carry_out(Task<ApiResponse> operation) {
  return run_in(tasks_, std::move(operation));
}

Task<ApiResponse> ZrvAppCoordinator::join_read(std::string action, std::string signature) {
  const Read wanted{generation_, std::move(signature)};
  // The same action with another path or body cannot share the answer and is refused, not queued.
  // read_completed fires for other actions too, so the loop below looks again at its own.
  if (reads_.find(action)->second != wanted) co_return refuse("busy");
  while (wanted.generation == generation_ && reads_.contains(action)) co_await read_completed;
  if (!current(wanted.generation)) co_return refuse("cancelled");
  for (const auto& [name, kept] : read_results_) {
    if (name == action && kept.read == wanted) co_return kept.response;
  }
  co_return refuse("cancelled");
}

Task<> ZrvAppCoordinator::run_read(std::string action, ApiRequest call, Promise<ApiResponse> promise) {
  const Read read{generation_, signature_of(call)};
  const Json body = call.body;
  reads_[action] = read;
  call.request_key = reserve_key(action, body).key;
  ApiResponse response = co_await api.send_request(std::move(call));
  // In a newer generation the entry under this action may belong to another read, so a late one
  // leaves it alone.
  if (read.generation == generation_) {
    reads_.erase(action);
    std::erase_if(read_results_, [&](const auto& entry) { return entry.first == action; });
    // Stored before the signal, because joined callers look for their answer here.
    read_results_.emplace_back(action, ReadResult{read, response});
    // The 17th result pushes out the one that finished longest ago.
    if (read_results_.size() > MAX_READ_RESULTS) read_results_.erase(read_results_.begin());
    read_completed.emit();
  }
  if (current(read.generation)) {
    settle(action, body, response);
    if (!response.ok) error_code = failure_code(response);
  } else {
    response = refuse("cancelled");
  }
  promise.resolve(std::move(response));
}

Task<> ZrvAppCoordinator::run_change(std::string action, ApiRequest call, Promise<ApiResponse> promise) {
  const int generation = generation_;
  const Json body = call.body;
  busy = true;
  error_code.clear();
  changed.emit();
  ApiResponse response = refuse("cancelled");
  bool prepared = true;
  if (prepare_play_ && leads_into_match(action, body)) {
    // Parked in a member so that the caller can be answered while the preparation still runs.
    // After that this task has no promise left and just returns.
    preparing_ = std::move(promise);
    prepared = co_await prepare(action);
    if (generation != generation_) co_return;  // answered when the player left
    promise = std::move(preparing_);
  }
  if (current(generation) && prepared) {
    // Reserved only after the preparation, so that a call which was not sent leaves no key behind.
    call.request_key = reserve_key(action, body).key;
    response = co_await api.send_request(std::move(call));
  }
  if (!current(generation)) {
    promise.resolve(refuse("cancelled"));  // `busy` may be another call's by now
    co_return;
  }
  // Cleared before the promise is resolved, so that the caller can send his next change at once.
  busy = false;
  if (prepared) {
    settle(action, body, response);
    if (!response.ok) error_code = failure_code(response);
  }
  changed.emit();
  promise.resolve(std::move(response));
}

// True when everything for a match is loaded and the player still wants the same one.
Task<bool> ZrvAppCoordinator::prepare(std::string action) {
  const Place before = place();
  const int serial = prepare_serial_;
  // A copy, because set_prepare_play() may replace the member while this one is still running.
  const std::function<Task<bool>()> run = prepare_play_;
  Task<bool> preparing = run();
  const bool ready = co_await std::move(preparing);
  const Place now = place();
  // Admission needs the same allocation and match, a queue call compares neither these nor the
  // room, and start and ready need the same room.
  const bool same_match = now.allocation_id == before.allocation_id && now.match_id == before.match_id;
  const bool same_place =
      action == "admission" ? same_match : action == "queue" || now.room_id == before.room_id;
  co_return ready&& busy&& serial == prepare_serial_&& now.player_id == before.player_id&& same_place;
}

// The new serial makes a preparation that is still running under the old function count as failed.
void ZrvAppCoordinator::set_prepare_play(std::function<Task<bool>()> prepare) {
  prepare_play_ = std::move(prepare);
  ++prepare_serial_;
}

// An equal body gets the same key again, a changed one a new key. For spending, an open debt wins:
// buy A without an answer, then buy B, then A again, and A goes out with its first key.
ZrvAppCoordinator::Operation ZrvAppCoordinator::reserve_key(const std::string& action, const Json& body) {
  Operation& operation = operations_[action];
  std::string fingerprint = to_text(body);
  if (operation.key.empty() || operation.fingerprint != fingerprint) {
    operation = {std::move(fingerprint), make_uuid()};
    // Buying again what may have been bought already must not cost twice.
    if (spends(action))
      operation.key = debts_.try_emplace(debt(action, operation), operation.key).first->second;
  }
  return operation;
}

std::string ZrvAppCoordinator::debt(const std::string& action, const Operation& operation) const {
  return player_id() + "|" + action + "|" + operation.fingerprint;
}

// An invalid_response that is not retryable drops the operation but keeps the debt, so the next
// equal purchase still finds its old key.
void ZrvAppCoordinator::settle(const std::string& action, const Json& body, const ApiResponse& response) {
  if (spends(action) && clear_answer(response))
    debts_.erase(debt(action, {.fingerprint = to_text(body), .key = ""}));
  if (!response.retryable) operations_.erase(action);
}

// For an answer that came but cannot be believed. The key is put back, as settle() may have
// dropped it already, so that a repeat goes out under the same one.
ApiResponse ZrvAppCoordinator::distrust(const std::string& action, const Operation& operation) {
  operations_[action] = operation;
  if (spends(action)) debts_[debt(action, operation)] = operation.key;
  error_code = "invalid_response";
  changed.emit();
  return {.code = "invalid_response", .retryable = true};
}

// The fingerprint is the body as text, so parsing it gives back what was sent; null means that
// nothing is pending.
Json ZrvAppCoordinator::pending_operation(std::string_view action) const {
  const auto found = operations_.find(action);
  return found == operations_.end() ? Json() : parse_json(found->second.fingerprint).value_or(Json());
}

}  // namespace zrv
