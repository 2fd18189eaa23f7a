#include "base/log.h"
#include "net/messages.h"
#include "sim/wire/events.h"
#include "sim/wire/snapshot.h"

namespace zrv::messages {

Packet take_events(std::deque<ConfirmedEvent>& events) {
  std::string text = R"({"kind":"events","events":[)";
  constexpr std::string_view END = "]}";
  for (std::size_t count = 0; count < MAX_EVENTS && !events.empty(); events.pop_front()) {
    JsonText next;
    write_event(events.front(), next);
    if (text.size() + 1 + next.text().size() + END.size() <= ZrvNetwork::CONTROL_BYTES) {
      if (count++ > 0) text += ',';
      text += next.text();
    } else if (count > 0) {
      break;
    } else {
      log_error("Confirmed event too large to send");  // it would block all that follow
    }
  }
  text += END;
  return {.text = std::move(text), .channel = 1};
}

Packet snapshot(const Snapshot& snapshot, bool terminal) {
  JsonText text;
  text.begin_object();
  text.field("kind", "snapshot");
  write_snapshot(snapshot, text);
  text.end_object();
  return {.text = text.take(), .snapshot = true, .reliable = terminal, .channel = terminal ? 1 : 0};
}

}  // namespace zrv::messages
