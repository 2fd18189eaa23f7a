// The one gate of all calls that the player makes to the backend. Equal reads are one, changes come one at a
// time, and a repeated call keeps its key, so that nothing is done or paid twice.
#pragma once

#include <functional>
#include <map>
#include <optional>
#include <string>
#include <tuple>
#include <vector>

#include "base/json_fwd.h"
#include "base/promise.h"
#include "base/signal.h"
#include "base/task.h"

namespace zrv {

class ZrvApiClient;
struct ApiRequest;
struct ApiResponse;
struct BackendCall;

// How an operation ended, for the screen that started it.
struct Outcome {
  bool ok = false;
  std::string code;  // why not: the backend's word, or our own
  int status = 0;    // of HTTP; 0: nobody was asked, or nobody answered
  // It may have been done all the same: the answer got lost, or made no sense.
  bool unclear = false;
  // The answer tells what became of an earlier payment, whose own had got lost. No other payment was made.
  bool of_earlier = false;
};
template <class T>
struct OutcomeWith : Outcome {
  T value{};  // of a success
};

// The backend's word for what went wrong, "unavailable" when it gave none.
std::string failure_code(const ApiResponse& response);
Outcome outcome_of(const ApiResponse& response);
// The room, search or match is over for this player. Whoever wants to be out of it, is.
bool gone(const ApiResponse& response);

// Answers in the backend's place.
class StandIn {
 public:
  virtual ~StandIn() = default;
  // Nothing: the backend is asked.
  virtual std::optional<ApiResponse> answer(const BackendCall& call, const Json& body,
                                            const std::string& id) = 0;
};

class RequestGate {
 public:
  // Whether a success shows what was asked for.
  using Check = std::function<bool(const Json& answer)>;

  explicit RequestGate(ZrvApiClient& client);
  RequestGate(const RequestGate&) = delete;
  RequestGate& operator=(const RequestGate&) = delete;
  virtual ~RequestGate();

  ZrvApiClient& api;
  Signal<> changed;        // something that the screens show
  std::string error_code;  // of the last call that failed; empty: none
  bool busy = false;       // a change is being made; others are refused
  bool suspended = false;  // nothing is sent; the shell clears it before it boots or resumes
  StandIn* stand_in = nullptr;

  // Flows that find another one after a wait give up: the player has left.
  int generation() const { return generation_; }

  // Both run on when the caller has lost interest. Refused with "busy"; "cancelled" when the player leaves or
  // becomes another one, so a success is always his. `id` takes the place of the "*" in the call's path.
  Task<ApiResponse> read(const BackendCall& call, std::string id = "");
  Task<ApiResponse> request(const BackendCall& call, Json body, std::string id = "", Check shows = {});
  bool reading(const BackendCall& call) const;
  // The body of a change that has no clear answer yet, so that the player should repeat it; else null.
  Json pending_operation(const BackendCall& call) const;
  // Items that the player may have paid for by such a call: its answer got lost. None while busy.
  std::vector<std::string> unanswered(const BackendCall& call) const;
  // Gives `body` the words of the unanswered payment for the same item: the call then asks what became of
  // that one, and costs nothing new. False when there is none.
  bool resume_payment(const BackendCall& call, Json& body) const;

  // Runs an operation to its end, also when whoever awaits its answer ends before.
  Task<bool> carry_out(Task<bool> operation);
  Task<Outcome> carry_out(Task<Outcome> operation);

 protected:
  // The stand-in's answer, if there is one and it knows the call.
  std::optional<ApiResponse> answer_here(const BackendCall& call, const Json& body, const std::string& id);
  // Everything that runs is answered "cancelled" inside this call.
  void abandon_calls();
  // Reads of what the player has are made again if they run: they may show the time before.
  void outdate_reads() { ++changes_; }
  // Whether the call would repeat an earlier one, whose answer tells how things stood then.
  bool repeats(const BackendCall& call, const Json& body) const;
  // What the next such call is recognised by, if it has this body.
  void set_key(const BackendCall& call, const Json& body, std::string key);
  // The next one is a new call, not the last once more.
  void forget_key(const BackendCall& call) { operations_.erase(&call); }
  void forget_keys() { operations_.clear(); }

  // Asked before each change. True when it would be lost with the player, who is signed out then.
  virtual bool ends_before(const BackendCall& call) = 0;
  // Asked before each call that leads into a match; anything but true stops the call.
  virtual Task<bool> before_match() = 0;

  int generation_ = 0;
  bool may_refresh_ = true;  // false when the last new session could not have been stored

 private:
  struct Operation {
    std::string body;
    std::string key;
  };
  struct Read {
    std::string id;
    std::vector<Promise<ApiResponse>> callers;
  };
  using Debt = std::tuple<std::string, const BackendCall*, std::string>;  // player, call, body

  Task<> run_read(const BackendCall& call, std::string id);
  Task<> run_change(const BackendCall& call, Json body, std::string id, Check shows);
  Task<ApiResponse> send(const BackendCall& call, const Json& body, const std::string& id);
  std::string reserve_key(const BackendCall& call, const Json& body);
  void settle(const BackendCall& call, const Json& body, const ApiResponse& response);
  Debt debt(const BackendCall& call, const Json& body) const;
  std::vector<Json> open_payments(const BackendCall& call) const;  // their bodies

  int changes_ = 0;
  std::map<const BackendCall*, Read> reads_;            // running
  std::string read_error_;                              // of the last read; gone when the next succeeds
  Promise<ApiResponse> change_;                         // of the one that runs
  std::map<const BackendCall*, Operation> operations_;  // the last of each call, until its answer is clear
  std::map<Debt, std::string> debts_;                   // keys of payments with unknown outcome
  Tasks tasks_;
};

}  // namespace zrv
