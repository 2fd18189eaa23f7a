// Realtime messages made up by a fuzzer, as server and client read them.
#include <cstdint>
#include <cstdlib>
#include <string>

#include "base/json.h"
#include "net/messages.h"
#include "server/intake.h"

namespace {

using namespace zrv;

void require(bool holds) {
  if (!holds) std::abort();
}

void serve(const Json& message) {
  const std::string hash(64, 'a');
  for (const auto stage : {ServerStage::waiting, ServerStage::playing, ServerStage::finishing}) {
    for (const bool admitted : {false, true}) {
      const Intake intake = sort_message({stage, true, hash}, {.admitted = admitted}, message);
      if (intake.action != Intake::Action::admit && intake.action != Intake::Action::hold_admission) continue;
      // What was let in can be passed on to the backend.
      require(parse_json(messages::admission(intake.admission).text).has_value());
    }
  }
}

void play(const Json& message) {
  messages::parse_rejected(message);
  if (const auto admitted = messages::parse_admitted(message)) require(admitted->actor_id > 0);
  if (const auto pong = messages::parse_clock_pong(message))
    require(pong->nonce > 0 && pong->server_tick >= 0);
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  const auto message = zrv::parse_json({reinterpret_cast<const char*>(data), size});
  if (!message || !message->is_object()) return 0;
  serve(*message);
  play(*message);
  return 0;
}
