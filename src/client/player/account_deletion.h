// Deletes the player's account. The backend first gives out a short-lived token to whoever holds the session,
// and takes the deletion only with that.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "base/json_fwd.h"
#include "base/signal.h"
#include "base/task.h"

namespace zrv {

class ZrvApiClient;
struct ApiResponse;
struct BackendCall;

class ZrvAccountDeletion {
 public:
  enum class State : std::uint8_t {
    idle,
    confirming,
    submitting,
    queued,    // the backend deletes the account
    failed,    // nothing has happened, and the player may try again
    uncertain  // the answer got lost: a second try could hit another account
  };

  explicit ZrvAccountDeletion(ZrvApiClient& api) : api_(api) {}

  Signal<> changed;
  State state() const { return state_; }
  bool busy() const { return state_ == State::confirming || state_ == State::submitting; }
  bool over() const { return state_ == State::queued || state_ == State::uncertain; }
  const std::string& job_id() const { return job_id_; }
  const std::string& error_code() const { return error_code_; }

  // True only when the backend has taken it on. Then this device should forget the session.
  Task<bool> confirm();
  // Another player has signed in. Not while it is busy.
  void forget();

 private:
  Task<ApiResponse> send(const BackendCall& call, Json body);
  bool enter(State state, std::string code = "");

  ZrvApiClient& api_;
  State state_ = State::idle;
  std::string job_id_;
  std::string error_code_;
};

}  // namespace zrv
