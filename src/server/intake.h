// Sorts what reaches the dedicated server: by its own state, by who sent it, and by what it says.
#pragma once

#include <cstdint>
#include <string_view>

#include "base/json_fwd.h"
#include "net/messages.h"
#include "sim/rules/command.h"

namespace zrv {

enum class ServerStage {
  closed,     // not started, or undelivered results remain
  waiting,    // pooled, without a match
  playing,    // a match is assigned
  finishing,  // its world has finished
};

struct IntakeState {
  ServerStage stage = ServerStage::closed;
  bool registered = false;
  std::string_view content_hash;       // of this build
  std::size_t waiting_admissions = 0;  // held until a match is assigned
};

struct Sender {
  bool admitted = false;
  bool pending = false;  // its ticket is being consumed
  bool waiting = false;  // its admission is held
};

struct Intake {
  enum class Action { ignore, disconnect, hold_admission, admit, answer_ping, submit_command };

  Action action = Action::ignore;
  Admission admission;     // hold_admission, admit
  std::int64_t nonce = 0;  // answer_ping
  Command command;         // submit_command
};

inline constexpr std::size_t MAX_WAITING_ADMISSIONS = 8;

Intake sort_message(const IntakeState& server, const Sender& sender, const Json& message);

}  // namespace zrv
